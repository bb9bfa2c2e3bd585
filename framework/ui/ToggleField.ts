import { CheckboxField, type CheckboxFieldConfig } from './CheckboxField';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    togglefield: CheckboxFieldConfig;
  }
}

/** A switch, on or off: true or false. */
export class ToggleField extends CheckboxField {
  static override readonly xtype: string = 'togglefield';

  constructor(config: CheckboxFieldConfig = {}) {
    super({ labelAlign: 'left', ...config });
  }

  protected override createInput(): HTMLElement {
    const input = super.createInput();
    input.role = 'switch';
    return input;
  }
}
