/*
 * Times what a message costs on its way through the queue of `Comm`, against storing, sending and
 * removing one by hand with IndexedDB and `fetch`. First 200 messages are stored while the queue
 * is held. Then they are let go one at a time, in turn with a message sent by hand. The pause
 * before sending is left out on both sides, and the medians are compared.
 */
import { getStore } from 'Mobile/store/getStore';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { getHostUrl, setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { unwrap } from 'idb';
import { configure, desk } from '../configuration/sample';

const COUNT = 200;
const PAUSE = 25;
const TABLE = 'MessageQueueLowPriorityModel';
const HEADERS = { 'Content-Type': 'application/json', Authorization: `Basic ${btoa('crew1:crew1')}` };

let message: Promise<readonly [url: string, body: string]> | undefined;

/** When the last pause between two messages ended. */
let pauseEnded = 0;

/** A message that the back office takes again and again. */
async function prepare(): Promise<readonly [url: string, body: string]> {
  configure({});
  await desk.reset();
  setHostUrl(location.hostname, location.port, location.protocol.slice(0, -1));
  Comm.saveAuthentication(HEADERS);
  Comm.start();
  const { setTimeout } = window;
  // Wraps the page's timer to note when a wait of exactly 25 ms ends; other delays pass through
  // unchanged. The pause in `sendByHand` is noted too. As `prepare` runs once, the wrapper isn't
  // wrapped again.
  window.setTimeout = ((work: () => void, time?: number) => {
    const note = () => {
      pauseEnded = performance.now();
      work();
    };
    return setTimeout(time === PAUSE ? note : work, time);
  }) as typeof setTimeout;
  const { OrderNumber } = (await desk.orders('crew1'))[0].Order;
  const body = { Acknowledgement: { SubmittedAt: '2026-03-10T09:40:00Z', OrderNumber, UserID: 'crew1' } };
  return [`${getHostUrl()}orders/${OrderNumber}/acknowledgement`, JSON.stringify(body)];
}

async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

const next = (event: 'messageQueued' | 'messageDequeued') =>
  new Promise<void>((resolve) => Queue.once(event, () => resolve()));

/**
 * Sorts the given array in place. Of 200 values it takes the one at index 100, the upper of the
 * two in the middle.
 */
const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]!;

/** Gives what a message takes on its whole way, without the pauses, and what its parts take by themselves. */
async function sendMessages() {
  message ??= prepare();
  const [url, body] = await message;
  const database = unwrap(await new LocalDatabase().open());
  const row = { ...getStore('MessageLoStore').type!.read({ url, params: body, header: HEADERS }) };

  const writes: number[] = [];
  let release = Comm.holdQueue();
  for (let index = 0; index < COUNT; index++) {
    writes.push(
      await time(() => {
        // The listener has to be there before the request is queued, or the event could be missed.
        const stored = next('messageQueued');
        Comm.queuePutRequest(url, body);
        return stored;
      }),
    );
  }
  const ours: number[] = [];
  const plain: number[] = [];
  for (const write of writes) {
    release();
    Comm.restartTimer();
    await next('messageDequeued');
    // Storing plus all that follows the pause: with 3 ms to store, a pause that ended at 1000 and
    // removal at 1012, this gives 15.
    ours.push(write + performance.now() - pauseEnded);
    // Both kinds take turns, so that whatever else the machine does slows them alike.
    release = Comm.holdQueue();
    plain.push(await sendByHand(database, row, url, body));
  }
  // Undoes the hold from the last turn, so that the queue isn't left standing after the run.
  release();
  return { ours: median(ours), plain: median(plain) };
}

/** The same without the queue, after the same pause: everything takes longer then. */
async function sendByHand(database: IDBDatabase, row: object, url: string, body: string): Promise<number> {
  const write = await time(() => change(database, (table) => table.put({ ...row, id: 'plain' })));
  await new Promise((resolve) => setTimeout(resolve, PAUSE));
  const sending = await time(async () => {
    // `fetch` is fulfilled once the headers are there; reading the text waits for the rest of the
    // answer.
    await (await fetch(url, { method: 'PUT', headers: HEADERS, body })).text();
    await change(database, (table) => table.delete('plain'));
  });
  return write + sending;
}

function change(database: IDBDatabase, request: (table: IDBObjectStore) => void): Promise<unknown> {
  return new Promise((done, failed) => {
    const transaction = database.transaction(TABLE, 'readwrite');
    // The callback has to make its requests before it returns, because the transaction is
    // committed right after and takes no more then.
    request(transaction.objectStore(TABLE));
    transaction.oncomplete = done;
    transaction.onabort = failed;
    transaction.commit();
  });
}

export const queueBenchmarks = [{ name: 'a message stored, sent and removed', limit: 1.5, run: sendMessages }];
