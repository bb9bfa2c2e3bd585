/*
 * Puts a title bar, the given entry and a row of buttons into a floating panel, so that subclasses
 * pass only a config.
 */
import { FloatingPanelBase } from 'Mobile/view/FloatingPanelBase';
import type { EntryPanelConfig } from 'Mobile/view/orderEntries';
import { text } from 'Morlan/mobile/common/Localization';

/** A panel over the orders, for something to be filled in and sent. */
export class EntryPanel extends FloatingPanelBase {
  /**
   * Without a `cancelId`, as in `logOnEntry`, the row has the submit button alone. The rest of the
   * config is spread last, so it also overrides `isSteady`.
   */
  constructor({ title, submitId, submitText, cancelId, entry, ...config }: EntryPanelConfig) {
    super({
      isSteady: true,
      items: [
        { xtype: 'titlebar', docked: 'top', title },
        entry,
        {
          xtype: 'container',
          docked: 'bottom',
          cls: 'ui-equal',
          margin: '16px auto',
          items: [
            { xtype: 'button', id: submitId, ui: 'primary', text: submitText ?? text('ButtonSubmit') },
            ...(cancelId ? [{ xtype: 'button', id: cancelId, ui: 'secondary', text: text('Cancel') } as const] : []),
          ],
        },
      ],
      ...config,
    });
  }
}
