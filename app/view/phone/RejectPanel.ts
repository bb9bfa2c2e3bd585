import { text } from 'Morlan/mobile/common/Localization';
import { EntryPanel } from './EntryPanel';

/** The form by which the crew hands an order back. */
export class RejectPanel extends EntryPanel {
  constructor() {
    super({
      id: 'rejectpanel',
      title: text('RejectRequest'),
      cancelId: 'btnrejectcancel',
      submitId: 'btnrejectsend',
      entry: { xtype: 'container', id: 'rejectFormContainer', layout: 'fit' },
    });
  }
}
