import { signInButton, signInFields } from 'Mobile/view/signInItems';
import { text } from 'Morlan/mobile/common/Localization';
import { TovFrame } from 'Morlan/ux/TovFrame';
import type { Container } from 'framework/ui/Container';
import 'Morlan/ux/frameCard.css';
import './LoginPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    loginpane: Container;
  }
}

/** The tablet's sign-in card. */
export class LoginPane extends TovFrame {
  constructor() {
    super({
      id: 'loginpane',
      cls: 'kep-frame-card',
      contentItems: [
        { xtype: 'label', cls: 'm-signin-welcome', text: text('SignInWelcome') },
        {
          xtype: 'panel',
          cls: 'm-signin-form',
          items: [
            ...signInFields(),
            signInButton(),
            { xtype: 'label', id: 'kep-signin-server-info', text: text('ServerInfo'), hidden: true },
          ],
        },
      ],
    });
  }
}
