import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getOrderRecord, isHidden, isState } from 'Morlan/mobile/logic/task/orders';
import { isStepUnsent } from 'Morlan/mobile/logic/task/unsentSteps';
import { isNews, type OrderStateUpdate } from './changeToFollow';

/** What one list of notifications asks for. However often it names the same thing, that is fetched once. */
export class Batch {
  readonly ordersToRemove = new Set<string>();
  /** They were taken from the crew in the same list, and the device has kept them. */
  readonly ordersGivenBack = new Set<string>();
  readonly orderDetailsToRequest = new Set<string>();
  readonly stepDetailsToRequest = new Set<string>();
  readonly hostResponsesToRequest = new Set<string>();
  readonly orderStateUpdates: OrderStateUpdate[] = [];
  /** The user has to go, and what follows is left alone. */
  endsSession = false;

  /** Notes what is to become of an order, and gives whether that is news to the crew. */
  takeOrder(orderNumber: string, action: string | undefined): boolean {
    const order = getOrderRecord(orderNumber);
    switch (action) {
      case 'REM':
        this.orderDetailsToRequest.delete(orderNumber);
        this.ordersToRemove.add(orderNumber);
        return !!order && !isState(order.data.MyOrderState, ORDER_STATE.COMPLETED);
      case 'ADD':
      case 'MOD':
        // The crew keeps what it has begun. Only what it has finished begins anew, once the server knows of that.
        if (!isHidden(order) || isStepUnsent('Complete', orderNumber)) {
          if (this.ordersToRemove.delete(orderNumber)) this.ordersGivenBack.add(orderNumber);
        }
        this.orderDetailsToRequest.add(orderNumber);
        return true;
      case 'ENR':
      case 'ONS':
      case 'STD':
        if (action === 'STD') this.orderStateUpdates.push({ orderNumber, state: action });
        if (!order || !isNews(order, action)) return false;
        // The crew may have gone on after the server wrote its list. The details tell where it is.
        this.orderDetailsToRequest.add(orderNumber);
        return true;
      default:
        Logger.error(`Unknown Action Type [${action}]`);
        return false;
    }
  }
}
