import { type CurrentOrderStateData, CurrentOrderStateModel } from 'Mobile/model/CurrentOrderStateModel';
import type { OrderState } from 'Mobile/model/TaskDetailModel';
import type { DataRecord } from 'framework/data/DataRecord';
import { Store } from 'framework/data/Store';

/** Holds the one order that is en route or on site, if any. */
export class CurrentOrderStateStore extends Store<CurrentOrderStateData> {
  constructor() {
    super({ storeId: 'CurrentOrderStateStore', type: CurrentOrderStateModel });
  }

  updateCurrentOrderState(orderNumber: string, state: OrderState): void {
    this.clearActiveOrder();
    this.add({ OrderNumber: orderNumber, State: state });
    this.sync();
  }

  /** Nobody is told: whoever follows the active order hears of it from the application. */
  clearActiveOrder(): void {
    const resume = this.suspendEvents('drop');
    this.removeAll();
    resume();
  }

  isActiveOrder(orderNumber: string): boolean {
    return !!this.first && this.first.data.OrderNumber === orderNumber;
  }

  getActiveOrder(): DataRecord<CurrentOrderStateData> | undefined {
    return this.first;
  }

  getActiveOrderNumber(): string | undefined {
    return this.first?.data.OrderNumber;
  }
}
