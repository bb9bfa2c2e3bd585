/*
 * Groups components in a native fieldset, with a legend on top if there is a title.
 */
import { Container, type ContainerConfig } from './Container';
import { showText } from './markup';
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

  constructor(config: FieldSetConfig = {}) {
    super(config);
    this.element.classList.add('ui-fieldset');
    // An empty title counts as none, so no blank legend appears.
    if (!config.title) return;
    const title = document.createElement('legend');
    showText(title, config.title);
    this.element.prepend(title);
  }

  protected override createElement(): HTMLElement {
    return document.createElement('fieldset');
  }

  protected override applyDisabled(disabled: boolean): void {
    // The browser then disables the controls inside by itself, and each keeps its own disabled
    // flag for when the set is enabled again.
    (this.element as HTMLFieldSetElement).disabled = disabled;
  }
}
