import { type ActivityDetailData, ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { StoreBase } from 'framework/data/StoreBase';

/** The orders of the crew: their states and what happens to them. */
export const Task = {
  ORDER_STATE,

  /** The activities of an order, once they have been made from the order's data. */
  getActivitiesStore(orderNumber: string | undefined): StoreBase<ActivityDetailData> | undefined {
    return StoreBase.find(`ActivitiesStore_${orderNumber}`);
  },
};
