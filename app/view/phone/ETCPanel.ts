import { EstimatedTimeField } from 'Mobile/view/EstimatedTimeField';
import { text } from 'Morlan/mobile/common/Localization';
import { EntryPanel } from './EntryPanel';
import './ETCPanel.css';

/** Asks how long an order will still take. */
export class ETCPanel extends EntryPanel {
  constructor() {
    super({
      id: 'panelETC',
      title: text('ETCTitle'),
      cancelId: 'btnETCCancel',
      submitId: 'btnETCSubmit',
      entry: {
        xtype: 'container',
        layout: 'vbox',
        align: 'center',
        scrollable: 'vertical',
        padding: 16,
        items: [{ xtype: 'label', id: 'etcLabel', text: text('ETCLabel') }, new EstimatedTimeField()],
      },
    });
  }
}
