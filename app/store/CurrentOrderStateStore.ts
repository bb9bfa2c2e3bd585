import { type CurrentOrderStateData, CurrentOrderStateModel } from 'Mobile/model/CurrentOrderStateModel';
import type { OrderState } from 'Mobile/model/TaskDetailModel';
import type { DataRecord } from 'framework/data/DataRecord';
import { Store } from 'framework/data/Store';
import type { StoreEvents } from 'framework/data/StoreBase';

export type CurrentOrderStateEvents = StoreEvents<CurrentOrderStateData> & {
  /** An order became the active one, or ceased to be. */
  activeorderchange: [orderNumber: string, isActive: boolean];
};

/** Holds the one order that is en route or on site, if any. */
export class CurrentOrderStateStore extends Store<CurrentOrderStateData> {
  declare readonly events: CurrentOrderStateEvents;

  constructor() {
    super({ storeId: 'CurrentOrderStateStore', type: CurrentOrderStateModel });
  }

  updateCurrentOrderState(orderNumber: string, state: OrderState): void {
    const previous = this.getActiveOrderNumber();
    this.#removeSilently();
    this.add({ OrderNumber: orderNumber, State: state });
    this.sync();
    this.#tellChange(previous);
  }

  /** Of the store's usual events none comes: whoever follows the work hears of it from the application. */
  clearActiveOrder(): void {
    const previous = this.getActiveOrderNumber();
    this.#removeSilently();
    this.#tellChange(previous);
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

  #removeSilently(): void {
    this.silently(() => this.removeAll());
  }

  #tellChange(previous: string | undefined): void {
    const active = this.getActiveOrderNumber();
    if (active === previous) return;
    if (previous !== undefined) this.fire('activeorderchange', previous, false);
    if (active !== undefined) this.fire('activeorderchange', active, true);
  }
}
