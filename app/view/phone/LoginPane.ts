/*
 * Fills the common sign-in card with the shared sign-in items: the notice, the fields, a row with
 * the remember-me box and the link to the server's address, and the button. SignInCard puts the
 * mark and title above them and the foot below.
 */
import { emergencyNotice, serverInfoLink, signInButton, signInFields } from 'Mobile/view/signInItems';
import { text } from 'Morlan/mobile/common/Localization';
import type { CheckboxField } from 'framework/ui/CheckboxField';
import { SignInCard } from './SignInCard';

declare module 'framework/ui/ids' {
  interface Ids {
    /**
     * Must match the `id` of the checkbox below. The declaration is for the compiler and creates
     * no component.
     */
    chkrememberme: CheckboxField;
  }
}

/** The phone's sign-in card. */
export class LoginPane extends SignInCard {
  constructor() {
    super({
      id: 'loginpane',
      items: [
        emergencyNotice(),
        { xtype: 'fieldset', items: signInFields() },
        {
          xtype: 'container',
          layout: 'hbox',
          pack: 'between',
          align: 'center',
          cls: 'm-phone-signin-choices',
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
