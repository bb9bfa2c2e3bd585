import type { Order } from 'Mobile/model/TaskDetailModel';
import { TaskRefer } from 'Morlan/mobile/logic/TaskRefer';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import { create } from 'framework/ui/factory';
import type { Panel } from 'framework/ui/Panel';
import { ReasonController } from './ReasonController';

declare module 'framework/application/Application' {
  interface Controllers {
    RejectController: RejectController;
  }
}

declare module 'framework/ui/ids' {
  interface Ids {
    rejectpanel: Panel;
    rejectFormContainer: Container;
    btnrejectcancel: Button;
    btnrejectsend: Button;
  }
}

/** Lets the crew hand an order back to the desk. */
export class RejectController extends ReasonController {
  static override readonly id: string = 'RejectController';

  protected readonly logic = TaskRefer;
  protected readonly panel = this.reference('#rejectpanel');
  protected readonly form = this.reference('#rejectFormContainer');
  protected readonly submitButton = this.reference('#btnrejectsend');
  protected readonly cancelButton = this.reference('#btnrejectcancel');

  protected createPanel(): Panel {
    return create({ xtype: 'rejectPanel' });
  }

  protected buildForm(container: Container, order: Order): Promise<void> {
    return TaskRefer.buildReferForm(container, order);
  }

  protected submit(): Promise<void> {
    return TaskRefer.sendRefer();
  }
}
