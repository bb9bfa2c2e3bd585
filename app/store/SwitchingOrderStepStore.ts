import { isSwitchingStep, type StepDetailData, type StepRecord } from 'Mobile/model/TaskDetailModel';
import { Logger } from 'Morlan/mobile/common/Logger';
import { isOrderStateClosed } from 'Morlan/mobile/common/utilities/isOrderStateClosed';
import { Store } from 'framework/data/Store';
import { getStore } from './getStore';

/** The steps of switching work orders, other crews' steps included. */
export class SwitchingOrderStepStore extends Store<StepDetailData> {
  /** The work orders of which every step is here. */
  readonly #downloaded = new Set<string>();

  constructor() {
    super({ storeId: 'SwitchingOrderStepStore', sorters: [{ property: 'stepSequenceNumber' }] });
  }

  /** The steps of the work order in their sequence. */
  getSteps(workOrderNumber: string): StepRecord[] {
    return this.findAllRecords('WorkOrderNumber', workOrderNumber);
  }

  /** The step that has its turn: the first one that is open. Before every step is here, nobody knows which that is. */
  getActiveStep(workOrderNumber: string): StepRecord | undefined {
    if (!this.isWorkOrderInDownloadedSwitchingStepsList(workOrderNumber)) return undefined;
    return this.getSteps(workOrderNumber).find((step) => !isOrderStateClosed(step.data.OrderState));
  }

  removeStepsByWorkOrderNumber(workOrderNumber: string): void {
    Logger.verbose(`Remove Switching Steps belonging to Switching Order: ${workOrderNumber}`);
    this.remove(this.getSteps(workOrderNumber));
    this.removeWorkOrderFromDownloadedSwitchingStepsList(workOrderNumber);
    Logger.info(`Finished cleaning up SwitchingOrderStepStore (length of the store: ${this.getAllCount()})`);
  }

  /** Removes the steps of those work orders of which the crew has none any more. */
  removeStepsForRemovedWorkOrders(workOrderNumbers: readonly string[] = []): void {
    for (const workOrderNumber of workOrderNumbers) {
      const orders = getStore('TaskDetailStore').findAllRecords('WorkOrderNumber', workOrderNumber);
      if (!orders.some(({ data }) => isSwitchingStep(data))) this.removeStepsByWorkOrderNumber(workOrderNumber);
    }
  }

  isWorkOrderInDownloadedSwitchingStepsList(workOrderNumber: string): boolean {
    return this.#downloaded.has(workOrderNumber);
  }

  addWorkOrderToDownloadedSwitchingStepsList(workOrderNumber: string): void {
    this.#downloaded.add(workOrderNumber);
  }

  removeWorkOrderFromDownloadedSwitchingStepsList(workOrderNumber: string): void {
    this.#downloaded.delete(workOrderNumber);
  }
}
