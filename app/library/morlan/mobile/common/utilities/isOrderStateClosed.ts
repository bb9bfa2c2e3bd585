import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';

const CLOSED: readonly unknown[] = [String(ORDER_STATE.COMPLETED.value), String(ORDER_STATE.CANCELLED.value)];

/** Is the order done with, in the state that the server gave? */
export function isOrderStateClosed(state: unknown): boolean {
  return CLOSED.includes(state);
}
