import { Panel, type PanelConfig } from 'framework/ui/Panel';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    floatingPanelBase: typeof FloatingPanelBase;
  }
}

/** What the floating panels of the screens are built on, so that all of them can be found and hidden at once. */
export class FloatingPanelBase extends Panel {
  static override readonly xtype: string = 'floatingPanelBase';

  constructor(config: PanelConfig = {}) {
    super({
      modal: true,
      width: '70%',
      height: '70%',
      left: '15%',
      top: '15%',
      layout: 'fit',
      ...config,
    });
  }
}
