/*
 * Fills the stores behind an order's charts from the reviews on the device: a row of counts per
 * day for the bars, and three labelled counts for the progress as a whole. One pass over the
 * reviews adds each counted one both to its day and to the total. Old rows are cleared before new
 * ones go in, so nothing of an earlier order stays.
 */
import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { Globals } from 'Morlan/mobile/common/Globals';
import { filledText } from 'Morlan/mobile/common/Localization';
import { getActivityNumbers } from 'Morlan/mobile/logic/task/activities';
import { getOrderRecord } from 'Morlan/mobile/logic/task/orders';
import type { Store } from 'framework/data/Store';

interface Reviewed {
  good: number;
  issue: number;
}

const { MAX_DATES_BAR_PROGRESSION_CHART } = Globals.systemParameters;

/** Counts for the charts how far the crew has come with the activities of the order, and what it did on which day. */
export function buildChartsData(orderNumber: string): void {
  const order = getOrderRecord(orderNumber);
  if (!order) return;
  const activityNumbers = getActivityNumbers(order);
  const total = { good: 0, issue: 0 };
  const days = new Map<number, Reviewed & { date: string }>();
  for (const { data } of getStore('ActivityStateStore').findAllRecords('OrderNumber', orderNumber)) {
    const { ActivityNumber, ReviewState, ReviewedAt } = data;
    // The activities of a new session arrive after their reviews.
    if (!ReviewedAt || !activityNumbers.has(ActivityNumber)) continue;
    // Local midnight is the key, so reviews at 08:00 and 17:00 share one row, and the days can be
    // sorted as numbers, whatever the format of the date text.
    const midnight = new Date(ReviewedAt).setHours(0, 0, 0, 0);
    const day = days.get(midnight) ?? {
      date: DateTimeUtil.getFormattedDateValue(ReviewedAt, 'date')!,
      good: 0,
      issue: 0,
    };
    days.set(midnight, day);
    // Once a review has a date, every state but GOOD counts as an issue.
    const result = ReviewState === ACTIVITY_REVIEW_STATE.GOOD ? 'good' : 'issue';
    day[result]++;
    total[result]++;
  }
  // Oldest first, and the negative start keeps the end: with a limit of 5, 8 days lose their first
  // 3. The total still includes those.
  const latest = [...days].sort(([a], [b]) => a - b).slice(-MAX_DATES_BAR_PROGRESSION_CHART);
  replace(
    getStore('BarChartStore'),
    latest.map(([, day]) => day),
  );
  // Ten activities with 4 good and 1 issue leave 5 not yet reviewed.
  showProgress(order, total, activityNumbers.size);
}

/** The same of an order whose activities aren't on the device: nothing has been done. */
export function buildNotYetReviewedChartData(order: Order): void {
  getStore('BarChartStore').removeAll();
  showProgress(order, { good: 0, issue: 0 }, order.data.NumberOfActivities ?? 0);
}

function showProgress({ data }: Order, { good, issue }: Reviewed, activityCount: number): void {
  const counts = [
    ['ChartReviewedGood', good],
    [data.SimpleWorkflow ? 'ChartReviewedIssue' : 'ActivitiesCompleted', issue],
    ['ChartNotYetReviewed', activityCount - good - issue],
  ] as const;
  replace(
    getStore('ChartStore'),
    counts.map(([key, count]) => ({ name: filledText(key, String(count)), count })),
  );
}

function replace<Row extends object>(store: Store<Row>, rows: Row[]): void {
  store.batch(() => {
    store.removeAll();
    store.add(rows);
  });
}
