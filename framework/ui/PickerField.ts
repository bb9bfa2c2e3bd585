import { Field, type FieldConfig } from './Field';
import { type Markup, showText } from './markup';
import './PickerField.css';

export interface PickerFieldConfig extends FieldConfig {
  /** Stands in the field while it holds nothing, and names it where it has no label. */
  placeholder?: string;
}

/** Shows what it holds, and opens something to change it: at a tap, or by the keys that a select field opens by. */
export abstract class PickerField<Value = any> extends Field<Value> {
  static override readonly xtype: string = 'pickerfield';

  readonly #placeholder: string;

  constructor(config: PickerFieldConfig) {
    super(config);
    this.#placeholder = config.placeholder ?? '';
    if (!config.label) this.input.ariaLabel = this.#placeholder;
    this.input.addEventListener('click', () => {
      if (!this.readOnly) this.showPicker();
    });
  }

  protected override createInput(): HTMLButtonElement {
    const button = document.createElement('button');
    button.type = 'button';
    button.className = 'ui-select';
    button.role = 'combobox';
    button.ariaHasPopup = 'dialog';
    button.ariaExpanded = 'false';
    return button;
  }

  /** Lets the user choose. */
  abstract showPicker(): void;

  /** Without a text, the placeholder shows. */
  protected showChoice(text: string | Markup | undefined): void {
    showText(this.input, text ?? this.#placeholder);
    this.input.classList.toggle('ui-empty', text === undefined);
  }

  protected override keyPressed(event: KeyboardEvent): void {
    if (event.key !== 'ArrowDown') return;
    event.preventDefault();
    this.input.click();
  }
}
