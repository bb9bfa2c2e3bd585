import { app } from 'Mobile/app';
import { isSwitchingStep } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { type ActionItemId, ActionsMenu } from 'Mobile/view/ActionsMenu';
import { Task } from 'Morlan/mobile/logic/Task';
import { Controller } from 'framework/application/Controller';
import type { Button } from 'framework/ui/Button';

/** Which controllers ask for what the chosen action needs. */
const PANELS: {
  [A in ActionItemId]?: 'RejectController' | 'SuspendController' | 'ETCController' | 'SwitchingOrderStepController';
} = {
  reject: 'RejectController',
  suspend: 'SuspendController',
  etc: 'ETCController',
  steps: 'SwitchingOrderStepController',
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
    const menu = this.menu() ?? this.mainPane()!.add(new ActionsMenu());
    menu.showItems([
      { itemId: 'reject', show: !isStep },
      { itemId: 'suspend', show: !isStep && !order.data.WasSuspended },
      { itemId: 'etc', show: !isStep && !Task.isMultiActivity(order) },
      { itemId: 'steps', show: isStep },
    ]);
    menu.showBy(button);
  }

  protected onActionItemSelect(itemId: ActionItemId): void {
    const order = getStore('TaskDetailStore').getSelectedRow();
    const panel = PANELS[itemId];
    if (order && panel) app.getController(panel)!.showPanel(order);
  }
}
