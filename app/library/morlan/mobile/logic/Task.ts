import { MESSAGE_TYPE } from 'Mobile/model/MessageQueueLowPriorityModel';
import { type ActivityDetailData, ORDER_STATE, type TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { getHostUrl } from 'Morlan/mobile/common/utilities/address';
import type { DataRecord } from 'framework/data/DataRecord';
import { StoreBase } from 'framework/data/StoreBase';

/** The orders of the crew: their states and what happens to them. */
export const Task = {
  ORDER_STATE,

  orderDetailRequestCount: 0,
  activityDetailRequestCount: 0,
  modifiedOrders: [] as DataRecord<TaskDetailData>[],

  getOrderRecord(orderNumber: string): DataRecord<TaskDetailData> | null {
    return getStore('TaskDetailStore').findAllExact('OrderNumber', orderNumber);
  },

  removeTasks(orderNumbers: readonly string[]): void {
    getStore('TaskDetailStore').removeAllRecords(orderNumbers);
  },

  loadTaskDetails(orderNumber: string, _isMod: boolean): void {
    Comm.queueGetRequest(`${getHostUrl()}orders/${encodeURIComponent(orderNumber)}/detailsonly`, {
      messageType: MESSAGE_TYPE.currentOrderDetails,
    });
  },

  startTaskRefreshTimer(): void {},

  /** The activities of an order, once they have been made from the order's data. */
  getActivitiesStore(orderNumber: string | undefined): StoreBase<ActivityDetailData> | undefined {
    return StoreBase.find(`ActivitiesStore_${orderNumber}`);
  },
};
