import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Task } from 'Morlan/mobile/logic/Task';

/** An order that was put into another state on another device, or at the desk. */
export interface OrderStateUpdate {
  orderNumber: string;
  state: 'ENR' | 'ONS' | 'STD';
}

const { UNACKNOWLEDGED, DISPATCHED, ENROUTE, ONSITE, COMPLETED } = ORDER_STATE;

/** In which of its states an order that goes into another one is news to the crew. */
const NEWS_IN: Record<OrderStateUpdate['state'], readonly { value: number }[]> = {
  ENR: [UNACKNOWLEDGED, DISPATCHED],
  ONS: [UNACKNOWLEDGED, DISPATCHED, ENROUTE],
  STD: [ENROUTE, ONSITE],
};

/** What one list of notifications asks for. However often it names an order, that is fetched once. */
export class Batch {
  readonly ordersToRemove = new Set<string>();
  /** The orders to fetch, each with whether it was only modified: one that was added may have been away before. */
  readonly orderDetailsToRequest = new Map<string, boolean>();
  readonly orderStateUpdates: OrderStateUpdate[] = [];

  /** The order that the crew is taken off by what became of this one or another elsewhere. */
  findLeftOrder(): string | undefined {
    const active = Task.getActiveOrderRecord()?.data.OrderNumber;
    if (active === undefined || this.ordersToRemove.has(active)) return undefined;
    const isLeft = this.orderStateUpdates.some(
      ({ orderNumber, state }) => (orderNumber === active) === (state === 'STD') && !!Task.getOrderRecord(orderNumber),
    );
    return isLeft ? active : undefined;
  }

  /** Notes what is to become of an order, and gives whether that is news to the crew. */
  takeOrder(orderNumber: string, action: string | undefined): boolean {
    const order = Task.getOrderRecord(orderNumber);
    const isIn = (states: readonly { value: number }[]) =>
      states.some(({ value }) => value === order?.data.MyOrderState?.value);
    switch (action) {
      case 'REM':
        this.orderDetailsToRequest.delete(orderNumber);
        this.ordersToRemove.add(orderNumber);
        return !!order && !isIn([COMPLETED]);
      case 'ADD':
        this.orderDetailsToRequest.set(orderNumber, false);
        return true;
      case 'MOD':
        if (!this.orderDetailsToRequest.has(orderNumber)) this.orderDetailsToRequest.set(orderNumber, true);
        return true;
      case 'ENR':
      case 'ONS':
      case 'STD':
        this.orderStateUpdates.push({ orderNumber, state: action });
        return isIn(NEWS_IN[action]);
      default:
        Logger.error(`Unknown Action Type [${action}]`);
        return false;
    }
  }
}
