import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { text } from 'Morlan/mobile/common/Localization';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import type { FormOwner } from 'Morlan/mobile/logic/forms/checklist';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { isOneStep } from 'Morlan/mobile/logic/task/isOrderCompletable';
import { getOrderRecord } from 'Morlan/mobile/logic/task/orders';
import { markDraft, openForm } from 'Morlan/mobile/logic/update/openForm';
import { Validation } from 'Morlan/mobile/logic/Validation';
import type { TapHoldButton } from 'Morlan/ux/TapHoldButton';
import { Controller, type Reference } from 'framework/application/Controller';

declare module 'framework/application/Application' {
  interface Controllers {
    TaskUpdateController: TaskUpdateController;
  }
}

/** Has the crew fill in and send the forms that its orders ask for. Phone and tablet lead from form to form. */
export abstract class TaskUpdateController extends Controller {
  protected abstract readonly sendButton: Reference<TapHoldButton>;
  protected readonly pane = this.reference('taskUpdatePane');
  protected readonly forms = this.reference('taskUpdatePane inputform');
  protected readonly refreshButton = this.reference('taskUpdatePane #btnrefresh');

  override init(): void {
    this.control(this.forms, 'inputFieldTap', ({ record }) => markDraft(record!));
    this.control(this.refreshButton, 'tap', (button) => button.busyUntil(TaskUpdate.refresh()));
    this.control(this.sendButton, 'tapholdend', async (button) => {
      button.setProgressBadgeWidth(0);
      // What was typed last can decide whether the form may go, and so can a position that only comes now.
      openForm.form?.settle();
      if (openForm.form?.isLocating && !(await openForm.awaitPosition())) return false;
      return !button.disabled && TaskUpdate.submit();
    });
    openForm.on('ready', () => this.followForm());
    getStore('TaskUpdateStore').on('update', (_, update) => {
      if (update === openForm.form?.record) this.followForm();
    });
    getStore('TaskUpdateStore').on('recordUpdated', (update) => {
      const { form } = openForm;
      if (update === form?.record) Validation.validateForm(form);
    });
    // A form that turns out to complete its order must not go at a touch.
    app.on('AllCompletionModelsDownloaded', () => this.followForm());
    app.on('updateSubmitted', (update) => this.onUpdateSubmitted(update));
    app.on('updateRefused', (update) => this.onUpdateRefused(update));
    for (const event of ['write', 'writefailed'] as const) {
      getStore('SubmittedUpdateStore').on(event, (_, { records }) => SubmittedUpdate.refreshRows(records));
      getStore('TaskUpdateStore').on(event, (_, { records }) => SubmittedUpdate.refreshRows(records));
    }
    app.on('orderRemoved', (orderNumber) => this.onOrderRemoved(orderNumber));
  }

  /**
   * Completes an order that the crew is at work on, unless it wants to send forms first, and leads back to the list.
   * Gives whether that was done: meanwhile the crew may have gone elsewhere.
   */
  abstract completeOrder(order: Order): Promise<boolean>;

  /** Has the list show the forms of this order or activity. What is missing of them comes as soon as that can be. */
  refreshTaskUpdateList(owner: FormOwner): void {
    const { OrderNumber, ActivityNumber } = owner.data;
    CompletionModel.prepareForms(owner);
    getStore('SubmittedUpdateViewStore').filters = [SubmittedUpdate.getFilterFn(OrderNumber, ActivityNumber)];
  }

  /** Offers what can be done with the form that is open. One that also completes its order has to be held down to go. */
  protected followForm(): void {
    const [sendButton, refreshButton] = [this.sendButton(), this.refreshButton()];
    if (!sendButton || !refreshButton) return;
    const { isReady, subject } = openForm;
    sendButton.disabled = refreshButton.disabled = !isReady;
    this.#showNews();
    const order = subject && getOrderRecord(subject.owner.data.OrderNumber);
    if (!order) return;
    const completes = isOneStep(order);
    sendButton.text = [text('ButtonSend'), ...(completes ? [text('ButtonComplete')] : [])].join(' + ');
    sendButton._tapHoldEnabled = completes;
  }

  /** Leads on from a form that was sent. What is done here without an `await` is stored together with it. */
  protected abstract onUpdateSubmitted(update: Update): unknown;

  /** The server didn't take a form, which is to be sent once more: whoever looks at it sees what was typed. */
  protected onUpdateRefused({ data }: Update): void {
    const { subject } = openForm;
    const pane = this.pane();
    if (subject?.formName === data.FormName && subject.isOf(data) && pane?.isInFront) openForm.open(pane, subject);
  }

  protected onOrderRemoved(orderNumber: string): void {
    if (openForm.subject?.owner.data.OrderNumber === orderNumber) this.closeForm();
  }

  /** The crew can't go on with the form that is open. */
  protected closeForm(): void {
    openForm.close();
  }

  /** Shows a dot where the order has changed since the form was filled in or refreshed. */
  #showNews(): void {
    this.refreshButton()!.badgeText = openForm.form?.record?.data.RefreshAvailable ? ' ' : '';
  }
}
