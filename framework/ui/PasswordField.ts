import { TextField, type TextFieldConfig } from './TextField';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    passwordfield: new (config: Omit<TextFieldConfig, 'inputType'>) => PasswordField;
  }
}

/** One line of text that nobody can read over the user's shoulder. */
export class PasswordField extends TextField {
  static override readonly xtype: string = 'passwordfield';

  protected override createInput(): HTMLInputElement {
    const input = document.createElement('input');
    input.type = 'password';
    return input;
  }

  /** Undoing would bring back a password that was removed, for whoever holds the device by then. */
  protected override inputChanging(event: InputEvent): void {
    if (event.inputType.startsWith('history')) event.preventDefault();
    super.inputChanging(event);
  }
}
