import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { text } from 'Morlan/mobile/common/Localization';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Container } from 'framework/ui/Container';
import { OrderReason } from './OrderReason';
import { isMultiActivity } from './task/orders';
import { removeTasks } from './task/removeTasks';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member has referred an order, which is about to go. The record is that of the form. */
    orderRejected: [record: DataRecord];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    taskReferResponse: AttemptOutcome;
  }
}

/** Hands an order back to the desk, which is also called rejecting it. It leaves the device at once. */
export const TaskRefer = new (class TaskRefer extends OrderReason {
  constructor() {
    super({
      name: 'Refer',
      title: 'Reject',
      formName: 'RejectFormPanel',
      mandatoryFields: ['ReferReasonCode', 'ReferReasonNotes'],
      callbackEvent: 'taskReferResponse',
      // A device that can't show such an order refers it by itself, and says why.
      valuesFor: (order) => (isMultiActivity(order) ? { ReferReasonNotes: text('MultiActivityRejectNotes') } : {}),
      carryOut({ data: { OrderNumber } }, record) {
        app.fire('orderRejected', record);
        removeTasks([OrderNumber], true);
      },
    });
  }

  /** Without an order the selected one is referred. */
  buildReferForm(container: Container, order?: Order | null): Promise<void> {
    return this.build(container, order);
  }

  sendRefer(): Promise<void> {
    return this.send();
  }
})();
