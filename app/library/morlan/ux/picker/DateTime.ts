import { devicePatterns } from 'Morlan/common/devicePatterns';
import { text } from 'Morlan/mobile/common/Localization';
import { Container, type ContainerEvents } from 'framework/ui/Container';
import { Panel, type PanelConfig } from 'framework/ui/Panel';
import { Wheel, type WheelEntry } from 'framework/ui/Wheel';
import { device } from 'platform/Device';
import './DateTime.css';

const SLOTS = ['month', 'day', 'year', 'hour', 'minute', 'ampm'] as const;
export type Slot = (typeof SLOTS)[number];

export interface DateTimeConfig extends PanelConfig {
  /** The wheels from left to right. A clock that counts to 24 drops `ampm` and what comes after it. */
  slotOrder?: readonly Slot[];
  minuteInterval?: number;
  /** A hundred years back and ahead when left out. */
  yearFrom?: number;
  yearTo?: number;
}

export type DateTimeEvents<Self> = ContainerEvents<Self> & {
  /** The user has chosen: a time, or none. */
  change: [picker: Self, value: Date | null];
};

declare module 'framework/ui/factory' {
  interface ItemTypes {
    datetimepicker: typeof DateTime;
  }
}

/** What stands in the wheels, as they count it. */
type Parts = Record<Slot, number | string>;

/** How wide a wheel is beside the others. */
const PHONE_WIDTHS: Record<Slot, number> = { month: 1.2, day: 0.9, year: 1.3, hour: 0.9, minute: 0.9, ampm: 1.1 };
const WIDTHS: Record<Slot, number> = { month: 4, day: 2, year: 3, hour: 2, minute: 2, ampm: 2 };

/** The names that the device's language has for the wheels. */
const NAMES = {
  month: 'month',
  day: 'day',
  year: 'year',
  hour: 'hour',
  minute: 'minute',
  ampm: 'dayPeriod',
} as const;

function pad2(number: number): string {
  return String(number).padStart(2, '0');
}

function count(from: number, to: number, write: (number: number) => string = String, step = 1): WheelEntry[] {
  const length = Math.floor((to - from) / step) + 1;
  return Array.from({ length }, (_, index) => from + index * step).map((value) => ({ value, text: write(value) }));
}

/** On a phone three letters of each, or as many as tell them apart. */
function monthNames(isPhone: boolean): string[] {
  const format = new Intl.DateTimeFormat(device.language, { month: 'long' });
  const names = Array.from({ length: 12 }, (_, month) => format.format(new Date(2000, month, 1)));
  const cut = (length: number): string[] => {
    const short = names.map((name) => name.slice(0, length));
    return new Set(short).size === 12 ? short : cut(length + 1);
  };
  return isPhone ? cut(3) : names;
}

/** Month 1 is January. */
function getDaysInMonth(month: number, year: number): number {
  return new Date(year, month, 0).getDate();
}

/** A sheet of wheels, one for each part of a date and time. */
export class DateTime extends Panel {
  declare readonly events: DateTimeEvents<this>;
  static override readonly xtype: string = 'datetimepicker';

  readonly #isHalfDay = devicePatterns._ampmFlag;
  readonly #slots = new Map<Slot, Wheel>();
  /** How far UTC is ahead of the clock at the time that was set, in minutes. */
  #offset = 0;

  constructor(config: DateTimeConfig = {}) {
    super({ modal: true, slide: 'bottom', bottom: 0, ...config });
    this.addCls('m-datetimepicker');
    this.#addButtons();
    this.#createSlots(config);
    this.element.addEventListener('keydown', ({ key }) => {
      if (key === 'Escape') this.hide();
    });
    this.value = null;
  }

  #addButtons(): void {
    const bar = this.add({
      xtype: 'toolbar',
      docked: 'top',
      items: [
        { xtype: 'button', docked: 'left', iconCls: 'kep-icon-doNotEnter', text: text('Cancel') },
        {
          xtype: 'button',
          itemId: 'btnclear',
          docked: 'right',
          iconCls: 'kep-icon-remove-sign',
          text: text('Clear'),
        },
        { xtype: 'button', docked: 'right', ui: 'hero', iconCls: 'kep-icon-approve', text: text('ButtonDone') },
      ],
    });
    const [cancel, clear, done] = bar.items;
    cancel!.on('tap', () => this.hide());
    clear!.on('tap', () => this.#choose(null));
    done!.on('tap', () => this.#choose(this.value));
  }

  #choose(value: Date | null): void {
    this.fire('change', this, value);
    this.hide();
  }

  #createSlots({ slotOrder = SLOTS, minuteInterval = 1, yearFrom, yearTo }: DateTimeConfig): void {
    const thisYear = new Date().getFullYear();
    const years = [yearFrom ?? thisYear - 100, yearTo ?? thisYear + 100];
    const isPhone = device.type === 'Phone';
    const entries: Record<Slot, WheelEntry[]> = {
      month: monthNames(isPhone).map((name, index) => ({ value: index + 1, text: name })),
      day: count(1, 31),
      year: count(Math.min(...years), Math.max(...years)),
      hour: this.#isHalfDay ? count(1, 12, pad2) : count(0, 23, pad2),
      minute: count(0, 59, pad2, minuteInterval),
      ampm: ['AM', 'PM'].map((half) => ({ value: half, text: half })),
    };
    const names = new Intl.DisplayNames(device.language, { type: 'dateTimeField' });
    const end = this.#isHalfDay ? -1 : slotOrder.indexOf('ampm');
    for (const slot of end < 0 ? slotOrder : slotOrder.slice(0, end)) {
      const flex = (isPhone ? PHONE_WIDTHS : WIDTHS)[slot];
      const wheel = new Wheel({ itemId: slot, flex, entries: entries[slot], label: names.of(NAMES[slot]) });
      wheel.on('pick', () => this.#fitDays(this.value));
      this.#slots.set(slot, wheel);
    }
    const cls = isPhone ? 'ui-wheels m-phone-wheels' : 'ui-wheels';
    this.add(new Container({ layout: 'hbox', cls, items: [...this.#slots.values()] }));
  }

  /** The time that the wheels show. What they have no wheel for is as it is now. */
  get value(): Date {
    const { month, day, year, hour, minute } = this.#readParts();
    const date = new Date(year, month - 1, Math.min(day, getDaysInMonth(month, year)), hour, minute);
    // When the clock goes back, an hour comes twice: this is the one in which the clock was as at the time that was set.
    const other = new Date(date.getTime() + (this.#offset - date.getTimezoneOffset()) * 60_000);
    return other.getTimezoneOffset() === this.#offset ? other : date;
  }
  /** Without a value the wheels show the present moment. */
  set value(value: Date | null) {
    // A copy: in another time zone, Chromium's dates can keep the hour that they had.
    const date = new Date(value ?? Date.now());
    const parts = this.#split(date);
    this.#offset = date.getTimezoneOffset();
    this.#fitDays(date);
    for (const [slot, wheel] of this.#slots) wheel.value = parts[slot];
  }

  #split(date: Date): Parts {
    const hour = date.getHours();
    return {
      month: date.getMonth() + 1,
      day: date.getDate(),
      year: date.getFullYear(),
      hour: this.#isHalfDay ? hour % 12 || 12 : hour,
      minute: date.getMinutes(),
      ampm: hour < 12 ? 'AM' : 'PM',
    };
  }

  #readParts(): Record<Exclude<Slot, 'ampm'>, number> {
    const shown = Object.fromEntries([...this.#slots].map(([slot, wheel]) => [slot, wheel.value]));
    const { ampm, ...parts } = { ...this.#split(new Date()), ...shown } as Record<Slot, any>;
    return this.#isHalfDay ? { ...parts, hour: (parts.hour % 12) + (ampm === 'PM' ? 12 : 0) } : parts;
  }

  /** The wheel of days ends with the month. */
  #fitDays(date: Date): void {
    const day = this.#slots.get('day');
    const length = getDaysInMonth(date.getMonth() + 1, date.getFullYear());
    if (day && day.entries.length !== length) day.entries = count(1, length);
  }
}
