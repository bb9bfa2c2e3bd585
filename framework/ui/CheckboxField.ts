/*
 * Keeps a boolean in step with a native check box: values coming in become true or false and set
 * the tick, and the user's tick is taken as the value.
 */
import { Field, type FieldConfig } from './Field';
import './CheckboxField.css';

export interface CheckboxFieldConfig extends FieldConfig {
  value?: boolean;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    checkboxfield: typeof CheckboxField;
  }
}

/** Ticked or not: true or false. */
export class CheckboxField extends Field<boolean> {
  static override readonly xtype: string = 'checkboxfield';

  declare input: HTMLInputElement;

  constructor(config: CheckboxFieldConfig = {}) {
    super({ labelAlign: 'right', ...config });
  }

  protected override createInput(): HTMLInputElement {
    const input = document.createElement('input');
    input.type = 'checkbox';
    return input;
  }

  protected override toValue(value: unknown): boolean {
    // The text 'false' is truthy by itself, so it is singled out; '0' still gives true.
    return Boolean(value) && value !== 'false';
  }

  protected override showValue(value: boolean): void {
    this.input.checked = value;
  }

  /** HTML has no check box that can be focused and not changed. */
  protected override inputChanged(): void {
    // The browser has already flipped the tick, so the kept value is drawn again.
    if (this.readOnly) this.showValue(this.value);
    else this.take(this.input.checked);
  }
}
