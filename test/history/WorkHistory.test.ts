/*
 * Fetches the history of an order and the details of its forms, and checks what the device keeps
 * of them and what the crew is told. Retrieving gives undefined when all went well and otherwise
 * the text of a message. The tests read the summary store through forms, count the requests with
 * asked, and use restart to see whether memory and database agree. Each begins with an emptied
 * device that then gets the one order.
 */
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { text } from 'Morlan/mobile/common/Localization';
import { Task } from 'Morlan/mobile/logic/Task';
import { WorkHistory } from 'Morlan/mobile/logic/WorkHistory';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { connect, desk } from '../configuration/sample';
import { bring, emptyDevice, startOrders } from '../orders/support';
import { expectError } from '../support/setup';

const ORDER = '4190002';
const FORM = 'sample-form-3';
const NO_SERVER = 'ServerNotRespondingMsg';

beforeAll(async () => {
  await startOrders();
  await connect();
});
beforeEach(async () => {
  await desk.reset();
  await emptyDevice();
  bring(ORDER);
});
afterEach(async () => {
  vi.restoreAllMocks();
  getStore('WorkHistorySummaryStore').removeAllRecords([ORDER]);
  await desk.liftFaults();
});

/** The forms on the device, by their activities. Those with a + can be read. */
const forms = () =>
  getStore('WorkHistorySummaryStore').allRecords.map(
    ({ data }) => `${data.ActivityNumber} ${data.FormName}${data.DetailsReceived ? '+' : ''}`,
  );
const ALL = ['0001 SiteSafety', '0001 JobReport', '0002 JobReport'];
const ONE_READ = ['0001 SiteSafety', '0001 JobReport', '0002 JobReport+'];

/** The device has only what is stored. */
async function restart(): Promise<void> {
  // What is pending is written first. The silent removal has to leave the database alone, or load
  // would find nothing to bring back.
  for (const storeId of ['WorkHistorySummaryStore', 'WorkHistoryDetailStore'] as const) {
    const store = getStore(storeId);
    await store.sync();
    store.removeAllSilently();
    await store.load();
  }
}

const asked = async () => (await desk.requests()).filter(({ path }) => path.includes('workhistory')).length;

test('what was read once is there without the server, also after a restart', async () => {
  // Both calls start before an answer is there, and yet they have to share a single request.
  expect(await Promise.all([1, 2].map(() => WorkHistory.retrieveWorkHistorySummary(ORDER)))).toEqual([
    undefined,
    undefined,
  ]);
  expect([forms(), await asked()]).toEqual([ALL, 1]);
  expect(await WorkHistory.retrieveWorkHistoryDetail(FORM)).toBeUndefined();
  await restart();
  expect(forms()).toEqual(ONE_READ);
  await WorkHistory.retrieveWorkHistorySummary(ORDER);
  await WorkHistory.retrieveWorkHistoryDetail(FORM);
  expect(WorkHistory.getDetail(FORM)!.data).toMatchObject({ OrderNumber: ORDER, WorkDoneCode: 'MADE_SAFE' });
  // One request for the summary and one for the form: the two calls after the restart added none.
  expect(await asked()).toBe(2);
  // Refreshing asks the server in any case, and the form that was read keeps its details.
  await WorkHistory.refreshWorkHistorySummary(ORDER);
  expect([forms(), await asked()]).toEqual([ONE_READ, 3]);
});

test.each([
  { answer: 'nothing', fault: { status: 204, body: '' }, message: 'NoWorkHistory', left: [] },
  { answer: 'no activities', fault: { status: 200, body: {} }, message: 'NoWorkHistory', left: [] },
  { answer: 'a failure', fault: { status: 400 }, message: NO_SERVER, left: ALL },
  { answer: 'half a text', fault: { status: 200, body: '{"Work' }, message: NO_SERVER, left: ALL, error: 'be read' },
])('$answer in place of a newer history leaves $left', async ({ fault, message, left, error }) => {
  await WorkHistory.retrieveWorkHistorySummary(ORDER);
  // The fault is set only after the first history has arrived, so there is something to keep or to
  // lose.
  await desk.fault({ path: `/ZVWeb/resources/orders/${ORDER}/workhistory`, ...fault });
  if (error) expectError(error);
  expect(await WorkHistory.refreshWorkHistorySummary(ORDER)).toBe(text(message));
  expect(forms()).toEqual(left);
  // An empty history has to be gone from the database too, and one that was kept has to be there
  // again.
  await restart();
  expect(forms()).toEqual(left);
});

// The server's own words are shown only for status 400 and only if there are any. "Broken" with
// 500 gives way to the general message.
test.each([
  { status: 400, statusText: 'Form is gone', message: 'Form is gone' },
  { status: 400, statusText: '', message: text(NO_SERVER) },
  { status: 500, statusText: 'Broken', message: text(NO_SERVER) },
])('of a form that cannot be had with $status "$statusText" the crew hears why', async ({ message, ...answer }) => {
  await WorkHistory.retrieveWorkHistorySummary(ORDER);
  vi.spyOn(Comm, 'sendGetRequest').mockResolvedValue({ ...answer, responseText: '' });
  expect([await WorkHistory.retrieveWorkHistoryDetail(FORM), forms()]).toEqual([message, ALL]);
});

test('nothing is kept for an order that goes while its history is on the way', async () => {
  // It isn't awaited yet, so the order goes between the question and the answer.
  const answer = WorkHistory.retrieveWorkHistorySummary(ORDER);
  Task.removeTasks([ORDER]);
  await answer;
  expect(forms()).toEqual([]);
});
