import { app } from 'Mobile/app';
import { TaskUpdateController as Shared } from 'Mobile/controller/TaskUpdateController';
import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { Activity, Order } from 'Mobile/model/TaskDetailModel';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import type { FormOwner } from 'Morlan/mobile/logic/forms/checklist';
import { hasQuickNotes } from 'Morlan/mobile/logic/review/buttons';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { isOneStep } from 'Morlan/mobile/logic/task/isOrderCompletable';
import { openForm, UpdateSubject } from 'Morlan/mobile/logic/update/openForm';
import type { Component } from 'framework/ui/Component';
import { showAlert } from 'framework/ui/MessageBox';
import { appeared } from 'framework/ui/taps';

/** How long, in milliseconds, the pane has for itself before a warning comes over it. */
const WARNING_DELAY = 200;

/**
 * Leads the crew on a tablet through the forms of its order, which are listed beside the one that is filled in. For those
 * of an activity, list and pane move to a screen of their own.
 */
export class TaskUpdateController extends Shared {
  protected readonly sendButton = this.reference('#wftaskupdatepane #btnsubmit');
  protected readonly checklist = this.reference('#wfsubmittedupdates');
  protected readonly checklistItem = this.reference('submittedUpdateItem');
  protected readonly activityScreen = this.reference('#updateformcontainer');
  protected readonly tabs = this.reference('#updateformcontainer #updateformtabs');
  protected readonly checklistTab = this.reference('#updateformcontainer #updateformchecklist');
  protected readonly notesTab = this.reference('#updateformcontainer #issuenotestab');
  protected readonly notesField = this.reference('#updateformcontainer #issuenotesfield');

  override init(): void {
    super.init();
    this.control(this.pane, 'activate', () => this.onTaskUpdatePaneActivate());
    this.control(this.checklistItem, 'loadSelectedUpdateForm', (_, formName) =>
      this.onLoadSelectedUpdateForm(formName),
    );
    app.on('formsPrepared', (owner) => this.onFormsPrepared(owner));
    app.on('showUpdateForms', (activity) => this.onShowUpdateForms(activity));
    app.on('activeScreenClosed', (screens) => this.onActiveScreenClosed(screens));
    // Whoever opens the forms next begins where the order stands then.
    app.on('clearActiveOrder', () => openForm.close());
    for (const event of ['nextOperation', 'resumedWorkFlow', 'formsChanged'] as const) {
      app.on(event, (order) => this.#markMaintained(order));
    }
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

  protected onShowUpdateForms(activity: Activity): void {
    const { OrderNumber, ActivityNumber } = activity.data;
    const screen = this.activityScreen()!;
    this.refreshTaskUpdateList(activity);
    screen.record = activity;
    screen.add(this.pane()!);
    this.checklistTab()!.add(this.checklist()!);
    this.tabs()!.activeItem = this.checklistTab();
    this.tabs()!.tabOf(this.notesTab()!)!.hidden = !hasQuickNotes(activity.data);
    this.notesField()!.value = Activities.retrieveNotes(activity);
    app.fire('openScreen', screen, OrderNumber, ActivityNumber);
    this.#open(activity);
  }

  /** Maintenance is done once the crew leaves its forms and none is missing. */
  protected onActiveScreenClosed(screens: readonly Component[]): void {
    const screen = this.activityScreen()!;
    if (!screens.includes(screen)) return;
    openForm.close();
    const activity: Activity | undefined = screen.record;
    screen.record = undefined;
    // The screen also closes because the activity has gone. Then this marks nothing.
    if (activity && isMaintained(activity)) Activities.markActivityHasIssue(activity);
  }

  /** The crew member has picked a form of the list. One that is here, or coming, stays. */
  protected onLoadSelectedUpdateForm(formName: string): void {
    const owner = this.#owner;
    if (owner && openForm.subject?.formName !== formName) this.refreshTaskUpdatePane(owner, formName);
  }

  /** One that nobody has set up yet can't be sent from a tablet. The host has the last word. */
  protected override followForm(): void {
    super.followForm();
    const { subject } = openForm;
    if (subject && !getConfigValue(subject.formName)?.formPanel) this.sendButton()!.disabled = true;
    app.getController('HostValidationController')!.followForm();
  }

  /** Forms have come into being while the crew was waiting for them. */
  protected onFormsPrepared(owner: FormOwner): void {
    if (owner === this.#owner && this.pane()?.isInFront && !openForm.subject) this.#open(owner);
  }

  /** After a form the next one follows, until the crew member has picked one itself. */
  protected async onUpdateSubmitted({ data }: Update): Promise<void> {
    // The second tap of two isn't meant for the next form.
    appeared(this.sendButton()!.element);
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
    const { subject } = openForm;
    if (subject?.isOf(data)) await this.refreshTaskUpdatePane(subject.owner, workflow.state);
  }

  /** Without a form the pane is blank. */
  protected async refreshTaskUpdatePane(owner: FormOwner, formName: string | undefined): Promise<void> {
    this.checklist()!.selectedForm = formName;
    const opening = formName ? openForm.open(this.pane()!, new UpdateSubject(owner, formName)) : openForm.close();
    this.#showTitle();
    await opening;
  }

  /** Whose forms the pane is for. */
  get #owner(): FormOwner | null | undefined {
    const screen = this.activityScreen()!;
    return screen.contains(this.pane()!) ? screen.record : getStore('TaskDetailStore').getSelectedRecord();
  }

  #open(owner: FormOwner): void {
    const { subject } = openForm;
    const { OrderNumber, ActivityNumber } = owner.data;
    const formName = subject?.isOf(owner.data)
      ? subject.formName
      : CompletionModel.getCompletionModelWorkflow(OrderNumber, ActivityNumber)?.state;
    this.refreshTaskUpdatePane(owner, formName);
  }

  /** The client may have ended before the crew left the forms of an activity. */
  #markMaintained(order: Order): void {
    if (order !== getStore('TaskDetailStore').getSelectedRecord()) return;
    const { OrderNumber } = order.data;
    const { record: open } = this.activityScreen()!;
    for (const { data } of getStore('ActivityStateStore').findAllRecords('OrderNumber', OrderNumber)) {
      const activity = data.LastFormSent && Task.getActivitiesStore(OrderNumber)?.getById(data.ActivityNumber);
      if (activity && activity !== open && isMaintained(activity)) Activities.markActivityHasIssue(activity);
    }
  }

  /** The screen of an activity says which form is open. */
  #showTitle(): void {
    const screen = this.activityScreen()!;
    if (!screen.record) return;
    const row = getStore('SubmittedUpdateViewStore').records.find(
      ({ data }) => data.FormName === openForm.subject?.formName,
    );
    const title = [screen.record.data.ActivityName, row?.data.FormTitle].filter(Boolean).join(', ');
    app.getController('ScreenNavigationController')!.setTitle(screen, title);
  }
}

function isMaintained(activity: Activity): boolean {
  const { SimpleWorkflow, ReviewState } = activity.data;
  return !SimpleWorkflow && ReviewState === ACTIVITY_REVIEW_STATE.PENDING && Task.isActivityCompletable(activity);
}
