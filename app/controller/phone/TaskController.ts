import { app } from 'Mobile/app';
import { TaskController as Shared } from 'Mobile/controller/TaskController';
import { isSwitchingStep, ORDER_STATE, type Order, type OrderState } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { TaskDetailViewStore } from 'Mobile/store/TaskDetailViewStore';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { AutoEnrouteOnsite } from 'Morlan/mobile/logic/AutoEnrouteOnsite';
import { changeToFollow, type OrderStateUpdate } from 'Morlan/mobile/logic/notification/changeToFollow';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { configureTaskList } from 'Morlan/ux/configured/templates';
import { followRecords } from 'framework/data/followRecords';
import type { List } from 'framework/ui/List';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { findAll } from 'framework/ui/registry';
import type { CardTransition } from 'framework/ui/transitions';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    showEmergencyTaskList: [];
    showRegularTaskList: [];
    /** The order is to be opened: from the map of all orders, to which it leads back then, or else from the lists. */
    showTaskInfo: [order: Order, isFromMap?: boolean];
  }
}

const { DISPATCHED, ENROUTE, ONSITE } = ORDER_STATE;

/** Shows the crew's orders on a phone, in two lists, and leads from there, or from the map, to one order and back. */
export class TaskController extends Shared {
  protected readonly taskPane = this.reference('#taskPane');
  protected readonly titleBar = this.reference('#topTitleBar');
  protected readonly refreshButton = this.reference('#refreshButton');
  protected readonly noJobsContainer = this.reference('#noJobsContainer');
  protected readonly taskListPanel = this.reference('#taskListPanel');
  protected readonly tabPanel = this.reference('#taskTabPanel');
  protected readonly emergencyTab = this.reference('#emergencyTabPanel');
  protected readonly emergencyList = this.reference('#emergencyTaskList');
  protected readonly regularTab = this.reference('#regularTabPanel');
  protected readonly regularList = this.reference('#regularTaskList');
  protected readonly detailsPane = this.reference('#taskDetailsPane');
  protected readonly summary = this.reference('#taskDetailsPane #taskSummary');
  protected readonly ordersMap = this.reference('#ordersMap');
  protected readonly mapSummary = this.reference('#ordersMapSummary');
  protected readonly listButton = this.reference('#listButton');

  /** The crew has come close to the active order, and each further position there changes nothing. */
  #hasArrived = false;
  /** The open order leads back to the map of all. */
  #isFromMap = false;
  /** The orders of the session haven't come yet. */
  #isBeginning = false;
  /** The lists have taken the place of "No Jobs", and an emergency may still come with the same refresh. */
  #isFilling = false;

  override init(): void {
    super.init();
    this.on('updateJobCount', () => this.onUpdateJobCount());
    this.control(this.refreshButton, 'tap', (button) => button.busyUntil(this.onRefreshJobList()));
    this.control(this.emergencyList, 'initialize', (list) => this.onEmergencyTaskListInitialize(list));
    this.control(this.regularList, 'initialize', (list) => this.onRegularTaskListInitialize(list));
    for (const list of [this.emergencyList, this.regularList]) {
      this.control(list, 'itemtap', (_list, _index, _row, order) => this.onTaskListItemTap(order));
    }
    this.control(this.mapSummary, 'tap', ({ order }) => order && this.#openByHand(order, true));
    this.control(this.listButton, 'tap', () => this.onListButtonTap());
    this.control(this.summary, 'tap', ({ record }) => record && this.onTaskSummaryTap(record as Order));
    app.on('appActivated', () => {
      this.#isBeginning = true;
      this.sortTaskList();
    });
    for (const event of ['taskRefreshComplete', 'taskDetailStoreSynced'] as const) {
      app.on(event, () => this.#beginWithJobs());
    }
    app.on('taskRefreshComplete', () => {
      this.#isBeginning = false;
      this.#isFilling = false;
    });
    app.on('showEmergencyTaskList', () => this.showTaskList(true));
    app.on('showRegularTaskList', () => this.showTaskList(false));
    app.on('showTaskInfo', (_order, isFromMap = false) => {
      this.#isFromMap = isFromMap;
    });
    app.on('enrouteOrder', () => {
      this.#hasArrived = false;
    });
    app.on('orderRemoved', (_, wasActive, wasSelected, disableAlert, wasEmergencySelected) => {
      if (wasSelected) {
        for (const panel of findAll('floatingPanelBase')) panel.giveWay();
        this.showTaskList(wasEmergencySelected);
      }
      if (wasActive && !disableAlert) showAlert(text('WarningHeader'), text('OrderRemoved'));
    });
    app.on('handleUnavailable', (order) => this.showTaskList(!order || order.data.IsEmergency));
    app.on('orderSuspended', ({ data }) => {
      // While the crew was asked about warnings, another order may have opened by itself.
      const selected = getStore('TaskDetailStore').getSelectedOrderNumber();
      if (!selected || selected === data.OrderNumber) this.showTaskList(data.IsEmergency);
    });
  }

  /** Shows the lists with one of them in front. No order is selected any more. */
  showTaskList(showEmergency: boolean, transition?: CardTransition): void {
    const hasOrders = getStore('TaskDetailStore').count > 0;
    this.tabPanel()!.activeItem = showEmergency ? this.emergencyTab() : this.regularTab();
    this.taskPane()!.activate(hasOrders ? this.taskListPanel() : this.noJobsContainer(), transition);
    getStore('TaskDetailStore').clearSelectedOrder();
  }

  /** Shows for a moment which row is that of the order. */
  highlightTaskListItem(order: Order): void {
    const list = order.data.IsEmergency ? this.emergencyList() : this.regularList();
    if (list!.store!.indexOf(order) >= 0) list!.highlight(order, 'm-highlightlistitem');
  }

  /** Steps of switching orders are no work for a phone. */
  protected override currentOrdersFilter(order: Order): boolean {
    return super.currentOrdersFilter(order) && !isSwitchingStep(order.data);
  }

  protected onUpdateJobCount(): void {
    const { count } = getStore('TaskDetailStore');
    const taskPane = this.taskPane();
    if (!taskPane) return;
    const error = TaskRefresh.isIncomplete ? '!' : '';
    this.titleBar()!.title = count || error ? `${text('Jobs')} (${count}${error})` : text('Jobs');
    // An order that is open stays on the screen, and so does the map.
    if ([this.detailsPane(), this.ordersMap()].some((card) => card === taskPane.activeItem)) return;
    const wasEmpty = taskPane.activeItem === this.noJobsContainer();
    taskPane.activeItem = count ? this.taskListPanel() : this.noJobsContainer();
    if (count && !this.#isBeginning) this.#bringJobsToFront(wasEmpty);
  }

  protected onEmergencyTaskListInitialize(list: List): void {
    list.emptyText = text('NoEmergencyJobs');
    this.#fill(list, new TaskDetailViewStore({ includeRegularOrders: false }));
  }

  protected onRegularTaskListInitialize(list: List): void {
    list.emptyText = text('NoRegularJobs');
    this.#fill(list, new TaskDetailViewStore({ includeEmergencyOrders: false }));
  }

  protected onUpdateTabJobCount(list: List): void {
    const tab = this.tabPanel()!.tabOf(list.parent!);
    if (tab) tab.badgeText = list.store!.count;
  }

  protected onTaskListItemTap(order: Order): void {
    this.#openByHand(order, false);
  }

  /** Leads back to where the order was opened. */
  protected onTaskSummaryTap(order: Order): void {
    const transition: CardTransition = { type: 'slide', direction: 'right' };
    if (this.#isFromMap) app.fire('showOrdersMap', transition);
    else this.#showInList(order, transition);
  }

  /** Leads from the map to the lists. */
  protected onListButtonTap(): void {
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (order) this.#showInList(order, { type: 'flip' });
    else this.showTaskList(true, { type: 'flip' });
  }

  /** The next order, emergencies first. */
  protected getOrderFromTaskList(): Order | undefined {
    return (
      AutoEnrouteOnsite.getNextOrder(this.emergencyList()!, 0) ?? AutoEnrouteOnsite.getNextOrder(this.regularList()!, 0)
    );
  }

  protected override processAutoEnroute(): void {
    const order = AutoEnrouteOnsite.userCanGoEnroute() && this.getOrderFromTaskList();
    if (order) this.performEnroute(order, true);
  }

  protected override async processAutoOnsite(): Promise<void> {
    const order = AutoEnrouteOnsite.userCanGoOnsite();
    if (this.#hasArrived || !order || !isOnItsWayTo(order)) return;
    this.#hasArrived = true;
    this.#open(order);
    if (Task.isMultiActivity(order) && !(await this.#confirmsOnsite(order))) return;
    Logger.info(`[TaskController][processAutoOnsite] auto onsite to order ${order.data.OrderNumber}`);
    Task.onsite(order);
  }

  protected override onOrderStateUpdated(updates: readonly OrderStateUpdate[]): void {
    for (const update of updates) {
      const change = changeToFollow(update);
      if (change && this.currentOrdersFilter(change.order)) this.#follow(change.order, change.state);
    }
  }

  /** Opens an order and puts it en route. */
  protected performEnroute(order: Order, sendMessageToServer: boolean): void {
    this.#open(order);
    Logger.info(`[TaskController][performEnroute] perform enroute to order ${order.data.OrderNumber}`);
    Task.enroute(order, sendMessageToServer);
  }

  /** Whoever doesn't want to be on site with an order that can't be completed here may refer it. */
  async #confirmsOnsite(order: Order): Promise<boolean> {
    const answer = await askYesNo(text('ConfirmOnsiteHeader'), text('ConfirmOnsiteMAO'));
    // Meanwhile the order may have gone, or its state have changed.
    if (!isOnItsWayTo(order)) return false;
    const rejection = app.getController('RejectController')!;
    // The crew may be typing why it refers this order or another one.
    if (answer !== 'yes' && !rejection.isOpen) rejection.showPanel(order);
    return answer === 'yes';
  }

  /** The first list is that of emergencies. Where there are none, the crew is not to look for its jobs behind it. */
  #beginWithJobs(): void {
    const orders = getStore('TaskDetailStore');
    if (!this.#isBeginning || !orders.count) return;
    this.#isBeginning = false;
    const hasEmergency = orders.records.some(({ data }) => data.IsEmergency);
    if (!hasEmergency && !orders.isOrderSelected()) this.tabPanel()!.activeItem = this.regularTab();
  }

  /** The crew that had no jobs sees those that come, emergencies first. */
  #bringJobsToFront(wasEmpty: boolean): void {
    if (!wasEmpty && !this.#isFilling) return;
    const hasEmergency = getStore('TaskDetailStore').records.some(({ data }) => data.IsEmergency);
    if (hasEmergency) this.tabPanel()!.activeItem = this.emergencyTab();
    else if (wasEmpty) this.tabPanel()!.activeItem = this.regularTab();
    this.#isFilling = !hasEmergency;
  }

  #fill(list: List, store: TaskDetailViewStore): void {
    list.store = store;
    configureTaskList(list);
    followRecords(store, () => this.onUpdateTabJobCount(list));
    this.onUpdateTabJobCount(list);
  }

  #showInList(order: Order, transition: CardTransition): void {
    this.showTaskList(order.data.IsEmergency, transition);
    this.highlightTaskListItem(order);
  }

  /** An order with several activities can't be worked on a phone: the crew can only hand it back. */
  #openByHand(order: Order, isFromMap: boolean): void {
    this.#select(order);
    if (Task.isMultiActivity(order)) app.getController('RejectController')!.showPanel(order);
    else app.fire('showTaskInfo', order, isFromMap);
  }

  #select(order: Order): void {
    getStore('TaskDetailStore').setSelectedOrder(order.data.OrderNumber);
    order.set({ MyIsReadFlag: true });
  }

  /** Opens an order by itself, whatever the crew member is looking at. */
  #open(order: Order): void {
    this.closePanels();
    this.mainPane()!.activeItem = this.taskPane();
    this.#select(order);
    app.fire('showTaskInfo', order);
  }

  /** The server knows already. */
  #follow(order: Order, state: OrderState): void {
    if (state === DISPATCHED) {
      Task.clearActiveOrder();
      order.set({ MyOrderState: DISPATCHED });
      this.showTaskList(true);
      app.fire('activeOrderSetToDispatched');
      return;
    }
    if (isState(order.data.MyOrderState, ENROUTE)) this.#open(order);
    else this.performEnroute(order, false);
    if (state === ONSITE) Task.onsite(order, false);
  }
}

/** Is the order the active one, and the crew not yet there? */
const isOnItsWayTo = (order: Order) =>
  order === Task.getActiveOrderRecord() && isState(order.data.MyOrderState, ENROUTE);
