/*
 * Runs refreshes of the order list against a stubbed `fetch` and checks the events heard, the
 * orders on the device and the requests queued. `onServer` and `refused` script the answers and
 * are reset before each test. Requests for details and activities wait until the function from
 * `emptyDevice` is called, so a test can inspect the queue first. `refresh` makes the whole round
 * trip, while the tests of a silent server and of a restart never release the queue themselves and
 * pass answers in by hand.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import type { Release } from 'framework/events/Observable';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';
import {
  activities,
  activity,
  answerActivities,
  answerDetails,
  answerTo,
  bring,
  details,
  emptyDevice,
  heard,
  queued,
  startOrders,
} from './support';

let release: Release;

/** The orders that the server has for the crew, each with the number of its activities. */
let onServer: Record<string, number>;
/** Requests that the server refuses, by a part of their path. */
let refused: Record<string, number>;

beforeAll(startOrders);

beforeEach(async () => {
  release = await emptyDevice();
  onServer = {};
  refused = {};
  vi.stubGlobal('fetch', async (url: string) => {
    const path = new URL(url).pathname.split('/resources/')[1]!;
    // The first part found in the path decides: '0/29' refuses `orders/half/activities/0/29` but
    // lets the batch `30/30` through.
    const status = Object.entries(refused).find(([part]) => path.includes(part))?.[1];
    return status === undefined ? Response.json(answerTo(path, onServer)) : new Response('', { status });
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  // After `refresh` this is the second call, so releasing twice has to be harmless.
  release();
});

/** Refreshes the list, and waits until all of it was answered. */
async function refresh(isFull = false): Promise<void> {
  // Listening starts before the load, because a refresh with nothing missing can end before
  // `loadTasks` returns, and the event would then be missed.
  const isComplete = new Promise((resolve) => app.once('taskRefreshComplete', resolve));
  await Task.loadTasks(isFull);
  release();
  await isComplete;
}

const onDevice = () =>
  Object.fromEntries(
    getStore('TaskDetailStore').allRecords.map(({ data }) => [data.OrderNumber, data.Activities?.length]),
  );

test('a full refresh brings every order, then their activities in batches, and says how much is left', async () => {
  onServer = { 'A/1': 1, B: 61 };
  await Task.loadTasks(true);
  expect(queued()).toEqual(['GET orders/A%2F1/detailsonly', 'GET orders/B/detailsonly']);
  const isComplete = new Promise((resolve) => app.once('taskRefreshComplete', resolve));
  release();
  // Polling every millisecond catches the four requests while they stand in the queue together; a
  // wider interval could find some of them answered already.
  await vi.waitFor(() => expect(queued()).toHaveLength(4), { interval: 1 });
  expect(queued()).toEqual([
    'GET orders/A%2F1/activities/0/0',
    'GET orders/B/activities/0/29',
    'GET orders/B/activities/30/59',
    'GET orders/B/activities/60/60',
  ]);
  await isComplete;
  // The last two numbers are the details and the activity batches still awaited. After A/1 one
  // order and one batch are left; B adds its three batches of up to 30, which makes 0 and 4, and
  // each batch then counts down to 0.
  expect(heard).toEqual([
    'taskListLoaded 2',
    'taskDetailsLoaded A/1 false 1 1',
    'taskDetailsLoaded B false 0 4',
    ...[3, 2, 1, 0].map((left) => `activityDetailsReceived ${left}`),
    'taskRefreshComplete true',
  ]);
  expect(onDevice()).toEqual(onServer);
  expect(Task.getOrderRecord('A/1')!.data).toMatchObject({ ActivityType: 'NetworkWork', Equipment: 'Pole' });
  expect([Task.refreshHasErrors, Task.modifiedOrders.map(({ id }) => id)]).toEqual([false, ['A/1', 'B']]);
});

test('a full refresh clears away what the last session left of orders that the crew no longer has', async () => {
  const reviews = getStore('ActivityStateStore');
  for (const number of ['gone', 'stays']) {
    bring(number);
    reviews.getActivityStateRecord(number, '1', true);
  }
  await TaskPersist.purgeAllPersistData(true);
  // The orders leave the store but their reviews stay behind. The refresh must still report `gone`
  // as removed and drop its review, while that of `stays` is kept.
  getStore('TaskDetailStore').removeAll();
  onServer = { stays: 1 };
  await refresh(true);
  expect(heard[0]).toBe('orderRemoved gone false false false false');
  expect(reviews.allRecords.map(({ data }) => data.OrderNumber)).toEqual(['stays']);
  reviews.removeAll();
});

describe('a later refresh', () => {
  test('removes what the crew no longer has, and asks only for what is new or incomplete', async () => {
    for (const number of ['gone', 'same', 'short']) bring(number, { activities: 31 });
    Task.getOrderRecord('short')!.set({ Activities: [activity(31)], MyOrderState: Task.ORDER_STATE.ENROUTE });
    onServer = { same: 31, short: 31, new: 1 };
    await refresh();
    // `same` has all 31 activities and is not asked for. `short` has one of 31 and is fetched anew
    // in two batches, 0 to 29 and 30, which with the one for `new` makes 3. Its flag is true
    // because the device already had it.
    expect(heard.slice(0, 4)).toEqual([
      'orderRemoved gone false false false false',
      'taskListLoaded 2',
      'taskDetailsLoaded new false 1 1',
      'taskDetailsLoaded short true 0 3',
    ]);
    expect(onDevice()).toEqual(onServer);
    expect(Task.getOrderRecord('short')!.data.MyOrderState).toEqual(Task.ORDER_STATE.ENROUTE);
  });

  test('ends at once when nothing is missing', async () => {
    bring('same');
    onServer = { same: 1 };
    await refresh();
    expect(heard).toEqual(['taskListLoaded 0', 'taskRefreshComplete false']);
  });

  test('ends when all that is missing belongs to orders that are done', async () => {
    bring('done', { activities: 2 }).set({ Activities: null, MyOrderState: Task.ORDER_STATE.COMPLETED });
    onServer = { done: 2 };
    await refresh();
    // The order is listed as missing something, but no taskDetailsLoaded follows, as a completed
    // order is left alone. The refresh must not wait for its activities.
    expect(heard).toEqual(['taskListLoaded 1', 'taskRefreshComplete false']);
  });

  test.each([
    { title: 'the server is out of reach', status: 503, error: undefined },
    { title: 'the answer does not say which orders there are', body: { CurrentOrders: {} }, error: 'summary response' },
  ])('keeps every order when $title', async ({ status, body, error }) => {
    if (error) expectError(error);
    bring('kept');
    // Set so that the last check can show that a failed refresh resets it as well. Having no list
    // must not be taken for an empty one, or `kept` would be removed.
    Task.refreshFromNotificationOnly = true;
    if (status) refused.currentorders = status;
    else vi.stubGlobal('fetch', async () => Response.json(body));
    await refresh();
    expect([heard, onDevice()]).toEqual([['taskRefreshComplete false'], { kept: 1 }]);
    expect([Task.refreshHasErrors, Task.refreshFromNotificationOnly]).toEqual([true, false]);
  });
});

test('what the server refuses leaves a mark on the refresh, which ends all the same', async () => {
  expectError('Comm.onSendFailure');
  expectError('Failed to load order record');
  expectError('ActivityCount is missing or invalid for order: empty');
  onServer = { refused: 1, half: 31, empty: 0 };
  refused = { 'orders/refused': 500, '0/29': 500 };
  await refresh();
  expect([heard.at(-1), Task.refreshHasErrors]).toEqual(['taskRefreshComplete false', true]);
  // `half` lost its first batch of 30 and has just the activity from the second; `refused` never
  // arrived.
  expect(onDevice()).toEqual({ empty: undefined, half: 1 });
  answerDetails('<html>');
  expect(heard.at(-2)).toBe('taskDetailsLoaded  false -1 0');
});

test('a silent server is given 90 seconds after each answer; what was given up is no longer waited for', async () => {
  expectError('Timeout downloading orders');
  onServer = { a: 1, b: 1 };
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await Task.loadTasks(true);
  vi.advanceTimersByTime(80_000);
  // This answer at 80 seconds starts the wait again, so the timeout falls at 170 seconds and not
  // at 90.
  answerDetails(details('a'));
  heard.length = 0;
  vi.advanceTimersByTime(89_999);
  expect(heard).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(heard).toEqual(['taskRefreshTimeout']);
  // While the requests were queued, the timeout left the refresh open. With the queue emptied, the
  // next one also completes it, and no further timer may fire.
  getStore('MessageLoStore').removeAll();
  vi.advanceTimersByTime(90_000);
  expect(heard).toEqual(['taskRefreshTimeout', 'taskRefreshTimeout', 'taskRefreshComplete true']);
  vi.advanceTimersByTime(1_000_000);
  expect(heard).toHaveLength(3);
});

test('a restart goes on where the download was', async () => {
  onServer = { a: 1, b: 61 };
  await Task.loadTasks(true);
  answerDetails(details('b', { activities: 61 }));
  Object.assign(Task, { orderDetailRequestCount: 0, activityDetailRequestCount: 0 });
  Task.initRequestCounts();
  // Both details requests count, even that of `b`, whose answer was passed in by hand while the
  // queue was held. Its 61 activities make the three batches.
  expect([Task.orderDetailRequestCount, Task.activityDetailRequestCount]).toEqual([2, 3]);
});

test('activities that come twice are there once, the later ones count', () => {
  const order = bring('a', { activities: 3 });
  answerActivities(activities('a', activity(2, 'Transformer')));
  // A single activity may come as a bare object instead of an array. Number 2 is replaced in its
  // place and 4 is added at the end.
  answerActivities({ Order: { OrderNumber: 'a', Activities: { Activity: activity(4) } } });
  const equipment = order.data.Activities.map(({ ActivityData }: any) => ActivityData.ExtendedData.Repair.Equipment);
  expect(equipment).toEqual(['Pole', 'Transformer', 'Pole', 'Pole']);
});

test('an answered order is stored by the time its request has left the queue', async () => {
  onServer = { a: 1 };
  await refresh(true);
  // Reading through a newly opened database shows what was really written, not what the store has
  // in memory.
  const row = await (await new LocalDatabase().open()).get('TaskDetailPersistModel', 'a');
  expect(JSON.parse(row.data)).toMatchObject({ OrderNumber: 'a', ActivityType: 'NetworkWork' });
});
