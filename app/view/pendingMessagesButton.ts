import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { ItemConfig } from 'framework/ui/factory';
import './pendingMessagesButton.css';

declare module 'framework/ui/ids' {
  interface Ids {
    btnpendingqueuemessage: Button;
  }
}

/** Shows how many messages still have to reach the server, and whether that can be reached. It does nothing. */
export const pendingMessagesButton = (): ItemConfig => ({
  xtype: 'button',
  id: 'btnpendingqueuemessage',
  docked: 'right',
  iconCls: 'kep-icon-sync',
  badgeText: '0',
  badgeCls: 'm-no-message-waits',
  label: text('PendingMessages'),
});
