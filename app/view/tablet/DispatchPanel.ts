/*
 * One panel with two faces: a question with two buttons, or a message of success with an icon.
 * `ask` and `tellSuccess` both go through `#show`, which sets all three parts, so either may
 * follow the other. One of them has to be called before the panel is seen, since at first the
 * label is empty and neither icon nor buttons are hidden.
 */
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import type { Container } from 'framework/ui/Container';
import type { Label } from 'framework/ui/Label';
import { Panel } from 'framework/ui/Panel';
import './DispatchPanel.css';

declare module 'framework/ui/ids' {
  interface Ids {
    selfdispatchpanel: DispatchPanel;
    confirmMessageLbl: Label;
    statusiconContainer: Component;
    btnContainer: Container;
    confirmcancelbtn: Button;
    confirmdispatchbtn: Button;
  }
}

/** Asks whether the crew member wants an order, and says when it is theirs. */
export class DispatchPanel extends Panel {
  readonly #message: Label;
  readonly #icon: Component;
  readonly #buttons: Container;

  constructor() {
    super({
      id: 'selfdispatchpanel',
      cls: 'm-dispatch-panel',
      layer: 'panel',
      width: 400,
      items: [
        { xtype: 'label', id: 'confirmMessageLbl' },
        { xtype: 'component', id: 'statusiconContainer', cls: 'ui-icon kep-sd-status-good' },
        {
          xtype: 'container',
          id: 'btnContainer',
          layout: 'hbox',
          items: [
            { xtype: 'button', id: 'confirmcancelbtn', ui: 'secondary', flex: 1, text: text('Cancel') },
            { xtype: 'button', id: 'confirmdispatchbtn', ui: 'hero', flex: 1, text: text('ButtonDispatch') },
          ],
        },
      ],
    });
    // The children can be looked up only after `super` has built them from the items.
    this.#message = this.down('#confirmMessageLbl')!;
    this.#icon = this.down('#statusiconContainer')!;
    this.#buttons = this.down('#btnContainer')!;
  }

  /**
   * An emergency changes the wording only; the buttons and their ids stay the same.
   */
  ask(isEmergency: boolean): void {
    this.#show(text(isEmergency ? 'DispatchEmergencyOrderConfirmationMsg' : 'DispatchOrderConfirmationMsg'), true);
  }

  /**
   * Leaves no button in the panel, so closing it is up to the caller.
   */
  tellSuccess(): void {
    this.#show(text('DispatchSuccess'), false);
  }

  /**
   * Icon and buttons exclude each other: true hides the icon and shows the buttons, false does the
   * reverse.
   */
  #show(message: string, isQuestion: boolean): void {
    this.#message.text = message;
    this.#icon.hidden = isQuestion;
    this.#buttons.hidden = !isQuestion;
  }
}
