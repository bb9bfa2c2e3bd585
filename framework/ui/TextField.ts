/*
 * Makes the typed text itself the value: what stands in the input is taken without parsing, and a
 * value to be shown is written back as the text.
 */
import { TypedField, type TypedFieldConfig } from './TypedField';

export interface TextFieldConfig extends TypedFieldConfig {
  value?: string;
  /** What kind of text it takes, for the keyboard that the device shows. */
  inputType?: 'text' | 'email' | 'tel' | 'url';
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    textfield: typeof TextField;
  }
}

/** One line of text. */
export class TextField extends TypedField<string> {
  static override readonly xtype: string = 'textfield';

  constructor(config: TextFieldConfig = {}) {
    super(config);
    if (config.inputType) (this.input as HTMLInputElement).type = config.inputType;
  }

  protected override createInput(): HTMLInputElement | HTMLTextAreaElement {
    return document.createElement('input');
  }

  protected override toValue(value: unknown): string {
    // Null and undefined become the empty text, whereas 0 becomes "0" and false becomes "false",
    // since `??` replaces only the first two.
    return String(value ?? '');
  }

  protected override readText(text: string): string {
    return text;
  }

  protected override showValue(value: string): void {
    this.text = value;
  }
}
