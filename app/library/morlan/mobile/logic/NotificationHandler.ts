import { app } from 'Mobile/app';
import { MESSAGE_TYPE, PRIORITY } from 'Mobile/model/MessageQueueLowPriorityModel';
import { isAllStored } from 'Morlan/common/data/proxy/Turns';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { isSuccess, type ServerResponse } from 'Morlan/mobile/comm/request';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { clearBadge } from 'Morlan/mobile/common/utilities/clearBadge';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { textOf } from 'framework/data/fields';
import { logFailure } from 'platform/log';
import { HostResponseIOManager } from './HostResponseIOManager';
import { currentUser, isSameUser } from './login/session';
import { Batch } from './notification/Batch';
import type { OrderStateUpdate } from './notification/changeToFollow';
import { Step } from './Step';
import { TaskPersist } from './TaskPersist';
import { TaskRefresh } from './TaskRefresh';
import { removeTasks } from './task/removeTasks';
import { repeatStep } from './task/transitions';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The server has changed something on the crew's list. */
    jobListUpdated: [];
    /** These orders are in other states now, and the server knows. */
    orderStateUpdated: [updates: readonly OrderStateUpdate[]];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    retrieveNotificationResponse: AttemptOutcome;
    retrieveNotificationResponseFailure: Refusal;
    deleteNotificationResponse: AttemptOutcome;
    deleteNotificationResponseFailure: Refusal;
  }
}

/** An entry of the server's list. It goes back unchanged, with whatever else it holds. */
interface Notification {
  Type: string;
  /** What became of an order. */
  Action?: string;
  /** The order, the host response or the user that it is about. */
  CorrelationKey: string;
}

/**
 * Learns from the server what has changed: it pulls the list of notifications, acts on each, acknowledges the list and
 * pulls again, until nothing new is there.
 */
export const NotificationHandler = new (class NotificationHandler {
  /** Unknown where the queue has to tell: a message can be of the last run, wait for another try or be given up. */
  #isInProgress: boolean | undefined;
  #postNotification = true;
  #isRefresh = false;
  /** The server has called since the last request, whose answer may be older than that. */
  #isAskedAgain = false;
  /** The server has refused the last acknowledgement, or never got it: it would send the same list again at once. */
  #isRefused = false;
  /** The last acknowledgement, until it is refused or nothing is left to pull. */
  #acknowledged: string | undefined;
  /** The list has come again right behind its own accepted acknowledgement: something else has answered that. */
  #isRepeated = false;
  /** The entries that were acted on while the device was full. The server sends them until they are acknowledged. */
  #unacknowledged: readonly Notification[] = [];
  /** The crew has asked for what is new: they end its waiting for that. */
  readonly #endings: (() => void)[] = [];

  /** By the type of the entry. */
  readonly #handlers: { [type: string]: (notification: Notification, batch: Batch) => void } = {
    ORDER: (notification, batch) => this.handleOrderNotification(notification, batch),
    SWITCHING: ({ CorrelationKey }, { stepDetailsToRequest }) => {
      Logger.info(`Received update for switching step - ${CorrelationKey}`);
      stepDetailsToRequest.add(CorrelationKey);
      app.fire('jobListUpdated');
    },
    HOSTRESPONSE: ({ CorrelationKey }, { hostResponsesToRequest }) => {
      Logger.info(`Received host response - ${CorrelationKey}`);
      hostResponsesToRequest.add(CorrelationKey);
    },
    FORCELOGOFF: (notification, batch) => {
      batch.endsSession = this.handleForceLogoffNotification(notification);
    },
  };

  start(): void {
    Comm.on('retrieveNotificationResponse', (...outcome) => this.onSuccessResponse(...outcome));
    Comm.on('retrieveNotificationResponseFailure', (response) => this.onFailureResponse(response));
    Comm.on('deleteNotificationResponse', (isSuccessful) => this.onDeleteSuccess(isSuccessful));
    Comm.on('deleteNotificationResponseFailure', (response) => this.onFailureResponse(response));
    HostResponseIOManager.on('handleHostResponseComplete', () => {
      this.postNotificationEvent(text('NotificationNormalText'));
    });
    Comm.on('messageRefused', ({ data: { method, messageType } }) => {
      if (method === 'GET' && messageType === MESSAGE_TYPE.notification) TaskRefresh.compareLater();
    });
    Comm.on('stalled', () => this.#endWait());
    app.on('allStored', (isStored) => {
      if (isStored && this.#unacknowledged.length) this.retrieveNotification(true, false);
    });
    // The queue repeats the request, and so finds out when the server is back.
    app.on('taskDetailStoreSynced', () => this.retrieveNotification(true, !Comm.isOutOfReach));
    app.on('taskRefreshComplete', (isFullRefresh) => {
      this.#endWait();
      if (!this.#isRefused || this.#isAskedAgain || Comm.isOutOfReach) this.retrieveNotification(!isFullRefresh, false);
    });
  }

  /** From the request for a list until its acknowledgement has reached the server. */
  get retrieveNotificationInProgress(): boolean {
    this.#isInProgress ??= Queue.messageTypeCount(MESSAGE_TYPE.notification, PRIORITY.low) > 0;
    return this.#isInProgress;
  }

  /**
   * Asks for what is new, because the crew wants to know. Fulfilled once that is there, or can't be had for now. What waits
   * for its next try is tried at once.
   */
  async refresh(): Promise<void> {
    const isUnderWay = this.#isBusy;
    this.retrieveNotification(true, true);
    if (!Comm.getNetworkConnectivity() || !this.#isBusy) return;
    if (isUnderWay) Comm.restartTimer();
    await new Promise<void>((end) => this.#endings.push(end));
  }

  /**
   * Pulls until nothing is left, with banners or without. A refresh that the crew waits for passes the queue by, as long as
   * the server answers.
   */
  async retrieveNotification(postNotification: boolean, isRefresh: boolean): Promise<void> {
    Logger.info('Retrieve notification requested.');
    if (this.#isBusy) {
      Logger.info('Retrieve notification suspended or already in progress, skipping.');
      this.#isAskedAgain = true;
      return;
    }
    if (!currentUser()) {
      Logger.error('Retrieve notification: nobody is signed in');
      return;
    }
    this.#postNotification = postNotification;
    this.#isRefresh = isRefresh;
    this.#isAskedAgain = false;
    this.#isRefused = false;
    this.#isInProgress = true;
    if (!isRefresh) {
      Comm.queueGetRequest(listAddress(), {
        callbackEvent: 'retrieveNotificationResponse',
        failureEvent: 'retrieveNotificationResponseFailure',
        messageType: MESSAGE_TYPE.notification,
      });
      return;
    }
    const response = await Comm.sendGetRequest(listAddress());
    if (isSuccess(response)) {
      await this.onSuccessResponse(true, response);
      return;
    }
    this.onFailureResponse(response);
    // The queue tells the crew what is the matter, and repeats the request.
    this.#isInProgress = false;
    this.retrieveNotification(postNotification, false);
    if (Comm.getNetworkConnectivity()) Comm.restartTimer();
  }

  /** Shows the crew a text, unless this pull is to be silent. */
  postNotificationEvent(message: string): void {
    if (this.#postNotification) app.fire('onReceiveNotification', message);
  }

  async onSuccessResponse(isSuccessful: boolean, { responseText }: ServerResponse): Promise<void> {
    const notifications = isSuccessful ? readList(responseText) : [];
    if (!notifications.length) {
      Logger.info('No more notifications.');
      this.#acknowledged = undefined;
      this.#isInProgress = isSuccessful ? false : undefined;
      if (isSuccessful && this.#isAskedAgain) await this.#pullAgain();
      else this.#endWaitUnlessRefreshing();
      return;
    }
    if (TaskRefresh.isRunning) {
      Logger.info('Notifications came while orders are being downloaded. They are pulled again afterwards.');
      this.#isInProgress = false;
      return;
    }
    this.#isInProgress = true;
    const batch = this.#handle(this.#newsIn(notifications));
    // What isn't acknowledged comes again, so nothing is lost if the client ends before all is stored.
    await TaskPersist.flush();
    // Whoever has to go would have to go again after each sign-in, which fetches everything anyway.
    const isDone = isAllStored() || batch.endsSession;
    this.#unacknowledged = isDone ? [] : notifications;
    this.#isInProgress = isDone;
    if (isDone) this.#acknowledge(notifications);
    this.#request(batch);
    this.#endWaitUnlessRefreshing();
    if (!isDone && this.#isAskedAgain) await this.#pullAgain();
  }

  onFailureResponse({ responseText }: ServerResponse): void {
    if (Comm.getNetworkConnectivity()) Logger.error(`Request failed: ${responseText}`);
  }

  onDeleteSuccess(isSuccessful: boolean): void {
    if (isSuccessful) {
      clearBadge('Badge cleared', 'Unable to clear badge');
      Logger.info('Notification deleted');
      Logger.info('Set RetrieveNotificationInProgress to false');
      this.#isInProgress = false;
      this.#isRefused = this.#isRepeated;
    } else {
      this.#acknowledged = undefined;
      this.#isInProgress = undefined;
      this.#isRefused = !this.retrieveNotificationInProgress;
    }
    if (this.#isRefused ? this.#isAskedAgain : isSuccessful) this.#pullAgain();
    else this.#endWaitUnlessRefreshing();
  }

  handleOrderNotification({ Action, CorrelationKey }: Notification, batch: Batch): void {
    if (!batch.takeOrder(CorrelationKey, Action?.toUpperCase())) return;
    this.postNotificationEvent(text('NotificationNormalText'));
    app.fire('jobListUpdated');
  }

  /** Gives whether the user at work here has to go. */
  handleForceLogoffNotification({ CorrelationKey }: Notification): boolean {
    const user = currentUser();
    if (!isSameUser(CorrelationKey, user)) {
      Logger.warn(`Wrong recipient of the forceOff message for [${CorrelationKey}]`);
      return false;
    }
    Logger.warn(`Forcefully logging off a mobile user [${user}]`);
    app.fire('forceLogOff', 'notice');
    return true;
  }

  get #isBusy(): boolean {
    return TaskRefresh.isRunning || this.retrieveNotificationInProgress;
  }

  #endWait(): void {
    for (const end of this.#endings.splice(0)) end();
  }

  /** Orders that are new come with a refresh. */
  #endWaitUnlessRefreshing(): void {
    if (!TaskRefresh.isRunning) this.#endWait();
  }

  #pullAgain(): Promise<void> {
    return this.retrieveNotification(this.#postNotification, this.#isRefresh);
  }

  /** A list begins with what hasn't been acknowledged, unless another device has done that. */
  #newsIn(notifications: readonly Notification[]): readonly Notification[] {
    const { length } = this.#unacknowledged;
    const isKnown = JSON.stringify(notifications.slice(0, length)) === JSON.stringify(this.#unacknowledged);
    return isKnown ? notifications.slice(length) : notifications;
  }

  #handle(notifications: readonly Notification[]): Batch {
    const batch = new Batch();
    for (const notification of notifications) {
      this.#handleOne(notification, batch);
      if (batch.endsSession) break;
    }
    const { ordersToRemove, orderDetailsToRequest, orderStateUpdates } = batch;
    if (orderDetailsToRequest.size) Logger.info(`Order details to be requested: ${orderDetailsToRequest.size}`);
    if (ordersToRemove.size) removeTasks([...ordersToRemove]);
    if (orderStateUpdates.length) app.fire('orderStateUpdated', orderStateUpdates);
    return batch;
  }

  #handleOne(notification: Notification, batch: Batch): void {
    try {
      const handle = this.#handlers[notification.Type.toUpperCase()];
      if (handle) handle({ ...notification, CorrelationKey: textOf(notification.CorrelationKey) }, batch);
      else Logger.error(`Unknown notification type received : [${JSON.stringify(notification)}]`);
    } catch (failure) {
      const { CorrelationKey, Action } = notification ?? {};
      logFailure(
        `Error happened while handling a notification CorrelationKey [${CorrelationKey}] for Action [${Action}]`,
        failure,
      );
    }
  }

  /** To be stored together with the requests that it leaves to do. */
  #acknowledge(notifications: readonly Notification[]): void {
    const list = toMessageText({ Notifications: { Notification: notifications } });
    this.#isRepeated = list === this.#acknowledged && !this.#isRepeated;
    this.#acknowledged = list;
    Comm.queueDeleteRequest(listAddress(), list, {
      callbackEvent: 'deleteNotificationResponse',
      failureEvent: 'deleteNotificationResponseFailure',
      messageType: MESSAGE_TYPE.notification,
    });
  }

  #request({ ordersGivenBack, stepDetailsToRequest, orderDetailsToRequest, hostResponsesToRequest }: Batch): void {
    // To the server they are new ones.
    for (const orderNumber of ordersGivenBack) repeatStep(orderNumber);
    Step.loadStepDetails(stepDetailsToRequest);
    TaskRefresh.fetch(orderDetailsToRequest);
    // They come behind the orders that they are about.
    for (const id of hostResponsesToRequest) HostResponseIOManager.loadHostResponse(id);
  }
})();

function listAddress(): string {
  return resource`users/${currentUser()}/notification`;
}

/** The server's list, or an empty one where the answer has none. */
function readList(answer: string): Notification[] {
  if (!answer) return [];
  try {
    const list = JSON.parse(answer).Notifications.Notification;
    return Array.isArray(list) ? list : [];
  } catch (failure) {
    logFailure(`The list of notifications can't be read: [${answer}]`, failure);
    return [];
  }
}
