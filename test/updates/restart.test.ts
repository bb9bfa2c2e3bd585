/*
 * Runs the client in a page that a test can close or load anew at a chosen moment, then checks
 * what the next start finds in the browser's storage and what reaches the desk. `beforeEach` sets
 * `page` and `number`, and `dieAfter` puts another page in place of the closed one. A form, record
 * or release taken before that belongs to the closed page and has to be fetched again. After
 * `start` the queue stays held until its release is called and the timer restarted.
 */
import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { desk } from '../configuration/sample';
import { openClient } from '../support/openClient';
import { emptyBrowserStorage } from '../support/setup';

let page: Awaited<ReturnType<typeof openClient<'updates'>>>;
let number: string;

/**
 * Reads `page` at each call, so that after a restart the helpers below reach the new client and
 * not the closed one.
 */
const client = () => page.window.client;
const findOrder = () => client().getStore('TaskDetailStore').getById(number)!;
const updates = () =>
  client()
    .getStore('TaskUpdateStore')
    .allRecords.map(({ data }: any) => data);

/** Nothing is sent until the release. */
async function start() {
  // The hold comes before the work starts, because messages kept from the last run could otherwise
  // go out during the start.
  const sendAgain = client().Comm.holdQueue();
  await client().startWork();
  return sendAgain;
}

/** Ends the client without notice as soon as the device has stored what this does to the queue, and starts another one. */
async function dieAfter(work: () => unknown, event: 'messageQueued' | 'messageDequeued' = 'messageQueued') {
  // The listener is there before the work begins, so an event that fires at once is not missed.
  // The work itself is not awaited: the page has to close at the event, not when the work is
  // through.
  const isStored = new Promise<void>((resolve) => client().Queue.once(event, resolve));
  work();
  await isStored;
  page.close();
  page = await openClient('updates');
  return start();
}

beforeEach(async () => {
  await emptyBrowserStorage();
  await desk.reset();
  page = await openClient('updates');
  await client().startWork();
  await client().downloadOrders();
  const orders = client().getStore('TaskDetailStore').allRecords;
  number = orders.find(({ data }) => data.ActivityName === 'Meter')!.id;
  // Closes the page that is current at the end of the test, which is no longer the one opened
  // above if `dieAfter` has run.
  return () => page.close();
});

test('a device that dies as soon as a message is stored loses nothing and sends nothing twice', async () => {
  client().Comm.holdQueue();
  const form = await client().openForm(findOrder(), 'MeterReading');
  client().fillIn(form, { MeterReadingValue: 98_000, MeterAccessNotes: 'Mind the dog' });
  await dieAfter(() => client().TaskUpdate.submit());
  expect(updates()).toMatchObject([{ MeterAccessNotes: 'Mind the dog', SubmittedAt: expect.any(String) }]);
  expect(findOrder().data).toMatchObject({ AccessNotes: 'Mind the dog', LastReading: 98_000 });
  // `dieAfter` goes on at the first `messageQueued`, yet the messages for the activity and for the
  // order both have to be there after the restart.
  const sendAgain = await dieAfter(() => client().TaskUpdate.completeOrder(findOrder()));
  expect([findOrder().data.MyOrderState, updates().length]).toEqual([ORDER_STATE.COMPLETED, 1]);
  sendAgain();
  client().Comm.restartTimer();
  await expect.poll(() => client().Queue.allCount()).toBe(0);
  const sent = (await desk.requests()).filter(({ method, path }) => method === 'PUT' && path.includes(number));
  // The part behind the number names the message: a path that ends in `0001/state` after it gives
  // "0001/state 204". Comparing the whole list shows the order of sending as well as that nothing
  // went twice.
  expect(sent.map(({ path, status }) => `${path.split(`${number}/`)[1]} ${status}`)).toEqual([
    'update 204',
    '0001/state 204',
    'state 204',
  ]);
});

/** What a form about a meter repeats of its order. Its rules fill in the access notes. */
const CHANGES = { HasMedicalDevice: true, AccessCode: '4711', CustomerPhone: '01632 960001', JobDescription: 'Urgent' };

test.each([
  { since: 'restarted', meanwhile: async () => {} },
  {
    since: 'signed in anew',
    async meanwhile() {
      client().getStore('TaskDetailStore').removeAll();
      client().app.fire('appActivated');
    },
  },
  {
    since: 'tried in vain to send it',
    // Waits until the desk has logged the request, so that an attempt has really failed before the
    // desk changes the order.
    async meanwhile(sendAgain: () => void) {
      const path = `/ZVWeb/resources/orders/${number}/update`;
      await desk.fault({ path, status: 503 });
      sendAgain();
      client().Comm.restartTimer();
      await expect.poll(async () => (await desk.requests()).some((request) => request.path === path)).toBe(true);
    },
  },
])(
  'a form that waits turns nothing back that the desk changes on its order, also if the crew has $since',
  async (each) => {
    // What the start has queued goes out before the hold, so that the first `messageQueued` after
    // it belongs to the form.
    await expect.poll(() => client().Queue.allCount()).toBe(0);
    client().Comm.holdQueue();
    const form = await client().openForm(findOrder(), 'MeterReading');
    client().fillIn(form, { MeterReadingValue: 98_000, MeterAccessNotes: 'Mind the dog' });
    const sendAgain = await dieAfter(() => client().TaskUpdate.submit());
    await each.meanwhile(sendAgain);
    // The message was written before these changes. Sent as it stands, its copy of the order would
    // carry the old values back to the desk.
    await desk.putOrder(undefined, number, CHANGES);
    sendAgain();
    client().Comm.restartTimer();
    await expect.poll(() => client().Queue.allCount()).toBe(0);
    const { Order } = await desk.order(number);
    // The page's own `structuredClone` gives the answer the object and array prototypes of that
    // window, in which the store's reader runs.
    const { data } = client().getStore('TaskDetailStore').type!.read(page.window.structuredClone({ Order }));
    expect(data).toMatchObject({ ...CHANGES, AccessNotes: 'Mind the dog' });
  },
);

test('a device that dies as soon as a message is refused has the order again, with its forms', async () => {
  await expect.poll(() => client().Queue.allCount()).toBe(0);
  const sendAgain = client().Comm.holdQueue();
  const form = await client().openForm(findOrder(), 'MeterReading');
  client().fillIn(form, { MeterReadingValue: 98_000 });
  await client().TaskUpdate.submit();
  client().TaskUpdate.completeOrder(findOrder());
  // A 500 is a refusal and takes the message out of the queue, whereas after the 503 above the
  // message is kept and sent later.
  await desk.fault({ path: `/ZVWeb/resources/orders/${number}/update`, status: 500 });
  // The next start has what the device has stored until the server's list comes.
  await desk.fault({ path: '/ZVWeb/resources/users/', delay: 60_000, times: 9 });
  // Runs also when an expectation fails, since the delay is set for nine requests and some of them
  // may still be open.
  onTestFinished(() => desk.liftFaults());
  await dieAfter(() => {
    sendAgain();
    client().Comm.restartTimer();
  }, 'messageDequeued');
  expect(findOrder().data).toMatchObject({ MyOrderState: ORDER_STATE.DISPATCHED, MyIsOrderModified: true });
  expect(updates()).toMatchObject([{ MeterReadingValue: 98_000, SubmittedAt: null }]);
  // The refusal has also withdrawn the messages of `completeOrder`, hence the count of 0. The test
  // and the page share one origin, so the flag can be read from the test's own `localStorage`.
  expect([client().Queue.allCount(), localStorage.getItem('orderDownloadDue')]).toEqual([0, 'true']);
});

test('what is being typed when the client is loaded anew is there afterwards', async () => {
  const form = await client().openForm(findOrder(), 'SiteSafety');
  form.field('SafetyNotes')!.focus();
  // Enters text as typing does and leaves the focus in the field. The record is therefore still
  // null in the next line, and the restart has to save what only the field holds.
  page.window.document.execCommand('insertText', false, 'Gas');
  expect(updates()).toMatchObject([{ SafetyNotes: null }]);
  await page.restart();
  await start();
  expect(updates()).toMatchObject([{ SafetyNotes: 'Gas' }]);
  const row = () => client().getStore('SubmittedUpdateStore').findAllExact('FormName', 'SiteSafety');
  await expect.poll(() => row()?.data.IsDraft).toBe(true);
});
