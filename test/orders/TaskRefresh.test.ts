/*
 * Checks how orders are downloaded and kept in line with the server. A refresh asks for the
 * current orders, removes those that are gone, then fetches details and, in batches, activities.
 * The replaced `fetch` answers from `onServer`, `states` and `refused`, records each path in
 * `asked`, and runs hooks from `meanwhile`; events are gathered in `heard`. The queue is held at
 * the start of each test and moves only after `release`, so a test can line up messages first.
 */
import { app } from 'Mobile/app';
import { MESSAGE_TYPE, PRIORITY } from 'Mobile/model/MessageQueueLowPriorityModel';
import { getStore } from 'Mobile/store/getStore';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { localValues } from 'Morlan/mobile/common/localValues';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { Login } from 'Morlan/mobile/logic/Login';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import type { Release } from 'framework/events/Observable';
import { files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectError } from '../support/setup';
import {
  activities,
  activity,
  answerActivities,
  answerTo,
  bring,
  emptyDevice,
  heard,
  queued,
  startOrders,
} from './support';

const { ENROUTE, COMPLETED } = Task.ORDER_STATE;

let release: Release;

/** The orders that the server has for the crew, each with the number of its activities. */
let onServer: Record<string, number>;
/** The states that the server has for orders, unless they are dispatched. */
let states: Record<string, string>;
/** Requests that the server refuses, by a part of their path. */
let refused: Record<string, number>;
/** What the server was asked, in its order: "a/detailsonly". */
let asked: string[];
/** What happens while a request is on its way, by its path. */
let meanwhile: Record<string, () => void>;

beforeAll(async () => {
  await startOrders();
  TaskUpdate.start();
  app.on('orderStateUpdated', (updates) => {
    heard.push(...updates.map(({ orderNumber, state }) => `followed ${orderNumber} ${state}`));
  });
});

// `release` belongs to the queue as it was just emptied, so it has to be taken anew for each test.
beforeEach(async () => {
  release = await emptyDevice();
  onServer = {};
  states = {};
  refused = {};
  asked = [];
  meanwhile = {};
  vi.stubGlobal('fetch', async (url: string) => {
    // A path such as `/resources/orders/a/detailsonly` is recorded as `a/detailsonly`; whatever
    // lies outside the resources counts as `photo`.
    const path = new URL(url).pathname.split('/resources/')[1] ?? 'photo';
    asked.push(path.replace(/^(users|orders)\//, ''));
    // Runs after the request is recorded and before its answer is made, so a hook can still change
    // what this very request gets.
    meanwhile[asked.at(-1)!]?.();
    // Matches any part of the path before it is shortened, so `orders/refused` and `0/29` both
    // work as keys.
    const status = Object.entries(refused).find(([part]) => path.includes(part))?.[1];
    return status === undefined ? Response.json(answerTo(path, onServer, states)) : new Response('', { status });
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  release();
});

/**
 * Has to be called before the refresh begins, because an event that was already fired is not seen.
 */
const complete = () => new Promise((resolve) => app.once('taskRefreshComplete', resolve));

/** Begins a refresh, lets the queue go, and waits until everything was answered. */
async function refresh(begin = () => TaskRefresh.compare()): Promise<void> {
  const isComplete = complete();
  begin();
  release();
  await isComplete;
}

/** The crew has done this, and the server doesn't know yet. */
const step = (orderNumber: string, name: string) =>
  Comm.queuePutRequest(resource`orders/${orderNumber}/state`, JSON.stringify({ [name]: {} }));

/** As after a sign-off: the memory is empty, and the next session clears away what is stored. */
async function startAnew(): Promise<void> {
  await TaskPersist.purgeAllPersistData();
  getStore('TaskDetailStore').removeAll();
}

const signIn = () => app.fire('appActivated');

/**
 * Maps each order to the number of its activities; `undefined` means that they have not come yet.
 */
const onDevice = () =>
  Object.fromEntries(
    getStore('TaskDetailStore').allRecords.map(({ data }) => [data.OrderNumber, data.Activities?.length]),
  );

test('a new session begins without the documents of the last one, but with the photos that are still to go', async () => {
  await files.write('DownloadAttachment/a/plan.pdf', 'plan');
  await files.write('UploadAttachment/a/photo.jpg', 'photo');
  await refresh(signIn);
  // The stored plan is gone, while the folder of uploads is still there.
  await expect.poll(() => files.list('')).toEqual(['UploadAttachment']);
});

test('a new session has its orders before the photos of the last one go on', async () => {
  onServer = { a: 1 };
  refused = { photo: 503 };
  const answer = fetch;
  let list = () => {};
  vi.stubGlobal('fetch', async (url: string, options: RequestInit) => {
    const response = answer(url, options);
    // The photo hangs until its request is aborted, which the new session has to do; otherwise the
    // queue would stay blocked.
    if (asked.length === 1) await new Promise((_, fail) => options.signal!.addEventListener('abort', fail));
    if (url.endsWith('currentorders')) await new Promise<void>((resolve) => (list = resolve));
    return response;
  });
  const FilePath = 'UploadAttachment/a/photo.jpg';
  await files.write(FilePath, 'photo');
  const messageType = MESSAGE_TYPE.formAttachment;
  release();
  Comm.queuePutRequest(`${location.origin}/Vuv/upload`, { FilePath }, { messageType });
  await expect.poll(() => asked).toEqual(['photo']);
  signIn();
  await expect.poll(() => asked.length).toBe(2);
  // Gives the photo time to be sent too early. While the list is held back, nothing but the list
  // may have been asked for.
  await new Promise((resolve) => setTimeout(resolve, 200));
  list();
  await expect.poll(() => asked.length).toBe(5);
  expect(asked).toEqual(['photo', 'crew1/currentorders', 'a/detailsonly', 'a/activities/0/0', 'photo']);
});

test('an alarm does not wait for the orders of a new session', async () => {
  const answer = fetch;
  const hasAlarm = () => asked.includes('crew1/state');
  vi.stubGlobal('fetch', async (url: string) => {
    const response = answer(url);
    // The list is answered only after the alarm was sent. If the alarm waited for the list,
    // neither would go on.
    if (url.endsWith('currentorders')) await expect.poll(hasAlarm).toBe(true);
    return response;
  });
  await refresh(() => {
    signIn();
    Comm.queuePutRequest(resource`users/crew1/state`, '{}', { priority: PRIORITY.high });
  });
  expect(asked).toEqual(['crew1/currentorders', 'crew1/state']);
});

test('a new session begins with every order, then their activities in batches, and says how much is left', async () => {
  onServer = { 'A/1': 1, B: 61 };
  await refresh(signIn);
  // A batch holds up to 30 activities, so 61 of them need 0 to 29, 30 to 59 and 60 to 60. The
  // details of both orders come before any activities.
  expect(asked).toEqual([
    'crew1/currentorders',
    'A%2F1/detailsonly',
    'B/detailsonly',
    'A%2F1/activities/0/0',
    'B/activities/0/29',
    'B/activities/30/59',
    'B/activities/60/60',
  ]);
  // The last two numbers are the details still to come and the batches known so far. After `B`
  // these are 0 and 4, one batch for `A/1` and three for `B`, which are then counted down to 0.
  expect(heard).toEqual([
    'taskListLoaded 2',
    'taskDetailsLoaded A/1 false 1 1',
    'taskDetailsLoaded B false 0 4',
    ...[3, 2, 1, 0].map((left) => `activityDetailsReceived ${left}`),
    'taskRefreshComplete true A/1,B',
  ]);
  expect([onDevice(), TaskRefresh.isIncomplete]).toEqual([onServer, false]);
  expect(Task.getOrderRecord('A/1')!.data).toMatchObject({ ActivityType: 'NetworkWork', Equipment: 'Pole' });
});

test('a new session clears away what the last one left of orders that are gone, also if the first list fails', async () => {
  const reviews = getStore('ActivityStateStore');
  for (const number of ['gone', 'stays']) {
    bring(number);
    reviews.getActivityStateRecord(number, '1', true);
  }
  await startAnew();
  onServer = { stays: 1 };
  // The first list fails, so the orders on the server are unknown and nothing can be tidied up by
  // it. The second refresh has to make up for that.
  refused.currentorders = 503;
  await refresh(signIn);
  refused = {};
  await refresh();
  expect(heard).toContain('orderRemoved gone false false false false');
  expect(reviews.allRecords.map(({ data }) => data.OrderNumber)).toEqual(['stays']);
  reviews.removeAll();
});

describe('a comparison', () => {
  test('removes what the crew no longer has, and asks only for what is due', async () => {
    // Each order stands for one outcome: `gone` is removed, `same` is left alone, `short` lacks 30
    // of its 31 activities, `changed` is marked as modified, and `done` is completed and not
    // fetched, although it is marked and has no activities.
    for (const number of ['gone', 'same', 'short', 'changed', 'done']) bring(number, { activities: 31 });
    Task.getOrderRecord('short')!.set({ Activities: [activity(31)], MyOrderState: ENROUTE });
    Task.getOrderRecord('changed')!.set({ MyIsOrderModified: true });
    Task.getOrderRecord('done')!.set({ Activities: null, MyIsOrderModified: true, MyOrderState: COMPLETED });
    onServer = { same: 31, short: 31, changed: 31, done: 31, new: 1 };
    await refresh();
    // New orders come first, then modified ones, then those with missing activities. The batches
    // add up as 1, then 1 + 2 = 3, then 3 + 2 = 5, since 31 activities take two batches.
    expect(heard.slice(0, 5)).toEqual([
      'orderRemoved gone false false false false',
      'taskListLoaded 3',
      'taskDetailsLoaded new false 2 1',
      'taskDetailsLoaded changed true 1 3',
      'taskDetailsLoaded short true 0 5',
    ]);
    expect(onDevice()).toEqual({ ...onServer, done: undefined });
    // The server's answer fills in the activities but must not set back the state that the crew
    // has reached.
    expect(Task.getOrderRecord('short')!.data.MyOrderState).toEqual(ENROUTE);
  });

  test('asks for nothing that is on its way by then', async () => {
    onServer = { early: 1, other: 1 };
    // The list names `early` as missing from the device, yet its request is already under way and
    // must not be doubled.
    meanwhile['crew1/currentorders'] = () => TaskRefresh.fetch(['early']);
    await refresh();
    expect(asked.filter((path) => path.endsWith('only'))).toEqual(['early/detailsonly', 'other/detailsonly']);
  });

  test('ends at once when nothing is due', async () => {
    bring('same');
    onServer = { same: 1 };
    await refresh();
    // With no order to fetch, the end is reported right after the list.
    expect(heard).toEqual(['taskListLoaded 0', 'taskRefreshComplete false']);
  });

  test.each([
    { title: 'the server is out of reach', status: 503, error: undefined },
    { title: 'the answer does not say which orders there are', body: { CurrentOrders: {} }, error: 'summary response' },
  ])('keeps every order when $title', async ({ status, body, error }) => {
    if (error) expectError(error);
    bring('kept');
    if (status) refused.currentorders = status;
    else vi.stubGlobal('fetch', async () => Response.json(body));
    await refresh();
    // Without a usable list no order may be taken for gone. The refresh ends but stays incomplete,
    // so a later one is due.
    expect([heard, onDevice()]).toEqual([['taskRefreshComplete false'], { kept: 1 }]);
    expect([TaskRefresh.isIncomplete, TaskRefresh.isRunning]).toEqual([true, false]);
  });

  test('asks again for what was refused before, as soon as there is an opportunity', async () => {
    expectError('Comm.onSendFailure');
    expectError('ActivityCount is missing or invalid for order: empty');
    bring('changed');
    onServer = { refused: 1, half: 31, empty: 0, changed: 1 };
    // `half` has 31 activities and loses its batch 0 to 29, so only the one from 30 to 30 arrives.
    // `empty` reports a count of 0, which is treated as an error and not as an order without
    // activities.
    refused = { 'orders/refused': 500, '0/29': 500, 'orders/changed': 500 };
    await refresh(() => {
      TaskRefresh.fetch(['changed']);
      TaskRefresh.compare();
    });
    // Another refresh follows the first without being called for, and still leaves the download
    // incomplete.
    await complete();
    // The mark in local storage outlasts the page, so that a later start knows of the missing
    // orders.
    expect([TaskRefresh.isIncomplete, localStorage.getItem('orderDownloadDue')]).toEqual([true, 'true']);
    expect(onDevice()).toEqual({ changed: 1, empty: undefined, half: 1 });
    onServer.empty = 1;
    refused = {};
    asked = [];
    const isComplete = complete();
    app.fire('connectivityChanged', true);
    await isComplete;
    expect(asked.filter((path) => !path.includes('activities'))).toEqual([
      'crew1/currentorders',
      'refused/detailsonly',
      'changed/detailsonly',
      'empty/detailsonly',
      'half/detailsonly',
    ]);
    expect([onDevice(), TaskRefresh.isIncomplete]).toEqual([onServer, false]);
    // The mark is removed some time after the refresh ends, so it is polled for.
    await expect.poll(() => localStorage.getItem('orderDownloadDue')).toBeNull();
  });

  test('that met an outage begins again with the first answer from the queue, a refused one does not', async () => {
    onServer = { a: 1 };
    // The refused case comes first, while the device is still empty. After a 500 the answered
    // message starts nothing; after a 503 it shows that the server is back, and order `a` arrives.
    for (const [status, outcome] of [
      [500, {}],
      [503, onServer],
    ] as const) {
      refused = { currentorders: status };
      await refresh();
      refused = {};
      step('other', 'Enroute');
      await expect.poll(() => [queued(), TaskRefresh.isRunning]).toEqual([[], false]);
      expect(onDevice()).toEqual(outcome);
    }
  });

  test('begins anew each minute until the list comes, and each time later while an order on it is refused', async () => {
    expectError('Comm.onSendFailure');
    // Only the timeouts are faked; promises go on by themselves between the steps of the clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const hasEnded = async () => {
      // The queue works by timeouts, so the clock has to move a little for a running refresh to
      // end.
      await vi.advanceTimersByTimeAsync(25);
      return !TaskRefresh.isRunning;
    };
    /** Minutes until the next one. */
    const next = async () => {
      const { length } = asked;
      let minutes = 0;
      // The limit of 20 minutes lies above the longest pause, so a missing refresh ends the loop
      // and doesn't hang the test.
      while (asked.length === length && minutes < 20) {
        await vi.advanceTimersByTimeAsync(60_000);
        minutes++;
      }
      await expect.poll(hasEnded).toBe(true);
      return minutes;
    };
    refused.currentorders = 500;
    await refresh();
    const pauses: number[] = [];
    while (pauses.length < 3) pauses.push(await next());
    onServer = { a: 1 };
    refused = { 'a/detailsonly': 500 };
    while (pauses.length < 9) pauses.push(await next());
    // Three lists are refused, a minute apart, and the fourth pause is a minute as well. That run
    // gets its list but not order `a`, so the pauses double from 1 to 2, 4 and 8, and are then
    // capped at 10.
    expect(pauses).toEqual([1, 1, 1, 1, 2, 4, 8, 10, 10]);
    // Whatever else is answered brings none: the queue would never be empty.
    Comm.noteOutage();
    await Comm.sendGetRequest(resource`any`);
    expect(TaskRefresh.isRunning).toBe(false);
    refused = {};
    // Success does not shorten the pause that has already begun; it only ends the series.
    expect(await next()).toBe(10);
    step('other', 'Enroute');
    await vi.advanceTimersByTimeAsync(1000);
    await expect.poll(queued).toEqual([]);
    refused.currentorders = 500;
    await refresh();
    // After a complete refresh the pauses begin again at one minute.
    expect(await next()).toBe(1);
    // The return of the server brings the next one.
    Comm.noteOutage();
    const { length } = asked;
    // More than 16 minutes pass without a request, since during an outage the clock starts no
    // refresh.
    await vi.advanceTimersByTimeAsync(1_000_000);
    expect(asked).toHaveLength(length);
    refused = {};
    await refresh(() => Comm.sendGetRequest(resource`any`));
  });

  test('after a new configuration fetches every order of a session that goes on, once', async () => {
    const isReconnected = vi.spyOn(Login, 'isReconnected').mockReturnValue(true);
    onServer = { a: 1, b: 1 };
    for (const number of ['a', 'b']) bring(number);
    const fetched = async () => {
      asked = [];
      await refresh(() => {
        // A comparison by itself would fetch nothing, because both orders are on the device with
        // all their activities.
        signIn();
        TaskRefresh.compare();
      });
      return asked.filter((path) => path.endsWith('only'));
    };
    localValues.set('orderVersion', 'earlier');
    // The first start notes the new version, so the second finds it unchanged and fetches nothing.
    expect([await fetched(), await fetched()]).toEqual([['a/detailsonly', 'b/detailsonly'], []]);
    // A new session has fetched them anyway.
    localValues.set('orderVersion', 'earlier');
    isReconnected.mockReturnValue(false);
    await refresh(signIn);
    isReconnected.mockReturnValue(true);
    expect(await fetched()).toEqual([]);
  });

  test('brings what the device could not read at a start, and follows the next start, too', async () => {
    vi.spyOn(Login, 'isReconnected').mockReturnValue(true);
    onServer = { a: 1 };
    // Reports that the stored orders could not be read, so the memory can't be trusted to be
    // complete although the session goes on.
    vi.spyOn(TaskPersist, 'syncMemoryStore').mockResolvedValueOnce(false);
    await refresh(signIn);
    expect(onDevice()).toEqual(onServer);
    // It could have read an order that has gone since.
    bring('gone');
    onServer = {};
    // The comparison of the next start removes `gone`, which an ordinary restored session would
    // have kept.
    await refresh(signIn);
    expect(onDevice()).toEqual(onServer);
    await expect.poll(() => localStorage.getItem('orderDownloadDue')).toBeNull();
  });

  test('that meets an outage each time is not begun with every answer from the queue', async () => {
    refused.currentorders = 503;
    await refresh();
    for (let count = 0; count < 3; count++) {
      step('other', 'Enroute');
      await expect.poll(() => [queued(), TaskRefresh.isRunning]).toEqual([[], false]);
    }
    // The first request is the refresh itself, the second the one brought on by the first answered
    // message. The later two messages bring none, as that second refresh met the outage again.
    expect(asked.filter((path) => path.startsWith('crew1'))).toHaveLength(2);
  });

  test('fetches nothing that the crew is done with, even if the server hears of it before it answers', async () => {
    const reviews = getStore('ActivityStateStore');
    reviews.getActivityStateRecord('completed', '1', true);
    bring('referred');
    step('completed', 'Complete');
    onServer = { completed: 1, referred: 1, new: 1 };
    // While the list is on its way, the order leaves the device and the queued completion
    // disappears, as if it had just been sent. The list still names both orders, so what was
    // finished must have been noted before.
    meanwhile['crew1/currentorders'] = () => {
      Task.removeTasks(['referred']);
      getStore('MessageLoStore').removeAll();
    };
    await refresh();
    // The review of `completed` is kept, since the order is on the server's list and may come
    // back.
    expect([onDevice(), reviews.count]).toEqual([{ new: 1 }, 1]);
    reviews.removeAll();
  });

  test('brings back what the server refuses to take, once, behind the first download of a session', async () => {
    expectError('Comm.onSendFailure');
    bring('completed');
    TaskUpdate.addUpdateRecord('completed', '1', 'JobReport');
    await startAnew();
    step('completed', 'Complete');
    step('referred', 'Refer');
    refused = { '/state': 500 };
    onServer = { completed: 1, referred: 1, other: 1 };
    await refresh(signIn);
    // Both refused orders are left out of the first download, because their messages were waiting
    // when it began.
    expect(onDevice()).toEqual({ other: 1 });
    await complete();
    // The update of the finished order is kept, so the crew's entries are there again when the
    // order returns.
    expect([onDevice(), TaskUpdate.getAllUnsubmitted('completed')]).toEqual([onServer, [expect.anything()]]);
    // One list belongs to the session and one to both refused orders together, not one to each.
    expect(asked.filter((path) => path.startsWith('crew1'))).toHaveLength(2);
    await expect.element(page.getByRole('alertdialog')).toHaveTextContent('sent for: completed, referred. These');
    await userEvent.click(page.getByRole('button', { name: 'OK' }));
    getStore('TaskUpdateStore').removeAll();
  });
});

test('by hand the orders are compared the first time, and again after an error', async () => {
  const compares = () => {
    asked = [];
    TaskRefresh.refreshByHand();
    // Read right after the call, which works because the request for the list leaves at once and
    // not by the held queue.
    return asked.length > 0;
  };
  let isComplete = complete();
  // The second press comes while the first refresh is running and starts nothing.
  expect([compares(), compares()]).toEqual([true, false]);
  await isComplete;
  expect(compares()).toBe(false);
  refused.currentorders = 503;
  await refresh();
  refused = {};
  isComplete = complete();
  expect(compares()).toBe(true);
  await isComplete;
});

test('what changes while it is on its way is asked for again, and stays due until the last answer', async () => {
  expectError('Comm.onSendFailure');
  bring('done').set({ MyOrderState: COMPLETED });
  bring('changed');
  TaskRefresh.fetch(['changed', 'new']);
  TaskRefresh.fetch(['done', 'changed', 'other', 'other']);
  // `done` is completed and left out, and `other` is asked for once although it is named twice.
  // `changed` appears again, because it may have changed after its first request was made.
  const numbers = ['changed', 'new', 'changed', 'other'];
  expect(queued()).toEqual(numbers.map((number) => `GET orders/${number}/detailsonly`));
  onServer = { changed: 1, new: 1, other: 1 };
  const requests = () => asked.filter((path) => path === 'changed/detailsonly').length;
  meanwhile['changed/detailsonly'] = () => {
    // The current request is already counted, so this refuses the second one. The first answer has
    // arrived by then, but the order must stay due.
    if (requests() === 2) refused = { 'changed/detailsonly': 500 };
  };
  await refresh(() => {});
  expect(heard.at(-1)).toBe('taskRefreshComplete false changed,new,other');
  refused = {};
  asked = [];
  await refresh();
  expect(requests()).toBe(1);
});

test('nobody waits any longer for a server that is silent for 90 seconds, and the refresh goes on', async () => {
  expectError('Timeout downloading orders');
  onServer = { a: 1 };
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const isListed = new Promise((resolve) => app.once('taskListLoaded', resolve));
  signIn();
  // The list comes past the held queue, while the details stay in it; this is the silence that the
  // clock measures.
  await isListed;
  vi.advanceTimersByTime(89_999);
  expect([TaskRefresh.isAwaited, TaskRefresh.isIncomplete]).toEqual([true, false]);
  // Far more than one further period passes, yet the timeout is reported only once.
  vi.advanceTimersByTime(1_000_000);
  expect([TaskRefresh.isAwaited, TaskRefresh.isIncomplete]).toEqual([false, true]);
  vi.useRealTimers();
  const isComplete = complete();
  release();
  // A timeout set on the fake clock never fires on the real one, so the queue has to be set going
  // again.
  Comm.restartTimer();
  await isComplete;
  expect(heard.filter((line) => line.startsWith('taskRefresh'))).toEqual([
    'taskRefreshTimeout',
    'taskRefreshComplete true a',
  ]);
  expect(TaskRefresh.isIncomplete).toBe(false);
});

describe('an order that the server has under way', () => {
  const followed = () => heard.filter((line) => line.startsWith('followed'));

  beforeEach(() => {
    onServer = { a: 1, b: 1 };
    // State 3 is reported as ENR and state 4 as ONS, as the expected lines show.
    states = { a: '3', b: '4' };
  });

  test('is followed once the refresh has ended, the last one alone', async () => {
    await refresh();
    expect(heard.slice(-2)).toEqual(['taskRefreshComplete false a,b', 'followed b ONS']);
  });

  test('is followed once no completion model is to come any more', async () => {
    const hasOutstandingRequests = vi.spyOn(CompletionModel, 'hasOutstandingRequests').mockReturnValue(true);
    await refresh();
    expect(followed()).toEqual([]);
    hasOutstandingRequests.mockReturnValue(false);
    app.fire('AllCompletionModelsDownloaded');
    // The second event must not make the device follow the order again.
    app.fire('AllCompletionModelsDownloaded');
    expect(followed()).toEqual(['followed b ONS']);
  });

  test.each([
    { title: 'waits when the details come', request: 'a/detailsonly' },
    { title: 'is taken between the details and the end', request: 'a/activities/0/0' },
  ])('is fetched again where a step of the crew $title', async ({ request }) => {
    const other = bring('b');
    // The crew sets out for `b` while the server still says that `a` is under way. Following `a`
    // now would take the crew off the order that it has just chosen.
    meanwhile[request] = () => Task.enroute(other);
    meanwhile['b/state'] = () => {
      meanwhile = {};
      // Once the step has arrived the server no longer has `a` under way, so the second fetch
      // brings nothing to follow.
      states = {};
    };
    await refresh();
    await complete();
    expect(asked.filter((path) => /state|only/.test(path))).toEqual(['a/detailsonly', 'b/state', 'a/detailsonly']);
    expect([followed(), Task.getActiveOrderRecord()]).toEqual([[], other]);
  });
});

describe('an order that is fetched before the server knows what the crew has done there', () => {
  const onePass = ['b/detailsonly', 'b/activities/0/0'];
  const filled = { OrderUpdate: { OrderNumber: 'b', ExtendedOrderData: {} } };

  /** The server doesn't take the photo for now. */
  async function queueBehindPhoto(path: string, body: object): Promise<void> {
    // A photo that is refused with 503 stays at the head of the queue, so the message behind it
    // waits while orders can still be fetched.
    refused = { photo: 503 };
    const photo = { FilePath: 'UploadAttachment/b.jpg' };
    await files.write(photo.FilePath, 'image');
    Comm.queuePutRequest(`${location.origin}/Vuv/upload`, photo, { messageType: Queue.msgType.formAttachment });
    Comm.queuePutRequest(resource`orders/b/${path}`, JSON.stringify(body));
  }

  async function sendWithoutPhoto(): Promise<void> {
    await expect.poll(() => asked.at(-1)).toBe('photo');
    asked = [];
    const isComplete = complete();
    // Taking the photo out lets the waiting message go, and its answer is what brings on the new
    // fetch.
    Queue.dequeueMessage(getStore('MessageLoStore').first!);
    await isComplete;
  }

  beforeEach(() => {
    onServer = { b: 1 };
  });

  // A waiting step lets the server's data in, so the work order number becomes `Wb`. A waiting
  // update protects what was filled in: the details are not taken over and no activities are
  // requested.
  test.each([
    { work: 'a step', path: 'state', body: { Suspend: {} }, first: onePass, held: 'Wb' },
    {
      work: 'what rules have filled in',
      path: 'update',
      body: filled,
      first: ['b/detailsonly'],
      held: 'filled in',
    },
  ])('is fetched again, once that is sent: $work', async ({ path, body, first, held }) => {
    const order = bring('b');
    order.set({ WorkOrderNumber: 'filled in' });
    states = { b: '4' };
    await queueBehindPhoto(path, body);
    await refresh(() => TaskRefresh.fetch(['b']));
    expect([asked.filter((path) => path !== 'photo'), order.data.WorkOrderNumber]).toEqual([first, held]);
    // From here on the server answers as if it had taken the message; before, it still had the
    // order on site.
    states = {};
    await sendWithoutPhoto();
    expect([asked, order.data.WorkOrderNumber]).toEqual([[`b/${path}`, ...onePass], 'Wb']);
    expect(heard.filter((line) => line.startsWith('followed'))).toEqual([]);
  });

  test('is fetched again, too, where the form is sent between its two answers', async () => {
    bring('b');
    // The details are already taken when the form is queued, so checking only before the first
    // answer would miss it.
    meanwhile['b/activities/0/0'] = () => {
      meanwhile = {};
      Comm.queuePutRequest(resource`orders/b/update`, JSON.stringify(filled));
    };
    await refresh(() => TaskRefresh.fetch(['b']));
    await expect.poll(() => asked).toEqual([...onePass, 'b/update', ...onePass]);
  });

  test.each([
    { path: 'state', body: { Enroute: {} } },
    { path: 'update', body: filled },
  ])('is there at once in a new session, and followed later: $path', async ({ path, body }) => {
    await queueBehindPhoto(path, body);
    await refresh(signIn);
    // A new session has no earlier copy to fall back on, so the order is taken although a message
    // about it waits. Only its state is left open until that message has been sent.
    expect(onDevice()).toEqual(onServer);
    states = { b: '3' };
    await sendWithoutPhoto();
    expect(heard.at(-1)).toBe('followed b ENR');
  });
});

test('activities that come twice are there once, the later ones count', () => {
  const order = bring('a', { activities: 3 });
  answerActivities(activities('a', activity(2, 'Transformer')));
  // A single activity comes as an object and not as a list. The result has activities 1 to 4, with
  // number 2 replaced in its place.
  answerActivities({ Order: { OrderNumber: 'a', Activities: { Activity: activity(4) } } });
  const equipment = order.data.Activities.map(({ ActivityData }: any) => ActivityData.ExtendedData.Repair.Equipment);
  expect(equipment).toEqual(['Pole', 'Transformer', 'Pole', 'Pole']);
});

test('an answered order is stored by the time its request has left the queue', async () => {
  onServer = { a: 1 };
  await refresh();
  // Read once through a connection of its own and without polling, so an order stored only after
  // the refresh has ended would be missing here.
  const row = await (await new LocalDatabase().open()).get('TaskDetailPersistModel', 'a');
  expect(JSON.parse(row.data)).toMatchObject({ OrderNumber: 'a', ActivityType: 'NetworkWork' });
});
