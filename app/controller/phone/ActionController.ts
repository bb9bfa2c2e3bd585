/*
 * Turns the state of the order on the screen into one hold-down button that carries out the next
 * step. The state picks an entry from a table, and the entry supplies the label, the icon, an
 * optional check and the call to make. Carrying out a step does not set up the button again by
 * itself: the app's events about orders, forms and refreshes lead to configureActionToolbar, which
 * does so and remembers order and action as a pair for the next hold.
 */
import { app } from 'Mobile/app';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { text } from 'Morlan/mobile/common/Localization';
import { Features } from 'Morlan/mobile/logic/Features';
import { Task } from 'Morlan/mobile/logic/Task';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { Controller } from 'framework/application/Controller';

interface Action {
  /**
   * A key for text(), looked up whenever the button is set up, not the label itself.
   */
  text: string;
  iconCls: string;
  /** Can it be done with this order now? Always, where this is left out. */
  isPossible?: (order: Order) => boolean;
  carryOut: (order: Order) => unknown;
}

const { UNACKNOWLEDGED, DISPATCHED, ENROUTE, ONSITE } = ORDER_STATE;

/** What comes next, by the state of the order. */
const ACTIONS: { [state: number]: Action } = {
  [UNACKNOWLEDGED.value]: {
    text: 'AcknowledgeAction',
    iconCls: 'kep-icon-ic_ack',
    carryOut: (order) => Task.acknowledgement(order),
  },
  [DISPATCHED.value]: {
    text: 'EnrouteAction',
    iconCls: 'kep-icon-ic_enroute',
    carryOut: (order) => Task.enroute(order),
  },
  [ENROUTE.value]: {
    text: 'OnsiteAction',
    iconCls: 'kep-icon-ic_onsite',
    carryOut: (order) => Task.onsite(order),
    // The work on several activities can't be done on a phone.
    isPossible: (order) => !Task.isMultiActivity(order),
  },
  [ONSITE.value]: {
    text: 'CompleteAction',
    iconCls: 'kep-icon-ok-circle',
    isPossible: (order) => Task.isOrderCompletable(order),
    carryOut: (order) => app.getController('TaskUpdateController')!.completeOrder(order),
  },
};

/** Moves the order on the phone's screen on, a step for each press of the button below it. */
export class ActionController extends Controller {
  protected readonly button = this.reference('#actionButton');
  protected readonly attachmentsButton = this.reference('#orderAttachmentsButton');
  protected readonly menuButton = this.reference('#actionMenuButton');

  #order: Order | undefined;
  #action: Action | undefined;

  override init(): void {
    this.control(this.button, 'tapholdend', (button) => {
      button.setProgressBadgeWidth(0);
      // Order and action are set together, so an action that is there has its order; with no
      // action the hold does nothing.
      this.#action?.carryOut(this.#order!);
    });
    app.on('showTaskInfo', (order) => this.configureActionToolbar(order));
    for (const event of ['acknowledgeOrder', 'enrouteOrder', 'onsiteOrder'] as const) {
      app.on(event, (order) => this.configureActionToolbar(order));
    }
    app.on('formsChanged', (order) => {
      if (order === getStore('TaskDetailStore').getSelectedRecord()) this.configureActionToolbar(order);
    });
    app.on('taskRefreshComplete', (_, modifiedOrders) => {
      const order = getStore('TaskDetailStore').getSelectedRecord();
      if (order && modifiedOrders.includes(order)) this.configureActionToolbar(order);
    });
  }

  protected configureActionToolbar(order: Order): void {
    const { MyOrderState } = order.data;
    // No state, or one without an entry such as COMPLETED, gives no action, and the button is
    // hidden below.
    const action = MyOrderState ? ACTIONS[MyOrderState.value] : undefined;
    const button = this.button()!;
    // Whoever holds it down while the order changes still means the same.
    if (order !== this.#order || action !== this.#action) button.reset();
    // Stored only after the comparison above, which needs the old pair.
    this.#order = order;
    this.#action = action;
    button.hidden = !action;
    if (action) {
      button.text = text(action.text);
      button.iconCls = action.iconCls;
      // Compares with false because a missing check gives undefined: DISPATCHED has none and stays
      // enabled, while ENROUTE with several activities gets false and is shown disabled.
      button.disabled = action.isPossible?.(order) === false;
    }
    this.attachmentsButton()!.record = order;
    this.menuButton()!.hidden = isState(MyOrderState, UNACKNOWLEDGED) && !Features.enabled.WorkHistory;
  }
}
