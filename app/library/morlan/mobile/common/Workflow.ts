import type { OrderState } from 'Mobile/model/TaskDetailModel';
import { type ScreenLayout, stateLookUp } from './workflow/stateTables';

const SELECT = 'select';

/**
 * Knows how far the order is that is worked at the moment, for each workflow, and how the tablet shows that. All orders
 * of one workflow share a state: whoever begins another order resets it.
 */
export const Workflow = new (class Workflow {
  readonly #states = new Map<string, string>();

  /** Goes on to the next state. After `complete` the workflow is free for another order at once. */
  nextState(workflowId: string | null): ScreenLayout {
    const states = Object.keys(tableOf(workflowId));
    return this.#enter(workflowId, states[states.indexOf(this.getCurrentState(workflowId)) + 1]!);
  }

  /** Takes up an order where the crew left it. Throws if it isn't under way. */
  resumeState(workflowId: string | null, orderState: OrderState | undefined): ScreenLayout {
    const isAtForms = orderState?.name === 'onsite' && 'update' in tableOf(workflowId);
    return this.#enter(workflowId, isAtForms ? 'update' : String(orderState?.name));
  }

  resetState(workflowId: string | null): void {
    this.#states.set(idOf(workflowId), SELECT);
  }

  getCurrentState(workflowId: string | null): string {
    return this.#states.get(idOf(workflowId)) ?? SELECT;
  }

  #enter(workflowId: string | null, state: string): ScreenLayout {
    const layout = new Map(Object.entries(tableOf(workflowId))).get(state);
    if (!layout) throw new Error(`The workflow ${idOf(workflowId)} has no state ${state}`);
    this.#states.set(idOf(workflowId), state === 'complete' ? SELECT : state);
    return layout;
  }
})();

/** Most orders have no workflow of their own. */
function idOf(workflowId: string | null): string {
  return workflowId !== null && Object.hasOwn(stateLookUp, workflowId) ? workflowId : 'REGULAR';
}

const tableOf = (workflowId: string | null) => stateLookUp[idOf(workflowId)]!;
