import { app } from 'Mobile/app';
import { TaskUpdateController as Shared } from 'Mobile/controller/TaskUpdateController';
import type { Order } from 'Mobile/model/TaskDetailModel';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { isOneStep } from 'Morlan/mobile/logic/task/isOrderCompletable';
import { openForm, UpdateSubject } from 'Morlan/mobile/logic/update/openForm';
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
    this.control(this.pane, 'activate', () => this.onTaskUpdatePaneActivate());
    this.control(this.checklistItem, 'loadSelectedUpdateForm', (_, formName) =>
      this.onLoadSelectedUpdateForm(formName),
    );
    app.on('formsPrepared', (order) => this.onFormsPrepared(order));
    // Whoever opens the forms next begins where the order stands then.
    app.on('clearActiveOrder', () => openForm.close());
  }

  completeOrder(order: Order): Promise<boolean> {
    return app.getController('ActionController')!.complete(order);
  }

  /** The forms come to the front. Those of the same order are as they were left. */
  protected onTaskUpdatePaneActivate(): void {
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (!order) return;
    if (TaskUpdate.hasTooManyUnsubmitted()) {
      setTimeout(() => showAlert(text('WarningHeader'), text('TooManyUnsubmitted')), WARNING_DELAY);
    }
    this.refreshTaskUpdateList(order);
    this.#open(order);
  }

  /** The crew member has picked a form of the list. One that is here, or coming, stays. */
  protected onLoadSelectedUpdateForm(formName: string): void {
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (order && openForm.subject?.formName !== formName) this.refreshTaskUpdatePane(order, formName);
  }

  /** One that nobody has set up yet can't be sent from a tablet. */
  protected override followForm(): void {
    super.followForm();
    const { subject } = openForm;
    if (subject && !getConfigValue(subject.formName)?.formPanel) this.sendButton()!.disabled = true;
  }

  /** The forms of an order have come into being while the crew was waiting for them. */
  protected onFormsPrepared(order: Order): void {
    const isOpen = getStore('TaskDetailStore').getSelectedRecord() === order;
    if (isOpen && this.pane()?.isInFront && !openForm.subject) this.#open(order);
  }

  /** After a form the next one follows, until the crew member has picked one itself. */
  protected async onUpdateSubmitted({ data }: Update): Promise<void> {
    const workflow = CompletionModel.getCompletionModelWorkflow(data.OrderNumber!, data.ActivityNumber);
    if (!workflow) {
      Logger.error('Could not find workflow for Completion Model.');
      return;
    }
    if (workflow.autoPilot) workflow.submit();
    const order = Task.getOrderRecord(data.OrderNumber!);
    if (!order) return;
    const isDone = isOneStep(order) && Task.isOrderCompletable(order) && this.completeOrder(order);
    if (await isDone) return;
    if (openForm.subject?.isOf(data)) await this.refreshTaskUpdatePane(order, workflow.state);
  }

  protected refreshTaskUpdatePane(order: Order, formName: string): Promise<void> {
    this.checklist()!.selectedForm = formName;
    return openForm.open(this.pane()!, new UpdateSubject(order, formName));
  }

  #open(order: Order): void {
    const { subject } = openForm;
    const { OrderNumber, ActivityNumber } = order.data;
    const formName = subject?.isOf(order.data)
      ? subject.formName
      : CompletionModel.getCompletionModelWorkflow(OrderNumber, ActivityNumber)?.state;
    if (formName) this.refreshTaskUpdatePane(order, formName);
    else openForm.close();
  }
}
