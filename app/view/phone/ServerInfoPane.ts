/*
 * Builds the card for the server's address from the shared server fields, with one field of the
 * phone's own put among them. A title bar with back and edit buttons stands above the fields, and
 * the log-sending items follow in a fieldset of their own. The toolbar with Cancel and Done starts
 * hidden, and nothing in this class shows it.
 */
import { AS_TYPED, sendLogItems, serverFields } from 'Mobile/view/signInItems';
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import type { TextField } from 'framework/ui/TextField';
import type { Toolbar } from 'framework/ui/Toolbar';
import { backButton } from './backButton';
import './ServerInfoPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    serversecureprotocoltext: TextField;
    /**
     * Hides or shows both buttons at once, since they lie inside it.
     */
    serverinfobtncontainer: Toolbar;
    serverinfodonebtn: Button;
    serverinfocancelbtn: Button;
  }
}

/** The phone's card with the address of the server. */
export class ServerInfoPane extends Container {
  constructor() {
    // `splice` below changes this very array, so the code relies on `serverFields()` giving one
    // that nobody else uses. The work can come before `super()` because it doesn't touch `this`.
    const fields = serverFields();
    const secureProtocol = fields.findIndex(({ id }) => id === 'serversecureprotocol');
    // Puts a disabled text field right after `serversecureprotocol`: if that is at index 2, the
    // new one lands at 3 and the rest move up. Were the id not found, -1 + 1 would put it at 0,
    // ahead of the other fields. `AS_TYPED` comes last, so its settings win over those above it.
    fields.splice(secureProtocol + 1, 0, {
      xtype: 'textfield',
      id: 'serversecureprotocoltext',
      label: text('ServerSecureProtocol'),
      disabled: true,
      ...AS_TYPED,
    });
    super({
      id: 'serverinfopane',
      cls: 'm-phone-server-info-pane',
      layout: 'fit',
      items: [
        {
          xtype: 'titlebar',
          id: 'serverinfoTitle',
          docked: 'top',
          title: text('ServerAddressTitle'),
          items: [
            backButton({ id: 'serverinfobackbtn' }),
            { xtype: 'button', id: 'serverinfoeditbtn', docked: 'right', text: text('ButtonEdit') },
          ],
        },
        {
          xtype: 'fieldset',
          id: 'serverfields',
          scrollable: 'vertical',
          items: [...fields, { xtype: 'fieldset', id: 'diagnosticsfields', items: sendLogItems() }],
        },
        {
          xtype: 'toolbar',
          id: 'serverinfobtncontainer',
          docked: 'bottom',
          pack: 'center',
          hidden: true,
          items: [
            {
              xtype: 'container',
              cls: 'ui-equal m-server-buttons',
              items: [
                { xtype: 'button', id: 'serverinfocancelbtn', ui: 'secondary', text: text('Cancel') },
                { xtype: 'button', id: 'serverinfodonebtn', ui: 'hero', text: text('ButtonDone') },
              ],
            },
          ],
        },
      ],
    });
  }
}
