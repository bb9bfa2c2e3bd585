import { Component, type ComponentConfig } from './Component';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    spacer: typeof Spacer;
  }
}

/** Empty room in a bar or a box: as wide as it is told to be, or what the other items leave. */
export class Spacer extends Component {
  static override readonly xtype: string = 'spacer';

  constructor(config: ComponentConfig = {}) {
    super(config.width === undefined ? { flex: 1, ...config } : config);
  }
}
