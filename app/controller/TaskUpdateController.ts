import { app } from 'Mobile/app';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import type { TaskUpdatePane, UpdateContext } from 'Mobile/view/TaskUpdatePane';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { FormIndexCache } from 'Morlan/mobile/common/FormIndexCache';
import { text } from 'Morlan/mobile/common/Localization';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { isOneStep } from 'Morlan/mobile/logic/task/isOrderCompletable';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { TapHoldButton } from 'Morlan/ux/TapHoldButton';
import { Controller, type Reference } from 'framework/application/Controller';
import { paintedFrame } from 'framework/ui/frames';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import { logFailure } from 'platform/log';

declare module 'framework/application/Application' {
  interface Controllers {
    TaskUpdateController: TaskUpdateController;
  }
  interface ApplicationEvents {
    /** Forms of the order were sent, or have come into being: it may be possible to complete it now. */
    formsChanged: [order: Order];
  }
}

/** The names of the masks. */
const OPENING = 'opening a form';
const BUSY = 'sending or refreshing a form';

/** Has the crew fill in and send the forms that its orders ask for. Phone and tablet lead from form to form. */
export abstract class TaskUpdateController extends Controller {
  static override readonly id: string = 'TaskUpdateController';
  declare readonly events: {
    /** A form has come into the pane, and can be filled in. One that isn't configured only says so. */
    updateFormShown: [pane: TaskUpdatePane, update: Update, isConfigured: boolean];
  };

  protected abstract readonly sendButton: Reference<TapHoldButton>;
  protected readonly pane = this.reference('taskUpdatePane');
  protected readonly forms = this.reference('taskUpdatePane inputform');
  protected readonly refreshButton = this.reference('taskUpdatePane #btnrefresh');

  override init(): void {
    this.control(this.forms, 'inputFieldTap', (form) => this.onInputFieldTap(form));
    this.control(this.refreshButton, 'tap', () => this.onRefreshButtonTap());
    this.on('updateFormShown', (pane, update, isConfigured) => this.onUpdateFormShown(pane, update, isConfigured));
    app.on('configLoaded', () => getStore('TaskUpdateStore').load());
    app.on('updateSubmitted', (update) => this.onUpdateSubmitted(update));
    app.on('updateRefused', (update) => this.onUpdateRefused(update));
    app.on('formsPrepared', (order) => this.onFormsPrepared(order));
    app.on('AllCompletionModelsDownloaded', () => {
      // A form that turns out to complete its order must not go at a touch.
      const { record } = this.pane()?.context ?? {};
      if (record) this.labelSendButton(record);
    });
    app.on('orderRemoved', (orderNumber) => this.onOrderRemoved(orderNumber));
    app.on('taskRefreshComplete', (isFullRefresh) => this.onTaskRefreshComplete(isFullRefresh));
    app.on('removeFileFromLocalSystem', (url) => this.onRemoveImageFromStore(url));
  }

  /**
   * Completes an order that the crew is at work on, unless it wants to send forms first, and leads back to the list.
   * Gives whether that was done: meanwhile the crew may have gone elsewhere.
   */
  abstract completeOrder(order: Order): Promise<boolean>;

  /** Asks whether the order can do without what was filled in and not sent, if there is anything. */
  async confirmsCompletion(order: Order): Promise<boolean> {
    const { OrderNumber, ActivityNumber } = order.data;
    if (!isWorkedOn(order)) return false;
    this.pane()?.form?.settle();
    if (!SubmittedUpdate.hasUnsubmittedDraftRecord(OrderNumber, ActivityNumber)) return true;
    return (await askYesNo(text('WarningHeader'), text('UnsubmittedUpdateForms'))) === 'yes';
  }

  /** Completes the order that is open on site, and no other one. */
  finishOrder(order: Order): boolean {
    if (!isWorkedOn(order)) return false;
    const { commAccepted = false, commMsg = '' } = TaskUpdate.completeOrder(order).commResult ?? {};
    if (!commAccepted) showAlert(text('ErrorHeader'), commMsg || text('NoOrderDetails'));
    return commAccepted;
  }

  /** Has the list of forms show those of this order. What is missing of them comes as soon as that can be. */
  refreshTaskUpdateList(order: Order): void {
    const { OrderNumber, ActivityNumber } = order.data;
    CompletionModel.prepareForms(order);
    getStore('SubmittedUpdateViewStore').filters = [SubmittedUpdate.getFilterFn(OrderNumber, ActivityNumber)];
  }

  /** Brings a form into the pane. Until it is there, the pane is masked and nothing can be sent from it. */
  protected async showUpdateForm(pane: TaskUpdatePane, context: UpdateContext): Promise<void> {
    pane.form?.settle();
    if (!pane.context || !pane.shows(context.record.data)) pane.activeItem = undefined;
    pane.context = context;
    this.#offer(pane, false);
    TaskUpdate.beforeFormBuild(context.formName);
    showMask(pane, { work: OPENING, text: '' });
    try {
      await Promise.all([Picklist.loadFormPickLists(context.formName), paintedFrame()]);
      if (pane.context === context) await this.#build(pane, context);
    } catch (failure) {
      logFailure(`The form ${context.formName} can't be shown`, failure);
      if (pane.context === context) this.emptyPane(pane);
    } finally {
      if (pane.context === context) hideMask(pane, OPENING);
    }
  }

  /** A form that also completes its order has to be held down to go. */
  protected labelSendButton(order: Order): void {
    const completes = isOneStep(order);
    const button = this.sendButton()!;
    button.text = [text('ButtonSend'), ...(completes ? [text('ButtonComplete')] : [])].join(' + ');
    button._tapHoldEnabled = completes;
  }

  /** Leaves the pane without a form. */
  protected emptyPane(pane: TaskUpdatePane): void {
    pane.form?.settle();
    pane.context = undefined;
    pane.activeItem = undefined;
    this.#offer(pane, false);
    hideMask(pane, OPENING);
  }

  protected onUpdateFormShown(pane: TaskUpdatePane, _update: Update, _isConfigured: boolean): void {
    this.#offer(pane, true);
  }

  /** Shows a dot where the order has changed since the form was filled in or refreshed. */
  protected setRefreshAvailableIndicator(): void {
    const button = this.refreshButton();
    if (button) button.badgeText = this.#shownUpdate?.data.RefreshAvailable ? ' ' : '';
  }

  protected async onRefreshButtonTap(): Promise<void> {
    this.refreshButton()!.badgeText = '';
    await this.#underMask('refreshing', (form) => TaskUpdate.refresh(form));
  }

  protected async submitUpdateForm(): Promise<void> {
    this.sendButton()!.setProgressBadgeWidth(0);
    await this.#underMask('submitting', (form) => TaskUpdate.submit(form));
  }

  /** The form is no draft any more, and its activity can do without it from now on. */
  protected onUpdateSubmitted(update: Update): void {
    const pane = this.pane();
    if (pane?.form?.record === update) this.#offer(pane, false);
    const { OrderNumber, ActivityNumber, FormName } = update.data;
    const order = Task.getOrderRecord(OrderNumber!);
    if (!order) return;
    const key = [OrderNumber!, ActivityNumber!, FormName!] as const;
    SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', false, ...key);
    SubmittedUpdate.addSubmittedTimestamp(...key);
    const workflow = CompletionModel.getCompletionModelWorkflow(OrderNumber!, ActivityNumber!);
    if (workflow) workflow.mandatoryForms = workflow.mandatoryForms.filter((name) => name !== FormName);
    app.fire('formsChanged', order);
  }

  protected onFormsPrepared(order: Order): void {
    app.fire('formsChanged', order);
  }

  /** The server didn't take a form, which is to be sent once more: whoever looks at it sees what was typed. */
  protected onUpdateRefused({ data }: Update): void {
    const pane = this.pane();
    if (!pane?.context || pane.context.formName !== data.FormName || !pane.shows(data)) return;
    if (pane.isInFront) this.showUpdateForm(pane, { ...pane.context });
  }

  /** A field of a form that has just been sent can still get the focus back, as when a message closes. */
  protected onInputFieldTap({ record, formName }: InputForm): void {
    const { OrderNumber, ActivityNumber, SubmittedAt } = record!.data;
    if (SubmittedAt) return;
    SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', true, OrderNumber, ActivityNumber, formName);
  }

  protected onOrderRemoved(orderNumber: string): void {
    CompletionModel.removeCompletionModelWorkflow(orderNumber);
    const pane = this.pane();
    if (pane?.context?.record.data.OrderNumber === orderNumber) this.emptyPane(pane);
  }

  /** What the server has changed in an order may concern the forms that the crew is filling in for it. */
  protected onTaskRefreshComplete(isFullRefresh: boolean): void {
    if (isFullRefresh) return;
    for (const { data } of Task.modifiedOrders) {
      TaskUpdate.setRefreshAvailable(TaskUpdate.getAllUnsubmitted(data.OrderNumber));
    }
    this.setRefreshAvailableIndicator();
  }

  /** A photo has gone from the device, and with it from the form that shows. */
  protected onRemoveImageFromStore(url: string): void {
    const update = this.#shownUpdate;
    const photos = update?.data.LocalFileUrls ?? [];
    const index = photos.findIndex((photo) => photo.Url === url);
    if (index >= 0) update!.set({ LocalFileUrls: photos.toSpliced(index, 1) });
  }

  /** What the crew is filling in. */
  get #shownUpdate(): Update | undefined {
    const { record, formName } = this.pane()?.context ?? {};
    if (!record || !formName) return undefined;
    return TaskUpdate.getUnsubmittedUpdateRecord(record.data.OrderNumber, record.data.ActivityNumber!, formName);
  }

  async #build(pane: TaskUpdatePane, { record, formName }: UpdateContext): Promise<void> {
    const { OrderNumber, ActivityNumber } = record.data;
    const key = [OrderNumber, ActivityNumber!, formName] as const;
    const stored = TaskUpdate.getUnsubmittedUpdateRecord(...key);
    const update = stored ?? TaskUpdate.addUpdateRecord(...key);
    const { formPanel, repeatingGroup } = getConfigValue(formName) ?? {};
    const form = FormPanelBuilder.buildInputFormPanel({
      panel: generateUpdateFormPanelConfig(formPanel),
      built: FormIndexCache.get(FormIndexCache.TASK_UPDATE_PANE_CACHE, formName),
      record: update,
      formName,
      repeatingGroup,
      onEdit: (...edit) => TaskUpdate.onFormFieldChange(...edit),
    })!;
    FormIndexCache.add(FormIndexCache.TASK_UPDATE_PANE_CACHE, formName, form);
    await Validation.validateForm(form, TaskUpdate.requestFor(update, stored ? 'Field' : 'FormLoad'));
    TaskUpdate.afterFormBuild(formName);
    pane.activeItem = form;
    this.fire('updateFormShown', pane, update, !!formPanel);
  }

  /** The mask goes as soon as the work has begun: it may have a question. */
  async #underMask(purpose: string, work: (form: InputForm) => Promise<unknown>): Promise<void> {
    showMask('screen', { work: BUSY, text: '' });
    await paintedFrame();
    const pane = this.pane();
    const done = pane?.isReady && work(pane.form!);
    hideMask('screen', BUSY);
    try {
      await done;
    } catch (failure) {
      logFailure(`Error ${purpose} update form. ex`, failure);
    }
  }

  /** Lets the form be sent and refreshed, or not. */
  #offer(pane: TaskUpdatePane, isReady: boolean): void {
    pane.isReady = isReady;
    for (const button of [this.sendButton(), this.refreshButton()]) if (button) button.disabled = !isReady;
    this.setRefreshAvailableIndicator();
  }
}

/** Is the order open, and the crew there? */
const isWorkedOn = (order: Order) =>
  getStore('TaskDetailStore').getSelectedRecord() === order && isState(order.data.MyOrderState, ORDER_STATE.ONSITE);
