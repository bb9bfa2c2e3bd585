/*
 * Lets a real client die at a chosen moment and checks what the next one finds in the same browser
 * storage. A test brings the client to that moment by waiting for an event of its queue, calls
 * restart, and compares the stores of the new client. The current page is shared through the page
 * variable, so stores and forms taken from client() before a restart belong to the closed one and
 * must be fetched again.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { desk } from '../configuration/sample';
import { openClient } from '../support/openClient';
import { emptyBrowserStorage } from '../support/setup';

let page: Awaited<ReturnType<typeof openClient<'updates'>>>;

const client = () => page.window.client;
const requests = () =>
  client()
    .getStore('HostRequestStore')
    .allRecords.map(({ data }: any) => data);

/** Ends the client without notice, and starts another one that sends nothing until the release. */
async function restart() {
  // Nothing is synchronised before the close, so whatever the client has not written by itself is
  // lost here.
  page.close();
  page = await openClient('updates');
  // Held before work starts, or the new client could send the stored messages before a test has
  // looked at them.
  const sendAgain = client().Comm.holdQueue();
  await client().startWork();
  return sendAgain;
}

beforeEach(async () => {
  await emptyBrowserStorage();
  await desk.reset(1);
  page = await openClient('updates');
  await client().startWork();
  // Vitest runs the returned function after the test. It reads page only then, and so closes the
  // client of the latest restart.
  return () => page.close();
});

test.for(['before', 'after'] as const)(
  'a device that dies right %s the message of a request is stored has it once',
  async (moment) => {
    client().Comm.holdQueue();
    const form = await client().openHostForm('PartRequest');
    client().fillIn(form, { PartNumber: 'F-80', PartQuantity: 2 });
    // The request itself has to be stored beforehand, so that only the step from request to
    // message is cut short.
    await client().getStore('HostRequestStore').sync();
    // Listening starts before the sending, as the event could otherwise have passed already.
    const isStored = new Promise<void>((resolve) => client().Queue.once('messageQueued', resolve));
    await client().Host.sendHostRequest();
    if (moment === 'after') await isStored;
    const sendAgain = await restart();
    const [request, ...others] = requests();
    // The moment of submission and the queued message must be stored together or not at all. In
    // the 'before' case either outcome is right, as long as the two agree.
    expect([request.PartNumber, others, !!request.SubmittedAt]).toEqual(['F-80', [], client().Queue.allCount() === 1]);
    if (moment === 'before') return;
    expect(request.SubmittedAt).toBeTruthy();
    sendAgain();
    client().Comm.restartTimer();
    // Sending the message also removes the request, so nothing is left that could go out a second
    // time.
    await expect.poll(() => [client().Queue.allCount(), requests()]).toEqual([0, []]);
  },
);

/** Has the client fetch what the host says, as soon as it does. */
async function fetchResponse(): Promise<void> {
  const headers = { Authorization: `Basic ${btoa('crew1:crew1')}` };
  const announced = async () => {
    const { Notifications } = await (await fetch('/ZVWeb/resources/users/crew1/notification', { headers })).json();
    // Notification may be missing, a single object or an array; wrapping and flattening makes a
    // list of each. A single one becomes [one], a missing one [].
    return [Notifications.Notification ?? []].flat().find(({ Type }) => Type === 'HOSTRESPONSE')?.CorrelationKey;
  };
  await expect.poll(announced, { timeout: 3000 }).toBeTruthy();
  client().Comm.queueGetRequest(`${location.origin}/ZVWeb/resources/host/response/${await announced()}`, {
    callbackEvent: 'loadHostResponse',
  });
}

test('a device that dies as soon as a response has come has it afterwards', async () => {
  // After its message has left the queue the client no longer asks for the response, so by this
  // event it must have been stored.
  const isGone = new Promise<void>((resolve) => client().Queue.once('messageDequeued', resolve));
  await desk.respond('crew1', { SubjectLine: 'Come back' });
  await fetchResponse();
  await isGone;
  await restart();
  const subjects = client()
    .getStore('HostResponseListStore')
    .allRecords.map(({ data }) => data.SubjectLine);
  expect([subjects, client().Queue.allCount()]).toEqual([['Come back'], 0]);
});

describe('a form that waits for the host when the device dies', () => {
  const update = () => client().getStore('TaskUpdateStore').allRecords[0]!.data as any;

  async function dieWaiting(PumpCurrent: number) {
    await client().downloadOrders();
    // The messages of the download have to be gone before the queue is held. Otherwise
    // messageQueued below could belong to one of them.
    await expect.poll(() => client().Queue.allCount()).toBe(0);
    client().Comm.holdQueue();
    const form = await client().openForm(client().getStore('TaskDetailStore').getById('4190009')!, 'HeatPump');
    client().fillIn(form, { PumpModel: 'HP-12', PumpCurrent });
    const isStored = new Promise<void>((resolve) => client().Queue.once('messageQueued', resolve));
    client().HostValidation.sendHostValidationRequest(form.record as any);
    await isStored;
    return restart();
  }

  test('gets the answer after the next start', async () => {
    const sendAgain = await dieWaiting(60);
    expect(update()).toMatchObject({ PumpCurrent: 60, Validating: true });
    sendAgain();
    client().Comm.restartTimer();
    await fetchResponse();
    // The answer finds its form by the stored id of the request, although another client had
    // asked.
    await expect.poll(update).toMatchObject({ Validating: false, LastHostValidationStatus: 1 });
  });

  test('is the crew’s again when no answer comes', async () => {
    // Set before the restart, so that the new client gives up after one second. The queue stays
    // held in this test, hence no answer can come.
    await desk.configure('features', { HostValidation: { TimeOutSeconds: 1 } });
    await dieWaiting(60);
    await expect.poll(update).toMatchObject({ PumpCurrent: 60, Validating: false, NumberOfHostValidationTimeOuts: 1 });
  });

  test('has the pick lists that the rules of its answer read', async () => {
    const updates = client().getStore('TaskUpdateStore');
    // The form is put into the store as one that waits already, without a request being sent.
    updates.add({ FormName: 'JobReport', HostValidationId: 'a', Validating: true });
    await updates.sync();
    await restart();
    expect(client().PickListUtil.isLoaded('PICKLIST_MATERIAL')).toBe(false);
    // The start alone has not loaded the list; activating the application does it, because a
    // waiting form will need it.
    client().app.fire('appActivated');
    await expect.poll(() => client().PickListUtil.isLoaded('PICKLIST_MATERIAL')).toBe(true);
  });
});
