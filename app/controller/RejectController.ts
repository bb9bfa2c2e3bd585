import { rejectEntry } from 'Mobile/view/orderEntries';
import { TaskRefer } from 'Morlan/mobile/logic/TaskRefer';
import { confirmsLossOfDrafts } from 'Morlan/mobile/logic/update/completion';
import { EntryFormController } from './EntryFormController';

declare module 'framework/application/Application' {
  interface Controllers {
    RejectController: RejectController;
  }
}

/** Lets the crew hand an order back to the desk. */
export class RejectController extends EntryFormController {
  protected readonly entry = rejectEntry;
  protected readonly logic = TaskRefer;
  protected readonly panel = this.reference('#rejectpanel');
  protected readonly form = this.reference('#rejectFormContainer');
  protected readonly submitButton = this.reference('#btnrejectsend');
  protected readonly cancelButton = this.reference('#btnrejectcancel');

  /** The order leaves the device with all that the crew has begun about it. */
  protected override async submit(): Promise<void> {
    const { subject } = this.logic.session;
    if (!subject || !(await confirmsLossOfDrafts(subject.order))) return;
    // Meanwhile the desk can have taken the order back, and the crew have turned to another one.
    if (this.logic.session.subject === subject) await super.submit();
  }
}
