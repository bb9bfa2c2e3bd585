import { app } from 'Mobile/app';
import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { ActivityDetailData, Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { ACTIVITY_BUTTON_IDS, showActivityButtons } from 'Mobile/view/activityButtons';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { changeSession, getSession } from 'Morlan/mobile/logic/login/session';
import { type ActivityButton, hasQuickNotes, hasToWait } from 'Morlan/mobile/logic/review/buttons';
import { Task } from 'Morlan/mobile/logic/Task';
import { configureActivityList } from 'Morlan/ux/configured/templates';
import { Controller } from 'framework/application/Controller';
import type { DataRecord } from 'framework/data/DataRecord';
import { StoreView } from 'framework/data/StoreView';
import type { Release } from 'framework/events/Observable';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';

type Activity = DataRecord<ActivityDetailData>;

declare module 'framework/application/Application' {
  interface Controllers {
    ActivitiesController: ActivitiesController;
  }
  interface ApplicationEvents {
    /** The crew wants to fill in the forms of an activity. */
    showUpdateForms: [activity: Activity];
  }
}

const { PENDING, GOOD, ISSUE } = ACTIVITY_REVIEW_STATE;

/** What the buttons below an order show of its activities, and the text that counts them. */
const VIEWS = {
  btnactivitylist: { state: PENDING, inspection: 'ActivitiesNotYetReviewed', maintenance: 'ActivitiesNotYetReviewed' },
  btngoodactivitylist: { state: GOOD, inspection: 'ActivitiesReviewedGood', maintenance: 'ActivitiesReviewedGood' },
  btnissueactivitylist: { state: ISSUE, inspection: 'ActivitiesReviewedIssue', maintenance: 'ActivitiesCompleted' },
} as const;

export type ActivityView = keyof typeof VIEWS;

export const isActivityView = (buttonId: string | undefined): buttonId is ActivityView =>
  !!buttonId && buttonId in VIEWS;

const ROLES = Object.keys(ACTIVITY_BUTTON_IDS) as ActivityButton[];

/** For so many milliseconds a row fades, and no tap gets through: the second of a double tap isn't for the next row. */
const FADE = 1000;

/** Leads the crew on site through the activities of the selected order. */
export class ActivitiesController extends Controller {
  static override readonly id: string = 'ActivitiesController';

  protected readonly mainPane = this.reference('#mainpane');
  protected readonly rightPane = this.reference('#rightpane');
  protected readonly container = this.reference('#activitiescontainer');
  protected readonly header = this.reference('#activitylistheader');
  protected readonly list = this.reference('#activitylist');
  protected readonly details = this.reference('#activitiescontainer #slideoutdetails');
  protected readonly detailsPane = this.reference('#righttaskdetailspane');
  protected readonly notesPanel = this.reference('#notespanel');
  protected readonly formScreen = this.reference('#updateformcontainer');

  readonly #actions: Record<ActivityButton, (activity: Activity) => unknown> = {
    good: (activity) => this.#fadeOut(activity, () => Activities.markActivityAsGood(activity)),
    issue: (activity) => this.#onIssue(activity),
    edit: (activity) => this.#editNotes(activity, () => this.list()!.redraw(activity)),
    forms: (activity) => app.fire('showUpdateForms', activity),
  };
  #view: ActivityView = 'btnactivitylist';
  #order: Order | undefined;
  /** Ends the listening to the activities that are shown. */
  #release: Release | undefined;

  override init(): void {
    this.control(this.list, 'select', (_, activity) => this.onActivityListSelect(activity as Activity));
    // It was marked, or has gone: the next one follows.
    this.control(this.list, 'selectionchange', (_, activities) => {
      if (!activities.length) this.#selectFirst();
    });
    this.control(this.list, 'buttontap', (_, button, activity) => {
      const role = ROLES.find((one) => button.classList.contains(`md-${one}-btn`));
      if (role) this.#act(role, activity as Activity);
    });
    for (const role of ROLES) {
      const button = this.reference(`#slideoutdetails #${ACTIVITY_BUTTON_IDS[role]}`);
      this.control(button, 'tap', () => this.#act(role, this.list()!.selected as Activity));
    }
    this.control(this.details, 'slideoutdetailbarpressed', ({ isExpanded }) => {
      changeSession({ ActivityDetailPanel: isExpanded ? 0 : 1 });
      this.#layOut();
      this.#showDetails();
    });
    app.on('formsChanged', (order) => {
      if (order === this.#order) this.#refresh();
    });
  }

  /** Shows the activities of the selected order that are in this state, from the first one on. */
  showActivityList(view: ActivityView): void {
    const order = getStore('TaskDetailStore').getSelectedRecord();
    const activities = Task.getActivitiesStore(order?.data.OrderNumber);
    if (!order || !activities) return;
    const list = this.list()!;
    this.#view = view;
    this.#order = order;
    this.#release?.();
    this.#release = activities.on('remove', (_, removed) => this.#onRemoved(removed));
    const earlier = list.store;
    const { state } = VIEWS[view];
    list.selectSilently(undefined);
    configureActivityList(list);
    list.store = new StoreView({ source: activities, filters: [({ data }) => data.ReviewState === state] });
    earlier?.destroy();
    this.#layOut();
    this.#refresh();
  }

  protected onActivityListSelect(activity: Activity): void {
    Logger.info(`Selected activity item: ${activity.data.ActivityNumber}`);
    this.#showDetails();
  }

  /** Is this the screen that shows the order, even if another one lies over it? */
  get #isInFront(): boolean {
    return this.rightPane()!.activeItem === this.container();
  }

  #act(role: ActivityButton, activity: Activity): void {
    if (!hasToWait(activity.data)) this.#actions[role](activity);
  }

  #onIssue(activity: Activity): void {
    const markAsIssue = () => Activities.markActivityHasIssue(activity);
    if (hasQuickNotes(activity.data)) {
      this.#editNotes(activity, () => this.#fadeOut(activity, markAsIssue));
      return;
    }
    if (activity.data.SimpleWorkflow) markAsIssue();
    app.fire('showUpdateForms', activity);
  }

  #editNotes(activity: Activity, onSaved: () => unknown): void {
    app.getController('NotesController')!.showNotes(activity, onSaved);
  }

  async #fadeOut(activity: Activity, mark: () => void): Promise<void> {
    const pane = this.mainPane()!;
    const work = 'marking';
    showMask(pane, { work, dim: false, spinner: false });
    // The fade ends last, or the row would be back for a moment.
    await Promise.all([new Promise((done) => setTimeout(done, FADE)), this.list()!.playExit(activity, 'fade')]);
    hideMask(pane, work);
    mark();
  }

  #selectFirst(): void {
    const list = this.list()!;
    list.selectSilently(undefined);
    list.selected = list.store?.first;
    if (!list.selected) this.#showDetails();
  }

  /** The details stay open or closed as the crew member left them, whatever the order. */
  #layOut(): void {
    const isOpen = !!getSession()?.data.ActivityDetailPanel;
    const [list, details] = [this.list()!, this.details()!];
    if (isOpen) details.expand();
    else details.shrink();
    list.toggleCls('md-1col', isOpen);
    list.toggleCls('md-2col', !isOpen);
    if (list.selected) list.scrollToSelected(list.selected);
  }

  /** Details are built for those who look at them. The pane that shows them is that of the order's own. */
  #showDetails(): void {
    const { isExpanded, detailPane, toolbar } = this.details()!;
    if (!isExpanded || !this.#isInFront) return;
    const activity = this.list()!.selected as Activity | undefined;
    toolbar.hidden = !activity;
    detailPane.activeItem = activity ? this.detailsPane() : detailPane.down('#blankform');
    if (!activity) return;
    const details = app.getController('TaskDetailController')!;
    if (!details.buildTaskDetails(activity, false)) details.clearTaskDetails();
    showActivityButtons(this.details()!, activity.data);
  }

  /** A marking can end the wait of other activities, rows show which forms were sent, and an empty list can fill. */
  #refresh(): void {
    const list = this.list()!;
    if (!list.selected) this.#selectFirst();
    const { SimpleWorkflow } = this.#order!.data;
    const key = VIEWS[this.#view][SimpleWorkflow ? 'inspection' : 'maintenance'];
    this.header()!.text = filledText(key, String(list.store!.count));
    list.redraw();
    if (list.selected) showActivityButtons(this.details()!, list.selected.data as ActivityDetailData);
  }

  /** Nobody goes on with an activity that the order no longer has. */
  #onRemoved(removed: readonly Activity[]): void {
    const selected = this.#isInFront ? this.list()!.selected : undefined;
    const { record: withForms } = this.formScreen()!;
    if (!removed.some((activity) => activity === selected || activity === withForms)) return;
    showAlert(text('WarningHeader'), text('ActivityRemoved'));
    this.notesPanel()?.hide();
    for (const { data } of removed) app.fire('cleanUpActiveScreenHistory', data.OrderNumber, data.ActivityNumber);
  }
}
