import { app } from 'Mobile/app';
import { isSwitchingStep, type Order } from 'Mobile/model/TaskDetailModel';
import { Workflow } from 'Morlan/mobile/common/Workflow';
import type { ScreenLayout } from 'Morlan/mobile/common/workflow/stateTables';
import { isMultiActivity } from 'Morlan/mobile/logic/task/orders';
import { Controller } from 'framework/application/Controller';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The order that is worked has come to another state, which is shown like this. */
    workFlowUpdated: [layout: ScreenLayout];
    /** The crew goes on with the active order. */
    resumedWorkFlow: [order: Order];
  }
}

/** Has the screen follow the work on an order. */
export class WorkFlowController extends Controller {
  override init(): void {
    app.on('nextOperation', (order) => this.#show(order));
    app.on('resumeWorkflow', (order) => {
      this.#show(order);
      app.fire('resumedWorkFlow', order);
    });
  }

  /** Dollar signs keep the ids of switching steps apart from the order codes of a deployment. */
  getWorkFlowDefinitionId(order: Order): string | null {
    const { SimpleWorkflow, OrderClass, OrderCode } = order.data;
    if (isMultiActivity(order)) return `MULTIPLE_ACTIVITY_ORDER_${SimpleWorkflow ? 'SIMPLE' : 'NOT_SIMPLE'}`;
    return isSwitchingStep(order.data) ? `$${OrderCode}${OrderClass}$` : OrderCode;
  }

  #show(order: Order): void {
    const layout = Workflow.layoutOf(this.getWorkFlowDefinitionId(order), order.data.MyOrderState);
    app.fire('workFlowUpdated', layout);
  }
}
