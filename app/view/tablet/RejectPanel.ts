import { rejectEntry } from 'Mobile/view/orderEntries';
import { EntryPanel } from './EntryPanel';

/** The form by which the crew hands an order back. */
export class RejectPanel extends EntryPanel {
  constructor() {
    super(rejectEntry());
  }
}
