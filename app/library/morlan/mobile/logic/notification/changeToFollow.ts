import { ORDER_STATE, type Order, type OrderState } from 'Mobile/model/TaskDetailModel';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getOrderRecord, isState } from 'Morlan/mobile/logic/task/orders';

/** An order that was put into another state on another device, or at the desk. */
export interface OrderStateUpdate {
  orderNumber: string;
  state: 'ENR' | 'ONS' | 'STD';
}

interface Change {
  state: OrderState;
  from: readonly OrderState[];
  /** What the log calls the state. */
  name: string;
}

const { UNACKNOWLEDGED, DISPATCHED, ENROUTE, ONSITE } = ORDER_STATE;

/** What can become of an order elsewhere, and from which states. */
const CHANGES: Record<OrderStateUpdate['state'], Change> = {
  ENR: { state: ENROUTE, from: [UNACKNOWLEDGED, DISPATCHED], name: 'En Route' },
  ONS: { state: ONSITE, from: [UNACKNOWLEDGED, DISPATCHED, ENROUTE], name: 'On Site' },
  STD: { state: DISPATCHED, from: [ENROUTE, ONSITE], name: 'Dispatched' },
};

/** Is it news to the crew that the order has gone into this state? */
export function isNews({ data }: Order, state: OrderStateUpdate['state']): boolean {
  return isState(data.MyOrderState, ...CHANGES[state].from);
}

/** Where the crew is with the order, as its details say, if that is news. */
export function stateInDetails(order: Order): 'ENR' | 'ONS' | undefined {
  const states = ['ENR', 'ONS'] as const;
  return states.find((state) => String(CHANGES[state].state.value) === order.data.OrderState && isNews(order, state));
}

/**
 * The order that was put into another state elsewhere, and the state that it has to go into here. Nothing where it is in
 * that already or can't follow, of which the log tells.
 */
export function changeToFollow(update: OrderStateUpdate): { order: Order; state: OrderState } | undefined {
  const { orderNumber } = update;
  const order = getOrderRecord(orderNumber);
  const current = order?.data.MyOrderState;
  const { state, from, name } = CHANGES[update.state];
  if (!order) {
    Logger.error(`Order ${orderNumber} is not found.`);
  } else if (!current || !isState(current, UNACKNOWLEDGED, DISPATCHED, ENROUTE, ONSITE)) {
    Logger.error(`Order ${orderNumber} is in invalid state.`);
  } else if (isState(current, state)) {
    Logger.info(`Order ${orderNumber} is already ${name}`);
  } else if (!isState(current, ...from)) {
    Logger.error(
      `Cannot transition to ${name.replace(' ', '')} for order ${orderNumber} with state = ${current.value}`,
    );
  } else {
    Logger.info(`Order ${orderNumber} current order state ${current.name} updating to state ${update.state}`);
    return { order, state };
  }
  return undefined;
}
