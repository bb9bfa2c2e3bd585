import { app } from 'Mobile/app';
import { suspendEntry } from 'Mobile/view/orderEntries';
import { TaskSuspend } from 'Morlan/mobile/logic/TaskSuspend';
import { create } from 'framework/ui/factory';
import type { Panel } from 'framework/ui/Panel';
import { ReasonController } from './ReasonController';

declare module 'framework/application/Application' {
  interface Controllers {
    SuspendController: SuspendController;
  }
}

/** Lets the crew put an order aside. */
export class SuspendController extends ReasonController {
  protected readonly logic = TaskSuspend;
  protected readonly panel = this.reference('#panelsuspend');
  protected readonly form = this.reference('#suspendFormContainer');
  protected readonly submitButton = this.reference('#btnsuspendsend');
  protected readonly cancelButton = this.reference('#btncancel');

  override init(): void {
    super.init();
    app.on('orderSuspended', ({ data }) => {
      if (this.isFor(data.OrderNumber)) this.panel()?.hide();
    });
  }

  protected createPanel(): Panel {
    return create({ xtype: 'entryPanel', ...suspendEntry() });
  }
}
