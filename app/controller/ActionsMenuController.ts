import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { type ActionItemId, ActionsMenu } from 'Mobile/view/ActionsMenu';
import { Task } from 'Morlan/mobile/logic/Task';
import { Controller } from 'framework/application/Controller';
import type { Button } from 'framework/ui/Button';

/** Which controllers ask for what the chosen action needs. */
const PANELS: { [A in ActionItemId]?: 'RejectController' | 'SuspendController' | 'ETCController' } = {
  reject: 'RejectController',
  suspend: 'SuspendController',
  etc: 'ETCController',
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
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (!order) return;
    const menu = this.menu() ?? this.mainPane()!.add(new ActionsMenu());
    menu.showItems([
      { itemId: 'reject', show: true },
      { itemId: 'suspend', show: !order.data.WasSuspended },
      { itemId: 'etc', show: !Task.isMultiActivity(order) },
    ]);
    menu.showBy(button);
  }

  protected onActionItemSelect(itemId: ActionItemId): void {
    const order = getStore('TaskDetailStore').getSelectedRecord();
    const panel = PANELS[itemId];
    if (order && panel) app.getController(panel)!.showPanel(order);
  }
}
