/*
 * Tests the review of one order's activities: the marks, the charts, the notes, the sequence and
 * the map. The order is downloaded once and shared, so afterEach removes the reviews and sets each
 * activity back to Pending. A mark shows in two places, in the activity itself and in a record of
 * ActivityStateStore, which reviewOf looks up. The marks also feed the two chart stores, read
 * through pie and bars.
 */
import type { Activity, Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { hasToWait } from 'Morlan/mobile/logic/review/buttons';
import { Task } from 'Morlan/mobile/logic/Task';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { desk } from '../configuration/sample';
import { expectError } from '../support/setup';
import { downloadOrders, startWork } from '../updates/filling';

let order: Order;
let activities: readonly Activity[];

const reviews = () => getStore('ActivityStateStore');
/**
 * Undefined as long as the activity has no record in the store.
 */
const reviewOf = ({ data }: Activity) => reviews().getActivityStateRecord(data.OrderNumber, data.ActivityNumber!)?.data;
const pie = () => getStore('ChartStore').records.map(({ data }) => [data.name, data.count]);
const bars = () => getStore('BarChartStore').records.map(({ data }) => [data.date, data.good, data.issue]);

beforeAll(async () => {
  await startWork();
  await downloadOrders();
  order = getStore('TaskDetailStore').allRecords.find(({ data }) => data.JobCode === 'I10')!;
  activities = Task.getActivitiesStore(order.id)!.records;
});
beforeEach(() => {
  // Timeouts stay real, so polling still works while the date stands still.
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  reviews().removeAll();
  for (const activity of activities) activity.set({ ReviewState: 'Pending' });
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a good activity reaches the server each time it is marked, one with an issue doesn’t', async () => {
  vi.spyOn(DevicePosition, 'getGeoLatLong').mockReturnValue({ latitude: 54.5, longitude: -1.25 });
  const [activity] = activities;
  // Holds the messages back until all three marks are made.
  const sendAgain = Comm.holdQueue();
  Activities.markActivityAsGood(activity);
  Activities.markActivityHasIssue(activity);
  expect([activity!.data.ReviewState, reviewOf(activity!)!.ReviewState]).toEqual(['Bad', 'Bad']);
  Activities.markActivityAsGood(activity);
  vi.useRealTimers();
  sendAgain();
  Comm.restartTimer();
  await expect.poll(() => Queue.allCount()).toBe(0);
  const sent = (await desk.requests()).filter(({ method, path }) => method === 'PUT' && path.endsWith('/update'));
  // Good, issue, good: three marks, but only two requests, since the one with an issue isn't sent.
  expect(sent.map(({ status }) => status)).toEqual([204, 204]);
  const [first, second] = sent.map(({ body }) => body);
  // The coordinates and CompleteActivity travel as strings, the other flags as booleans.
  expect(first).toEqual({
    OrderUpdate: {
      MobileUserId: 'crew1',
      OrderNumber: order.id,
      ActivityNumber: activity!.id,
      CompleteActivity: 'false',
      SubmittedAt: expect.stringMatching(/:\d\dZ$/),
      Latitude: '54.5',
      Longitude: '-1.25',
      RefreshAvailable: false,
      ActivityUpdateData: {
        FormId: expect.any(String),
        FormName: 'MobileActivityCheckUpdate_sr',
        ConfigVersion: expect.any(String),
        BusinessRuleData: {},
        UpdateData: { MobileActivityCheckUpdate_sr: { CheckResult: 'GOOD' } },
        Attachments: {},
      },
    },
    Validating: false,
    ModifiedHVFields: [],
  });
  // Each mark gets a FormId of its own, even for the same activity.
  expect(second.OrderUpdate.ActivityUpdateData.FormId).not.toBe(first.OrderUpdate.ActivityUpdateData.FormId);
});

test('the charts show what is done, and the last five days on which something was', () => {
  // The latest day comes first, so the bars can't simply follow the order of marking.
  const days = [7, 1, 2, 3, 4, 5, 6];
  for (const [index, day] of days.entries()) {
    // Months count from 0, so 4 is May. This is the last minute of a day and the time set below is
    // the first; on 7 May both have to fall into the same bar.
    vi.setSystemTime(new Date(2026, 4, day, 23, 59));
    Activities.markActivityHasIssue(activities[index]);
  }
  vi.setSystemTime(new Date(2026, 4, 7, 0, 0));
  // This activity had its issue on 1 May. Marked good on the 7th it moves there, which leaves six
  // issues and one good. Reviews now lie on the 2nd to the 7th, and the last five of these days
  // begin with the 3rd.
  Activities.markActivityAsGood(activities[1]);
  // Looking at the notes of an activity that isn't marked must not change the counts.
  Activities.retrieveNotes(activities[8]);
  const left = activities.length - 7;
  expect(pie()).toEqual([
    ['Good (1)', 1],
    ['Issues (6)', 6],
    [`To do (${left})`, left],
  ]);
  expect(bars()).toEqual([
    ['5/3/26', 0, 1],
    ['5/4/26', 0, 1],
    ['5/5/26', 0, 1],
    ['5/6/26', 0, 1],
    ['5/7/26', 1, 1],
  ]);
  // Without SimpleWorkflow the pie speaks of completed activities instead of issues, counts all of
  // them as still to do, and the bars are emptied. The order is shared, so the flag is set back.
  order.set({ SimpleWorkflow: false });
  Activities.buildNotYetReviewedChartData(order);
  order.set({ SimpleWorkflow: true });
  expect([bars(), pie().map(([name]) => name)]).toEqual([
    [],
    ['Good (0)', 'Completed (0)', `To do (${activities.length})`],
  ]);
});

test('notes are kept, and don’t count as a review', () => {
  const [activity] = activities;
  expect(Activities.retrieveNotes(activity)).toBe('');
  Activities.saveNotes(activity, 'Leans');
  expect([Activities.retrieveNotes(activity), reviewOf(activity!)]).toEqual([
    'Leans',
    expect.objectContaining({ ReviewState: 'Pending', ReviewedAt: null }),
  ]);
});

test('an activity that is missing, or that the order has lost, is not marked', () => {
  expectError('Record is empty, cannot mark activity as good.');
  Activities.markActivityAsGood(undefined);
  // A copy with a number that the order doesn't have. It keeps its state, and no review is stored
  // for it.
  const lost = activities[0]!.type.create({ ...activities[0]!.data, ActivityNumber: 'lost' });
  Activities.markActivityHasIssue(lost);
  expect([lost.data.ReviewState, reviews().count]).toEqual(['Pending', 0]);
});

test('activities are reviewed in their sequence', () => {
  // The two activities with 2 share a turn, and neither waits for the one with 0. The one with 5
  // waits until both are reviewed, for which an issue is enough, while the one with 0 is still
  // pending.
  const numbers = [0, 2, 2, 5];
  for (const [index, activity] of activities.entries()) activity.set({ SequenceNumber: numbers[index] ?? 9 });
  const waiting = () => activities.slice(0, 4).map(({ data }) => hasToWait(data));
  expect(waiting()).toEqual([false, false, false, true]);
  for (const activity of activities.slice(1, 3)) Activities.markActivityHasIssue(activity);
  expect(waiting()).toEqual([false, false, false, false]);
});

// 90 and -180 are the outermost values still accepted. A latitude of 0 is turned down just like a
// missing one.
test.each([
  [54.5, -1.25, true],
  [90, -180, true],
  [90.0001, 1, false],
  [0, 10, false],
  [null, 10, false],
])('an activity at %s, %s can be shown on the map: %s', (ActivityPositionLatitude, ActivityPositionLongitude, is) => {
  const { type } = activities[0]!;
  const activity = type.create({ ActivityPositionLatitude, ActivityPositionLongitude });
  expect(Activities.isActivityMappable(activity)).toBe(is);
});
