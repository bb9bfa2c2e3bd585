import { Container, type ContainerConfig } from './Container';
import { type Markup, showText } from './markup';
import './FieldSet.css';

export interface FieldSetConfig extends ContainerConfig {
  title?: string;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    fieldset: typeof FieldSet;
  }
}

/** Fields that belong together, under a common title. */
export class FieldSet extends Container {
  static override readonly xtype: string = 'fieldset';

  #title: HTMLElement | undefined;

  constructor(config: FieldSetConfig = {}) {
    super(config);
    this.element.classList.add('ui-fieldset');
    if (config.title) this.title = config.title;
  }

  protected override createElement(): HTMLElement {
    return document.createElement('fieldset');
  }

  protected override applyDisabled(disabled: boolean): void {
    (this.element as HTMLFieldSetElement).disabled = disabled;
  }

  get title(): string {
    return this.#title?.textContent ?? '';
  }
  set title(title: string | Markup) {
    if (!this.#title) {
      this.#title = document.createElement('legend');
      this.element.prepend(this.#title);
    }
    showText(this.#title, title);
  }
}
