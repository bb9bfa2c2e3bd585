import { app } from 'Mobile/app';
import { isSwitchingStep, ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { type ActionItemId, ActionsMenu } from 'Mobile/view/ActionsMenu';
import { Features } from 'Morlan/mobile/logic/Features';
import { Task } from 'Morlan/mobile/logic/Task';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { Controller } from 'framework/application/Controller';
import type { Button } from 'framework/ui/Button';

/** What each action opens for the order. */
const WAYS: { [A in ActionItemId]: (order: Order) => unknown } = {
  reject: (order) => app.getController('RejectController')!.showPanel(order),
  suspend: (order) => app.getController('SuspendController')!.showPanel(order),
  etc: (order) => app.getController('ETCController')!.showPanel(order),
  steps: (order) => app.getController('SwitchingOrderStepController')!.showPanel(order),
  workhistory: ({ data }) => app.fire('getWorkHistory', data.OrderNumber),
};

/** Offers what can be done with the selected order besides the next step of its work. */
export class ActionsMenuController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly menu = this.reference('#actionsmenu');
  /** That of the tablet, and that of the phone. */
  protected readonly buttons = [this.reference('#btnactions'), this.reference('#actionMenuButton')];

  override init(): void {
    for (const button of this.buttons) this.control(button, 'tap', (tapped) => this.onActionMenuButtonTap(tapped));
    this.control(this.menu, 'choose', (itemId) => this.onActionItemSelect(itemId));
  }

  protected onActionMenuButtonTap(button: Button): void {
    const order = getStore('TaskDetailStore').getSelectedRow();
    if (!order) return;
    const isStep = isSwitchingStep(order.data);
    const isPhone = button.id === 'actionMenuButton';
    // On a tablet only emergencies have to be acknowledged first, and the button rests until then.
    const isTakenOn = !isStep && !(isPhone && isState(order.data.MyOrderState, ORDER_STATE.UNACKNOWLEDGED));
    const menu = this.menu() ?? this.mainPane()!.add(new ActionsMenu());
    menu.showItems({
      reject: isTakenOn,
      suspend: isTakenOn && !order.data.WasSuspended,
      etc: isTakenOn && !Task.isMultiActivity(order),
      steps: isStep,
      // On a tablet its button stands over the details.
      workhistory: isPhone && !!Features.enabled.WorkHistory,
    });
    menu.showBy(button);
  }

  protected onActionItemSelect(itemId: ActionItemId): void {
    const order = getStore('TaskDetailStore').getSelectedRow();
    if (order) WAYS[itemId](order);
  }
}
