import { signInButton, signInFields } from 'Mobile/view/signInItems';
import { text } from 'Morlan/mobile/common/Localization';
import { Container } from 'framework/ui/Container';
import logo from 'resources/images/logo.svg';
import mark from 'resources/images/mark.svg';
import './LoginPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    loginpane: Container;
  }
}

/** The phone's sign-in card. */
export class LoginPane extends Container {
  constructor() {
    super({
      id: 'loginpane',
      cls: 'm-phone-signin',
      scrollable: 'vertical',
      items: [
        { xtype: 'image', src: mark, cls: 'm-phone-signin-mark' },
        { xtype: 'label', itemId: 'apptitle', cls: 'm-phone-signin-title', text: text('AppTitle') },
        {
          xtype: 'fieldset',
          items: signInFields(),
        },
        {
          xtype: 'container',
          layout: 'hbox',
          pack: 'between',
          align: 'center',
          items: [
            { xtype: 'checkboxfield', id: 'chkrememberme', label: text('RememberMe') },
            { xtype: 'label', id: 'kep-signin-server-info', text: text('ServerAddressLabel'), hidden: true },
          ],
        },
        signInButton(),
        {
          xtype: 'container',
          docked: 'bottom',
          cls: 'm-phone-signin-foot',
          items: [
            { xtype: 'label', itemId: 'copyright', text: text('Copyright') },
            { xtype: 'image', src: logo, label: text('AppTitle') },
          ],
        },
      ],
    });
  }
}
