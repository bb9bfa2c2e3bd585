import { Panel, type PanelConfig } from 'framework/ui/Panel';

/** A whole screen that slides up over the others, and down again. */
export class FullScreenPanel extends Panel {
  constructor(config: PanelConfig) {
    super({ modal: true, slide: 'bottom', top: 0, right: 0, bottom: 0, left: 0, layout: 'fit', ...config });
  }
}
