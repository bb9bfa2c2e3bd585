import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isSuccess, type ServerResponse } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { displayServerMessage } from 'Morlan/mobile/common/utilities/serverMessages';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { AutoEnrouteOnsite } from 'Morlan/mobile/logic/AutoEnrouteOnsite';
import { currentUser, getSession } from 'Morlan/mobile/logic/login/session';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import type { OrderStateUpdate } from 'Morlan/mobile/logic/notification/changeToFollow';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { isHidden } from 'Morlan/mobile/logic/task/orders';
import { Controller } from 'framework/application/Controller';
import { followRecords } from 'framework/data/followRecords';
import type { Button } from 'framework/ui/Button';
import type { ChoiceField } from 'framework/ui/ChoiceField';
import type { Container } from 'framework/ui/Container';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import { Panel } from 'framework/ui/Panel';
import { restButton } from './restButton';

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
}

const { BAD_REQUEST } = Globals.httpStatus;

/** For so many milliseconds after an automatic step began, the position asks for no other one. */
const AUTOMATIC_STEP_TIME = 1000;

/** The work that the crew waits for behind a mask. */
const DOWNLOAD = 'orders';

/** Shows the crew's orders, and how far their download is. Phone and tablet each have a form of it. */
export class TaskController extends Controller {
  declare readonly events: {
    /** There are more or fewer orders, or it is no longer sure that these are all (`TaskRefresh.isIncomplete`). */
    updateJobCount: [];
  };

  protected readonly screen = this.reference('#root');
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly resortButton = this.reference('#btnresortlist');
  protected readonly taskSortFilterContainer = this.reference('#taskSortFilterContainer');
  protected readonly sortList = this.reference('#sortList');

  override init(): void {
    const orders = getStore('TaskDetailStore');
    orders.filters = [...orders.filters, (order) => this.currentOrdersFilter(order)];
    followRecords(orders, () => this.fire('updateJobCount'));
    this.control(this.resortButton, 'tap', (button) => button.busyUntil(this.onResortList()));
    app.on('appActivated', () => this.onAppActivated());
    app.on('userSettingsLoaded', () => {
      this.#showSorting();
      this.sortTaskList();
    });
    app.on('taskListRequested', () => this.onRefreshProgress(text('LoadingCurrentOrderSummary')));
    app.on('taskListLoaded', (orders) => this.onOrdersLeft(orders, 0));
    app.on('taskDetailsLoaded', (_order, _wasModified, ...left) => this.onOrdersLeft(...left));
    app.on('activityDetailsReceived', (activities) => this.onOrdersLeft(0, activities));
    app.on('taskRefreshComplete', () => this.onTaskRefreshComplete());
    app.on('taskRefreshTimeout', () => this.#free());
    app.on('taskDetailStoreSynced', () => this.#free());
    Comm.on('messageRefused', () => this.fire('updateJobCount'));
    app.on('autoEnroute', () => this.#takeAutomaticStep(() => this.processAutoEnroute()));
    app.on('autoOnsite', () => this.#takeAutomaticStep(() => this.processAutoOnsite()));
    app.on('orderStateUpdated', (updates) => this.onOrderStateUpdated(updates));
  }

  /** The crew wants to know what is new. Fulfilled once that is there, or can't be had for now. */
  onRefreshJobList(): Promise<void> {
    TaskRefresh.refreshByHand();
    // Behind the refresh, if there is one.
    return NotificationHandler.refresh();
  }

  /** Sorts the lists as the crew member did last. Who has no route sequence has the order that the deployment wants. */
  sortTaskList(): void {
    const sortList = this.sortList();
    const wanted = hasRouteSequence() ? getSession()?.data.TaskListSortOrder : 'Default';
    const chosen = sortList?.options.find(({ name }) => name === wanted);
    if (chosen) sortList!.selection = chosen;
  }

  /** Clears the way for a screen that opens by itself. Only panels go, and none that is steady. */
  closePanels(): void {
    for (const container of [this.screen(), this.mainPane()]) {
      for (const item of container?.items ?? []) if (item.layer === 'panel' && item instanceof Panel) item.giveWay();
    }
  }

  /** Puts the next order en route by itself, if the crew is free for it. */
  protected processAutoEnroute(): void {}

  /** Puts the active order on site by itself, if the crew is on its way there. */
  protected async processAutoOnsite(): Promise<void> {}

  /** Carries out what became of orders elsewhere, without telling the server. */
  protected onOrderStateUpdated(_updates: readonly OrderStateUpdate[]): void {}

  /** Is the order still to be worked on? */
  protected currentOrdersFilter(order: Order): boolean {
    return !isHidden(order);
  }

  protected onAppActivated(): void {
    this.#showSorting();
    showMask('screen', { work: DOWNLOAD, text: text('MaskSyncToOV') });
  }

  protected onOrdersLeft(orders: number, activities: number): void {
    if (orders > 0) this.onRefreshProgress(filledText('LoadingCurrentOrderDetails', orders));
    else if (activities > 0) this.onRefreshProgress(filledText('LoadingActivityDetails', activities));
    else this.fire('updateJobCount');
  }

  protected onRefreshProgress(message: string): void {
    this.fire('updateJobCount');
    if (TaskRefresh.isAwaited) showMask('screen', { work: DOWNLOAD, text: message });
  }

  protected onTaskRefreshComplete(): void {
    this.#free();
  }

  /** Has the server bring the orders into the sequence of the shortest way. */
  protected async onResortList(): Promise<void> {
    Logger.info('onResortList called');
    const url = resource`users/${currentUser()}/slrResequence`;
    const message = toMessageText({ SlrResequence: sentFrom.numbers() });
    this.onResequenceResponse(await Comm.sendPostRequest(url, message));
  }

  protected onResequenceResponse(response: ServerResponse): void {
    if (response.status === BAD_REQUEST) {
      Logger.error(`SLR resequence failed: ${response.responseText}`);
      showAlert(text('InformationHeader'), text('SlrResequenceNoShift'));
    } else if (!isSuccess(response)) {
      displayServerMessage(response);
    }
    this.disableResequenceButton();
  }

  /** Lets the button rest for a while. */
  protected disableResequenceButton(): void {
    const button = this.resortButton();
    if (button?.isVisible) restButton(button);
  }

  #takeAutomaticStep(step: () => unknown): unknown {
    AutoEnrouteOnsite.setInProgress(true);
    setTimeout(() => AutoEnrouteOnsite.setInProgress(false), AUTOMATIC_STEP_TIME);
    return step();
  }

  /** The crew has its orders, or as many as can be had now. */
  #free(): void {
    hideMask('screen', DOWNLOAD);
    this.fire('updateJobCount');
  }

  #showSorting(): void {
    for (const part of [this.resortButton(), this.taskSortFilterContainer()]) {
      if (part) part.hidden = !hasRouteSequence();
    }
  }
}

const hasRouteSequence = () => !!getStore('UserSettingsStore').first?.data.SLR;
