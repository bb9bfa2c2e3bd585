import { isStepOf, isSwitchingStep, type Order, type TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { Derived } from 'framework/data/Derived';
import { isList, TaskStoreBase } from './TaskStoreBase';

/** The crew's orders, and which of them it works on. */
export class TaskDetailStore extends TaskStoreBase<TaskDetailData> {
  #selectedOrderNumber: string | undefined;
  #selectedWorkOrderNumber: string | undefined;
  /** The first step of each switching order that can be seen. */
  readonly #firstSteps = new Derived(({ records }: TaskDetailStore) => {
    const steps = records.filter(({ data }) => isSwitchingStep(data));
    return new Map(steps.toReversed().map((step) => [step.data.WorkOrderNumber, step]));
  });

  constructor() {
    super({ storeId: 'TaskDetailStore', sorters: [{ property: 'OrderNumber' }] });
  }

  setSelectedOrder(orderNumber: string): void {
    this.#selectedOrderNumber = orderNumber;
  }

  getSelectedOrderNumber(): string | undefined {
    return this.#selectedOrderNumber;
  }

  isOrderSelected(): boolean {
    return !!this.#selectedOrderNumber;
  }

  /** The selected order, also one that filters hide. */
  getSelectedRecord(): Order | undefined {
    return this.isOrderSelected() ? this.getById(this.#selectedOrderNumber) : undefined;
  }

  clearSelectedOrder(): void {
    this.#selectedOrderNumber = undefined;
  }

  setSelectedWorkOrder(workOrderNumber: string): void {
    this.#selectedWorkOrderNumber = workOrderNumber;
  }

  isWorkOrderSelected(): boolean {
    return !!this.#selectedWorkOrderNumber;
  }

  getSelectedWorkOrderRecord(): Order | undefined {
    return this.#selectedWorkOrderNumber ? this.getFirstStepOf(this.#selectedWorkOrderNumber) : undefined;
  }

  /** The order whose row is selected. All steps of a switching order have one row. */
  getSelectedRow(): Order | undefined {
    return this.isWorkOrderSelected() ? this.getSelectedWorkOrderRecord() : this.getSelectedRecord();
  }

  /** Is it the selected order, or a step of the selected switching order? */
  isSelected({ data }: Order): boolean {
    if (this.isWorkOrderSelected()) return isStepOf(data, this.#selectedWorkOrderNumber);
    return data.OrderNumber === this.#selectedOrderNumber;
  }

  clearSelectedWorkOrder(): void {
    this.#selectedWorkOrderNumber = undefined;
  }

  /** The first step of the switching order that can be seen. */
  getFirstStepOf(workOrderNumber: string | null): Order | undefined {
    return this.#firstSteps.of(this).get(workOrderNumber);
  }

  /** Removes the orders from every store and every screen that has them. They are not destroyed. */
  override removeAllRecords(orderNumbers: readonly string[]): void {
    if (!isList(orderNumbers)) return;
    this.batch(() => {
      for (const orderNumber of orderNumbers) {
        if (orderNumber === this.#selectedOrderNumber) this.clearSelectedOrder();
        this.findAllExact('OrderNumber', orderNumber)?.release();
      }
    });
    this.sync();
  }
}
