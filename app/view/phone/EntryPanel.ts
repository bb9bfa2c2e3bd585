import type { EntryPanelConfig } from 'Mobile/view/orderEntries';
import { text } from 'Morlan/mobile/common/Localization';
import { Panel } from 'framework/ui/Panel';
import './EntryPanel.css';

/** A whole screen that slides up over the others, for something to be filled in and sent. */
export class EntryPanel extends Panel {
  constructor({ title, cancelId, submitId, submitText, entry, ...config }: EntryPanelConfig) {
    super({
      cls: 'm-phone-entry-form',
      modal: true,
      isSteady: true,
      slide: 'bottom',
      top: 0,
      right: 0,
      bottom: 0,
      left: 0,
      layout: 'fit',
      items: [
        { xtype: 'titlebar', docked: 'top', title },
        entry,
        {
          xtype: 'toolbar',
          docked: 'bottom',
          cls: 'm-action-toolbar',
          pack: 'center',
          items: [
            {
              xtype: 'container',
              cls: 'ui-equal m-entry-buttons',
              items: [
                ...(cancelId
                  ? [{ xtype: 'button', id: cancelId, ui: 'secondary', text: text('Cancel') } as const]
                  : []),
                { xtype: 'button', id: submitId, ui: 'hero', text: submitText ?? text('ButtonSubmit') },
              ],
            },
          ],
        },
      ],
      ...config,
    });
  }
}
