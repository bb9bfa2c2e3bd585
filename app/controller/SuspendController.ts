import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { TaskSuspend } from 'Morlan/mobile/logic/TaskSuspend';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import { create } from 'framework/ui/factory';
import type { Panel } from 'framework/ui/Panel';
import { ReasonController } from './ReasonController';

declare module 'framework/application/Application' {
  interface Controllers {
    SuspendController: SuspendController;
  }
}

declare module 'framework/ui/ids' {
  interface Ids {
    panelsuspend: Panel;
    suspendFormContainer: Container;
    btncancel: Button;
    btnsuspendsend: Button;
  }
}

/** Lets the crew put an order aside. */
export class SuspendController extends ReasonController {
  static override readonly id: string = 'SuspendController';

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
    return create({ xtype: 'suspendPanel' });
  }

  protected buildForm(container: Container, order: Order): Promise<void> {
    return TaskSuspend.buildSuspendForm(container, order);
  }

  protected submit(): Promise<void> {
    return TaskSuspend.sendSuspend();
  }
}
