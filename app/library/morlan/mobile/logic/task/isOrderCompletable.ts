import { ACTIVITY_REVIEW_STATE, type ActivityReviewState } from 'Mobile/model/ActivityStateModel';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getActivitiesStore } from './activities';
import { hasAllActivities, isMultiActivity } from './orders';

const { PENDING, ISSUE } = ACTIVITY_REVIEW_STATE;

/**
 * May the crew complete the order? All of its activities have to be here and reviewed. Forms report a single activity
 * and the issues that an inspection finds: an order that needs them can't be completed.
 */
export function isOrderCompletable(order: Order): boolean {
  const { OrderNumber, SimpleWorkflow } = order.data;
  const activities = getActivitiesStore(OrderNumber);
  if (!isMultiActivity(order) || !hasAllActivities(order) || !activities) return false;
  const open: readonly ActivityReviewState[] = SimpleWorkflow ? [PENDING, ISSUE] : [PENDING];
  return activities.allRecords.every(({ data }) => !open.includes(data.ReviewState));
}
