import { app } from 'Mobile/app';
import { MESSAGE_TYPE, PRIORITY } from 'Mobile/model/MessageQueueLowPriorityModel';
import { ACTIVITY_STATE, ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { isSuccess, type ServerResponse } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { logFailure } from 'platform/log';
import { CompletionModel } from './CompletionModel';
import { TaskPersist } from './TaskPersist';
import {
  type ActivityJson,
  createActivityRecords,
  getActivitiesStore,
  getActivityByNumber,
  getRelatedRecords,
  onPostFillDataAdded,
  removeActivityRecords,
  takeActivities,
} from './task/activities';
import { isActivityCompletable, isOrderCompletable } from './task/isOrderCompletable';
import {
  getOrderCodeByOrderNumber,
  getOrderRecord,
  getOrderRecordState,
  getOrderState,
  getOrdersWithMissingActivities,
  isMultiActivity,
  isState,
} from './task/orders';
import { removeTasks } from './task/removeTasks';
import { takeOrder } from './task/takeOrder';
import { acknowledgement, clearActiveOrder, enroute, getActiveOrderRecord, onsite } from './task/transitions';
import { isStepUnsent } from './task/unsentSteps';
import { Validation } from './Validation';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The server has said which orders the crew has. The details of so many are being fetched. */
    taskListLoaded: [requestCount: number];
    /** The details of an order were answered. There is no order where they were of no use. */
    taskDetailsLoaded: [
      order: Order | undefined,
      wasModified: boolean,
      orderDetailsLeft: number,
      activityDetailsLeft: number,
    ];
    /** Some activities were answered. */
    activityDetailsReceived: [activityDetailsLeft: number, reply: any];
    /** Everything was answered, or the refresh has failed. A full one is the first after a new sign-in. */
    taskRefreshComplete: [isFullRefresh: boolean];
    /** Nothing was answered for a while. The refresh goes on when something is. */
    taskRefreshTimeout: [];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    loadTaskDetailResponse: AttemptOutcome;
    loadTaskDetailResponseFailure: Refusal;
    activityDetailResponse: AttemptOutcome;
    activityDetailResponseFailure: Refusal;
  }
}

const { MAX_ACTIVITIES_PER_REQUEST, TASK_REFRESH_TIMEOUT } = Globals.systemParameters;
const { PENDING, COMPLETED, CANCELLED } = ORDER_STATE;

/** The orders of the crew. Here they are brought from the server; what else is done with them has files of its own. */
export const Task = new (class Task {
  readonly ORDER_STATE = ORDER_STATE;
  readonly ACTIVITY_STATE = ACTIVITY_STATE;
  readonly getOrderState = getOrderState;

  readonly getOrderRecord = getOrderRecord;
  readonly getOrderRecordState = getOrderRecordState;
  readonly getOrderCodeByOrderNumber = getOrderCodeByOrderNumber;
  readonly getOrdersWithMissingActivities = getOrdersWithMissingActivities;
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
  readonly createActivityRecords = createActivityRecords;
  readonly removeActivityRecords = removeActivityRecords;
  readonly getActivityByNumber = getActivityByNumber;
  readonly getRelatedRecords = getRelatedRecords;
  readonly onPostFillDataAdded = onPostFillDataAdded;

  /** Requests that are still to be answered. */
  orderDetailRequestCount = 0;
  activityDetailRequestCount = 0;
  /** Something of the last refresh is missing. */
  refreshHasErrors = false;
  /** The list was compared with the server's, and follows the notifications from then on. An error ends that. */
  refreshFromNotificationOnly = false;
  /** The orders that the refresh has brought or changed. */
  modifiedOrders: Order[] = [];
  #isFullRefresh = false;
  #watchdog: ReturnType<typeof setTimeout> | undefined;

  start(): void {
    Comm.on('loadTaskDetailResponse', (isSuccessful, response) => {
      if (isSuccessful) this.onLoadTaskDetailResponse(response);
    });
    Comm.on('loadTaskDetailResponseFailure', () => this.onLoadTaskDetailResponseFailure());
    Comm.on('activityDetailResponse', (isSuccessful, response) => {
      if (isSuccessful) this.onActivityDetailResponse(response);
    });
    Comm.on('activityDetailResponseFailure', () => this.onActivityDetailResponseFailure());
    Comm.on('acknowledgementResponse', () => Logger.info('acknowledgement to order'));
    Comm.on('enrouteResponse', () => Logger.info('enroute to site'));
    Comm.on('onsiteResponse', () => Logger.info('arrived on site'));
    Validation.on('postfilldataadded', onPostFillDataAdded);
  }

  /** Takes the counts from the queue, which outlives the client and knows what was given up. */
  initRequestCounts(): void {
    this.orderDetailRequestCount = Queue.messageTypeCount(MESSAGE_TYPE.currentOrderDetails, PRIORITY.low);
    this.activityDetailRequestCount = Queue.messageTypeCount(MESSAGE_TYPE.activityDetails, PRIORITY.low);
  }

  /** Compares the list with the server's. A full refresh fetches every order; else only what is missing is fetched. */
  async loadTasks(isFullRefresh: boolean): Promise<void> {
    this.#isFullRefresh = isFullRefresh;
    this.refreshHasErrors = false;
    this.modifiedOrders = [];
    this.startTaskRefreshTimer();
    const user = getStore('CurrentUserStore').getCurrentUserID() ?? '';
    const response = await Comm.sendGetRequest(resource`users/${user}/currentorders`);
    if (isSuccess(response)) this.onLoadTaskResponse(response);
    else this.onLoadTaskResponseFailure();
  }

  onLoadTaskResponse({ responseText }: ServerResponse): void {
    Logger.info('Current order summary response received');
    const sendRequests = Comm.batchQueueRequests(PRIORITY.low);
    try {
      this.#follow(orderNumbersIn(responseText));
    } catch (failure) {
      logFailure('Failed to process current order summary response. Exception', failure);
      this.onLoadTaskResponseFailure();
    } finally {
      sendRequests();
    }
  }

  onLoadTaskResponseFailure(): void {
    this.#noteErrors();
    this.#endRefresh();
  }

  /** Asks for an order that the server has changed, or has added, if need be after removing it. */
  loadTaskDetails(orderNumber: string, isMod: boolean): void {
    const order = getOrderRecord(orderNumber);
    if (order && isState(order.data.MyOrderState, CANCELLED, COMPLETED, PENDING)) {
      this.orderDetailRequestCount--;
      this.notifyIfRefreshIsDone();
      return;
    }
    order?.set(isMod ? { MyIsOrderModified: true } : { MyIsOrderAddedBack: true });
    Comm.queueGetRequest(resource`orders/${orderNumber}/detailsonly`, {
      callbackEvent: 'loadTaskDetailResponse',
      failureEvent: 'loadTaskDetailResponseFailure',
      messageType: MESSAGE_TYPE.currentOrderDetails,
    });
  }

  onLoadTaskDetailResponse({ responseText }: ServerResponse): void {
    let order: Order | undefined;
    let wasModified = false;
    try {
      const reply = JSON.parse(responseText);
      const { OrderNumber } = reply.Order;
      Logger.info(`Current order details response received for: ${OrderNumber}`);
      wasModified = !!getOrderRecord(OrderNumber)?.data.MyIsOrderModified;
      order = takeOrder(reply);
      if (order) this.#loadActivities(order);
    } catch (failure) {
      this.#noteErrors();
      logFailure(`Failed to load order record. Server response: [${responseText}] with an exception`, failure);
    }
    TaskPersist.flush();
    this.orderDetailRequestCount--;
    const { orderDetailRequestCount, activityDetailRequestCount } = this;
    app.fire('taskDetailsLoaded', order, wasModified, orderDetailRequestCount, activityDetailRequestCount);
    this.notifyIfRefreshIsDone();
  }

  onLoadTaskDetailResponseFailure(): void {
    this.#noteErrors();
    this.orderDetailRequestCount--;
    this.notifyIfRefreshIsDone();
  }

  /** Asks for the activities of an order, some at a time. */
  requestActivityDetails(orderNumber: string, count: number): void {
    for (let first = 0; first < count; first += MAX_ACTIVITIES_PER_REQUEST) {
      const last = Math.min(first + MAX_ACTIVITIES_PER_REQUEST, count) - 1;
      Comm.queueGetRequest(resource`orders/${orderNumber}/activities/${first}/${last}`, {
        callbackEvent: 'activityDetailResponse',
        failureEvent: 'activityDetailResponseFailure',
        messageType: MESSAGE_TYPE.activityDetails,
      });
      this.activityDetailRequestCount++;
    }
  }

  onActivityDetailResponse({ responseText }: ServerResponse): void {
    let reply: any;
    try {
      reply = JSON.parse(responseText);
      const { OrderNumber, Activities } = reply.Order;
      Logger.info(`Activity detail response received for order: ${OrderNumber}`);
      const order = getOrderRecord(OrderNumber);
      if (order) this.#takeBatch(order, [Activities.Activity].flat());
      else if (!isStepUnsent('Refer', OrderNumber)) {
        this.#noteErrors();
        Logger.error(`Error processing activity detail response. Order does not exist: ${OrderNumber}`);
      }
    } catch (failure) {
      this.#noteErrors();
      logFailure(`Error processing activity detail response: ${responseText}`, failure);
    }
    TaskPersist.flush();
    this.activityDetailRequestCount--;
    app.fire('activityDetailsReceived', this.activityDetailRequestCount, reply);
    this.notifyIfRefreshIsDone();
  }

  onActivityDetailResponseFailure(): void {
    this.#noteErrors();
    this.activityDetailRequestCount--;
    this.notifyIfRefreshIsDone();
  }

  /** Ends the refresh when nothing is left to be answered, or else waits for the next answer. */
  notifyIfRefreshIsDone(): void {
    if (this.#isWaiting) this.startTaskRefreshTimer();
    else this.#endRefresh();
  }

  /** Gives the server so much time from now on. */
  startTaskRefreshTimer(): void {
    clearTimeout(this.#watchdog);
    this.#watchdog = setTimeout(() => this.#onRefreshTimeout(), TASK_REFRESH_TIMEOUT);
  }

  get #isWaiting(): boolean {
    return this.orderDetailRequestCount > 0 || this.activityDetailRequestCount > 0;
  }

  /** Removes what the crew no longer has, and asks for what is new or incomplete. */
  #follow(listed: readonly string[]): void {
    const received = listed.filter((orderNumber) => !isStepUnsent('Refer', orderNumber));
    const saved = this.#isFullRefresh
      ? TaskPersist.getPreviousPersistedTasks()
      : getStore('TaskDetailStore').allRecords.map(({ data }) => data.OrderNumber);
    const current = new Set(received);
    removeTasks([...new Set(saved)].filter((orderNumber) => !current.has(orderNumber)));
    const wanted = received.filter((orderNumber) => this.#isFullRefresh || !getOrderRecord(orderNumber));
    const requested = new Set([...wanted, ...getOrdersWithMissingActivities()]);
    this.orderDetailRequestCount = requested.size;
    this.activityDetailRequestCount = 0;
    app.fire('taskListLoaded', requested.size);
    if (!requested.size) this.#endRefresh();
    // The list doesn't say that an order was removed in between, so what the device holds of it stays.
    for (const orderNumber of requested) this.loadTaskDetails(orderNumber, true);
    if (this.#isWaiting) this.startTaskRefreshTimer();
  }

  #loadActivities(order: Order): void {
    if (!this.modifiedOrders.includes(order)) this.modifiedOrders.push(order);
    const { OrderNumber, MyActivityCount } = order.data;
    if (MyActivityCount) {
      this.requestActivityDetails(OrderNumber, MyActivityCount);
      return;
    }
    this.#noteErrors();
    Logger.error(`ActivityCount is missing or invalid for order: ${OrderNumber}`);
  }

  /** Takes their completion models along. An order whose crew has arrived before them gets its forms now. */
  #takeBatch(order: Order, batch: ActivityJson[]): void {
    takeActivities(order, batch);
    for (const { ActivityData } of batch) {
      const { CompletionModel: name, CompletionModelVersion: version } = ActivityData?.BusinessRuleData ?? {};
      CompletionModel.checkRequestCompletionModel(name, version);
    }
    CompletionModel.prepareForms(order);
  }

  #noteErrors(): void {
    this.refreshHasErrors = true;
    this.refreshFromNotificationOnly = false;
  }

  #endRefresh(): void {
    clearTimeout(this.#watchdog);
    const isFullRefresh = this.#isFullRefresh;
    this.#isFullRefresh = false;
    app.fire('taskRefreshComplete', isFullRefresh);
  }

  /** Requests that were given up without a word are no longer in the queue, and nobody must wait for them. */
  #onRefreshTimeout(): void {
    this.#noteErrors();
    if (Comm.getNetworkConnectivity()) Logger.error('Timeout downloading orders');
    app.fire('taskRefreshTimeout');
    this.initRequestCounts();
    this.notifyIfRefreshIsDone();
  }
})();

/** Throws where the answer doesn't say which orders there are: an order that is missing from it will be removed. */
function orderNumbersIn(answer: string): string[] {
  const { Order } = JSON.parse(answer).CurrentOrders;
  return [Order].flat().map(({ OrderNumber }) => {
    if (!OrderNumber) throw new Error('An order has no number');
    return String(OrderNumber);
  });
}
