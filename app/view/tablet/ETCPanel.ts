/*
 * Supplies the body of an `EntryPanel`: a centred label and time field that can scroll. The title
 * bar and both buttons are made by `EntryPanel` from the title and ids given here; without a
 * `submitText` it uses its common one.
 */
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
      submitId: 'btnETCSubmit',
      cancelId: 'btnETCCancel',
      entry: {
        xtype: 'container',
        layout: 'vbox',
        align: 'center',
        pack: 'center',
        scrollable: 'vertical',
        padding: 16,
        items: [{ xtype: 'label', id: 'etcLabel', text: text('ETCLabel') }, new EstimatedTimeField()],
      },
    });
  }
}
