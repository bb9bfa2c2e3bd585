import { app } from 'Mobile/app';
import {
  ACTIVITY_REVIEW_STATE,
  type ActivityReviewState,
  type ActivityStateData,
} from 'Mobile/model/ActivityStateModel';
import type { Activity } from 'Mobile/model/TaskDetailModel';
import { TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { MapUtil } from 'Morlan/common/map/MapUtil';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { DataRecord } from 'framework/data/DataRecord';
import { currentUser } from './login/session';
import { buildChartsData, buildNotYetReviewedChartData } from './review/charts';
import { getActivitiesStore } from './task/activities';
import { isActivityCompletable } from './task/isOrderCompletable';
import { getOrderRecord } from './task/orders';

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    sendMarkedAsGoodUpdateFormResponse: AttemptOutcome;
  }
}

const { PENDING, GOOD, ISSUE } = ACTIVITY_REVIEW_STATE;
const GOOD_FORM = Globals.Internal.MARK_ACTIVITY_AS_GOOD_UPDATE_FORM;

/** The crew's review of an order with several activities. On maintenance, one with an issue is one that is done. */
export const Activities = new (class Activities {
  readonly buildChartsData = buildChartsData;
  readonly buildNotYetReviewedChartData = buildNotYetReviewedChartData;

  markActivityAsGood(activity: Activity | undefined): void {
    this.#mark(activity, GOOD, 'mark activity as good.');
  }

  markActivityHasIssue(activity: Activity | undefined): void {
    this.#mark(activity, ISSUE, 'mark activity as having issue');
  }

  /** The server has refused a form. In maintenance an activity is done by its forms: without them it is to do again. */
  takeBackReview(orderNumber: string, activityNumber: string): void {
    const activity = getActivitiesStore(orderNumber)?.getById(activityNumber);
    if (!activity || activity.data.SimpleWorkflow || isActivityCompletable(activity)) return;
    activity.set({ ReviewState: PENDING });
    const review = getStore('ActivityStateStore').getActivityStateRecord(orderNumber, activityNumber);
    review?.set({ ReviewState: PENDING, ReviewedAt: null });
    if (getStore('TaskDetailStore').getSelectedOrderNumber() === orderNumber) buildChartsData(orderNumber);
  }

  saveNotes(activity: Activity | undefined, Notes: string): void {
    reviewOf(activity, 'save notes')?.set({ Notes });
  }

  retrieveNotes(activity: Activity | undefined): string {
    return reviewOf(activity, 'retrieve notes')?.data.Notes ?? '';
  }

  /** Can the map show the activity? The server writes 0 where it doesn't know the position. */
  isActivityMappable({
    data: { ActivityPositionLatitude, ActivityPositionLongitude },
  }: Pick<Activity, 'data'>): boolean {
    const isKnown = !!ActivityPositionLatitude && !!ActivityPositionLongitude;
    return isKnown && MapUtil.checkLatLngIsValid(ActivityPositionLatitude, ActivityPositionLongitude);
  }

  /** No `await` is in here: the review and the message that tells of it are stored together. */
  #mark(activity: Activity | undefined, ReviewState: ActivityReviewState, purpose: string): void {
    const review = reviewOf(activity, purpose);
    if (!activity || !review) return;
    const { OrderNumber } = activity.data;
    activity.set({ ReviewState });
    review.set({ ReviewState, ReviewedAt: new Date() });
    if (ReviewState === GOOD) sendGoodForm(activity);
    buildChartsData(OrderNumber);
    app.fire('formsChanged', getOrderRecord(OrderNumber)!);
  }
})();

/** The review of the activity, begun where there is none. One that the order has lost meanwhile gets none. */
function reviewOf(activity: Activity | undefined, purpose: string): DataRecord<ActivityStateData> | undefined {
  if (!activity) {
    Logger.error(`Record is empty, cannot ${purpose}`);
    return undefined;
  }
  const { OrderNumber, ActivityNumber } = activity.data;
  const activities = getActivitiesStore(OrderNumber);
  if (!activities || !activity.isHeldBy(activities)) return undefined;
  return getStore('ActivityStateStore').getActivityStateRecord(OrderNumber, ActivityNumber!, true);
}

/** Tells the server that the activity is good: by a form that nobody fills in, and which belongs to no checklist. */
function sendGoodForm({ data: { OrderNumber, ActivityNumber } }: Activity): void {
  const form = TaskUpdateModel.create({
    MobileUserId: currentUser(),
    OrderNumber,
    ActivityNumber,
    CompleteActivity: 'false',
    ...sentFrom.texts(),
    FormName: GOOD_FORM,
    ConfigVersion: getConfigValue('ConfigVersion'),
    SubmittedAt: getCurrentTimestamp(),
  });
  const message = ModelUtilities.modelToJsonObject(form, ['IsPostFillDue']);
  ModelUtilities.trimUpdateData(message.OrderUpdate.ActivityUpdateData.UpdateData, GOOD_FORM);
  Logger.verbose(`marked activity ${ActivityNumber} as good for order ${OrderNumber}`);
  Comm.queuePutRequest(resource`orders/${OrderNumber}/update`, toMessageText(message), {
    callbackEvent: 'sendMarkedAsGoodUpdateFormResponse',
  });
}
