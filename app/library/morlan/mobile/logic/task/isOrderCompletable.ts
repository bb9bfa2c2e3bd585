import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { ActivityDetailData, Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { isModelAwaited } from 'Morlan/mobile/logic/forms/models';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { getActivitiesStore } from './activities';
import { hasAllActivities, isMultiActivity } from './orders';

const { PENDING, ISSUE } = ACTIVITY_REVIEW_STATE;

/**
 * May the crew complete the order? A single activity has to have its forms sent. Several have to be here and reviewed,
 * and an inspection needs the forms of those with an issue.
 */
export function isOrderCompletable(order: Order): boolean {
  return isMultiActivity(order) ? areActivitiesDone(order) : isSingleActivityDone(order);
}

/** Have all forms been sent that the activity needs? Nobody knows while the model that lists them is on its way. */
export function isActivityCompletable({ data }: { data: ActivityDetailData }): boolean {
  const { OrderNumber, ActivityNumber, CompletionModel: name, CompletionModelVersion: version } = data;
  if (SubmittedUpdate.isSubmittedUpdatesBuilt(OrderNumber, ActivityNumber)) {
    return !SubmittedUpdate.hasUnsubmittedMandatoryRecord(OrderNumber, ActivityNumber);
  }
  return !CompletionModel.completionModelHasMandatory(name, version) && !isModelAwaited(name, version);
}

/** Is this an issue found by an inspection, whose forms are still to be sent? */
export function lacksForms(data: ActivityDetailData): boolean {
  return data.ReviewState === ISSUE && data.SimpleWorkflow && !isActivityCompletable({ data });
}

/** Is the order completed with a form that is sent? */
export function isOneStep({ data }: Order): boolean {
  const { IsSingleActivity, CompletionModel: name, CompletionModelVersion: version } = data;
  return IsSingleActivity && CompletionModel.isOneStepCompletion(name, version);
}

function isSingleActivityDone(order: Order): boolean {
  const { OrderNumber, ActivityNumber } = order.data;
  const workflow = CompletionModel.getCompletionModelWorkflow(OrderNumber, ActivityNumber);
  if (!workflow || workflow.mandatoryForms.length) return false;
  const review = getStore('ActivityStateStore').getActivityStateRecord(OrderNumber, ActivityNumber!);
  return !!review?.data.LastFormSent || !isOneStep(order);
}

function areActivitiesDone(order: Order): boolean {
  const activities = getActivitiesStore(order.data.OrderNumber);
  if (!hasAllActivities(order) || !activities) return false;
  return activities.allRecords.every(({ data }) => data.ReviewState !== PENDING && !lacksForms(data));
}
