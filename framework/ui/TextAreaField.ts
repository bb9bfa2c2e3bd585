import { TextField, type TextFieldConfig } from './TextField';
import './TextAreaField.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    textareafield: new (config: Omit<TextFieldConfig, 'inputType'>) => TextAreaField;
  }
}

/**
 * Several lines of text. It grows with them up to a part of the screen. From there on they scroll by themselves, and
 * neither the page around them nor a carousel moves along.
 */
export class TextAreaField extends TextField {
  static override readonly xtype: string = 'textareafield';

  /** One tap must not cost the user a long text: it has a clear icon only where that is asked for. */
  constructor(config: TextFieldConfig = {}) {
    super({ clearIcon: false, ...config });
    this.element.classList.add('ui-textarea');
  }

  protected override createInput(): HTMLTextAreaElement {
    return document.createElement('textarea');
  }

  protected override inputChanged(event: InputEvent): void {
    this.#grow();
    super.inputChanged(event);
  }

  protected override showValue(value: string): void {
    super.showValue(value);
    this.#grow();
  }

  /** The style sheet lays the same text out once more, and so knows how high it is. */
  #grow(): void {
    this.element.dataset.text = this.text;
  }
}
