import { language } from 'framework/language';
import { Field, type FieldConfig } from './Field';
import { showText } from './markup';
import './DisplayField.css';

export interface DisplayFieldConfig extends FieldConfig {
  value?: unknown;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    displayfield: typeof DisplayField;
  }
}

/** A value that is only shown, or a label with nothing beside it. */
export class DisplayField extends Field {
  static override readonly xtype: string = 'displayfield';

  constructor(config: DisplayFieldConfig = {}) {
    super(config);
    if (config.value !== undefined) this.setSilently(config.value);
  }

  protected override createInput(): HTMLElement {
    const output = document.createElement('output');
    output.ariaLive = 'off';
    return output;
  }

  protected override toValue(value: unknown): unknown {
    return value;
  }

  protected override showValue(value: unknown): void {
    showText(this.input, value instanceof Date ? language.writeDate(value) : String(value ?? ''));
  }
}
