/*
 * Turns an entry config into a full screen panel: a bar with the title, the entry below it, and a
 * bottom toolbar with the submit button, preceded by Cancel if there is a `cancelId`. The buttons
 * get their ids here but no handlers.
 */
import { FullScreenPanel } from 'Mobile/view/FullScreenPanel';
import type { EntryPanelConfig } from 'Mobile/view/orderEntries';
import { text } from 'Morlan/mobile/common/Localization';
import { orderBar } from './orderBar';
import './EntryPanel.css';

/** Has something filled in and sent. */
export class EntryPanel extends FullScreenPanel {
  constructor({ title, cancelId, submitId, submitText, entry, ...config }: EntryPanelConfig) {
    // The rest of the config is spread last, so a `cls` from the caller would replace
    // `m-phone-entry-form`, not add to it.
    super({
      cls: 'm-phone-entry-form',
      isSteady: true,
      items: [
        orderBar({ title }),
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
