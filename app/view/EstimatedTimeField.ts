import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import { NumberField } from 'framework/ui/NumberField';
import './EstimatedTimeField.css';

declare module 'framework/ui/ids' {
  interface Ids {
    estimatedTime: EstimatedTimeField;
    etcField: NumberField;
    btnIncreaseETCTime: Button;
    btnDecreaseETCTime: Button;
  }
}

/** What the buttons add and take away, in minutes. */
const STEP = 5;

const MAXIMUM = 10_000;

/** The minutes that an order will still take, with a button on either side that changes them. */
export class EstimatedTimeField extends Container {
  readonly #input: NumberField;

  constructor() {
    const input = new NumberField({
      id: 'etcField',
      label: `${text('ETCFieldLabel')} (${text('ETCFieldLabelUnit')})`,
      value: 0,
      min: 0,
      step: STEP,
      clearIcon: false,
    });
    super({
      id: 'estimatedTime',
      cls: 'm-estimated-time',
      items: [
        input,
        { xtype: 'button', id: 'btnDecreaseETCTime', ui: 'secondary', text: text('DecreaseValue') },
        { xtype: 'button', id: 'btnIncreaseETCTime', ui: 'secondary', text: text('IncreaseValue') },
      ],
    });
    this.#input = input;
    input.input.inputMode = 'numeric';
    input.on('beforeinput', (_, event) => {
      if (/\D/.test(event.data ?? '')) event.preventDefault();
    });
    // What is typed replaces the present number, wherever the finger came down in it.
    input.on('tap', () => input.select());
    this.down('#btnIncreaseETCTime')!.on('tap', () => this.#add(STEP));
    this.down('#btnDecreaseETCTime')!.on('tap', () => this.#add(-STEP));
  }

  /** Nothing unless a sensible time has been entered. */
  get minutes(): number | undefined {
    const { value } = this.#input;
    return value && Number.isInteger(value) && value <= MAXIMUM ? value : undefined;
  }

  reset(): void {
    this.#input.value = 0;
  }

  /** An empty field becomes 0, whichever button it is. */
  #add(minutes: number): void {
    const { value } = this.#input;
    this.#input.value = value === null ? 0 : Math.max(0, value + minutes);
  }
}
