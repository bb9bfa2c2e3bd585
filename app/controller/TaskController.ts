import { app } from 'Mobile/app';
import { MESSAGE_TYPE } from 'Mobile/model/MessageQueueLowPriorityModel';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { AutoEnrouteOnsite } from 'Morlan/mobile/logic/AutoEnrouteOnsite';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { Login } from 'Morlan/mobile/logic/Login';
import { changeSession, getSession } from 'Morlan/mobile/logic/login/session';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import type { OrderStateUpdate } from 'Morlan/mobile/logic/notification/Batch';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { unsentSteps } from 'Morlan/mobile/logic/task/unsentSteps';
import { placeCountDownTimerOnComponent } from 'Morlan/ux/countdown';
import { Controller } from 'framework/application/Controller';
import { followRecords } from 'framework/data/followRecords';
import type { Button } from 'framework/ui/Button';
import type { ChoiceField } from 'framework/ui/ChoiceField';
import type { Container } from 'framework/ui/Container';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';

declare module 'framework/ui/ids' {
  interface Ids {
    btnresortlist: Button;
    taskSortFilterContainer: Container;
    sortList: ChoiceField;
  }
}

declare module 'framework/application/Application' {
  interface Controllers {
    TaskController: TaskController;
  }
  interface ApplicationEvents {
    /** The orders of a session that goes on are there again. */
    taskDetailStoreSynced: [];
  }
}

const { CANCELLED, COMPLETED, PENDING, ENROUTE } = ORDER_STATE;
const DOWNLOADS: readonly unknown[] = [MESSAGE_TYPE.currentOrderDetails, MESSAGE_TYPE.activityDetails];
const { BAD_REQUEST, BAD_GATEWAY, SERVICE_UNAVAILABLE, GATEWAY_TIMEOUT } = Globals.httpStatus;
/** The server gives no answer: the next try comes after half a minute or later. */
const NO_ANSWER: readonly number[] = [0, BAD_GATEWAY, SERVICE_UNAVAILABLE, GATEWAY_TIMEOUT];
const { SPAMMING_PREVENTION_COUNTDOWN_IN_MSECS } = Globals.Internal;

/** For so many milliseconds after an automatic step began, the position asks for no other one. */
const AUTOMATIC_STEP_TIME = 1000;

/**
 * Brings the crew's orders onto the device and keeps them like the server's. Phone and tablet each have a form of it
 * that shows them.
 */
export class TaskController extends Controller {
  static override readonly id: string = 'TaskController';
  declare readonly events: {
    /** There are more or fewer orders, or it is no longer sure that these are all (`isIncomplete`). */
    updateJobCount: [];
  };

  protected readonly screen = this.reference('#root');
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly resortButton = this.reference('#btnresortlist');
  protected readonly taskSortFilterContainer = this.reference('#taskSortFilterContainer');
  protected readonly sortList = this.reference('#sortList');

  /** The server doesn't answer, as far as is known: a mask would keep the crew from its orders for long. */
  #isOutOfReach = false;
  /** A first download that was cut short is finished at the next opportunity. */
  #isRetryDue = true;
  /** An order that the server has en route or on site, and this device doesn't. */
  #orderStateUpdateFromDetails: OrderStateUpdate | undefined;
  /** The refresh that brought it is over, and only completion models are still to come. */
  #isReplayDue = false;

  override init(): void {
    const orders = getStore('TaskDetailStore');
    orders.filters = [...orders.filters, (order) => this.currentOrdersFilter(order)];
    followRecords(orders, () => this.fire('updateJobCount'));
    this.control(this.resortButton, 'tap', () => this.onResortList());
    app.on('configLoaded', () => TaskPersist.listenToStore());
    app.on('appActivated', () => this.onAppActivated());
    app.on('userSettingsLoaded', () => this.#showSorting());
    app.on('connectivityChanged', (isConnected) => this.onConnectivityChanged(isConnected));
    for (const event of ['taskListLoaded', 'taskDetailsLoaded', 'activityDetailsReceived'] as const) {
      app.on(event, () => this.onRefreshProgress());
    }
    for (const event of ['loadTaskDetailResponse', 'activityDetailResponse'] as const) {
      Comm.on(event, (_, { status }) => NO_ANSWER.includes(status) && this.onConnectivityChanged(false));
    }
    app.on('taskRefreshComplete', (isFullRefresh) => this.onTaskRefreshComplete(isFullRefresh));
    app.on('taskRefreshTimeout', () => this.onTaskRefreshTimeout());
    app.on('AllCompletionModelsDownloaded', () => this.#isReplayDue && this.#replayOrderState());
    app.on('autoEnroute', () => this.#takeAutomaticStep(() => this.processAutoEnroute()));
    app.on('autoOnsite', () => this.#takeAutomaticStep(() => this.processAutoOnsite()));
    app.on('orderStateUpdatedInDetails', ({ data: { OrderNumber } }, state) => {
      this.#orderStateUpdateFromDetails = {
        orderNumber: OrderNumber,
        state: isState(state, ENROUTE) ? 'ENR' : 'ONS',
      };
    });
  }

  /** The crew wants to know what is new. */
  onRefreshJobList(): void {
    if (Task.refreshFromNotificationOnly) {
      NotificationHandler.retrieveNotification(true, true);
    } else if (!this.#isRefreshing && !NotificationHandler.retrieveNotificationInProgress) {
      Task.refreshFromNotificationOnly = true;
      this.#compareWithServer(false);
    }
  }

  /** Sorts the lists as the crew member did last. */
  sortTaskList(): void {
    const sortList = this.sortList();
    const chosen = sortList?.options.find(({ name }) => name === getSession()?.data.TaskListSortOrder);
    if (chosen) sortList!.selection = chosen;
  }

  /** Clears the way for a screen that opens by itself. Only panels go; what has to stay is in another layer. */
  closePanels(): void {
    for (const container of [this.screen(), this.mainPane()]) {
      for (const item of container?.items ?? []) if (item.layer === 'panel') item.hide();
    }
  }

  /** Puts the next order en route by itself, if the crew is free for it. */
  protected processAutoEnroute(): void {}

  /** Puts the active order on site by itself, if the crew is on its way there. */
  protected async processAutoOnsite(): Promise<void> {}

  /** Carries out what became of orders elsewhere, without telling the server. */
  protected onOrderStateUpdated(_updates: readonly OrderStateUpdate[]): void {}

  /** Is the order still to be worked on? */
  protected currentOrdersFilter({ data }: Order): boolean {
    return !isState(data.MyOrderState, CANCELLED, COMPLETED, PENDING);
  }

  protected async onAppActivated(): Promise<void> {
    this.#isOutOfReach = Login.isOffline();
    this.#showSorting();
    showMask('screen', { text: text('MaskSyncToOV') });
    NotificationHandler.suspendRetrieveNotification = true;
    await loadForms();
    await (Login.isReconnected() ? this.#restoreOrders() : this.#downloadOrders());
  }

  protected onRefreshProgress(): void {
    // The answer may have been the last before the network went.
    this.#isOutOfReach = !Comm.getNetworkConnectivity();
    this.fire('updateJobCount');
    if (!this.#isOutOfReach) this.#showProgress();
  }

  protected onTaskRefreshComplete(isFullRefresh: boolean): void {
    hideMask('screen');
    this.fire('updateJobCount');
    if (!Task.refreshHasErrors) this.#forgetDownload();
    this.#followServer(!isFullRefresh, false);
    this.#replayOrderState();
  }

  protected onTaskRefreshTimeout(): void {
    this.fire('updateJobCount');
    hideMask('screen');
  }

  protected onConnectivityChanged(isConnected: boolean): void {
    this.#isOutOfReach = !isConnected;
    this.fire('updateJobCount');
    if (!isConnected) {
      if (this.#isRefreshing) hideMask('screen');
      return;
    }
    this.#isRetryDue = true;
    if (!this.#isRefreshing && this.#isDownloadDue) this.#compareWithServer(false);
  }

  /** Has the server bring the orders into the sequence of the shortest way. */
  protected async onResortList(): Promise<void> {
    Logger.info('onResortList called');
    const url = resource`users/${getStore('CurrentUserStore').getCurrentUserID()!}/slrResequence`;
    const message = toMessageText({ SlrResequence: sentFrom.numbers() });
    this.onResequenceResponse(await Comm.sendPostRequest(url, message));
  }

  protected onResequenceResponse({ status, responseText }: ServerResponse): void {
    if (status === BAD_REQUEST) {
      Logger.error(`SLR resequence failed: ${responseText}`);
      showAlert(text('InformationHeader'), text('SlrResequenceNoShift'));
    }
    this.disableResequenceButton();
  }

  /** Lets the button rest for a while. */
  protected disableResequenceButton(): void {
    const button = this.resortButton();
    if (!button?.isVisible) return;
    button.disabled = true;
    placeCountDownTimerOnComponent(button.element, SPAMMING_PREVENTION_COUNTDOWN_IN_MSECS / 1000, {
      UIElement: button.element.querySelector<HTMLElement>('.ui-icon') ?? undefined,
    });
    setTimeout(() => {
      button.disabled = false;
    }, SPAMMING_PREVENTION_COUNTDOWN_IN_MSECS);
  }

  /** Something is missing on the device, or may be, and isn't on its way. */
  protected get isIncomplete(): boolean {
    return Task.refreshHasErrors || (this.#isRefreshing && this.#isOutOfReach);
  }

  /** Orders are being fetched, or the device is about to ask which ones there are. */
  get #isRefreshing(): boolean {
    const { orderDetailRequestCount, activityDetailRequestCount } = Task;
    return (
      NotificationHandler.suspendRetrieveNotification || orderDetailRequestCount > 0 || activityDetailRequestCount > 0
    );
  }

  get #isDownloadDue(): boolean {
    return localValues.get('orderDownloadDue') === 'true';
  }

  /** A new session begins with the orders that the server has now. */
  async #downloadOrders(): Promise<void> {
    localValues.set('orderDownloadDue', 'true');
    // What the last session still had to fetch is fetched anew.
    const messages = getStore('MessageLoStore');
    messages.remove(messages.allRecords.filter(({ data }) => DOWNLOADS.includes(data.messageType)));
    // The crew has been told of a failure by the time it is known here.
    if (!(await TaskPersist.purgeAllPersistData(true))) return;
    changeSession({ LoggedOn: true });
    Comm.restartTimer();
    await this.#compareWithServer(true);
  }

  /** A session that goes on has its orders on the device. An answer that came before they are back would find none. */
  async #restoreOrders(): Promise<void> {
    const sendAgain = Comm.holdQueue();
    await TaskPersist.syncMemoryStore();
    sendAgain();
    Comm.restartTimer();
    NotificationHandler.suspendRetrieveNotification = false;
    Task.initRequestCounts();
    hideMask('screen');
    if (this.#isRefreshing || this.#isDownloadDue || Task.getOrdersWithMissingActivities().length) {
      Task.refreshHasErrors = true;
      Task.refreshFromNotificationOnly = false;
    }
    this.fire('updateJobCount');
    if (this.#isRefreshing) {
      if (!this.#isOutOfReach) this.#showProgress();
      Task.startTaskRefreshTimer();
    } else {
      this.#followServer(true, true);
    }
    app.fire('taskDetailStoreSynced');
  }

  /** Learns of what changes from now on. */
  #followServer(postNotification: boolean, isRefresh: boolean): void {
    NotificationHandler.suspendRetrieveNotification = false;
    app.getController('NotificationController')!.initializeNotificationListeners();
    if (this.#isRetryDue && this.#isDownloadDue && Task.refreshHasErrors) this.#compareWithServer(false);
    else NotificationHandler.retrieveNotification(postNotification, isRefresh);
  }

  /** Asks which orders there are. No notification is handled until all that is new has been fetched. */
  async #compareWithServer(isFullRefresh: boolean): Promise<void> {
    this.#isRetryDue = false;
    NotificationHandler.suspendRetrieveNotification = true;
    if (!this.#isOutOfReach) showMask('screen', { text: text('LoadingCurrentOrderSummary') });
    await Task.loadTasks(isFullRefresh);
  }

  async #forgetDownload(): Promise<void> {
    if (this.#isDownloadDue && (await TaskPersist.flush())) localValues.remove('orderDownloadDue');
  }

  #takeAutomaticStep(step: () => unknown): unknown {
    AutoEnrouteOnsite.setInProgress(true);
    setTimeout(() => AutoEnrouteOnsite.setInProgress(false), AUTOMATIC_STEP_TIME);
    return step();
  }

  #showProgress(): void {
    const { orderDetailRequestCount: orders, activityDetailRequestCount: activities } = Task;
    if (orders > 0) showMask('screen', { text: filledText('LoadingCurrentOrderDetails', orders) });
    else if (activities > 0) showMask('screen', { text: filledText('LoadingActivityDetails', activities) });
  }

  /**
   * An order on site needs its completion model. The crew may have gone on without a network since the server said so.
   */
  #replayOrderState(): void {
    this.#isReplayDue = CompletionModel.hasOutstandingRequests();
    if (this.#isReplayDue) {
      Logger.info(
        'Completion models requests outstanding.  Will update order states after all completion models are downloaded.',
      );
      return;
    }
    const update = this.#orderStateUpdateFromDetails;
    this.#orderStateUpdateFromDetails = undefined;
    if (!update || unsentSteps().length) return;
    Logger.info('Updating order states after refresh completed.');
    this.onOrderStateUpdated([update]);
  }

  #showSorting(): void {
    if (!getStore('UserSettingsStore').first?.data.SLR) return;
    this.resortButton()?.show();
    this.taskSortFilterContainer()?.show();
  }
}

/** An order that can be opened before them would show empty forms in place of those that the crew has begun. */
async function loadForms(): Promise<void> {
  const stores = [getStore('TaskUpdateStore'), getStore('SubmittedUpdateStore'), getStore('CompletionModelStore')];
  await Promise.all(stores.map((store) => (store.isLoaded && !store.isLoading) || store.load()));
}
