/*
 * Ties the entry form that it inherits to `TaskSuspend` and to the fields and buttons of one
 * panel, and hides that panel once the order is reported as suspended.
 */
import { app } from 'Mobile/app';
import { suspendEntry } from 'Mobile/view/orderEntries';
import { TaskSuspend } from 'Morlan/mobile/logic/TaskSuspend';
import { EntryFormController } from './EntryFormController';

declare module 'framework/application/Application' {
  interface Controllers {
    SuspendController: SuspendController;
  }
}

/** Lets the crew put an order aside. */
export class SuspendController extends EntryFormController {
  protected readonly entry = suspendEntry;
  protected readonly logic = TaskSuspend;
  protected readonly panel = this.reference('#panelsuspend');
  protected readonly form = this.reference('#suspendFormContainer');
  protected readonly submitButton = this.reference('#btnsuspendsend');
  protected readonly cancelButton = this.reference('#btncancel');

  override init(): void {
    super.init();
    // The event can name another order than the one in the panel, which then stays open.
    app.on('orderSuspended', ({ data }) => {
      if (this.isFor(data.OrderNumber)) this.panel()?.hide();
    });
  }
}
