/*
 * Shows text or markup as its content and keeps what it was given for reading back.
 */
import { Component, type ComponentConfig } from './Component';
import type { Markup } from './markup';

export interface LabelConfig extends ComponentConfig {
  text?: string | Markup;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    label: typeof Label;
  }
}

/** A line or a paragraph of text. */
export class Label extends Component {
  static override readonly xtype: string = 'label';

  #text: string | Markup | undefined;

  constructor(config: LabelConfig = {}) {
    super(config);
    // Must follow super: #text doesn't exist before that, and writing it would throw. An empty
    // string still goes through the setter.
    if (config.text !== undefined) this.text = config.text;
  }

  get text(): string | Markup | undefined {
    return this.#text;
  }
  set text(text: string | Markup | undefined) {
    this.#text = text;
    this.setContent(text);
  }
}
