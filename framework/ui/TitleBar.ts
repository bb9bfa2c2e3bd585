import type { ContainerConfig } from './Container';
import { type Markup, showText } from './markup';
import { Toolbar } from './Toolbar';

export interface TitleBarConfig extends ContainerConfig {
  title?: string | Markup;
  /** Where the title stands: in the middle of the bar, or `start`, right after the items on the left. */
  pack?: 'start' | 'center';
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    titlebar: typeof TitleBar;
  }
}

/** The top of a screen or panel: its title between the items docked to the left and right of the bar. */
export class TitleBar extends Toolbar {
  static override readonly xtype: string = 'titlebar';

  readonly heading = document.createElement('h1');
  #title: string | Markup = '';

  constructor(config: TitleBarConfig = {}) {
    super({ pack: 'center', ...config });
    this.element.classList.add('ui-titlebar', `ui-title-${config.pack ?? 'center'}`);
    this.body.append(this.heading);
    if (config.title) this.title = config.title;
  }

  get title(): string | Markup {
    return this.#title;
  }
  set title(title: string | Markup) {
    this.#title = title;
    showText(this.heading, title);
  }
}
