import { type WorkHistorySummaryData, WorkHistorySummaryModel } from 'Mobile/model/WorkHistorySummaryModel';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { getStore } from './getStore';
import { TaskStoreBase } from './TaskStoreBase';

/** The forms that were sent for orders. What they say is in `WorkHistoryDetailStore`, and goes with them. */
export class WorkHistorySummaryStore extends TaskStoreBase<WorkHistorySummaryData> {
  constructor() {
    super({
      storeId: 'WorkHistorySummaryStore',
      type: WorkHistorySummaryModel,
      proxy: new LocalDatabase(),
      autoLoad: true,
      sorters: [{ property: 'SubmittedAt' }],
    });
  }

  override removeAllRecords(orderNumbers: readonly string[]): void {
    super.removeAllRecords(orderNumbers);
    getStore('WorkHistoryDetailStore').removeAllRecords(orderNumbers);
  }
}
