import { Container, type ContainerConfig } from './Container';
import './Toolbar.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    toolbar: typeof Toolbar;
  }
}

/**
 * A row of buttons and the like; a column when it is docked to the left or right. Items docked to its left
 * and right stand at its ends, and the others then in its middle.
 */
export class Toolbar extends Container {
  static override readonly xtype: string = 'toolbar';

  constructor(config: ContainerConfig = {}) {
    const isUpright = config.docked === 'left' || config.docked === 'right';
    super({ layout: isUpright ? 'vbox' : 'hbox', align: 'center', ...config });
    this.element.classList.add('ui-toolbar', 'ui-inverse');
  }
}
