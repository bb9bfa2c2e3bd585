/*
 * Provides a panel that fills the screen from edge to edge around a card handed to it, and
 * separately the items that such a card holds. The panel neither checks the password nor reacts to
 * the button itself.
 */
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { Item, ItemConfig } from 'framework/ui/factory';
import { idOf } from 'framework/ui/idOf';
import type { Label } from 'framework/ui/Label';
import { Panel } from 'framework/ui/Panel';
import type { PasswordField } from 'framework/ui/PasswordField';
import { AS_TYPED } from './signInItems';
import './LockScreen.css';

declare module 'framework/ui/ids' {
  interface Ids {
    lockscreenpane: LockScreen;
    locklabel: Label;
    lockunconfirmed: Label;
    lockpassword: PasswordField;
    btnunlock: Button;
  }
}

/** What the card on the lock screen says and asks for. */
export const lockItems = (): ItemConfig[] => [
  { xtype: 'label', id: 'locklabel', text: text('PanelEmergencyMessage') },
  { xtype: 'label', id: 'lockunconfirmed', text: text('EmergencyNotConfirmed') },
  { xtype: 'passwordfield', id: 'lockpassword', placeholder: text('SignInPassword'), ...AS_TYPED },
  { xtype: 'button', id: 'btnunlock', ui: 'hero', text: text('ButtonUnlock') },
];

/** Covers all that the client shows, but for messages. */
export class LockScreen extends Panel {
  /**
   * The card has to contain an item with the id `locklabel`, as the one from `lockItems` does:
   * without it the lookup below fails.
   */
  constructor(card: Item) {
    super({
      id: 'lockscreenpane',
      layer: 'lock',
      slide: 'bottom',
      top: 0,
      right: 0,
      bottom: 0,
      left: 0,
      layout: 'fit',
      items: [card],
    });
    // The label's text serves as the accessible name of the panel. It can be found only after
    // `super`, which has put the card in.
    this.element.setAttribute('aria-labelledby', idOf(this.down('#locklabel')!.element));
  }
}
