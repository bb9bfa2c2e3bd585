import { app } from 'Mobile/app';
import { isActivityView } from 'Mobile/controller/ActivitiesController';
import { isSwitchingStep, ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import type { NextOperationButton } from 'Mobile/view/tablet/NextOperationButton';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { maskPane } from 'Morlan/mobile/common/utilities/maskPane';
import { HOME, type Operation, type ScreenLayout, SELF_DISPATCH } from 'Morlan/mobile/common/workflow/stateTables';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { Step } from 'Morlan/mobile/logic/Step';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { isOneStep } from 'Morlan/mobile/logic/task/isOrderCompletable';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { confirmsCompletion, finishOrder } from 'Morlan/mobile/logic/update/completion';
import { Controller } from 'framework/application/Controller';
import { afterBurst } from 'framework/events/afterBurst';
import type { Button } from 'framework/ui/Button';
import type { List } from 'framework/ui/List';
import { showAlert } from 'framework/ui/MessageBox';
import { findById } from 'framework/ui/registry';
import { Presses } from './Presses';

declare module 'framework/application/Application' {
  interface Controllers {
    /** Only on tablets. That of the phone has the same name, but nobody asks for it. */
    ActionController: ActionController;
  }
  interface ApplicationEvents {
    /** The order has taken a step of its workflow. */
    nextOperation: [order: Order];
    /** The crew member wants to see the active order as it was left. */
    resumeWorkflow: [order: Order];
    /** The list of orders is to be shown. */
    showHomeScreen: [];
    /** The crew member looks for orders that nobody has yet. */
    showSelfDispatch: [];
    /** The crew member sees the list of orders. */
    clearJobListNotification: [];
    /** Another screen is in front, or the orders are laid out anew. */
    updateToolbarLeftUI: [];
  }
}

const { DISPATCHED, UNACKNOWLEDGED } = ORDER_STATE;

/** What each step does with the order. Without the flag the server hears nothing of it. */
const STEPS: { [O in Operation]?: (order: Order, sendMessageToServer: boolean) => void } = {
  acknowledgement: Task.acknowledgement,
  enroute: Task.enroute,
  onsite: Task.onsite,
};

/** What each of the buttons below an order shows of it. */
const VIEWS: { [buttonId: string]: string } = {
  btndetails: 'righttaskdetailspane',
  btnmap: 'mappane',
  btnupdateforms: 'wftaskupdatepane',
  btnactivitylist: 'activitiescontainer',
  btngoodactivitylist: 'activitiescontainer',
  btnissueactivitylist: 'activitiescontainer',
};

/** A tap that comes no later than so many milliseconds after the last one was hardly meant for the next step. */
const TAP_INTERVAL = 1000;

/** How long to wait, in milliseconds, for another tap of the same burst. */
const BURST = 250;

/** Lets the crew choose an order on the tablet, and leads it from step to step. */
export class ActionController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly tasksPane = this.reference('#tasksPane');
  protected readonly taskList = this.reference('#tasklist');
  protected readonly taskListContainer = this.reference('#taskListContainer');
  protected readonly taskNextButton = this.reference('#btnnextoperation');
  protected readonly actionsButton = this.reference('#btnactions');
  protected readonly taskSegmentedButton = this.reference('#tasksegmentedbtn');
  protected readonly mapButton = this.reference('#btnmap');
  protected readonly mapPane = this.reference('#mappane');
  protected readonly taskContentContainer = this.reference('#taskcontentcontainer');
  protected readonly submittedUpdatesPane = this.reference('#wfsubmittedupdates');
  protected readonly leftPane = this.reference('#leftpane');
  protected readonly rightPane = this.reference('#rightpane');
  protected readonly jobListButton = this.reference('#btnshowjoblist');
  protected readonly responseList = this.reference('#hostresponselist');
  protected readonly refreshButton = this.reference('#btnrefreshlist');

  readonly #presses = new Presses();
  /** The key of the title that the layout gives. */
  #title = '';
  #lastTap = Number.NEGATIVE_INFINITY;

  override init(): void {
    this.control(this.tasksPane, 'initialize', () => this.updateTabletWorkflow(HOME));
    this.control(this.taskList, 'select', (_, order) => this.onTaskListSelect(order));
    this.control(this.taskNextButton, 'tap', (button) => this.onNextOperationButtonTap(button));
    this.control(this.taskSegmentedButton, 'toggle', (_, button, isPressed) => {
      if (isPressed) this.onSegBtnToggle(button);
    });
    this.control(
      this.jobListButton,
      'tap',
      afterBurst(BURST, () => this.onJobListButtonTap()),
    );
    // The icon turns at once, and then until the list has what is new.
    this.control(this.refreshButton, 'tap', (button) => {
      button.busy = true;
    });
    this.control(
      this.refreshButton,
      'tap',
      afterBurst(BURST, () => {
        const list: List = this.responseList()?.isVisible ? this.responseList()! : this.taskList()!;
        list.fire('latestfetched', list);
      }),
    );
    app.on('workFlowUpdated', (layout) => this.updateTabletWorkflow(layout));
    app.on('formsChanged', (order) => {
      if (order === getStore('TaskDetailStore').getSelectedRecord()) this.checkOrderIsCompletable();
    });
    app.on('AllCompletionModelsDownloaded', () => this.checkOrderIsCompletable());
    app.on('showHomeScreen', () => this.showHomeScreen());
    app.on('showSelfDispatch', () => this.showSelfDispatch());
    app.on('UserStateChanged', () => this.#showTitle());
    app.on('handleUnavailable', () => {
      this.showHomeScreen();
      this.deselectTaskList();
    });
    for (const event of ['activeStepUpdated', 'orderRemoved', 'taskRefreshComplete'] as const) {
      app.on(event, () => this.followSelection());
    }
  }

  /** Runs work that chooses an order and presses the button by itself, whole, once nobody else is at it. */
  takeTurn(work: () => unknown): void {
    this.#presses.take(work);
  }

  /** Carries out at once what the button offers for the selected order. */
  processNextOperation(sendMessageToServer = true): Promise<void> {
    return this.#underMask(() => this.doNextOperation(sendMessageToServer), 0);
  }

  /** Completes the order that is worked on, and leads back to the list. Gives whether that was done. */
  async complete(order: Order): Promise<boolean> {
    const isConfirmed = confirmsCompletion(order);
    if (isConfirmed !== true && !(await isConfirmed)) return false;
    return new Promise((resolve) => {
      this.takeTurn(() => {
        Logger.info(`complete() is called for order ${order.data.OrderNumber}`);
        const isDone = finishOrder(order);
        if (isDone) {
          this.resetTask();
          this.#stayWith(order);
        }
        resolve(isDone);
      });
    });
  }

  /** Offers to complete the order as long as it can be. Until then one that a form completes has no such button. */
  checkOrderIsCompletable(): void {
    const button = this.taskNextButton()!;
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (!order || button.action !== 'complete') return;
    const isCompletable = Task.isOrderCompletable(order);
    button.disabled = !isCompletable;
    button.hidden = !this.taskContentContainer()!.isVisible || (!isCompletable && isOneStep(order));
  }

  /** Shows the list of orders. The selected one stays so, and the active one can be resumed. */
  showHomeScreen(): void {
    app.fire('clearJobListNotification');
    app.fire('cleanUpActiveScreenHistory');
    if (this.taskListContainer()!.isVisible) return;
    this.updateTabletWorkflow(HOME);
    this.showTaskButtons();
    this.followSelection();
  }

  /** Shows the search for orders that the crew could take. What drives it loads with the first time. */
  async showSelfDispatch(): Promise<void> {
    app.fire('cleanUpActiveScreenHistory');
    this.updateTabletWorkflow(SELF_DISPATCH);
    const { SelfDispatchController } = await import('./SelfDispatchController');
    app.startLate(SelfDispatchController);
  }

  /**
   * Leads back to the list, where nothing is selected any more. What was is no longer worked on. Who is looking for other
   * orders stays there.
   */
  resetTask(): void {
    Logger.info('resetTask');
    if (this.mapPane()!.feature !== SELF_DISPATCH.mapFeature) this.showHomeScreen();
    const active = Task.getActiveOrderRecord();
    if (active && getStore('TaskDetailStore').isSelected(active)) this.giveUpOrder(active);
    this.deselectTaskList();
  }

  deselectTaskList(): void {
    const orders = getStore('TaskDetailStore');
    orders.clearSelectedOrder();
    orders.clearSelectedWorkOrder();
    this.taskList()!.selected = undefined;
    this.showTaskButtons();
    this.taskSegmentedButton()!.press(this.mapButton()!);
  }

  /** The active order is one like all others again. The server isn't told. */
  giveUpOrder(order: Order): void {
    Task.clearActiveOrder();
    order.set({ MyOrderState: DISPATCHED });
    TaskPersist.flush();
  }

  /** Shows what can be done with what is selected, and offers what comes next for it. */
  showTaskButtons(): void {
    const orders = getStore('TaskDetailStore');
    const isHidden = !orders.getSelectedRow();
    const order = orders.getSelectedRecord();
    const action = operationFor(order);
    this.taskSegmentedButton()!.hidden = isHidden;
    Object.assign(this.taskNextButton()!, { hidden: isHidden, disabled: !order, action });
    Object.assign(this.actionsButton()!, { hidden: isHidden, disabled: action === 'acknowledgement' });
  }

  /** Selects the order by its row. Of a switching order it is this very step, whatever the others say. */
  selectOrder(order: Order): void {
    const orders = getStore('TaskDetailStore');
    const list = this.taskList()!;
    const isStep = isSwitchingStep(order.data);
    const row = (isStep && orders.getFirstStepOf(order.data.WorkOrderNumber)) || order;
    // Whoever hears of the selection offers what comes next.
    if (list.selected === row) list.fire('select', list, row);
    else list.selected = row;
    if (!isStep || list.selected !== row) return;
    orders.setSelectedOrder(order.data.OrderNumber);
    this.showTaskButtons();
  }

  /**
   * While the crew looks at the list, the button offers what comes next for the selected order as it is now. Of a
   * switching order, the crew's own active step is selected, or none until that has its turn.
   */
  followSelection(): void {
    const orders = getStore('TaskDetailStore');
    if (!this.taskListContainer()?.isVisible) return;
    if (!orders.isWorkOrderSelected()) {
      this.showTaskButtons();
      return;
    }
    const row = orders.getSelectedWorkOrderRecord();
    if (!row) {
      this.deselectTaskList();
      return;
    }
    this.taskList()!.selectSilently(row);
    const step = Step.getOwnActiveStep(row.data.WorkOrderNumber!);
    if (step) orders.setSelectedOrder(step.data.OrderNumber);
    else orders.clearSelectedOrder();
    this.showTaskButtons();
  }

  protected onTaskListSelect({ data }: Order): void {
    const orders = getStore('TaskDetailStore');
    if (isSwitchingStep(data)) {
      orders.setSelectedWorkOrder(data.WorkOrderNumber!);
      Step.requireSteps(data.WorkOrderNumber!);
      this.followSelection();
    } else {
      orders.clearSelectedWorkOrder();
      orders.setSelectedOrder(data.OrderNumber);
      this.showTaskButtons();
    }
  }

  /** An order can be resumed from the list. A step of a switching order is given up. */
  protected onJobListButtonTap(): void {
    if (getStore('TaskDetailStore').isWorkOrderSelected()) this.resetTask();
    else this.showHomeScreen();
  }

  /** The tap is for the order and the step that the crew member saw. */
  protected onNextOperationButtonTap(button: NextOperationButton): unknown {
    const now = performance.now();
    Logger.verbose(`NextOperation button tap time = ${now}`);
    if (now - this.#lastTap <= TAP_INTERVAL) {
      Logger.warn('Cannot tap the NextOperation button more than once within one second.');
      return undefined;
    }
    this.#lastTap = now;
    const orders = getStore('TaskDetailStore');
    const { action } = button;
    const orderNumber = orders.getSelectedOrderNumber();
    if (action === 'complete') {
      const order = orders.getSelectedRecord();
      if (order) return this.complete(order);
    }
    return this.takeTurn(() =>
      this.#underMask(() => {
        if (button.action === action && orders.getSelectedOrderNumber() === orderNumber) this.doNextOperation();
        else
          Logger.warn(`The tap on ${action} for order ${orderNumber} is dropped: the button is for something else now`);
      }),
    );
  }

  protected doNextOperation(sendMessageToServer = true): void {
    const { action } = this.taskNextButton()!;
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (!order) {
      Logger.warn('The selected record could not be found in the task list');
      showAlert(text('ErrorHeader'), text('NoOrderDetails'));
      return;
    }
    if (action === 'resume') {
      app.fire('resumeWorkflow', order);
      return;
    }
    const step = STEPS[action];
    if (!step) {
      Logger.error(`ActionController.doNextOperation - invalid action: ${action}`);
      return;
    }
    Logger.info(`${action}() is called for order ${order.data.OrderNumber}`);
    step(order, sendMessageToServer);
    if (action === 'acknowledgement') this.showTaskButtons();
    else app.fire('nextOperation', order);
  }

  /** Lays the screen out. Its parts live on when they leave it, and come back as they were. */
  protected updateTabletWorkflow(layout: ScreenLayout): void {
    const { title, views, pressed, leftPane, centrePane, mapFeature, nextOperation, bars } = layout;
    this.#title = title;
    this.#showTitle();
    const buttons = views.map((view) => {
      const button = findById(view.id) as Button;
      button.text = text(view.text);
      button.pressed = view.id === pressed;
      return button;
    });
    const group = this.taskSegmentedButton()!;
    group.replaceCards(buttons);
    if (nextOperation.action !== 'select') group.show();
    Object.assign(this.taskNextButton()!, { hidden: false, disabled: false, ...nextOperation });
    this.leftPane()!.hidden = !leftPane;
    if (leftPane) this.leftPane()!.replaceCards(findById(leftPane)!);
    this.mapPane()!.feature = mapFeature;
    this.rightPane()!.replaceCards(centrePane.map((id) => findById(id)!));
    this.checkOrderIsCompletable();
    const screens = app.getController('ScreenNavigationController')!;
    screens.setBarsOfOrders(bars);
    // Beside a list, the selected row says which order it is.
    const order = title ? getStore('TaskDetailStore').getSelectedRecord() : undefined;
    screens.setOrder(this.taskContentContainer()!, order?.data.OrderNumber);
    app.fire('updateToolbarLeftUI');
  }

  /** Beside a form stands the list of all forms that the order asks for. */
  protected onSegBtnToggle({ id }: Button): void {
    const [leftPane, checklist] = [this.leftPane()!, this.submittedUpdatesPane()!];
    const showsForms = id === 'btnupdateforms';
    if (showsForms) leftPane.replaceCards(checklist);
    if (leftPane.activeItem === checklist) leftPane.hidden = !showsForms;
    this.rightPane()!.activeItem = findById(VIEWS[id!]!);
    if (isActivityView(id)) app.getController('ActivitiesController')!.showActivityList(id);
  }

  /** A layout without a title, such as that of the list, has it said there that the crew can't take any order. */
  #showTitle(): void {
    const key = this.#title || (CrewAvailability.isCrewUnavailable() ? 'Unavailable' : '');
    app.getController('ScreenNavigationController')!.setTitle(this.taskContentContainer()!, key && text(key));
  }

  /** After a step the crew goes on with its switching order, as long as it has steps there. */
  #stayWith({ data }: Order): void {
    if (!isSwitchingStep(data)) return;
    this.taskList()!.selected = getStore('TaskDetailStore').getFirstStepOf(data.WorkOrderNumber);
  }

  #underMask(work: () => void, delay?: number): Promise<void> {
    return maskPane(this.mainPane(), '', work, delay);
  }
}

const isActive = ({ data }: Order) => getStore('CurrentOrderStateStore').isActiveOrder(data.OrderNumber);

/** What comes next for an order that was chosen from the list. */
function operationFor(order: Order | undefined): Operation {
  if (!order) return 'enroute';
  if (isActive(order)) return 'resume';
  const { IsEmergency, MyOrderState } = order.data;
  return IsEmergency && isState(MyOrderState, UNACKNOWLEDGED) ? 'acknowledgement' : 'enroute';
}
