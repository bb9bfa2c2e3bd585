import { beforeEach, expect, test } from 'vitest';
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
  page.close();
  page = await openClient('updates');
  const sendAgain = client().Comm.holdQueue();
  await client().startWork();
  return sendAgain;
}

beforeEach(async () => {
  await emptyBrowserStorage();
  await desk.reset(1);
  page = await openClient('updates');
  await client().startWork();
  return () => page.close();
});

test.for(['before', 'after'] as const)(
  'a device that dies right %s the message of a request is stored has it once',
  async (moment) => {
    client().Comm.holdQueue();
    const form = await client().openHostForm('PartRequest');
    client().fillIn(form, { PartNumber: 'F-80', PartQuantity: 2 });
    await client().getStore('HostRequestStore').sync();
    const isStored = new Promise<void>((resolve) => client().Queue.once('messageQueued', resolve));
    await client().Host.sendHostRequest();
    if (moment === 'after') await isStored;
    const sendAgain = await restart();
    const [request, ...others] = requests();
    expect([request.PartNumber, others, !!request.SubmittedAt]).toEqual(['F-80', [], client().Queue.allCount() === 1]);
    if (moment === 'before') return;
    expect(request.SubmittedAt).toBeTruthy();
    sendAgain();
    client().Comm.restartTimer();
    await expect.poll(() => [client().Queue.allCount(), requests()]).toEqual([0, []]);
  },
);

test('a device that dies as soon as a response has come has it afterwards', async () => {
  const isGone = new Promise<void>((resolve) => client().Queue.once('messageDequeued', resolve));
  await desk.respond('crew1', { SubjectLine: 'Come back' });
  const { Notifications } = await (
    await fetch('/ZVWeb/resources/users/crew1/notification', {
      headers: { Authorization: `Basic ${btoa('crew1:crew1')}` },
    })
  ).json();
  client().Comm.queueGetRequest(
    `${location.origin}/ZVWeb/resources/host/response/${Notifications.Notification[0].CorrelationKey}`,
    { callbackEvent: 'loadHostResponse' },
  );
  await isGone;
  await restart();
  const subjects = client()
    .getStore('HostResponseListStore')
    .allRecords.map(({ data }) => data.SubjectLine);
  expect([subjects, client().Queue.allCount()]).toEqual([['Come back'], 0]);
});
