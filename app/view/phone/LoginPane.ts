import { serverInfoLink, signInButton, signInFields } from 'Mobile/view/signInItems';
import { text } from 'Morlan/mobile/common/Localization';
import { SignInCard } from './SignInCard';

/** The phone's sign-in card. */
export class LoginPane extends SignInCard {
  constructor() {
    super({
      id: 'loginpane',
      items: [
        { xtype: 'fieldset', items: signInFields() },
        {
          xtype: 'container',
          layout: 'hbox',
          pack: 'between',
          align: 'center',
          items: [
            { xtype: 'checkboxfield', id: 'chkrememberme', label: text('RememberMe') },
            serverInfoLink('ServerAddressLabel'),
          ],
        },
        signInButton(),
      ],
    });
  }
}
