import { app } from 'Mobile/app';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import type { Container } from 'framework/ui/Container';
import { OrderReason } from './OrderReason';
import { TaskPersist } from './TaskPersist';
import { clearActiveOrder } from './task/transitions';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member has put an order aside. If it was the active one, it still is. */
    orderSuspended: [order: Order];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    taskSuspendResponse: AttemptOutcome;
  }
}

/** Puts an order aside. It stays on the device as one that isn't begun. */
export const TaskSuspend = new (class TaskSuspend extends OrderReason {
  constructor() {
    super({
      name: 'Suspend',
      title: 'Suspend',
      formName: 'SuspendFormPanel',
      mandatoryFields: ['SuspendReasonCode', 'SuspendReasonNotes'],
      callbackEvent: 'taskSuspendResponse',
      carryOut(order) {
        order.set({ WasSuspended: true, MyOrderState: ORDER_STATE.DISPATCHED });
        app.fire('orderSuspended', order);
        if (getStore('CurrentOrderStateStore').isActiveOrder(order.data.OrderNumber)) clearActiveOrder();
        TaskPersist.flush();
      },
    });
  }

  /** Without an order the selected one is suspended. */
  buildSuspendForm(container: Container, order?: Order | null): Promise<void> {
    return this.build(container, order);
  }

  sendSuspend(): Promise<void> {
    return this.send();
  }
})();
