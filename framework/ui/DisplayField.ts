/*
 * Shows a field's value as plain text in an output element that users can't type into.
 */
import { language } from 'framework/language';
import { Field } from './Field';
import { showText } from './markup';
import './DisplayField.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    displayfield: typeof DisplayField;
  }
}

/** A value that is only shown, or a label with nothing beside it. */
export class DisplayField extends Field {
  static override readonly xtype: string = 'displayfield';

  protected override createInput(): HTMLOutputElement {
    const output = document.createElement('output');
    // An output element is a polite live region by default; this keeps screen readers from
    // announcing each new value.
    output.ariaLive = 'off';
    return output;
  }

  protected override toValue(value: unknown): unknown {
    return value;
  }

  protected override showValue(value: unknown): void {
    // Null and undefined show as empty text, but 0 shows as "0" and false as "false".
    showText(this.input, value instanceof Date ? language.writeDate(value) : String(value ?? ''));
  }
}
