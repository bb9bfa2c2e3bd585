/*
 * Measures how long a tablet takes to mark one activity of a very long inspection and show the
 * next. `prepare` fills the stores, builds the screen and opens the activity list, once for all
 * runs. `markIssue` then marks whatever is selected, so each run goes one activity further down
 * the same list.
 */
import { app } from 'Mobile/app';
import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { Activity } from 'Mobile/model/TaskDetailModel';
import { Tablet } from 'Mobile/profile/Tablet';
import { getStore } from 'Mobile/store/getStore';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { Task } from 'Morlan/mobile/logic/Task';
import type { List } from 'framework/ui/List';
import type { Root } from 'framework/ui/Root';
import { find } from 'framework/ui/registry';
import { desk } from '../configuration/sample';
import { downloadOrders, startWork } from '../updates/filling';

const ORDER = '4190004';
const COUNT = 1500;
/**
 * Each run uses up one activity and needs another to follow, so this has to exceed all runs
 * together: 15 of them leave 5.
 */
const TO_DO = 20;

let preparation: Promise<List> | undefined;

/** Shows what is left to do of an inspection on which all others had issues, whose forms were sent. */
async function prepare(): Promise<List> {
  await startWork();
  await desk.putOrder('crew1', ORDER, { NumberOfActivities: COUNT });
  await downloadOrders();
  const activities = Task.getActivitiesStore(ORDER)!;
  // Leaves out the last 20, which makes 1480 activities that are done.
  const done = activities.records.slice(0, -TO_DO);
  const review = { ReviewState: ACTIVITY_REVIEW_STATE.ISSUE, ReviewedAt: new Date() };
  const keys = done.map(({ data }) => ({ OrderNumber: ORDER, ActivityNumber: data.ActivityNumber! }));
  getStore('ActivityStateStore').add(keys.map((key) => ({ ...key, ...review })));
  getStore('SubmittedUpdateStore').add(
    keys.map((key) => ({
      ...key,
      FormName: 'PoleCheck',
      IsMandatory: true,
      SubmittedData: [{ TimeStamp: new Date() }],
    })),
  );
  // The activities carry the review state themselves, besides the rows added to
  // `ActivityStateStore`.
  activities.batch(() => {
    for (const activity of done) activity.set({ ReviewState: review.ReviewState });
  });

  app.start({ profile: new Tablet(), controllers: [] });
  const root = find('#root') as Root;
  // Removes what starting the app has put there, so that only the task pane is on the screen.
  root.removeAll({ destroy: true });
  const mainPane = root.add({ xtype: 'mainPane' });
  mainPane.activeItem = mainPane.add({ xtype: 'taskPane' });
  const order = Task.getOrderRecord(ORDER)!;
  Task.onsite(order);
  getStore('TaskDetailStore').setSelectedOrder(ORDER);
  app.fire('resumeWorkflow', order);
  find('#btnactivitylist')!.element.click();
  return find('#activitylist')!;
}

/** The script, style and layout that bring a marking onto the screen, and the next activity. */
async function markIssue() {
  // Keeps the promise, so later runs go on with the same list.
  preparation ??= prepare();
  const list = await preparation;
  const activity = list.selected as Activity;
  const start = performance.now();
  Activities.markActivityHasIssue(activity);
  // Reading the size forces style and layout to happen now, within the measured time.
  list.element.getBoundingClientRect();
  const ours = performance.now() - start;
  // Otherwise a marking that did nothing would count as a very quick one.
  if (!list.selected || list.selected === activity) throw new Error('The next activity has not followed');
  // Against 1, the result is simply in milliseconds, as is the limit.
  return { ours, plain: 1 };
}

export const activityBenchmarks = [
  {
    name: 'one of 1500 activities marked as an issue on a slow device, in ms',
    limit: 100,
    runs: 15,
    slowdown: 4,
    run: markIssue,
  },
];
