import { suspendEntry } from 'Mobile/view/orderEntries';
import { EntryPanel } from './EntryPanel';

/** The form by which the crew puts an order aside. */
export class SuspendPanel extends EntryPanel {
  constructor() {
    super(suspendEntry());
  }
}
