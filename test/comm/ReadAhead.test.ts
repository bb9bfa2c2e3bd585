/*
 * Checks how the queue reads ahead: GETs go out together, yet their answers take effect in the
 * order in which they were queued. A stubbed `fetch` keeps requests open in `underWay` until
 * `answer` settles them, `asked` records what was requested and `heard` what the senders were
 * told. Before each test one GET is answered promptly and the lists are emptied. The tests then
 * step the time with `pass`, because what goes out depends on pauses and on how long answers took.
 */
import { app } from 'Mobile/app';
import { PRIORITY } from 'Mobile/model/MessageQueueLowPriorityModel';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';
import { beginAnew, pass, SERVER, stored } from './support';

/**
 * Adds an event of the tests' own to the typed events, so that it can serve as `callbackEvent` and
 * be listened to.
 */
declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    testRead: [isSuccessful: boolean, response: ServerResponse];
  }
}

/** What the server was asked, by the names of the messages. */
const asked: string[] = [];
/** What is under way, and how it is answered. */
const underWay = new Map<string, (response: Response) => void>();
/** What the senders were told. */
const heard: string[] = [];

const get = (...names: string[]) => {
  for (const name of names) Comm.queueGetRequest(`${SERVER}/${name}`, { callbackEvent: 'testRead' });
};
const put = (name: string, priority = PRIORITY.low as 0 | 1) =>
  Comm.queuePutRequest(`${SERVER}/${name}`, '{}', { callbackEvent: 'testRead', priority });

/**
 * A Map keeps the order of insertion, so this lists the requests in the order in which they went
 * out.
 */
const requests = () => [...underWay.keys()].join(' ');

/** Answers a request, and gives what is under way once all that waited for it has taken its turn. */
async function answer(name: string, status = 200): Promise<string> {
  // The name must be under way. Its own name is the body, which is how `heard` shows whose answer
  // was delivered.
  underWay.get(name)!(new Response(name, { status }));
  let count: number;
  do {
    count = heard.length;
    // One answer may release others held behind it, so time moves on until a step adds nothing to
    // `heard`.
    await pass(1);
  } while (heard.length > count);
  return requests();
}

/** Says by which protocol an answer has come. */
let answeredBy: (nextHopProtocol: string, path?: string) => void;

beforeAll(() => {
  createStores();
  // Keeps the callback of the observer that gets constructed, so that a test can report a protocol
  // itself. It has to be in place before `Comm` starts.
  vi.stubGlobal(
    'PerformanceObserver',
    class {
      observe = () => {};
      constructor(hear: (list: { getEntries(): object[] }) => void) {
        answeredBy = (nextHopProtocol, path = 'ZVWeb/resources/users') =>
          hear({ getEntries: () => [{ name: `${SERVER}/${path}`, nextHopProtocol }] });
      }
    },
  );
  Comm.start();
  Comm.on('testRead', (isSuccessful, { status, responseText }) => {
    // Failures contain a space and names don't. The last test relies on this to tell them apart.
    heard.push(isSuccessful ? responseText : `not sent ${status}`);
  });
  app.on('forceLogOff', () => heard.push('forced log-off'));
  vi.stubGlobal('fetch', async (url: string, options: RequestInit) => {
    // Building a real Request makes a malformed header throw here, before the name is noted in
    // `asked` or `underWay`.
    const { signal } = new Request(url, options);
    const name = new URL(url).pathname.slice(1);
    asked.push(name);
    return new Promise((resolve, reject) => {
      const end = (settle: () => void) => {
        // The same name may have been asked for again meanwhile. An old request that ends then
        // must not remove the newer entry.
        if (underWay.get(name) === respond) underWay.delete(name);
        settle();
      };
      const respond = (response: Response) => end(() => resolve(response));
      underWay.set(name, respond);
      signal.addEventListener('abort', () => end(() => reject(signal.reason)));
    });
  });
});

beforeEach(async () => {
  await beginAnew();
  // After this the line counts as a good one.
  get('first');
  await pass();
  await answer('first');
  await pass();
  // Emptied in place, as the stubs and listeners hold on to these same arrays.
  for (const list of [asked, heard]) list.length = 0;
});

test('GETs go out together and take effect in order, and what changes something goes out alone', async () => {
  get('1', '2', '3');
  put('4');
  get('5', '6');
  // Nothing leaves during the first 24 ms; the 25th sends the three GETs in one go. The PUT behind
  // them ends the group, so 5 and 6 wait for it.
  await pass(24);
  expect(asked).toEqual([]);
  await pass(1);
  expect(requests()).toBe('1 2 3');
  expect([await answer('3'), await answer('2'), heard]).toEqual(['1 2', '1', []]);
  expect([await answer('1'), heard]).toEqual(['', ['1', '2', '3']]);
  await pass();
  expect(requests()).toBe('4');
  await answer('4');
  await pass();
  expect([await answer('6'), await answer('5'), heard]).toEqual(['5', '', ['1', '2', '3', '4', '5', '6']]);
});

test('five of the queue are under way or answered, and the next joins in when the first has left', async () => {
  get('1', '2', '3');
  await pass();
  get('4', '5', '6', '7');
  await stored();
  expect(requests()).toBe('1 2 3 4 5');
  // Answers 2 and 4 are held behind 1 and still count towards the five, so nothing joins in. Once
  // 1 is answered, 1 and 2 leave and 6 and 7 take their places, while 4 is still held behind 3.
  expect([await answer('2'), await answer('4')]).toEqual(['1 3 4 5', '1 3 5']);
  expect([await answer('1'), heard]).toEqual(['3 5 6 7', ['1', '2']]);
});

test('over HTTP/2, more go out together with each answer that comes soon, up to thirty', async () => {
  const names = Array.from({ length: 70 }, (_, index) => `${index}`);
  get('slow');
  await pass(5100);
  await answer('slow');
  get('soon');
  await pass();
  await answer('soon');
  answeredBy('h2');
  // The answer from another path came over HTTP/1.1 and must not undo what the first one showed.
  answeredBy('http/1.1', 'map/1.png');
  get(...names);
  await pass();
  const counts = [underWay.size];
  for (const name of names.slice(0, 30)) {
    await answer(name);
    counts.push(underWay.size);
  }
  // Six go out at first. An answer frees one place and adds another, so two join for one that
  // leaves: 7, then 8, until 30 is reached.
  expect([counts.slice(0, 3), counts.at(-1)]).toEqual([[6, 7, 8], 30]);
  // Back on HTTP/1.1 the answered request isn't replaced, though ten names still wait: 30 becomes
  // 29.
  answeredBy('http/1.1');
  await answer('30');
  expect(underWay.size).toBe(29);
});

test('what cannot be sent is dropped in its turn, and what goes to another server goes out alone', async () => {
  expectError('Comm.onSendFailure - Status=0');
  get('1');
  const sequence = Queue.getNextSequence();
  // Goes into the store directly, with a header name that no request can have because of its
  // space.
  getStore('MessageLoStore').add({ method: 'GET', url: `${SERVER}/2`, header: { 'no header': '' }, sequence });
  get('3');
  Comm.queueGetRequest('http://another:80/4');
  get('5');
  await pass();
  // Message 2 has failed already but stays counted until 1 has left. Message 4 goes to another
  // server and holds back 5.
  expect([requests(), Queue.allCount()]).toEqual(['1 3', 5]);
  await answer('1');
  await pass();
  expect([await answer('3'), Queue.allCount()]).toEqual(['', 2]);
  await pass();
  expect(requests()).toBe('4');
});

test('what was read ahead is asked for again behind a step that has become due meanwhile', async () => {
  put('step');
  get('1', '2', '3');
  await pass();
  await answer('step', 503);
  await pass();
  expect([requests(), await answer('2')]).toEqual(['1 2 3', '1 3']);
  await pass(30_000);
  // The step is due again after 30 seconds. As soon as 1 is through, the answer to 2 and the open
  // request for 3 are given up, and the step goes first.
  expect(await answer('1')).toBe('');
  await pass();
  expect(await answer('step')).toBe('');
  for (const name of ['2', '3']) {
    await pass();
    await answer(name);
  }
  expect(heard).toEqual(['not sent 503', '1', 'step', '2', '3']);
});

/** Eight GETs wait, and the third is answered already. `rounds` are the requests that go out together afterwards. */
test.for([
  {
    what: 'the first gets 503',
    interrupt: () => answer('1', 503),
    left: '',
    told: ['not sent 503'],
    rounds: ['1', '2 3 4 5 6', '7 8'],
  },
  {
    what: 'the first gets 401',
    interrupt: () => answer('1', 401),
    left: '',
    told: ['forced log-off', 'not sent 401'],
    rounds: ['1', '2 3 4 5 6', '7 8'],
  },
  {
    what: 'one behind it gets 500',
    // Answers behind the failed one are kept: 2 is asked for again, and with 3, 4 and 5 already
    // answered there is room for 6 alone.
    interrupt: () => answer('2', 500),
    left: '1 4 5',
    rounds: ['1 4 5', '2 6', '7 8'],
  },
  {
    what: 'the network goes',
    interrupt: () => Comm.setNetworkConnectivity(false),
    left: '1',
    rounds: ['1', '2 3 4 5 6', '7 8'],
  },
  {
    what: 'a message of high priority comes',
    interrupt: () => put('urgent', PRIORITY.high),
    left: '',
    rounds: ['urgent', '1 2 3 4 5', '6 7 8'],
    effects: 'urgent 1 2 3 4 5 6 7 8',
  },
  {
    what: 'the queue is emptied',
    // The queue is held while it is emptied, and released before the new message is queued.
    async interrupt() {
      const release = Comm.holdQueue();
      await getStore('MessageLoStore').clearAllData('');
      release();
      get('new');
    },
    left: '',
    rounds: ['new'],
    effects: 'new',
  },
  {
    what: 'an answer takes too long',
    // After more than five seconds the line no longer counts as good. What is under way may
    // finish, but 6 doesn't join in.
    async interrupt() {
      await pass(5001);
      await answer('1');
    },
    left: '2 4 5',
    told: ['1'],
    rounds: ['2 4 5', '6', '7 8'],
  },
])(
  'everything takes effect once and in order, though $what',
  async ({ interrupt, left, told = [], rounds, effects = '1 2 3 4 5 6 7 8' }) => {
    get('1', '2', '3', '4', '5', '6', '7', '8');
    await pass();
    await answer('3');
    await interrupt();
    await stored();
    expect([requests(), heard]).toEqual([left, told]);
    Comm.setNetworkConnectivity(true);
    Comm.restartTimer();
    await pass();
    const sent: string[] = [];
    while (underWay.size) {
      sent.push(requests());
      // Answered from last to first, so that the order in `heard` can't come from the order of the
      // answers.
      for (const name of [...underWay.keys()].reverse()) await answer(name);
      await pass();
    }
    expect([sent, heard.filter((line) => !line.includes(' ')).join(' ')]).toEqual([rounds, effects]);
  },
);
