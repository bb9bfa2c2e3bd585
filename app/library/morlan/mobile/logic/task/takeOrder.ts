import { ORDER_STATE, type Order, type OrderState, type TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Logger } from 'Morlan/mobile/common/Logger';
import { textOf, type Values } from 'framework/data/fields';
import { ownFieldsOf, updateActivityRecords } from './activities';
import { getOrderRecord, getOrderState, isHidden, isMultiActivity, isState } from './orders';
import { addressOf, positionOf } from './place';
import { departingOrders, isStepUnsent } from './unsentSteps';

const { DISPATCHED, UNACKNOWLEDGED, ENROUTE, ONSITE } = ORDER_STATE;

/**
 * Takes over what the server says of an order. What the device holds of it stays. Gives nothing for one that the crew is
 * done with, which the server doesn't know yet.
 */
export function takeOrder(reply: Values): Order | undefined {
  const orders = getStore('TaskDetailStore');
  const received: Order = orders.type!.read(reply);
  const { OrderNumber } = received.data;
  if (!OrderNumber) throw new Error('The order has no number');
  received.set({ Activities: null, MyActivityCount: activityCountOf(received, reply) });
  const present = getOrderRecord(OrderNumber);
  if (isHidden(present) || departingOrders().includes(OrderNumber)) return undefined;
  if (present) {
    update(present, received);
    return present;
  }
  setMyOrder(received, DISPATCHED);
  orders.add(received);
  return received;
}

/** Finds the state that the order has on the device from now on. The crew has yet to open this version of it. */
function setMyOrder(order: Order, currentState: OrderState | undefined): void {
  order.set({ MyOrderState: mergedState(order, currentState), MyIsReadFlag: false, MyIsOrderModified: false });
  order.commit();
}

/** How many activities the server has of the order, if it says so. */
function activityCountOf(order: Order, { Order: { InternalData } }: Values): number | undefined {
  const count = isMultiActivity(order) ? Number(textOf(InternalData?.ActivityCount)) : 1;
  return count > 0 ? count : undefined;
}

function update(present: Order, received: Order): void {
  const { MyOrderState, WasSuspended, numberOfStepsBeforeActive, Activities } = present.data;
  const { PositionLatitude, PositionLongitude, MyIsPositionEstimated } = present.data;
  const isAtSamePlace = !positionOf(received.data) && addressOf(received) === addressOf(present);
  const goesOn = isMultiActivity(present) && isMultiActivity(received) && !!Activities?.length;
  // Without the values of its activity an order with a single one would be in no list until that arrives.
  const kept = isMultiActivity(received) ? [] : ownFieldsOf(present.type).map(({ name }) => name);
  const data: Values = present.data;
  present.edit(() => {
    present.set({
      ...Object.fromEntries(Object.keys(data).map((name) => [name, undefined])),
      ...received.data,
      ...Object.fromEntries(kept.map((name) => [name, data[name]])),
      WasSuspended,
      numberOfStepsBeforeActive,
      ...(MyIsPositionEstimated && isAtSamePlace && { PositionLatitude, PositionLongitude, MyIsPositionEstimated }),
      // The crew goes on reviewing them until the new ones have come.
      ...(goesOn && { Activities, MyNextActivities: [] }),
    } as Partial<TaskDetailData>);
    setMyOrder(present, MyOrderState);
  });
  updateActivityRecords(present);
}

/** The device is ahead of the server, which only decides whether an emergency still has to be acknowledged. */
function mergedState(order: Order, current: OrderState | undefined): OrderState | undefined {
  const { OrderNumber, OrderState } = order.data;
  const received = getOrderState(OrderState);
  if (!current || !received || isState(current, received)) return received ?? current;
  if (isState(current, DISPATCHED, UNACKNOWLEDGED) && isState(received, DISPATCHED, UNACKNOWLEDGED)) {
    return isState(current, DISPATCHED) && isStepUnsent('Acknowledgement', OrderNumber) ? current : received;
  }
  // Where the server has the crew, it follows once the refresh is over.
  if (!isState(received, ENROUTE, ONSITE)) {
    Logger.warn(
      `Received OrderState [${received.value}] does not match with the current OrderState [${current.value}]. Using the current OrderState`,
    );
  }
  return current;
}
