import { ReviewController } from 'Mobile/controller/ReviewController';
import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { Activity, ActivityDetailData, Order } from 'Mobile/model/TaskDetailModel';
import { activityButtons, DETAILS_BUTTONS, showActivityButtons } from 'Mobile/view/activityButtons';
import { MapActivityFilter } from 'Mobile/view/MapActivityFilter';
import { MapMessagePanel } from 'Mobile/view/MapMessagePanel';
import { text } from 'Morlan/mobile/common/Localization';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { StoreView } from 'framework/data/StoreView';
import { find } from 'framework/ui/registry';

declare module 'framework/application/Application' {
  interface Controllers {
    ActivityMapController: ActivityMapController;
  }
}

const { PENDING } = ACTIVITY_REVIEW_STATE;

/** How long, in milliseconds, to wait for another tap of the same burst. */
const BURST = 300;

/** Leads the crew through the activities of an order on the tablet's map, from marker to marker. It starts after the map. */
export class ActivityMapController extends ReviewController {
  protected readonly place = this.reference('#mappane');
  protected readonly details = this.reference('#mappane #slideoutdetails');
  protected readonly toggles = this.reference('#mapfiltercontainer togglefield');
  protected readonly detailsButton = this.reference('#mapmessagecontainer #detailsbutton');

  readonly #view = find('#tmapview')!;
  readonly #filterButton = this.#view.addButton('tmap-filter', 'kep-icon-filter', text('ShowActivities'));
  readonly #filter = this.#view.add(new MapActivityFilter(this.#filterButton));
  readonly #message = this.#view.add(new MapMessagePanel());
  #activities: StoreView<ActivityDetailData> | undefined;
  #activity: Activity | undefined;
  /** With the last marking nothing was left to do. */
  #isThrough = false;
  #marking: ReturnType<typeof setTimeout> | undefined;

  override init(): void {
    super.init();
    // Meanwhile the pane with the details has gone elsewhere.
    this.control(this.place, 'activate', () => this.#leaveActivity());
    this.control(this.toggles, 'change', () => this.#choose());
    this.control(this.detailsButton, 'tap', () => this.#show(this.#activity!, true));
    this.control(this.details, 'slideoutdetailbarpressed', () => {
      if (this.#activity) this.#show(this.#activity, false);
    });
    this.#view.on('buttontap', (_, button, activity) => this.onButtonTap(button, activity));
    this.#view.on('markerselected', (_, record) => {
      if (this.#activities?.records.includes(record)) this.#turnTo(record);
    });
  }

  /** Shows the activities of an order in place of those before; without an order, none. */
  showActivities(order: Order | undefined): void {
    if (order === this.order) return;
    this.#leaveActivity();
    this.#view.hideAllMarkers('current-activities');
    this.#activities?.destroy();
    const source = this.follow(order);
    this.#filterButton.hidden = !source;
    this.#activities = source && new StoreView({ source });
    if (!this.#activities) return;
    this.#filter.reset(order!.data.SimpleWorkflow);
    // However it was marked: by a button here, or because its forms are done.
    this.#activities.on('update', (_, activity, changed) => {
      if (changed.includes('ReviewState') && activity === this.#activity && this.isInFront) this.#goOn();
    });
    this.#view.showActivities(this.#activities);
    this.#view.fitAllToBound();
  }

  /** Leads to an activity, also to one that the filter has left out. */
  locate(activity: Activity, withDetails: boolean): void {
    this.#filter.showAlso(activity.data.ReviewState);
    if (this.#activities?.records.includes(activity)) this.#show(activity, withDetails);
  }

  protected get activity(): Activity | undefined {
    return this.#activity;
  }

  /** Over the details, the next activity comes under the same button: of several taps one counts. */
  protected leave(_activity: Activity, mark: () => void): void {
    clearTimeout(this.#marking);
    if (this.details()!.isExpanded) this.#marking = setTimeout(mark, BURST);
    else mark();
  }

  protected refresh(): void {
    const activity = this.#activity;
    activity?.refresh();
    if (activity) showActivityButtons(this.details()!, activity.data);
    // The message was that it has no position.
    if (activity && Activities.isActivityMappable(activity) && this.#message.isVisible) this.#show(activity);
    else this.#tell();
  }

  protected override onRemoved(removed: readonly Activity[]): void {
    super.onRemoved(removed);
    if (this.#activity && removed.includes(this.#activity)) this.#leaveActivity();
  }

  get #next(): Activity | undefined {
    return this.#activities!.records.find(({ data }) => data.ReviewState === PENDING);
  }

  #choose(): void {
    if (!this.#activities) return;
    this.#activities.filters = [({ data }) => this.#filter.shows(data.ReviewState)];
    if (this.#activity && !this.#activities.records.includes(this.#activity)) this.#leaveActivity();
    this.#tell();
  }

  /** Leads to the next activity that is to do, as far as the filter shows any. */
  #goOn(): void {
    const next = this.#next;
    if (next) {
      this.#show(next);
      return;
    }
    this.#leaveActivity();
    this.#isThrough = this.#filter.shows(PENDING);
    this.#tell();
  }

  #show(activity: Activity, withDetails = this.details()!.isExpanded): void {
    this.#openDetails(withDetails);
    if (Activities.isActivityMappable(activity)) this.#view.locateMarker('current-activities', activity, true);
    else this.#view.deselectMarkers();
    this.#turnTo(activity);
  }

  /** Shows what there is to see of the activity besides its marker. */
  #turnTo(activity: Activity): void {
    this.#activity = activity;
    this.#isThrough = false;
    this.#tell();
    if (!this.details()!.isExpanded) return;
    this.#view.closeMarkerPopup();
    this.showDetails(activity);
  }

  #leaveActivity(): void {
    if (!this.order) return;
    this.#activity = undefined;
    this.#isThrough = false;
    this.#openDetails(false);
    this.#view.deselectMarkers();
    this.#tell();
  }

  #openDetails(isOpen: boolean): void {
    const panel = this.details()!;
    if (isOpen === panel.isExpanded) return;
    if (isOpen) {
      panel.docked = 'right';
      panel.bar.text = text('ActivityDetailBarTitle');
      panel.expandedIconCls = 'kep-icon-chevron-right';
      panel.toolbar.removeAll({ destroy: true });
      panel.toolbar.add(...activityButtons(DETAILS_BUTTONS.filter((role) => role !== 'locate')));
      panel.expand();
    } else {
      panel.shrink();
    }
    this.#filter.hide();
    this.#view.isBesideDetails = isOpen;
    this.#view.doResize();
  }

  #tell(): void {
    const activity = this.#activity;
    if (activity && !Activities.isActivityMappable(activity)) {
      this.#message.showMessage(text('NoLocation'), this.details()!.isExpanded ? undefined : activity);
    } else if (this.#isThrough && !this.#next) {
      const isInspection = this.order!.data.SimpleWorkflow;
      this.#message.showMessage(text(isInspection ? 'NoMoreToDo' : 'AllActivitiesCompleted'));
    } else {
      this.#message.showMessage(undefined);
    }
  }
}
