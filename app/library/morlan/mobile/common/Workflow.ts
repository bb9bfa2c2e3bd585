import type { OrderState } from 'Mobile/model/TaskDetailModel';
import { type ScreenLayout, stateLookUp } from './workflow/stateTables';

/** Knows how the tablet shows the work on an order. */
export const Workflow = new (class Workflow {
  /** Throws if nobody has set out for the order yet. */
  layoutOf(workflowId: string | null, orderState: OrderState | undefined): ScreenLayout {
    // Most orders have no workflow of their own.
    const id = workflowId !== null && Object.hasOwn(stateLookUp, workflowId) ? workflowId : 'REGULAR';
    const layout = orderState && stateLookUp[id]![orderState.name];
    if (!layout) throw new Error(`The workflow ${id} has no state ${orderState?.name}`);
    return layout;
  }
})();
