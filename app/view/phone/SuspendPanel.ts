import { text } from 'Morlan/mobile/common/Localization';
import { EntryPanel } from './EntryPanel';

/** The form by which the crew puts an order aside. */
export class SuspendPanel extends EntryPanel {
  constructor() {
    super({
      id: 'panelsuspend',
      title: text('SuspendRequest'),
      cancelId: 'btncancel',
      submitId: 'btnsuspendsend',
      entry: { xtype: 'container', id: 'suspendFormContainer', layout: 'fit' },
    });
  }
}
