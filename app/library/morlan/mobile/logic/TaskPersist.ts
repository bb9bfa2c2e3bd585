import { app } from 'Mobile/app';
import { ORDER_STATE, type Order, type TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { TaskDetailPersistModel } from 'Mobile/model/TaskDetailPersistModel';
import { getStore } from 'Mobile/store/getStore';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { logFailure } from 'platform/log';
import { CompletionModel } from './CompletionModel';
import { MirrorPersistBase } from './MirrorPersistBase';

/** Keeps the crew's orders over a restart, and with them the one that is en route or on site. */
export const TaskPersist = new (class TaskPersist extends MirrorPersistBase<TaskDetailData> {
  readonly #previousPersistedTasks: string[] = [];

  constructor() {
    super('TaskDetailStore', TaskDetailPersistModel);
  }

  override start(): void {
    super.start();
    app.on('configLoaded', () => this.listenToStore());
    this.on('syncRecordCreated', (order) => this.#resume(order));
  }

  /** The numbers of the orders that purges found. */
  getPreviousPersistedTasks(): readonly string[] {
    return this.#previousPersistedTasks;
  }

  /** Removes the kept orders. Gives, and tells the application, whether the table is empty then. */
  async purgeAllPersistData(): Promise<boolean> {
    this.#previousPersistedTasks.push(...(await this.#readOrderNumbers()));
    const isEmpty = await this.removeAllRows();
    const store = { storeId: 'TaskDetailPersistStore', type: TaskDetailPersistModel };
    app.fire(isEmpty ? 'allRecordsCleared' : 'failedToClearRecords', store);
    return isEmpty;
  }

  async #readOrderNumbers(): Promise<string[]> {
    try {
      const database = await new LocalDatabase().open();
      return (await database.getAllKeys(TaskDetailPersistModel.shortName)) as string[];
    } catch (failure) {
      logFailure(`${this.className}.purgeAllPersistData`, failure);
      return [];
    }
  }

  /** The order that the crew was on its way to or at work on goes on. */
  #resume(order: Order): void {
    const { OrderNumber, MyOrderState } = order.data;
    const state = [ORDER_STATE.ENROUTE, ORDER_STATE.ONSITE].find(({ value }) => value === MyOrderState?.value);
    if (!state) return;
    getStore('CurrentOrderStateStore').updateCurrentOrderState(OrderNumber, state);
    if (state === ORDER_STATE.ONSITE) CompletionModel.createCompletionModelWorkflow(order);
  }
})();
