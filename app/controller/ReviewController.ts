import { app } from 'Mobile/app';
import type { Activity, ActivityDetailData, Order } from 'Mobile/model/TaskDetailModel';
import { ACTIVITY_BUTTON_IDS, DETAILS_BUTTONS, showActivityButtons } from 'Mobile/view/activityButtons';
import type { SlideOutDetailPanel } from 'Mobile/view/SlideOutDetailPanel';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { text } from 'Morlan/mobile/common/Localization';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { type ActivityButton, hasQuickNotes, isOff } from 'Morlan/mobile/logic/review/buttons';
import { Task } from 'Morlan/mobile/logic/Task';
import { Controller, type Reference } from 'framework/application/Controller';
import type { Store } from 'framework/data/Store';
import type { Release } from 'framework/events/Observable';
import { showAlert } from 'framework/ui/MessageBox';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew wants to fill in the forms of an activity. */
    showUpdateForms: [activity: Activity];
    /** The crew wants to see an activity on the map, with its details beside that or without. */
    locateActivity: [activity: Activity, withDetails: boolean];
  }
}

/**
 * Lets the crew on site review the activities of an order. What can be done with one is the same in the lists and on the
 * map. Each of them says how a marked one gives way to the next.
 */
export abstract class ReviewController extends Controller {
  /** The card of the right pane that shows the activities, and the details beside them. */
  protected abstract readonly place: Reference;
  protected abstract readonly details: Reference<SlideOutDetailPanel>;
  protected readonly rightPane = this.reference('#rightpane');
  protected readonly detailsPane = this.reference('#righttaskdetailspane');
  protected readonly notesPanel = this.reference('#notespanel');
  protected readonly formScreen = this.reference('#updateformcontainer');

  /** The order whose activities are shown. */
  protected order: Order | undefined;
  /** Ends the listening to them. */
  #release: Release | undefined;

  readonly #actions: Record<ActivityButton, (activity: Activity, isOverDetails: boolean) => unknown> = {
    locate: (activity, isOverDetails) => app.fire('locateActivity', activity, isOverDetails),
    details: (activity) => app.fire('locateActivity', activity, true),
    attachment: (activity) => app.getController('AttachmentsController')!.showDocuments(activity),
    good: (activity) => this.leave(activity, () => Activities.markActivityAsGood(activity)),
    issue: (activity) => this.#onIssue(activity),
    edit: (activity) => this.#editNotes(activity, () => activity.refresh()),
    forms: (activity) => app.fire('showUpdateForms', activity),
  };

  override init(): void {
    super.init();
    for (const role of DETAILS_BUTTONS) {
      const selector: string = `${this.details.selector} #${ACTIVITY_BUTTON_IDS[role]}`;
      this.control(this.reference(selector), 'tap', () => this.#act(role, this.activity!, true));
    }
    app.on('formsChanged', (order) => {
      if (order === this.order) this.refresh();
    });
    const refresh = () => {
      if (this.order) this.refresh();
    };
    AttachmentManager.on('changed', refresh);
    app.on('quickNotesChosen', refresh);
  }

  /** The activity that the crew is at. */
  protected abstract get activity(): Activity | undefined;

  /** Marks an activity in the way of this place. */
  protected abstract leave(activity: Activity, mark: () => void): unknown;

  /** Another activity may be next, or buttons have changed: forms were sent, documents came, notes are off. */
  protected abstract refresh(): void;

  /** Is this what shows the order, even if another screen lies over it? */
  protected get isInFront(): boolean {
    return this.rightPane()!.activeItem === this.place();
  }

  /** Turns to the activities of this order, and gives them. */
  protected follow(order: Order | undefined): Store<ActivityDetailData> | undefined {
    const activities = Task.getActivitiesStore(order?.data.OrderNumber);
    this.#release?.();
    this.order = activities && order;
    this.#release = activities?.on('remove', (_, removed) => this.onRemoved(removed));
    return activities;
  }

  /** A button was tapped that was drawn with its activity. */
  protected onButtonTap(button: HTMLElement, activity: Activity): void {
    const roles = Object.keys(this.#actions) as ActivityButton[];
    const role = roles.find((one) => button.classList.contains(`md-${one}-btn`));
    if (role) this.#act(role, activity, false);
  }

  /** The pane that shows the details is that of the order's own. */
  protected showDetails(activity: Activity | undefined): void {
    const { detailPane, toolbar } = this.details()!;
    toolbar.hidden = !activity;
    detailPane.activeItem = activity ? this.detailsPane() : detailPane.down('#blankform');
    if (!activity) return;
    const details = app.getController('TaskDetailController')!;
    if (!details.buildTaskDetails(activity, false)) details.clearTaskDetails();
    showActivityButtons(this.details()!, activity.data);
  }

  /** Nobody goes on with an activity that the order no longer has. */
  protected onRemoved(removed: readonly Activity[]): void {
    const { record: withForms } = this.formScreen()!;
    const isAffected = removed.some((activity) => activity === this.activity || activity === withForms);
    if (!this.isInFront || !isAffected) return;
    showAlert(text('WarningHeader'), text('ActivityRemoved'));
    this.notesPanel()?.hide();
    for (const { data } of removed) app.fire('cleanUpActiveScreenHistory', data.OrderNumber, data.ActivityNumber);
  }

  #act(role: ActivityButton, activity: Activity, isOverDetails: boolean): void {
    if (!isOff(role, activity.data)) this.#actions[role](activity, isOverDetails);
  }

  #onIssue(activity: Activity): void {
    const markAsIssue = () => Activities.markActivityHasIssue(activity);
    if (hasQuickNotes(activity.data)) {
      this.#editNotes(activity, () => this.leave(activity, markAsIssue));
      return;
    }
    if (activity.data.SimpleWorkflow) markAsIssue();
    app.fire('showUpdateForms', activity);
  }

  #editNotes(activity: Activity, onSaved: () => unknown): void {
    app.getController('NotesController')!.showNotes(activity, onSaved);
  }
}
