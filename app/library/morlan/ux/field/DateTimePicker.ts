import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { DateTime, type Slot } from 'Morlan/ux/picker/DateTime';
import { idOf } from 'framework/ui/idOf';
import { PickerField, type PickerFieldConfig } from 'framework/ui/PickerField';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    datetimepickerfield: typeof DateTimePicker;
  }
}

/** What a field asks for: by which wheels, and how the browser writes it where the device doesn't say. */
const KINDS = {
  datetime: {
    slotOrder: ['month', 'day', 'year', 'hour', 'minute', 'ampm'],
    write: (date) => date.toLocaleString(),
  },
  date: { slotOrder: ['month', 'day', 'year'], write: (date) => date.toLocaleDateString() },
  time: { slotOrder: ['hour', 'minute', 'ampm'], write: (date) => date.toLocaleTimeString() },
} satisfies Record<string, { slotOrder: Slot[]; write: (date: Date) => string }>;

/** A moment in the parts that people name; month 1 is January. */
type Moment = Record<'year' | 'month' | 'day' | 'hour' | 'minute', number>;

function isMoment(value: unknown): value is Moment {
  return typeof value === 'object' && value !== null && 'year' in value;
}

/**
 * The date to the minute, the same object where it is that already. It isn't put together again from its parts: when the
 * clock goes back, an hour comes twice.
 */
function toMinute(date: Date): Date | null {
  const beyond = date.getSeconds() * 1000 + date.getMilliseconds();
  if (Number.isNaN(beyond)) return null;
  return beyond ? new Date(date.getTime() - beyond) : date;
}

/** A date with a time of day, chosen by wheels. */
export class DateTimePicker extends PickerField<Date | null> {
  static override readonly xtype: string = 'datetimepickerfield';

  protected readonly kind: keyof typeof KINDS = 'datetime';
  #picker: DateTime | undefined;

  constructor(config: PickerFieldConfig = {}) {
    super(config);
    this.addCls('m-field-input-picklist');
  }

  override showPicker(): void {
    this.#picker ??= this.own(this.#makePicker());
    this.#picker.show();
  }

  #makePicker(): DateTime {
    const picker = new DateTime({ slotOrder: KINDS[this.kind].slotOrder });
    const { labelElement } = this;
    if (labelElement) picker.element.setAttribute('aria-labelledby', idOf(labelElement));
    picker.on('show', () => {
      picker.value = this.value;
      picker.down('wheel')?.element.focus();
    });
    picker.on('hiddenchange', (_, hidden) => {
      this.input.ariaExpanded = String(!hidden);
    });
    picker.on('change', (_, value) => {
      this.showValue(value);
      this.take(value);
    });
    return picker;
  }

  /** What was about to be chosen for the former value, or for another record, is given up. */
  override setSilently(value: unknown): void {
    this.#picker?.hide();
    super.setSilently(value);
  }

  protected override toValue(value: unknown): Date | null {
    if (value instanceof Date) return toMinute(value);
    if (!isMoment(value)) return null;
    return new Date(value.year, value.month - 1, value.day, value.hour, value.minute);
  }

  protected override showValue(value: Date | null): void {
    const { kind } = this;
    this.showChoice(value ? (DateTimeUtil.getFormattedDateValue(value, kind) ?? KINDS[kind].write(value)) : undefined);
  }
}
