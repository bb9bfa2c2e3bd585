/*
 * Shows a line of text, with the activity that it concerns above it and a button for details
 * beside it. It starts hidden, and `showMessage` sets all of its parts on each call, so nothing of
 * an earlier message is left. What the button does is up to other code.
 */
import type { Activity } from 'Mobile/model/TaskDetailModel';
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import { Container } from 'framework/ui/Container';
import { OrderLine } from './OrderLine';
import './MapMessagePanel.css';

declare module 'framework/ui/ids' {
  interface Ids {
    mapmessagecontainer: MapMessagePanel;
    mapmessageactivity: OrderLine;
    mapmessagepanel: Component;
    detailsbutton: Button;
  }
}

/** Says over the map what no marker can show. */
export class MapMessagePanel extends Container {
  readonly #activity: OrderLine;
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
        {
          xtype: 'container',
          flex: 1,
          items: [new OrderLine({ itemId: 'mapmessageactivity' }), { xtype: 'component', itemId: 'mapmessagepanel' }],
        },
        { xtype: 'button', itemId: 'detailsbutton', ui: 'primary', text: text('ButtonDetails') },
      ],
    });
    this.#activity = this.down('#mapmessageactivity')!;
    this.#text = this.down('#mapmessagepanel')!;
    // A status role lets screen readers announce a new text without moving the focus.
    this.#text.element.role = 'status';
    this.#button = this.down('#detailsbutton')!;
  }

  /** Without a message it hides. An activity that it is about is named, and its details are offered. */
  showMessage(message: string | undefined, activity?: Activity): void {
    // An empty text hides the container just as a missing one does, even if an activity is given.
    this.hidden = !message;
    // Assigned even when undefined, or the activity of the message before would still be named.
    this.#activity.record = activity;
    this.#text.setContent(message);
    this.#button.hidden = !activity;
  }
}
