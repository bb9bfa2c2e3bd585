import { Component, type ComponentConfig, type ComponentEvents } from './Component';
import './Image.css';

export interface ImageConfig extends ComponentConfig {
  /** An address, or the picture itself as `data:` text. */
  src?: string;
  /** What the picture does in a box of other proportions: shows whole, covers it, or shows whole but never enlarged. */
  fit?: 'contain' | 'cover' | 'scale-down';
  /** What a screen reader says of the picture; nothing for one that only decorates. */
  label?: string;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    image: typeof Image;
  }
}

export type ImageEvents<Self> = ComponentEvents<Self> & {
  load: [image: Self];
  /** There is no such picture, or it can't be shown. */
  error: [image: Self];
};

/** A picture. */
export class Image extends Component {
  declare readonly events: ImageEvents<this>;
  static override readonly xtype: string = 'image';

  declare readonly element: HTMLImageElement;

  constructor(config: ImageConfig = {}) {
    super(config);
    const { element } = this;
    element.classList.add('ui-image');
    element.alt = config.label ?? '';
    element.decoding = 'async';
    if (config.fit) element.style.objectFit = config.fit;
    element.addEventListener('load', () => this.fire('load', this));
    element.addEventListener('error', () => this.fire('error', this));
    if (config.src) this.src = config.src;
  }

  protected override createElement(): HTMLElement {
    return document.createElement('img');
  }

  get src(): string {
    return this.element.getAttribute('src') ?? '';
  }
  /** An empty text leaves the box empty. */
  set src(src: string) {
    if (src) this.element.src = src;
    else this.element.removeAttribute('src');
  }
}
