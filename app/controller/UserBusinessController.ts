import { app } from 'Mobile/app';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { USER_STATE, type UserState } from 'Mobile/model/UserSessionModel';
import { getStore } from 'Mobile/store/getStore';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { UserBusiness } from 'Morlan/mobile/logic/UserBusiness';
import { Controller } from 'framework/application/Controller';

/** What the crew member does while an order is in a state. */
const USER_STATES: { readonly [orderState: number]: UserState } = {
  [ORDER_STATE.ENROUTE.value]: USER_STATE.ENROUTE,
  [ORDER_STATE.ONSITE.value]: USER_STATE.ONSITE,
  [ORDER_STATE.COMPLETED.value]: USER_STATE.AVAILABLE,
};

/**
 * Has the user state follow what becomes of the orders. It has to hear of that before the profile's controllers do: they
 * may clear the active order.
 */
export class UserBusinessController extends Controller {
  override init(): void {
    for (const event of ['enrouteOrder', 'onsiteOrder', 'completedOrder'] as const) {
      app.on(event, (order) => this.onOrderStateChanged(order));
    }
    app.on('acknowledgeOrder', () => {
      if (CrewAvailability.isCrewUnavailable()) UserBusiness.changeUserState(USER_STATE.AVAILABLE);
    });
    app.on('orderSuspended', ({ data }) => this.#leaveOrder(isActive(data.OrderNumber)));
    app.on('orderRemoved', (_, wasActive) => this.#leaveOrder(wasActive));
    app.on('activeOrderSetToDispatched', () => this.#leaveOrder(true));
    app.on('resumedWorkFlow', (order) => this.onResumedWorkFlow(order));
  }

  protected onOrderStateChanged({ data }: Order): void {
    const state = data.MyOrderState && USER_STATES[data.MyOrderState.value];
    if (state) UserBusiness.changeUserState(state);
  }

  protected onResumedWorkFlow({ data: { OrderNumber, MyOrderState } }: Order): void {
    if (!MyOrderState || isActive(OrderNumber)) return;
    getStore('CurrentOrderStateStore').updateCurrentOrderState(OrderNumber, MyOrderState);
  }

  /** Whoever works on one order can leave another one and go on. */
  #leaveOrder(wasActive: boolean): void {
    if (wasActive) UserBusiness.changeUserState(USER_STATE.AVAILABLE);
  }
}

const isActive = (orderNumber: string) => getStore('CurrentOrderStateStore').isActiveOrder(orderNumber);
