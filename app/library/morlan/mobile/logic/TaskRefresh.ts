import { app } from 'Mobile/app';
import { PRIORITY } from 'Mobile/model/MessageQueueLowPriorityModel';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { isOutage, isSuccess } from 'Morlan/mobile/comm/request';
import { configurationVersion } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { textOf } from 'framework/data/fields';
import { logFailure } from 'platform/log';
import { CompletionModel } from './CompletionModel';
import { Login } from './Login';
import { changeSession, currentUser } from './login/session';
import { stateInDetails } from './notification/changeToFollow';
import { Picklist } from './Picklist';
import { TaskPersist } from './TaskPersist';
import { getOrderRecord, isDue, isHidden, isMultiActivity } from './task/orders';
import { removeTasks } from './task/removeTasks';
import {
  areDetailsRequestedAgain,
  isOrderRequest,
  requestActivities,
  requestDetails,
  requestedOrders,
  requestsLeft,
} from './task/requests';
import { takeBatch } from './task/takeBatch';
import { takeOrder } from './task/takeOrder';
import { departingOrders, isFillUnsent, stepOf, unsentSteps } from './task/unsentSteps';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The server is being asked which orders the crew has. */
    taskListRequested: [];
    /** The details of so many orders are being fetched. */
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
    /** A refresh has ended, well or not, and has brought these orders. A full one is the first after a new sign-in. */
    taskRefreshComplete: [isFullRefresh: boolean, modifiedOrders: readonly Order[]];
    /** The server doesn't answer. The refresh goes on when it does. */
    taskRefreshTimeout: [];
    /** The orders of a session that goes on are there again. */
    taskDetailStoreSynced: [];
  }
}

interface Refresh {
  /** It is the first of a new session. */
  isFull: boolean;
  isAwaited: boolean;
  /** Which orders there are is still to be found out. */
  isAsking: boolean;
  /** What it has brought. */
  orders: Set<Order>;
}

const { TASK_REFRESH_TIMEOUT } = Globals.systemParameters;

/**
 * Milliseconds until a comparison that is due begins by itself. While the server has the list but not all that is on it, each
 * further one has to wait twice as long.
 */
const PAUSE = { FIRST: 60_000, LONGEST: 600_000 };

/**
 * Keeps the crew's orders like the server's. It alone knows what is asked for, what has come, what has failed and what
 * is due. What is on its way stands in the queue, which knows that after a restart, too.
 */
export const TaskRefresh = new (class TaskRefresh {
  #refresh: Refresh | undefined;
  /** The orders have to be compared with the server's: as soon as no refresh runs, or at the next opportunity. */
  #comparisonDue: 'now' | 'later' | undefined;
  /** The last comparison met an outage. If the next one does, too, the server may be away for comparisons alone. */
  #hasMetOutage = false;
  #pause = PAUSE.FIRST;
  #nextComparison: ReturnType<typeof setTimeout> | undefined;
  /** The crew has had the orders compared in this run. Since then notices tell what is new. */
  #wasRefreshedByHand = false;
  #watchdog: ReturnType<typeof setTimeout> | undefined;
  /** The order that the server has en route or on site, and this device doesn't. A step of the crew may have ended that. */
  #underWay: { orderNumber: string; isOutdated: boolean } | undefined;
  /** The server has answered about these orders before it knew what the crew had done to them. */
  readonly #outdated = new Set<string>();
  /** What the device has of some orders could not be read. It may come back with the next start. */
  #hasUnreadOrders = false;
  /** The orders of the last session, which may have left something on the device, until the server's list has come. */
  #earlier: readonly string[] = [];

  start(): void {
    this.#hear('loadTaskDetailResponse', (answer) => this.#takeDetails(answer));
    this.#hear('activityDetailResponse', (answer) => this.#takeActivities(answer));
    Comm.on('stalled', () => this.#stopWaiting());
    Comm.on('messageRefused', (message) => isOrderRequest(message) && this.#requireComparison('later'));
    app.on('EVENT_MSG_ENQUEUE', () => this.#onQueued());
    app.on('EVENT_MSG_DEQUEUE', (messagesLeft) => {
      // Notices and steps are asked for once a comparison has ended. By now they have been answered, too.
      if (!messagesLeft && !this.#refresh && !this.#comparisonDue) this.#pause = PAUSE.FIRST;
      this.#goOn();
      this.#askAgain();
    });
    app.on('AllCompletionModelsDownloaded', () => this.#replay());
    app.on('appActivated', () => this.#begin());
    app.on('connectivityChanged', (isConnected) => isConnected && this.#comparisonDue && this.compare());
    app.on('reachChanged', (isOutOfReach) => {
      // Where it is single orders that can't be had, each answer about anything else leads here: they wait for their time.
      const isTime = this.#hasMetOutage || !this.#nextComparison;
      if (!isOutOfReach && this.#comparisonDue && isTime) this.compare();
    });
  }

  /** Orders are being fetched, or will be at once, or they aren't back on the device yet. */
  get isRunning(): boolean {
    return !!this.#refresh || this.#comparisonDue === 'now';
  }

  /** The crew waits for its first orders after a sign-in. What is fetched later keeps nobody from work. */
  get isAwaited(): boolean {
    return !!this.#refresh?.isAwaited;
  }

  /** Something is missing on the device, or may be, and the crew doesn't wait for it. */
  get isIncomplete(): boolean {
    return !!this.#comparisonDue || (!!this.#refresh && !this.isAwaited);
  }

  /** The crew wants to know what is new. Notices don't tell that the first time, nor after an error. */
  refreshByHand(): void {
    if (this.isRunning || (this.#wasRefreshedByHand && !this.#comparisonDue)) return;
    this.#wasRefreshedByHand = true;
    this.#join();
    this.#compareNow();
  }

  /**
   * Has the orders compared with the server's, once, behind the refresh that runs. In the turn of a refusal this can be
   * called, too: the message has left the queue by then.
   */
  compare(): void {
    this.#requireComparison('now');
    queueMicrotask(() => this.#compareIfDue());
  }

  /** Has that done at the next opportunity, or by itself after a while: something may be missing. */
  compareLater(): void {
    this.#requireComparison('later');
  }

  /**
   * Asks for the details of these orders, and then for their activities, in the turn of the caller. Orders that the crew
   * is done with are left alone. One that is on its way is asked for again: its answer may wait already, and be older than
   * what the caller knows.
   */
  fetch(orderNumbers: Iterable<string>): void {
    const departing = departingOrders();
    const wanted = [...new Set(orderNumbers)].filter(
      (orderNumber) => !departing.includes(orderNumber) && !isHidden(getOrderRecord(orderNumber)),
    );
    const sendRequests = Comm.batchQueueRequests(PRIORITY.low);
    for (const orderNumber of wanted) {
      getOrderRecord(orderNumber)?.set({ MyIsOrderModified: true });
      requestDetails(orderNumber);
    }
    sendRequests();
    // With each request goes what it has marked its order with.
    TaskPersist.flush();
    if (wanted.length) {
      this.#join();
      this.#watch();
    }
    app.fire('taskListLoaded', wanted.length);
  }

  async #begin(): Promise<void> {
    const isFull = !Login.isReconnected();
    this.#refresh = { isFull, isAwaited: isFull, isAsking: true, orders: new Set() };
    // An answer that came before orders and forms are back would find none.
    const sendAgain = Comm.holdQueue();
    await loadForms();
    await (isFull ? this.#startAnew() : this.#resume());
    sendAgain();
    Comm.restartTimer();
  }

  /** A new session begins with the orders that the server has now. */
  async #startAnew(): Promise<void> {
    // What the last session still had to fetch is fetched anew.
    const messages = getStore('MessageLoStore');
    messages.remove(messages.allRecords.filter(isOrderRequest));
    // The crew has been told of a failure by the time it is known here.
    if (!(await TaskPersist.purgeAllPersistData())) return;
    // Photos that wait for their upload stay.
    AttachmentManager.removeAllDownloads();
    this.#earlier = TaskPersist.getPreviousPersistedTasks();
    localValues.set('orderVersion', configurationVersion());
    changeSession({ LoggedOn: true });
    // What the server is asked for passes photos of the last session, if it is in the queue before they go on.
    await endOrAlarm(this.#compareNow());
  }

  /** A session that goes on has its orders on the device, and in the queue what is still to come. */
  async #resume(): Promise<void> {
    this.#hasUnreadOrders = !(await TaskPersist.syncMemoryStore());
    if (localValues.get('orderVersion') !== configurationVersion()) {
      // They may lack fields, and so all are due.
      for (const order of getStore('TaskDetailStore').allRecords) order.set({ MyIsOrderModified: true });
      localValues.set('orderVersion', configurationVersion());
      TaskPersist.flush();
    }
    this.#refresh!.isAsking = false;
    if (requestedOrders().length) this.#watch();
    else this.#refresh = undefined;
    const isDownloadDue = this.#hasUnreadOrders || localValues.get('orderDownloadDue') === 'true';
    if (isDownloadDue || ordersOnDevice(isDue).length) this.compare();
    app.fire('taskDetailStoreSynced');
  }

  /** What is fetched from now on belongs to the refresh that runs, or to a new one. */
  #join(): void {
    this.#refresh ??= { isFull: false, isAwaited: false, isAsking: false, orders: new Set() };
  }

  /** The device keeps that until a comparison has brought everything. */
  #requireComparison(when: 'now' | 'later'): void {
    if (this.#comparisonDue !== 'now') this.#comparisonDue = when;
    localValues.set('orderDownloadDue', 'true');
    this.#nextComparison ??= setTimeout(() => this.#compareByItself(), this.#pause);
  }

  /** The list is still to come. */
  #compareSoon(): void {
    this.#pause = PAUSE.FIRST;
    this.#requireComparison('later');
  }

  /** While the server is out of reach, its return brings the comparison. */
  #compareByItself(): void {
    this.#nextComparison = undefined;
    if (this.#comparisonDue !== 'later' || Comm.isOutOfReach) return;
    this.#pause = Math.min(this.#pause * 2, PAUSE.LONGEST);
    this.compare();
  }

  #compareIfDue(): void {
    if (this.#comparisonDue !== 'now' || this.#refresh) return;
    this.#join();
    this.#compareNow();
  }

  /** Asks which orders the crew has, removes the others, and fetches what is due. */
  async #compareNow(): Promise<void> {
    const refresh = this.#refresh!;
    refresh.isAsking = true;
    this.#comparisonDue = undefined;
    clearTimeout(this.#nextComparison);
    this.#nextComparison = undefined;
    app.fire('taskListRequested');
    // Until the answer comes, the crew can be done with more orders, and the server can have heard of that.
    const present = ordersOnDevice();
    const departing = departingOrders();
    const response = await Comm.sendGetRequest(resource`users/${currentUser()}/currentorders`);
    if (isSuccess(response)) this.#follow(response.responseText, present, departing);
    else this.#compareSoon();
    const isAway = isOutage(response.status);
    // The pull behind this refresh tells when the server is back, and the comparison begins again.
    if (isAway && !this.#hasMetOutage) Comm.noteOutage();
    this.#hasMetOutage = isAway;
    refresh.isAsking = false;
    this.#goOn();
  }

  #follow(answer: string, present: readonly string[], departing: readonly string[]): void {
    Logger.info('Current order summary response received');
    try {
      const listed = new Set(orderNumbersIn(answer));
      removeTasks([...new Set([...this.#earlier, ...present])].filter((orderNumber) => !listed.has(orderNumber)));
      this.#earlier = [];
      for (const orderNumber of [...present, ...departing]) listed.delete(orderNumber);
      const onTheirWay = new Set(requestedOrders());
      this.fetch([...listed, ...ordersOnDevice(isDue)].filter((orderNumber) => !onTheirWay.has(orderNumber)));
    } catch (failure) {
      this.#compareSoon();
      logFailure('Failed to process current order summary response. Exception', failure);
    }
  }

  #hear(event: 'loadTaskDetailResponse' | 'activityDetailResponse', take: (answer: string) => void): void {
    Comm.on(event, (isSuccessful, { responseText }) => {
      if (isSuccessful) take(responseText);
    });
  }

  #takeDetails(answer: string): void {
    let order: Order | undefined;
    let wasModified = false;
    try {
      const reply = JSON.parse(answer);
      const OrderNumber = textOf(reply.Order.OrderNumber);
      Logger.info(`Current order details response received for: ${OrderNumber}`);
      wasModified = !!getOrderRecord(OrderNumber)?.data.MyIsOrderModified;
      const isFilled = isFillUnsent(OrderNumber);
      const isStepWaiting = unsentSteps().some(({ orderNumber }) => orderNumber === OrderNumber);
      if (isFilled || isStepWaiting) this.#outdated.add(OrderNumber);
      // The device would lose what rules have filled in on the order.
      if (!isFilled || !getOrderRecord(OrderNumber)) order = takeOrder(reply);
      if (order) this.#onOrder(order);
    } catch (failure) {
      this.#requireComparison('later');
      logFailure(`Failed to load order record. Server response: [${answer}] with an exception`, failure);
    }
    TaskPersist.flush();
    // The request of this answer is still in the queue.
    const { details, activities } = requestsLeft();
    app.fire('taskDetailsLoaded', order, wasModified, details - 1, activities);
  }

  #onOrder(order: Order): void {
    this.#refresh?.orders.add(order);
    app.fire('formsChanged', order);
    const { OrderNumber, MyActivityCount } = order.data;
    // Should the next answer fail, the order is still due.
    const isAskedAgain = areDetailsRequestedAgain(OrderNumber) || this.#outdated.has(OrderNumber);
    if (isAskedAgain) order.set({ MyIsOrderModified: true });
    if (stateInDetails(order)) this.#underWay = { orderNumber: OrderNumber, isOutdated: unsentSteps().length > 0 };
    if (!MyActivityCount) throw new Error(`ActivityCount is missing or invalid for order: ${OrderNumber}`);
    requestActivities(OrderNumber, MyActivityCount);
  }

  #takeActivities(answer: string): void {
    let reply: any;
    try {
      reply = JSON.parse(answer);
      const order = takeBatch(reply);
      // The crew may have sent a form since the details came, and rules may have filled in something on the activity.
      if (order && !isMultiActivity(order) && isFillUnsent(order.data.OrderNumber)) this.#askLater(order);
    } catch (failure) {
      this.#requireComparison('later');
      logFailure(`Error processing activity detail response: ${answer}`, failure);
    }
    TaskPersist.flush();
    app.fire('activityDetailsReceived', requestsLeft().activities - 1, reply);
  }

  /** A message has left the queue: it was the last that the refresh waited for, or the next one has its time. */
  #goOn(): void {
    if (!this.#refresh || this.#refresh.isAsking) return;
    const { details, activities } = requestsLeft();
    if (details || activities) this.#watch();
    else this.#end();
  }

  #watch(): void {
    clearTimeout(this.#watchdog);
    this.#watchdog = setTimeout(() => {
      if (Comm.getNetworkConnectivity()) Logger.error('Timeout downloading orders');
      this.#stopWaiting();
    }, TASK_REFRESH_TIMEOUT);
  }

  /** The server doesn't answer, and the crew goes on with what it has. */
  #stopWaiting(): void {
    if (!this.isAwaited) return;
    this.#refresh!.isAwaited = false;
    app.fire('taskRefreshTimeout');
  }

  #end(): void {
    clearTimeout(this.#watchdog);
    const { isFull, orders } = this.#refresh!;
    this.#refresh = undefined;
    this.#forgetComparison();
    app.fire('taskRefreshComplete', isFull, [...orders]);
    this.#compareIfDue();
    this.#replay();
  }

  async #forgetComparison(): Promise<void> {
    const isWhole = (await TaskPersist.flush()) && !this.#hasUnreadOrders;
    if (isWhole && !this.#refresh && !this.#comparisonDue) localValues.remove('orderDownloadDue');
  }

  #onQueued(): void {
    const latest = this.#underWay && getStore('MessageLoStore').allRecords.at(-1);
    if (latest && stepOf(latest)) this.#underWay!.isOutdated = true;
  }

  /**
   * Has the crew follow to where the server has it. An order on site needs its completion model. Where the crew has taken
   * a step meanwhile, the order is fetched once more.
   */
  #replay(): void {
    if (!this.#underWay || this.isRunning) return;
    if (CompletionModel.hasOutstandingRequests()) {
      Logger.info(
        'Completion models requests outstanding.  Will update order states after all completion models are downloaded.',
      );
      return;
    }
    const { orderNumber, isOutdated } = this.#underWay;
    this.#underWay = undefined;
    const order = getOrderRecord(orderNumber);
    const state = order && stateInDetails(order);
    if (!state) return;
    if (!isOutdated) {
      app.fire('orderStateUpdated', [{ orderNumber, state }]);
      return;
    }
    this.#askLater(order);
    this.#askAgain();
  }

  /** The order is still due after a restart. */
  #askLater(order: Order): void {
    this.#outdated.add(order.data.OrderNumber);
    order.set({ MyIsOrderModified: true });
    TaskPersist.flush();
  }

  /** Requests pass photos, behind which all that the crew has done waits. So they are made once the server has that. */
  #askAgain(): void {
    if (!this.#outdated.size || unsentSteps().length) return;
    const ready = ordersOnDevice(isDue).filter(
      (orderNumber) => this.#outdated.has(orderNumber) && !isFillUnsent(orderNumber),
    );
    if (!ready.length) return;
    for (const orderNumber of ready) this.#outdated.delete(orderNumber);
    this.fetch(ready);
  }
})();

/** Waits until the work has ended, or an alarm is in the queue: that can't wait for the server's list. */
function endOrAlarm(work: Promise<void>): Promise<void> {
  return new Promise((resolve) => {
    const look = () => Queue.highPriorityCount() && resolve();
    const release = app.on('EVENT_MSG_ENQUEUE', look);
    look();
    work.finally(() => {
      release();
      resolve();
    });
  });
}

/** The numbers of the orders that pass the test, hidden ones too. Without a test these are all. */
function ordersOnDevice(test: (order: Order) => boolean = () => true): string[] {
  return getStore('TaskDetailStore')
    .allRecords.filter(test)
    .map(({ data }) => data.OrderNumber);
}

/** Throws where the answer doesn't say which orders there are: an order that is missing from it will be removed. */
function orderNumbersIn(answer: string): string[] {
  const { Order } = JSON.parse(answer).CurrentOrders;
  return [Order].flat().map(({ OrderNumber }) => {
    if (!OrderNumber) throw new Error('An order has no number');
    return String(OrderNumber);
  });
}

/**
 * An order that can be opened before them would show empty forms and no reviews in place of what the crew has done, and a
 * response that comes again would count as new.
 */
async function loadForms(): Promise<void> {
  const ids = [
    'TaskUpdateStore',
    'SubmittedUpdateStore',
    'CompletionModelStore',
    'ActivityStateStore',
    'HostRequestStore',
    'HostResponsePersistStore',
  ] as const;
  await Promise.all(ids.map(getStore).map((store) => (store.isLoaded && !store.isLoading) || store.load()));
  // The host's answer about a form comes by the queue. Its rules run at once, and may read them.
  const waiting = getStore('TaskUpdateStore').allRecords.filter(({ data }) => data.Validating);
  await Promise.all(waiting.map(({ data }) => Picklist.loadFormPickLists(data.FormName!)));
}
