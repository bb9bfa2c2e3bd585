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

export function isMultiActivity(order: { data: TaskDetailData } | null | undefined): boolean {
  return !!order && !order.data.IsSingleActivity;
}

/** Are all activities on the device that the server announced? */
export function hasAllActivities({ data }: Order): boolean {
  return !!data.Activities && data.Activities.length === data.MyActivityCount;
}

export function getOrdersWithMissingActivities(): string[] {
  const orders = getStore('TaskDetailStore').allRecords;
  return orders.filter((order) => !hasAllActivities(order)).map(({ data }) => data.OrderNumber);
}
