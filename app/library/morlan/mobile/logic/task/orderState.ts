import { ORDER_STATE, type OrderState } from 'Mobile/model/TaskDetailModel';
import { Logger } from 'Morlan/mobile/common/Logger';

/** The state that the server means. */
export function getOrderState(value: unknown): OrderState | undefined {
  const state = Object.values(ORDER_STATE).find((known) => String(known.value) === value);
  if (!state) Logger.error(`Unknown OrderState [${value}].`);
  return state;
}

/** Is it one of these states? After a restart an order has a copy of its own. */
export function isState(state: OrderState | undefined, ...states: readonly OrderState[]): boolean {
  return states.some(({ value }) => value === state?.value);
}
