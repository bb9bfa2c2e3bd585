import { isSwitchingStep, type TaskDetailData } from 'Mobile/model/TaskDetailModel';
import type { RecordFilter } from 'framework/data/StoreBase';
import { StoreView } from 'framework/data/StoreView';
import { getStore } from './getStore';
import { orderGrouper } from './orderGrouper';

/** What one list shows of the crew's orders. */
export class TaskDetailViewStore extends StoreView<TaskDetailData> {
  constructor({ includeRegularOrders = true, includeEmergencyOrders = true } = {}) {
    const source = getStore('TaskDetailStore');
    const filters: RecordFilter<TaskDetailData>[] = [
      // A switching work order has one row, however many of its steps are the crew's.
      (order) => !isSwitchingStep(order.data) || order === source.getFirstStepOf(order.data.WorkOrderNumber),
      // An order with a single activity has neither until the activity's details have arrived, and maybe no type then.
      ({ data }) => !data.IsSingleActivity || !!data.ActivityType || !!data.ActivityNumber,
    ];
    if (includeRegularOrders !== includeEmergencyOrders) {
      filters.push((order) => !!order.data.IsEmergency === includeEmergencyOrders);
    }
    super({ source, filters, grouper: orderGrouper() });
  }
}
