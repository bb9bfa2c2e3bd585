import type { Order, OrderState, TaskDetailData } from 'Mobile/model/TaskDetailModel';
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
