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
  /** The server may make another kind of order of it on the way. It ends in the workflow that it has begun. */
  #begun: { order: Order; workflowId: string | null } | undefined;

  override init(): void {
    app.on('nextOperation', (order) => {
      const { workflowId } = this.#begun?.order === order ? this.#begun : this.#begin(order);
      app.fire('workFlowUpdated', Workflow.nextState(workflowId));
    });
    app.on('resetWorkFlow', (order) => Workflow.resetState(this.#begin(order).workflowId));
    app.on('resumeWorkflow', (order) => {
      const layout = Workflow.resumeState(this.#begin(order).workflowId, order.data.MyOrderState);
      app.fire('workFlowUpdated', layout);
      app.fire('resumedWorkFlow', order);
    });
  }

  /** Dollar signs keep the ids of switching steps apart from the order codes of a deployment. */
  getWorkFlowDefinitionId(order: Order): string | null {
    const { SimpleWorkflow, OrderClass, OrderCode } = order.data;
    if (isMultiActivity(order)) return `MULTIPLE_ACTIVITY_ORDER_${SimpleWorkflow ? 'SIMPLE' : 'NOT_SIMPLE'}`;
    return isSwitchingStep(order.data) ? `$${OrderCode}${OrderClass}$` : OrderCode;
  }

  #begin(order: Order) {
    this.#begun = { order, workflowId: this.getWorkFlowDefinitionId(order) };
    return this.#begun;
  }
}
