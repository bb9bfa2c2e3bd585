import { ACTIVITY_REVIEW_STATE, type ActivityStateData, ActivityStateModel } from 'Mobile/model/ActivityStateModel';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import type { DataRecord } from 'framework/data/DataRecord';
import { TaskStoreBase } from './TaskStoreBase';

/** The reviews of activities. They are apart from the orders, which the server replaces. */
export class ActivityStateStore extends TaskStoreBase<ActivityStateData> {
  constructor() {
    super({
      storeId: 'ActivityStateStore',
      type: ActivityStateModel,
      proxy: new LocalDatabase(),
      autoLoad: true,
      autoSync: true,
    });
  }

  /** The review of an activity. Where there is none, `create` makes one that is pending. */
  getActivityStateRecord(
    orderNumber: string,
    activityNumber: string,
    create = false,
  ): DataRecord<ActivityStateData> | undefined {
    // An order can have many activities, and many orders an activity of the same number.
    const [fewer] = [
      this.findAllRecords('ActivityNumber', activityNumber),
      this.findAllRecords('OrderNumber', orderNumber),
    ].sort((a, b) => a.length - b.length);
    const found = fewer!.find(({ data }) => data.OrderNumber === orderNumber && data.ActivityNumber === activityNumber);
    if (found || !create) return found;
    return this.add({
      OrderNumber: orderNumber,
      ActivityNumber: activityNumber,
      ReviewState: ACTIVITY_REVIEW_STATE.PENDING,
    })[0];
  }
}
