import { app } from 'Mobile/app';
import { TaskUpdateController as Shared } from 'Mobile/controller/TaskUpdateController';
import type { Order } from 'Mobile/model/TaskDetailModel';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import type { TaskUpdatePane } from 'Mobile/view/TaskUpdatePane';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { isOneStep } from 'Morlan/mobile/logic/task/isOrderCompletable';
import { showAlert } from 'framework/ui/MessageBox';

/** How long, in milliseconds, the pane has for itself before a warning comes over it. */
const WARNING_DELAY = 200;

/** Leads the crew on a tablet through the forms of its order, which are listed beside the one that is filled in. */
export class TaskUpdateController extends Shared {
  protected readonly sendButton = this.reference('#wftaskupdatepane #btnsubmit');
  protected readonly checklist = this.reference('#wfsubmittedupdates');
  protected readonly checklistItem = this.reference('submittedUpdateItem');

  override init(): void {
    super.init();
    this.control(this.pane, 'activate', (pane) => this.onTaskUpdatePaneActivate(pane));
    this.control(this.checklistItem, 'loadSelectedUpdateForm', (_, formName) =>
      this.onLoadSelectedUpdateForm(formName),
    );
    this.control(this.sendButton, 'tapholdend', () => this.submitUpdateForm());
    app.on('clearActiveOrder', () => this.onClearActiveOrder());
  }

  completeOrder(order: Order): Promise<boolean> {
    return app.getController('ActionController')!.complete(order);
  }

  /** The forms come to the front. Those of the same order are as they were left. */
  protected onTaskUpdatePaneActivate(pane: TaskUpdatePane): void {
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (!order) return;
    if (TaskUpdate.hasTooManyUnsubmitted()) {
      setTimeout(() => showAlert(text('WarningHeader'), text('TooManyUnsubmitted')), WARNING_DELAY);
    }
    this.refreshTaskUpdateList(order);
    this.#open(pane, order);
  }

  /** The crew member has picked a form of the list. One that is here, or coming, stays. */
  protected onLoadSelectedUpdateForm(formName: string): void {
    const pane = this.pane()!;
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (order && pane.context?.formName !== formName) this.refreshTaskUpdatePane(pane, order, formName);
  }

  /** One that nobody has set up yet can't be sent from a tablet. */
  protected override onUpdateFormShown(pane: TaskUpdatePane, update: Update, isConfigured: boolean): void {
    super.onUpdateFormShown(pane, update, isConfigured);
    this.sendButton()!.disabled = !isConfigured;
  }

  /** The forms of an order have come into being while the crew was waiting for them. */
  protected override onFormsPrepared(order: Order): void {
    super.onFormsPrepared(order);
    const pane = this.pane();
    const isOpen = getStore('TaskDetailStore').getSelectedRecord() === order;
    if (isOpen && pane?.isInFront && !pane.context) this.#open(pane, order);
  }

  /** After a form the next one follows, until the crew member has picked one itself. */
  protected override async onUpdateSubmitted(update: Update): Promise<void> {
    super.onUpdateSubmitted(update);
    const { OrderNumber, ActivityNumber } = update.data;
    const workflow = CompletionModel.getCompletionModelWorkflow(OrderNumber!, ActivityNumber);
    if (!workflow) {
      Logger.error('Could not find workflow for Completion Model.');
      return;
    }
    if (workflow.autoPilot) workflow.submit();
    const order = Task.getOrderRecord(OrderNumber!);
    if (!order) return;
    const isDone = isOneStep(order) && Task.isOrderCompletable(order) && this.completeOrder(order);
    if (await isDone) return;
    const pane = this.pane()!;
    if (pane.shows(update.data)) await this.refreshTaskUpdatePane(pane, order, workflow.state);
  }

  protected refreshTaskUpdatePane(pane: TaskUpdatePane, record: Order, formName: string): Promise<void> {
    this.checklist()!.selectedForm = formName;
    return this.showUpdateForm(pane, { record, formName });
  }

  /** Whoever opens the forms next begins where the order stands then. */
  protected onClearActiveOrder(): void {
    const pane = this.pane();
    if (pane) this.emptyPane(pane);
  }

  #open(pane: TaskUpdatePane, order: Order): void {
    this.labelSendButton(order);
    const { OrderNumber, ActivityNumber } = order.data;
    const formName = pane.shows(order.data)
      ? pane.context!.formName
      : CompletionModel.getCompletionModelWorkflow(OrderNumber, ActivityNumber)?.state;
    if (formName) this.refreshTaskUpdatePane(pane, order, formName);
    else this.emptyPane(pane);
  }
}
