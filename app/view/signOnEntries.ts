import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import type { Panel } from 'framework/ui/Panel';
import type { EntryPanelConfig } from './orderEntries';

declare module 'framework/ui/ids' {
  interface Ids {
    extendedlogonpanel: Panel;
    extendedlogonformcontainer: Container;
    btnextendedlogonsend: Button;
    extendedlogoffpanel: Panel;
    extendedlogoffformcontainer: Container;
    btnextendedlogoffsend: Button;
    btnextendedlogoffcancel: Button;
  }
}

// The forms with which a day begins and ends.

/** Without it there is no way on, so it can't be cancelled. */
export const logOnEntry = (): EntryPanelConfig => ({
  id: 'extendedlogonpanel',
  submitId: 'btnextendedlogonsend',
  entry: { xtype: 'container', id: 'extendedlogonformcontainer', layout: 'card' },
});

export const logOffEntry = (): EntryPanelConfig => ({
  id: 'extendedlogoffpanel',
  cancelId: 'btnextendedlogoffcancel',
  submitId: 'btnextendedlogoffsend',
  entry: { xtype: 'container', id: 'extendedlogoffformcontainer', layout: 'card' },
});
