import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { Activity } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { showActivityButtons } from 'Mobile/view/activityButtons';
import { filledText } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { changeSession, getSession } from 'Morlan/mobile/logic/login/session';
import { configureActivityList } from 'Morlan/ux/configured/templates';
import { StoreView } from 'framework/data/StoreView';
import { hideMask, showMask } from 'framework/ui/masks';
import { device } from 'platform/Device';
import type { Release } from 'platform/Signal';
import { ReviewController } from './ReviewController';

declare module 'framework/application/Application' {
  interface Controllers {
    ActivitiesController: ActivitiesController;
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

/** For so many milliseconds a row fades, and no tap gets through: the second of a double tap isn't for the next row. */
const FADE = 1000;

/** Shows the activities of the selected order in lists, one for each state of their review. */
export class ActivitiesController extends ReviewController {
  protected readonly place = this.reference('#activitiescontainer');
  protected readonly details = this.reference('#activitiescontainer #slideoutdetails');
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly header = this.reference('#activitylistheader');
  protected readonly list = this.reference('#activitylist');

  #view: ActivityView = 'btnactivitylist';

  override init(): void {
    super.init();
    this.control(this.list, 'select', (_, activity) => this.onActivityListSelect(activity));
    // It was marked, or has gone: the next one follows.
    this.control(this.list, 'selectionchange', (_, activities) => {
      if (!activities.length) this.#selectFirst();
    });
    this.control(this.list, 'buttontap', (_, button, activity) => this.onButtonTap(button, activity));
    this.control(this.details, 'slideoutdetailbarpressed', ({ isExpanded }) => {
      changeSession({ ActivityDetailPanel: isExpanded ? 0 : 1 });
      this.#layOut();
      this.#showSelected();
    });
  }

  /** Shows the activities of the selected order that are in this state, from the first one on. */
  showActivityList(view: ActivityView): void {
    const activities = this.follow(getStore('TaskDetailStore').getSelectedRecord());
    if (!activities) return;
    const list = this.list()!;
    this.#view = view;
    const earlier = list.store;
    const { state } = VIEWS[view];
    list.selectSilently(undefined);
    configureActivityList(list);
    list.store = new StoreView({ source: activities, filters: [({ data }) => data.ReviewState === state] });
    earlier?.destroy();
    this.#layOut();
    this.refresh();
  }

  protected get activity(): Activity | undefined {
    return this.list()!.selected;
  }

  protected onActivityListSelect(activity: Activity): void {
    Logger.info(`Selected activity item: ${activity.data.ActivityNumber}`);
    this.#showSelected();
  }

  protected async leave(activity: Activity, mark: () => void): Promise<void> {
    const pane = this.mainPane()!;
    const work = 'marking';
    showMask(pane, { work, dim: false, spinner: false });
    // The fade ends last, or the row would be back for a moment.
    const fade = Promise.all([new Promise((done) => setTimeout(done, FADE)), this.list()!.playExit(activity, 'fade')]);
    let release!: Release;
    const hidden = new Promise<void>((done) => {
      release = device.onHide(done);
    });
    // A hidden page may never run again.
    await Promise.race([fade, hidden]);
    release();
    hideMask(pane, work);
    mark();
  }

  protected refresh(): void {
    const list = this.list()!;
    if (!list.selected) this.#selectFirst();
    const { SimpleWorkflow } = this.order!.data;
    const key = VIEWS[this.#view][SimpleWorkflow ? 'inspection' : 'maintenance'];
    this.header()!.text = filledText(key, String(list.store!.count));
    list.redraw();
    if (list.selected) showActivityButtons(this.details()!, list.selected.data);
  }

  #selectFirst(): void {
    const list = this.list()!;
    list.selectSilently(undefined);
    list.selected = list.store?.first;
    if (!list.selected) this.#showSelected();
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

  /** Details are built for those who look at them. */
  #showSelected(): void {
    if (this.details()!.isExpanded && this.isInFront) this.showDetails(this.activity);
  }
}
