import { ORDER_STATE, type Order, type OrderState, type TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Logger } from 'Morlan/mobile/common/Logger';

/** The order, also one that the list hides. */
export function getOrderRecord(orderNumber: string): Order | null {
  return getStore('TaskDetailStore').findAllExact('OrderNumber', orderNumber);
}

export function getOrderCodeByOrderNumber(orderNumber: string): string | null | undefined {
  return getOrderRecord(orderNumber)?.data.OrderCode;
}

export function getOrderRecordState(orderNumber: string): OrderState | undefined {
  const order = getOrderRecord(orderNumber);
  if (!order) Logger.error(`The order ${orderNumber} is not on the device`);
  return order?.data.MyOrderState;
}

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

/** Is the order on the device, and no work of the crew any more, or not yet? */
export function isHidden(order: Order | null | undefined): boolean {
  return isState(order?.data.MyOrderState, ORDER_STATE.CANCELLED, ORDER_STATE.COMPLETED, ORDER_STATE.PENDING);
}

export function isMultiActivity(order: { data: TaskDetailData } | null | undefined): boolean {
  return !!order && !order.data.IsSingleActivity;
}

/** Are all activities on the device that the server announced last? */
export function hasAllActivities({ data }: Order): boolean {
  return !data.MyNextActivities && !!data.Activities && data.Activities.length === data.MyActivityCount;
}

/** Is something of the order still to be fetched? One that the list hides lacks nothing. */
export function isDue(order: Order): boolean {
  return !isHidden(order) && (!!order.data.MyIsOrderModified || !hasAllActivities(order));
}
