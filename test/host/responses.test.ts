/*
 * Feeds host responses into the running client by firing the events of Comm directly, and checks
 * what is kept, counted, announced and asked for again. A text made by responseOf goes through
 * arrive to the HostResponseIOManager, and the tests then compare the list store, the persistent
 * store and the events collected in heard. The client is started once for all tests, so the hooks
 * have to empty the stores and heard around each of them.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { HostResponseIOManager } from 'Morlan/mobile/logic/HostResponseIOManager';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { getRelatedRecords } from 'Morlan/mobile/logic/update/relatedRecords';
import type { Release } from 'framework/events/Observable';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { bring, emptyDevice, fetchChanged, startOrders } from '../orders/support';
import { expectError } from '../support/setup';
import { arrive, responseOf } from './support';

const list = () => getStore('HostResponseListStore');
const stored = () => getStore('HostResponsePersistStore');
/**
 * The second word of a subject is the running number from responseOf, which tells the records
 * apart even after they have been loaded again.
 */
const subjects = () => list().records.map(({ data }) => data.SubjectLine.split(' ')[1]);
const heard: string[] = [];
let sendAgain: Release;

beforeAll(async () => {
  await startOrders();
  HostResponseIOManager.start();
  TaskUpdate.start();
  HostResponseIOManager.on('handleHostResponseComplete', () => heard.push('complete'));
  // An argument that is empty or undefined still adds a space in the join, which the trim takes
  // off again.
  app.on('hostResponseReceived', (...about) => heard.push(['received', ...about].join(' ').trim()));
  app.on('hvResponseReceived', (id) => {
    heard.push(`checked ${id}`);
    // Ends the waiting as soon as the answer is announced, so that a second answer with the same
    // id finds no form that waits.
    getStore('TaskUpdateStore').findAllExact('HostValidationId', id)!.set({ Validating: false });
  });
});
beforeEach(async () => {
  sendAgain = await emptyDevice();
  list().removeAll();
  stored().removeAll();
  // The listeners from beforeAll push to this one array for the whole run, so it is emptied in
  // place.
  heard.length = 0;
});
afterEach(() => {
  getStore('TaskUpdateStore').removeAll();
  sendAgain();
  vi.useRealTimers();
});

test('a response is taken in once, and only where it concerns somebody', () => {
  expectError("The host response can't be read");
  bring('1');
  // Empty elements count as no value, so this response belongs to no order and is no answer to a
  // validation either.
  const general = responseOf({ OrderNumber: {}, ValidationStatus: {} });
  // Only the first and the third leave anything behind: the second is the same response again, and
  // the last two can't be read.
  for (const answer of [general, general, responseOf({ OrderNumber: '1', ActivityNumber: '2' }), '', 'none']) {
    arrive(answer);
  }
  // Order 1 is on the device and 12 is not, so this one raises no event and is not kept.
  arrive(responseOf({ OrderNumber: '12' }));
  // A number and an element with content are read like the plain strings '1' and '2'.
  arrive(responseOf({ OrderNumber: 1, ActivityNumber: { content: 2 } }));
  const aboutActivity = ['received 1 2', 'complete'];
  expect(heard).toEqual(['received', 'complete', ...aboutActivity, ...aboutActivity]);
  // The newest comes first, which puts the general response, the first to arrive, at the end.
  expect(list().records.map(({ data }) => data.OrderNumber)).toEqual(['1', '1', '']);
  expect(stored().allRecords.map(({ data }) => data.EntireHostResponse)[0]).toBe(general);
});

test('the device keeps the latest 50', () => {
  // It arrives first but has the latest moment. What has to go is chosen by SubmittedAt and not by
  // arrival, so this one survives.
  const late = responseOf({ SubmittedAt: '2027-01-01T08:00:00Z' });
  arrive(late);
  // Together with the late one this makes exactly 50, and the next response is the first to push
  // another out.
  for (let count = 0; count < 49; count++) arrive(responseOf());
  const before = subjects();
  arrive(responseOf());
  expect([subjects().length, stored().getAllCount()]).toEqual([50, 50]);
  expect(before.filter((subject) => !subjects().includes(subject))).toEqual([before.at(-1)]);
  // Older than all that are kept, it can't displace any of them, and the last in the list is still
  // from 2026.
  arrive(responseOf({ SubmittedAt: '2020-01-01T08:00:00Z' }));
  expect(list().last!.data.SubmittedAt!.getUTCFullYear()).toBe(2026);
});

test('those that have not been read are counted, and a new start knows which', async () => {
  bring('1');
  // JSON leaves out an undefined order number, so the third response is a general one: 3 unread in
  // all, 2 for the order and 1 without.
  for (const OrderNumber of ['1', '1', undefined]) arrive(responseOf({ OrderNumber }));
  const counts = () => [
    HostResponseIOManager.unreadHostResponseCount(),
    HostResponseIOManager.unreadOrderResponseCount('1'),
    HostResponseIOManager.unreadOrderResponseCount(),
  ];
  expect(counts()).toEqual([3, 2, 1]);
  // The last in the list is the oldest, which is about order 1. The total drops to 2 and the count
  // of the order to 1.
  HostResponseIOManager.updateHostResponseIsRead(list().last!);
  const before = subjects();
  // Once the store is written, emptying only the list and loading again does what a new start
  // does. The marks of what was read must come from the persistent store.
  await stored().sync();
  list().removeAll();
  await HostResponseIOManager.loadHostResponseStores();
  expect([counts(), subjects()]).toEqual([[2, 1, 1], before]);
  Task.removeTasks(['1'], true);
  expect([counts(), stored().getAllCount()]).toEqual([[1, 0, 1], 1]);
});

test('one that the server fails to give is asked for again, later each time, also by the next run', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const requests = () => getStore('MessageLoStore').allRecords;
  /** Minutes until the client asks again, or none. */
  const fail = async (status: number, restarts = false) => {
    const [message] = requests();
    Comm.fire('hostResponseRefused', { status, statusText: '', responseText: '' }, message!);
    // The message has to leave the store by hand, because the loop below recognises a new request
    // by the store being filled again.
    Queue.dequeueMessage(message!);
    if (restarts) {
      await stored().sync();
      await HostResponseIOManager.loadHostResponseStores();
    }
    // Stops at the first minute in which a message appears. The longest wait expected is 5
    // minutes, so nine without any mean that nobody asks again.
    for (let minutes = 1; minutes < 10; minutes++) {
      vi.advanceTimersByTime(60_000);
      if (requests().length) return minutes;
    }
    return undefined;
  };
  HostResponseIOManager.loadHostResponse('id 1');
  // The second failure is followed by a new start and still waits 2 minutes, so the number of
  // failures must be stored. The sixth failure ends the attempts and removes the record.
  const minutes = [await fail(500), await fail(503, true), await fail(500), await fail(500), await fail(500)];
  expect([minutes, await fail(500), stored().getAllCount()]).toEqual([[1, 2, 3, 4, 5], undefined, 0]);
  HostResponseIOManager.loadHostResponse('id 2');
  // A 404 is final at the first time, unlike the 500 and 503 above.
  expect(await fail(404)).toBe(undefined);
  HostResponseIOManager.loadHostResponse('id 3');
  const [message] = requests();
  const answer = responseOf();
  const accept = (text: string) => {
    arrive(text);
    Comm.fire('messageAccepted', message!);
    return [list().getAllCount(), stored().allRecords.map(({ data }) => data.EntireHostResponse)];
  };
  expectError("The host response can't be read");
  // Fifty characters are no complete JSON, so nothing is listed and the stored record stays
  // without a response, although the message was accepted. The whole text then fills that one
  // record.
  expect([accept(answer.slice(0, 50)), accept(answer)]).toEqual([
    [0, ['']],
    [1, [answer]],
  ]);
});

test('an answer about a form is for whoever waits for it, and is kept nowhere', () => {
  const updates = getStore('TaskUpdateStore');
  updates.add({ OrderNumber: '1', HostValidationId: 'request', Validating: true });
  const answer = (InResponseTo: string) => arrive(responseOf({ ValidationStatus: '0', InResponseTo }));
  // The first id belongs to no form, and the third answer comes when the form has stopped waiting.
  // Only the second is announced.
  for (const id of ['another', 'request', 'request']) answer(id);
  expect([heard, list().getAllCount(), stored().getAllCount()]).toEqual([['checked request', 'complete'], 0, 0]);
});

test('a response can come before its order, and goes again when that stays away', () => {
  TaskRefresh.fetch(['1']);
  arrive(responseOf({ OrderNumber: '1' }));
  // While a fetch is under way even the response about order 2 is kept. It goes when the fetch has
  // ended without that order.
  arrive(responseOf({ OrderNumber: '2' }));
  expect(list().getAllCount()).toBe(2);
  fetchChanged('1', {});
  expect([list(), stored()].map((store) => store.allRecords.map(({ data }) => data.OrderNumber))).toEqual([
    ['1'],
    ['1'],
  ]);
});

test('rules of a form read the newest response of each kind about its activity or the whole order', () => {
  bring('1');
  getStore('TaskUpdateStore').add({ OrderNumber: '1', ActivityNumber: '1', FormName: 'Sent' });
  const say = (FormName: string, ActivityNumber: string | undefined, AnswerText: string) => {
    const HostData = { WorkRequestAnswer: { AnswerText } };
    arrive(responseOf({ OrderNumber: '1', ActivityNumber, FormName, HostData }));
  };
  // For activity 1 the rules get 'new': it is later than 'old', which is about the whole order,
  // and 'other' belongs to activity 2 although it came last.
  say('Plan', undefined, 'old');
  say('Plan', '1', 'new');
  say('Plan', '2', 'other');
  // A form named Sent has been filled in on this device, and the response of that name is read in
  // its place.
  say('Sent', undefined, 'instead');
  const related: any = getRelatedRecords('1', '1');
  expect(['Plan', 'Sent'].map((name) => related[name]().data.AnswerText)).toEqual(['new', 'instead']);
  const [form] = getStore('TaskUpdateStore').allRecords;
  expect(form!.data.RefreshAvailable).toBe(true);
});
