import { app } from 'Mobile/app';
import { TaskController as Shared } from 'Mobile/controller/TaskController';
import { isSwitchingStep, ORDER_STATE, type Order, type OrderState } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { TaskDetailViewStore } from 'Mobile/store/TaskDetailViewStore';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { AutoEnrouteOnsite } from 'Morlan/mobile/logic/AutoEnrouteOnsite';
import { changeToFollow, type OrderStateUpdate } from 'Morlan/mobile/logic/notification/changeToFollow';
import { Step } from 'Morlan/mobile/logic/Step';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { configureTaskList } from 'Morlan/ux/configured/templates';
import type { List } from 'framework/ui/List';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The server has taken the crew off the order that it was working on. */
    activeOrderSetToDispatched: [];
  }
}

const { DISPATCHED, ENROUTE, ONSITE } = ORDER_STATE;

/** Acknowledged, en route, on site: no order is further away from a state than that. */
const MOST_PRESSES = 3;

/** Shows the crew's orders on a tablet, and has it follow what becomes of them elsewhere. */
export class TaskController extends Shared {
  protected readonly taskList = this.reference('#tasklist');
  protected readonly jobListButton = this.reference('#btnshowjoblist');
  protected readonly refreshButton = this.reference('#btnrefreshlist');
  protected readonly taskNextButton = this.reference('#btnnextoperation');

  override init(): void {
    super.init();
    this.control(this.taskList, 'initialize', (list) => this.onTaskListInitialize(list));
    this.control(this.taskList, 'select', (_, order) => order.set({ MyIsReadFlag: true }));
    // The selected order may have changed, and a tap on it selects nothing anew.
    this.control(this.taskList, 'itemtap', (_list, _index, _row, order) => order.set({ MyIsReadFlag: true }));
    this.control(this.taskList, 'latestfetched', () => this.refreshButton()!.busyUntil(this.onRefreshJobList()));
    this.on('updateJobCount', () => this.onUpdateJobCount());
    app.on('taskDetailStoreSynced', () => this.#returnToActiveOrder());
  }

  protected onTaskListInitialize(list: List): void {
    list.store = new TaskDetailViewStore();
    configureTaskList(list);
    this.sortTaskList();
  }

  protected onUpdateJobCount(): void {
    const button = this.jobListButton();
    const { count } = getStore('TaskDetailStore');
    if (button) button.text = `${text('JobList')} (${count}${TaskRefresh.isIncomplete ? '!' : ''})`;
  }

  /** After a restart the crew can resume what it was working on, unless it has chosen something else already. */
  #returnToActiveOrder(): void {
    const order = Task.getActiveOrderRecord();
    if (!order || getStore('TaskDetailStore').getSelectedRow()) return;
    app.getController('ActionController')!.selectOrder(order);
    const list = this.taskList()!;
    if (list.selected) list.scrollToSelected(list.selected);
  }

  /** The order that the crew member looks at stays selected. */
  protected override onTaskRefreshComplete(): void {
    const row = getStore('TaskDetailStore').getSelectedRow();
    if (row) this.taskList()?.selectSilently(row);
    super.onTaskRefreshComplete();
  }

  /** The order of the first row, or the step of a switching order that the crew can do there now. */
  protected getOrderFromTaskList(): Order | null | undefined {
    const order = AutoEnrouteOnsite.getNextOrder(this.taskList()!, 0);
    return order && isSwitchingStep(order.data) ? Step.getOwnActiveStep(order.data.WorkOrderNumber!) : order;
  }

  protected override processAutoEnroute(): void {
    app.getController('ActionController')!.takeTurn(() => {
      const order = AutoEnrouteOnsite.userCanGoEnroute() && this.getOrderFromTaskList();
      if (!order || !isState(order.data.MyOrderState, DISPATCHED)) return;
      Logger.info(`[TaskController][processAutoEnroute] auto enroute to order ${order.data.OrderNumber}`);
      this.#advance(order, ENROUTE, true);
    });
  }

  protected override async processAutoOnsite(): Promise<void> {
    app.getController('ActionController')!.takeTurn(() => {
      const order = AutoEnrouteOnsite.userCanGoOnsite();
      if (!order || !isState(order.data.MyOrderState, ENROUTE)) return;
      Logger.info(`[TaskController][processAutoOnsite] auto onsite to order ${order.data.OrderNumber}`);
      this.#advance(order, ONSITE, true);
    });
  }

  protected override onOrderStateUpdated(updates: readonly OrderStateUpdate[]): void {
    const actions = app.getController('ActionController')!;
    for (const update of [...updates]) actions.takeTurn(() => this.#follow(update));
  }

  /** The server knows already. */
  #follow(update: OrderStateUpdate): void {
    const change = changeToFollow(update);
    if (!change) return;
    const { order, state } = change;
    if (state !== DISPATCHED) {
      this.#advance(order, state, false);
      return;
    }
    this.#showHomeScreen();
    const actions = app.getController('ActionController')!;
    actions.deselectTaskList();
    actions.giveUpOrder(order);
    app.fire('activeOrderSetToDispatched');
  }

  #showHomeScreen(): void {
    this.closePanels();
    app.getController('ActionController')!.showHomeScreen();
  }

  /** Chooses the order and presses the button until the order is in the state, as the crew member would. */
  #advance(order: Order, state: OrderState, sendMessageToServer: boolean): void {
    this.#showHomeScreen();
    app.getController('ActionController')!.selectOrder(order);
    const { OrderNumber } = order.data;
    const button = this.taskNextButton()!;
    for (let press = 1; press <= MOST_PRESSES && !isState(order.data.MyOrderState, state); press++) {
      if (getStore('TaskDetailStore').getSelectedOrderNumber() !== OrderNumber || button.action === 'complete') {
        Logger.warn(`Order ${OrderNumber} can't be brought to the state ${state.name}`);
        return;
      }
      Logger.info(`[${press}] Calling processNextOperation with button action ${button.action}`);
      app.getController('ActionController')!.processNextOperation(sendMessageToServer);
    }
  }
}
