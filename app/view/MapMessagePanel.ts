import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import { Container } from 'framework/ui/Container';
import './MapMessagePanel.css';

declare module 'framework/ui/ids' {
  interface Ids {
    mapmessagecontainer: MapMessagePanel;
    mapmessagepanel: Component;
    detailsbutton: Button;
  }
}

/** Says over the map what no marker can show. */
export class MapMessagePanel extends Container {
  readonly #text: Component;
  readonly #button: Button;

  constructor() {
    super({
      id: 'mapmessagecontainer',
      cls: 'm-map-message',
      layout: 'hbox',
      align: 'center',
      hidden: true,
      items: [
        { xtype: 'component', itemId: 'mapmessagepanel', flex: 1 },
        { xtype: 'button', itemId: 'detailsbutton', ui: 'primary', text: text('ButtonDetails') },
      ],
    });
    this.#text = this.down('#mapmessagepanel')!;
    this.#text.element.role = 'status';
    this.#button = this.down('#detailsbutton')!;
  }

  /** Without a message it hides. */
  showMessage(message: string | undefined, hasDetails = false): void {
    this.hidden = !message;
    this.#text.setContent(message);
    this.#button.hidden = !hasDetails;
  }
}
