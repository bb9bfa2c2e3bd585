/*
 * Opens the form of a tapped row in a pane of its own, and takes the crew back once it is
 * submitted, left or closed from elsewhere. The way in sets title, order and card before the form
 * is opened for the selected order. The ways out meet in one private method, which settles the
 * open form before the cards change. Completing an order is separate from that: it only announces
 * which list is to show.
 */
import { app } from 'Mobile/app';
import { TaskUpdateController as Shared } from 'Mobile/controller/TaskUpdateController';
import type { SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';
import type { Order } from 'Mobile/model/TaskDetailModel';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { TaskUpdatePane } from 'Mobile/view/phone/TaskUpdatePane';
import { isOneStep } from 'Morlan/mobile/logic/task/isOrderCompletable';
import { getOrderRecord } from 'Morlan/mobile/logic/task/orders';
import { confirmsCompletion, finishOrder } from 'Morlan/mobile/logic/update/completion';
import { openForm, UpdateSubject } from 'Morlan/mobile/logic/update/openForm';

/** Lists the forms of the order on the phone's screen, and leads from there to one of them and back. */
export class TaskUpdateController extends Shared {
  protected readonly sendButton = this.reference('#taskUpdatePane #sendButton');
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly taskPane = this.reference('#taskPane');
  protected readonly titleBar = this.reference('#taskUpdatePane #topTitleBar');
  protected readonly orderLine = this.reference('#taskUpdatePane #orderLine');
  protected readonly backButton = this.reference('#taskUpdatePane #backButton');
  protected readonly formList = this.reference('#updateFormList');

  override init(): void {
    super.init();
    this.control(this.formList, 'itemtap', (_list, _index, _row, { data }) => this.onUpdateFormListItemTap(data));
    this.control(this.backButton, 'tap', () => this.#leave());
    app.on('activeOrderSetToDispatched', () => this.closeForm());
  }

  /**
   * Gives true only when the order was finished. The confirmation is either true at once or has to
   * be awaited, so without a question everything runs in the same turn. The list is asked for
   * last, as a refusal at either check must leave the screen as it is.
   */
  async completeOrder(order: Order): Promise<boolean> {
    const isConfirmed = confirmsCompletion(order);
    if (isConfirmed !== true && !(await isConfirmed)) return false;
    if (!finishOrder(order)) return false;
    app.fire(order.data.IsEmergency ? 'showEmergencyTaskList' : 'showRegularTaskList');
    return true;
  }

  protected onUpdateFormListItemTap({ FormName, FormTitle }: SubmittedUpdateData): void {
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (!order) return;
    // The pane is made on the first tap and used again later. It has to exist before the title and
    // the order line are set, because both are looked up inside it.
    const pane = this.pane() ?? this.mainPane()!.add(new TaskUpdatePane());
    this.titleBar()!.title = FormTitle;
    this.orderLine()!.record = order;
    this.mainPane()!.activate(pane, { type: 'slide', direction: 'left' });
    openForm.open(pane, new UpdateSubject(order, FormName));
  }

  /** Leads back to the forms, or, where the order is completed with the form, to the next order. */
  protected async onUpdateSubmitted(update: Update): Promise<void> {
    const order = getOrderRecord(update.data.OrderNumber!);
    if (order && isOneStep(order)) await this.completeOrder(order);
    // While the completion was awaited, another form may have been opened. Only the one that
    // belongs to this update is left.
    if (openForm.form?.record === update) this.#leave();
  }

  protected override closeForm(): void {
    // Settles the form and changes the card without a slide before the inherited closing runs.
    this.#leave(false);
    super.closeForm();
  }

  #leave(isAnimated = true): void {
    const mainPane = this.mainPane()!;
    // With another card in front there is nothing to leave, so a late or repeated call neither
    // settles a form nor moves the screen.
    if (mainPane.activeItem !== this.pane()) return;
    openForm.form?.settle();
    mainPane.activate(this.taskPane(), isAnimated ? { type: 'slide', direction: 'right' } : undefined);
  }
}
