import { Container, type ContainerConfig } from 'framework/ui/Container';
import type { Item } from 'framework/ui/factory';
import logo from 'resources/images/logo.svg';
import './TovFrame.css';

export interface TovFrameConfig extends ContainerConfig {
  contentCls?: string;
  contentItems?: Item[];
  navigationItems?: Item[];
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    tovframe: typeof TovFrame;
  }
}

/** The product's face: its logo, a content area, and a rail of buttons at the left, which shows once it has some. */
export class TovFrame extends Container {
  static override readonly xtype: string = 'tovframe';

  readonly #content: Container;
  readonly #navigation: Container;

  constructor({ contentCls, contentItems, navigationItems, ...config }: TovFrameConfig = {}) {
    super(config);
    this.addCls('kep-frame');
    this.add({ xtype: 'image', cls: 'kep-frame-logo', src: logo, label: 'Oxvale Trekwell' });
    this.#content = this.add({ xtype: 'container', cls: 'kep-frame-content' });
    this.#navigation = this.add({ xtype: 'toolbar', cls: 'kep-frame-navigation-toolbar', docked: 'left' });
    this.contentCls = contentCls;
    this.contentItems = contentItems;
    this.navigationItems = navigationItems;
  }

  /** Adds a style class to the content area. */
  set contentCls(names: string | undefined) {
    if (names) this.#content.addCls(names);
  }

  /** Takes the place of what the content area held, which is destroyed. */
  set contentItems(items: Item[] | undefined) {
    this.#content.removeAll({ destroy: true });
    if (items) this.#content.add(...items);
  }

  /** Adds to the rail. */
  set navigationItems(items: Item[] | undefined) {
    if (items) this.#navigation.add(...items);
  }
}
