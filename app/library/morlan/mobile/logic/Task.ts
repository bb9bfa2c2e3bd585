/*
 * Gathers the order and activity functions of the task folder, with the state constants, on one
 * shared object. It holds no data of its own: each field refers to an imported function or
 * constant. TaskRefer, TaskRefresh and TaskSuspend import such functions directly, so a wrapper
 * put around a field here wouldn't reach them.
 */
import { ACTIVITY_STATE, ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getActivitiesStore, getActivityByNumber, getRelatedRecords, onPostFillDataAdded } from './task/activities';
import { isActivityCompletable, isOrderCompletable } from './task/isOrderCompletable';
import {
  getOrderCodeByOrderNumber,
  getOrderRecord,
  getOrderRecordState,
  getOrderState,
  isMultiActivity,
} from './task/orders';
import { removeTasks } from './task/removeTasks';
import { acknowledgement, clearActiveOrder, enroute, getActiveOrderRecord, onsite } from './task/transitions';
import { Validation } from './Validation';

/** What is done with single orders, for those outside of the logic: each operation has a file of its own. */
export const Task = new (class Task {
  /**
   * The model's own object, not a copy: a state taken from here passes a comparison by identity,
   * as TaskPersist makes with ONSITE.
   */
  readonly ORDER_STATE = ORDER_STATE;
  readonly ACTIVITY_STATE = ACTIVITY_STATE;
  readonly getOrderState = getOrderState;

  readonly getOrderRecord = getOrderRecord;
  readonly getOrderRecordState = getOrderRecordState;
  readonly getOrderCodeByOrderNumber = getOrderCodeByOrderNumber;
  readonly isMultiActivity = isMultiActivity;
  readonly isOrderCompletable = isOrderCompletable;
  readonly isActivityCompletable = isActivityCompletable;

  readonly acknowledgement = acknowledgement;
  readonly enroute = enroute;
  readonly onsite = onsite;
  readonly getActiveOrderRecord = getActiveOrderRecord;
  readonly clearActiveOrder = clearActiveOrder;

  readonly removeTasks = removeTasks;

  readonly getActivitiesStore = getActivitiesStore;
  readonly getActivityByNumber = getActivityByNumber;
  readonly getRelatedRecords = getRelatedRecords;
  readonly onPostFillDataAdded = onPostFillDataAdded;

  /**
   * Each call registers all four listeners anew, so one call per run is enough.
   */
  start(): void {
    Comm.on('acknowledgementResponse', () => Logger.info('acknowledgement to order'));
    Comm.on('enrouteResponse', () => Logger.info('enroute to site'));
    Comm.on('onsiteResponse', () => Logger.info('arrived on site'));
    // Passes the imported function itself, so the event doesn't go through the field above.
    Validation.on('postfilldataadded', onPostFillDataAdded);
  }
})();
