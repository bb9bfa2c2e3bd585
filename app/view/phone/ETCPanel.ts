import { estimatedTimeEntry } from 'Mobile/view/orderEntries';
import { EntryPanel } from './EntryPanel';
import './ETCPanel.css';

/** Asks how long an order will still take. */
export class ETCPanel extends EntryPanel {
  constructor() {
    super(estimatedTimeEntry());
  }
}
