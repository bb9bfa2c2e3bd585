import { TextField, type TextFieldConfig } from './TextField';
import './TextAreaField.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    textareafield: new (config: Omit<TextFieldConfig, 'inputType'>) => TextAreaField;
  }
}

/** Several lines of text. They scroll by themselves, and neither the page around them nor a carousel moves along. */
export class TextAreaField extends TextField {
  static override readonly xtype: string = 'textareafield';

  /** One tap must not cost the user a long text: it has a clear icon only where that is asked for. */
  constructor(config: TextFieldConfig = {}) {
    super({ clearIcon: false, ...config });
  }

  protected override createInput(): HTMLTextAreaElement {
    return document.createElement('textarea');
  }
}
