/*
 * Runs the real client in a page of its own against the `Desk` server and checks that queued
 * messages arrive complete and in order. One test disturbs the sending with 503 answers and a
 * restart, the other mixes priorities and a photo. Acknowledgements carry their number as a time,
 * which `arrived` turns back into numbers from the server's list of requests. `hurry` changes the
 * client's window, so it has to be called again after a restart.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { uploadHeaders } from '../backoffice/CrewClient';
import { Desk } from '../backoffice/Desk';
import { openClient } from '../support/openClient';

const COUNT = 200;
/** Two hundred messages take their time on a busy machine. */
const PATIENCE = { timeout: 50_000 };

const desk = new Desk(location.origin);
let page: Awaited<ReturnType<typeof openClient<'notices'>>>;
let order: string;
const client = () => page.window.client;
const waiting = () => client().Queue.allCount();

/** Lets the client make no pauses, neither between messages nor after a failure. */
function hurry(): void {
  const { window } = page;
  const { setTimeout } = window;
  // A pause of exactly 25 ms becomes none, and other times stay as they are. The replacement calls
  // the function taken out beforehand; through `window` it would call itself.
  window.setTimeout = ((work: () => void, time = 0) => setTimeout(work, time === 25 ? 0 : time)) as typeof setTimeout;
  const { Comm } = client();
  // Starts again in a later turn, and not while the network is switched off, so that the second
  // test can fill its queue undisturbed.
  Comm.on('stalled', () => void setTimeout(() => Comm.getNetworkConnectivity() && Comm.restartTimer()));
}

/** A message that can be told from the others by its time. */
function acknowledgement(number: number): readonly [url: string, body: string] {
  // The number counts seconds from 1970: 3 becomes 1970-01-01T00:00:03Z, once the milliseconds are
  // cut off.
  const SubmittedAt = new Date(number * 1000).toISOString().replace('.000', '');
  const body = { Acknowledgement: { OrderNumber: order, UserID: 'crew1', SubmittedAt } };
  return [`${location.origin}/ZVWeb/resources/orders/${order}/acknowledgement`, JSON.stringify(body)];
}

/** The numbers of the messages that the server has taken. One may come twice, when its answer got lost. */
async function arrived(): Promise<number[]> {
  const taken = (await desk.requests()).filter(({ path, status }) => /acknowledgement$/.test(path) && status! < 300);
  const numbers = taken.map(({ body }) => Date.parse(body.Acknowledgement.SubmittedAt) / 1000);
  // Drops repeats that follow directly: 1 2 2 3 becomes 1 2 3. In 1 2 1 the last stays, so a
  // message out of order still shows.
  return numbers.filter((number, index) => number !== numbers[index - 1]);
}

beforeEach(async () => {
  await desk.reset();
  order = (await desk.orders('crew1'))[0].Order.OrderNumber;
  page = await openClient('notices');
  await client().restored;
  hurry();
});

afterEach(() => page.close());

test('everything arrives in order, though the server fails and the client is killed meanwhile', async () => {
  const numbers = Array.from({ length: COUNT }, (_, index) => index + 1);
  for (const number of numbers) client().Comm.queuePutRequest(...acknowledgement(number));
  // Below 180 waiting, more than 20 have left, so the fault strikes in the middle of the run. The
  // restart follows below 140.
  await expect.poll(waiting, PATIENCE).toBeLessThan(COUNT - 20);
  await desk.fault({ method: 'PUT', path: '/ZVWeb/resources/orders', status: 503, times: 5 });
  await expect.poll(waiting, PATIENCE).toBeLessThan(COUNT - 60);
  await page.restart();
  hurry();
  await client().restored;
  // If nothing were left here, the restart would have proved nothing about messages kept across
  // it.
  expect(waiting()).toBeGreaterThan(0);
  client().Comm.restartTimer();
  await expect.poll(waiting, PATIENCE).toBe(0);
  expect(await arrived()).toEqual(numbers);
}, 60_000);

test('what is urgent goes first, and a photo in its turn', async () => {
  const { Comm, Queue, files } = client();
  // With the network off all four messages are queued before the first leaves, so priority decides
  // and not the moment of queueing.
  Comm.setNetworkConnectivity(false);
  const [first, second, urgent] = [1, 2, 3];
  Comm.queuePutRequest(...acknowledgement(first));
  const photo = { FilePath: 'UploadAttachment/pole.jpg' };
  await files.write(photo.FilePath, 'image');
  const headers = uploadHeaders({ Filename: 'pole.jpg', 'File-Length': '5' });
  const { formAttachment: messageType } = Queue.msgType;
  Comm.queuePutRequest(`${location.origin}/Vuv/upload`, photo, { headers, messageType });
  Comm.queuePutRequest(...acknowledgement(second));
  Comm.queuePutRequest(...acknowledgement(urgent), { priority: Queue.priority.high });
  Comm.setNetworkConnectivity(true);
  Comm.restartTimer();
  await expect.poll(waiting, PATIENCE).toBe(0);
  const sent = (await desk.requests()).map(({ method, path, status }) => `${method} ${path} ${status}`);
  const step = `PUT /ZVWeb/resources/orders/${order}/acknowledgement 204`;
  // The three acknowledgements look alike here. Which of them came when is settled by `arrived`
  // below.
  expect(sent).toEqual([step, step, 'HEAD /Vuv/upload 204', 'PUT /Vuv/upload 204', step]);
  expect(await arrived()).toEqual([urgent, first, second]);
});
