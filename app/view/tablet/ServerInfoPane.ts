/*
 * Lays out a card with a title bar over three field sets: the server's fields, the items for
 * sending logs, and the build. The whole card is one configuration handed to the constructor of
 * TovFrame, with the first two lists coming from serverFields() and sendLogItems(). The buttons
 * carry ids but no handlers, and the build has a label but no value yet.
 */
import { sendLogItems, serverFields } from 'Mobile/view/signInItems';
import { text } from 'Morlan/mobile/common/Localization';
import { TovFrame } from 'Morlan/ux/TovFrame';
import type { DisplayField } from 'framework/ui/DisplayField';
import type { FieldSet } from 'framework/ui/FieldSet';
import 'Morlan/ux/frameCard.css';
import './ServerInfoPane.css';

/**
 * Types alone, with no effect at run time. The keys repeat ids from the configuration below, so an
 * id has to change in both places.
 */
declare module 'framework/ui/ids' {
  interface Ids {
    applicationfields: FieldSet;
    applicationbuild: DisplayField;
  }
}

/** The tablet's card with the address of the server. */
export class ServerInfoPane extends TovFrame {
  constructor() {
    super({
      id: 'serverinfopane',
      cls: 'kep-frame-card m-tablet-server-info-pane',
      contentItems: [
        {
          xtype: 'panel',
          items: [
            {
              xtype: 'titlebar',
              id: 'serverinfoTitle',
              docked: 'top',
              title: text('ServerInfo'),
              items: [
                {
                  xtype: 'button',
                  id: 'serverinfobackbtn',
                  docked: 'left',
                  iconCls: 'kep-icon-chevron-left',
                  text: text('ButtonBack'),
                },
                { xtype: 'button', id: 'serverinfoeditbtn', docked: 'right', text: text('ButtonEdit') },
              ],
            },
            { xtype: 'fieldset', id: 'serverfields', items: serverFields() },
            { xtype: 'fieldset', id: 'diagnosticsfields', items: sendLogItems() },
            {
              xtype: 'fieldset',
              id: 'applicationfields',
              items: [{ xtype: 'displayfield', id: 'applicationbuild', label: text('Build'), labelAlign: 'left' }],
            },
          ],
        },
      ],
    });
  }
}
