import { app } from 'Mobile/app';
import { type AttachmentDescriptor, PRIORITY } from 'Mobile/model/MessageQueueLowPriorityModel';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { Comm, type QueueOptions } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { REQUEST_TIMEOUT, type ServerResponse } from 'Morlan/mobile/comm/request';
import { Localization } from 'Morlan/mobile/common/Localization';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { ETC } from 'Morlan/mobile/logic/ETC';
import { deleteDB } from 'idb';
import { files } from 'platform/Files';
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { expectError } from '../support/setup';
import { beginAnew, pass, SERVER, stored } from './support';

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    testAttempt: [isSuccessful: boolean, response: ServerResponse];
    testRefusal: Refusal;
  }
}

const order = (number: number, root = 'Enroute') =>
  [`${SERVER}/ZVWeb/resources/orders/${number}/state`, JSON.stringify({ [root]: {} })] as const;

/** What the server answers next; 200 when there is nothing more. A promise decides when it comes. */
const answers: (number | [status: number, body: string] | Promise<Response>)[] = [];
const SILENCE = new Promise<Response>(() => {});
/** What it answers about photos then. */
let answerToPhotos = 200;
const sent: { method: string; path: string; headers: Record<string, string>; body: unknown }[] = [];
const heard: string[] = [];

const paths = () => sent.map(({ path }) => path.match(/\d+/)?.[0]);

/** Fails once nobody wants the answer any more. */
const ended = (signal?: AbortSignal) =>
  new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));

/** What photos go by. They get their answers from `fetch`, as everything else. */
class Upload {
  upload = {};
  status = 0;
  responseText = '';
  declare onload: () => void;
  declare onabort: () => void;
  #request: [method: string, url: string] = ['', ''];
  #headers: Record<string, string> = {};

  open(method: string, url: string): void {
    this.#request = [method, url];
  }

  setRequestHeader(name: string, value: string): void {
    this.#headers[name] = value;
  }

  abort(): void {
    this.onabort();
  }

  async send(body: Uint8Array<ArrayBuffer>): Promise<void> {
    const [method, url] = this.#request;
    const response = await fetch(url, { method, headers: this.#headers, body });
    this.status = response.status;
    this.responseText = await response.text();
    this.onload();
  }
}

beforeAll(() => {
  createStores();
  Comm.start();
  Comm.on('testAttempt', (isSuccessful, { status }) => heard.push(`${isSuccessful ? 'sent' : 'not sent'} ${status}`));
  Comm.on('testRefusal', ({ status }) => heard.push(`refused ${status}`));
  app.on('forceLogOff', () => heard.push('forced log-off'));
  app.on('onReceiveNotification', (text, mustBeRead) => mustBeRead && heard.push(text));
  app.on('removeFileFromLocalSystem', (path) => heard.push(`removed ${path}`));
  vi.stubGlobal('fetch', async (url: string, { method, headers, body, signal }: any) => {
    signal?.throwIfAborted();
    sent.push({ method, path: new URL(url).pathname, headers, body });
    const answer = answers.shift() ?? (url.includes('/upload') ? answerToPhotos : 200);
    if (answer instanceof Promise) return Promise.race([answer, ended(signal)]);
    const [status, text] = typeof answer === 'number' ? [answer, ''] : answer;
    if (!status) throw new TypeError('Failed to fetch');
    return new Response(status === 204 ? null : text, { status });
  });
  vi.stubGlobal('XMLHttpRequest', Upload);
  Localization.setLocalizedStrings({ Enroute: 'En route', ETC: 'Time to complete' });
});

beforeEach(async () => {
  await beginAnew();
  for (const list of [answers, sent, heard]) list.length = 0;
  answerToPhotos = 200;
});

test('a message is stored first, sent in its turn with the credential, and gone when the server has it', async () => {
  Comm.queuePutRequest(...order(1), { callbackEvent: 'testAttempt' });
  Comm.queuePutRequest(...order(2));
  Comm.queuePutRequest(...order(3), { priority: PRIORITY.high });
  expect(JSON.stringify(getStore('MessageLoStore').first!.data)).not.toContain('secret');
  await stored();
  await vi.advanceTimersByTimeAsync(24);
  expect([sent, Queue.allCount()]).toEqual([[], 3]);
  for (let i = 0; i < 4; i++) await pass();
  expect(paths()).toEqual(['3', '1', '2']);
  expect(sent[0]!.headers).toMatchObject({ Authorization: 'Basic secret', 'Content-Type': 'application/json' });
  expect([heard, Queue.allCount()]).toEqual([['sent 200'], 0]);
});

test('what is still being stored is not sent, nor what stands behind it', async () => {
  Comm.setNetworkConnectivity(false);
  const next = () => Queue.peek()?.data.url;
  Comm.queuePutRequest(...order(1));
  expect(next()).toBeUndefined();
  await stored();
  expect(next()).toBe(order(1)[0]);
  const endBatch = Comm.batchQueueRequests(PRIORITY.high);
  Comm.queuePutRequest(...order(2), { priority: PRIORITY.high });
  await null;
  expect(next()).toBeUndefined();
  endBatch();
  expect(next()).toBeUndefined();
  await stored();
  expect(next()).toBe(order(2)[0]);
});

describe('what the device cannot store is sent all the same, each message in its turn and once', () => {
  const unwritable = () => {};

  test.each([
    {
      what: 'a full storage',
      error: 'Not stored yet',
      prepare: () =>
        vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementation(function (this: IDBTransaction) {
          this.abort();
        }),
    },
    {
      what: 'a database that cannot be reached',
      error: 'Not stored yet',
      async prepare() {
        await deleteDB('MobileDB');
        vi.spyOn(indexedDB, 'open').mockImplementation(() => {
          throw new Error('broken');
        });
      },
    },
    {
      what: 'a message that no table takes',
      error: 'DataCloneError',
      prepare: () => Comm.queuePutRequest(order(0)[0], unwritable as any),
      first: ['0'],
    },
    {
      what: 'an answer that brings what no table takes',
      error: 'DataCloneError',
      prepare: () => Comm.once('testAttempt', () => void getStore('ActivityStateStore').add({ unwritable })),
    },
  ])('$what', async ({ error, prepare, first = [] }) => {
    expectError(error);
    onTestFinished(() => void vi.restoreAllMocks());
    await prepare();
    for (const number of [1, 2, 3]) Comm.queuePutRequest(...order(number), { callbackEvent: 'testAttempt' });
    for (let i = 0; i < 5; i++) await pass();
    expect([paths(), Queue.allCount()]).toEqual([[...first, '1', '2', '3'], 0]);
  });
});

describe('a message that cannot be sent at all makes way, and the crew learns of it', () => {
  const [url, params] = order(4711);
  const { formAttachment } = Queue.msgType;

  test.each([
    { what: 'address', spoilt: { url: 'http://server:port/orders/4711' } },
    { what: 'address without a server', spoilt: { url: '/orders/4711' } },
    { what: 'address of another kind', spoilt: { url: 'data:,orders/4711' } },
    { what: 'method', spoilt: { method: 'PUT IT' as 'PUT' } },
    { what: 'header', spoilt: { header: { 'Content Type': 'text/plain' } } },
    { what: 'photo', spoilt: { messageType: formAttachment, params: {} as AttachmentDescriptor } },
    { what: 'photo that is none', spoilt: { messageType: formAttachment, params: null } },
    { what: 'address and priority', spoilt: { url: '', priority: PRIORITY.high } },
  ])('a spoilt $what', async ({ spoilt }) => {
    expectError('Comm.onSendFailure - Status=0');
    const refused: string[] = [];
    onTestFinished(Comm.on('messageRefused', ({ data }) => refused.push(data.url)));
    const message = { url, params, method: 'PUT', header: {}, messageType: null, priority: PRIORITY.low } as const;
    getStore('MessageLoStore').add({ ...message, callbackEvent: 'testAttempt', ...spoilt });
    Comm.queuePutRequest(...order(2));
    for (let i = 0; i < 2; i++) await pass();
    expect([paths(), refused, Queue.allCount()]).toEqual([['2'], [spoilt.url ?? url], 0]);
    expect(heard).toEqual([expect.stringContaining('Not accepted: '), 'not sent 0']);
  });
});

test('what passes is tried again with growing delays, and after every try its sender hears of it', async () => {
  answers.push(503, 0, 404, 409, 502);
  Comm.queuePutRequest(...order(1), { callbackEvent: 'testAttempt' });
  Comm.queuePutRequest(...order(2));
  await pass();
  const waits = [30_025, 60_025, 90_025, 120_025, 120_025];
  for (const [index, wait] of waits.entries()) {
    await pass(wait - 1);
    expect(sent).toHaveLength(index + 1);
    await pass(1);
    expect(sent).toHaveLength(index + 2);
  }
  await pass();
  expect(paths()).toEqual([...Array(6).fill('1'), '2']);
  expect(heard).toEqual([503, 0, 404, 409, 502].map((status) => `not sent ${status}`).concat('sent 200'));
});

describe('what keeps failing holds up its own line alone', () => {
  const question = { messageType: Queue.msgType.notification };
  const silence = { failure: SILENCE, time: REQUEST_TIMEOUT };

  test.for([
    { what: 'a question that gets 503', failure: 503, time: 0, ask: () => Comm.queueGetRequest(`${SERVER}/0`) },
    { what: 'a question without an answer', ...silence, ask: () => Comm.queueGetRequest(`${SERVER}/0`) },
    {
      what: 'an acknowledgement without one',
      ...silence,
      ask: () => Comm.queueDeleteRequest(`${SERVER}/0`, '', question),
    },
  ])('$what lets pass what the crew has done, and ends for it from then on', async ({ failure, time, ask }) => {
    answers.push(failure);
    ask();
    for (let number = 1; number <= 8; number++) Comm.queuePutRequest(...order(number));
    await pass();
    await pass(time);
    for (let i = 0; i < 8; i++) await pass();
    const steps = () =>
      sent
        .splice(0)
        .filter(({ method }) => method !== 'HEAD')
        .map(({ path }) => path.match(/\d/)![0])
        .join('');
    expect(steps()).toBe('012345678');
    answers.push(SILENCE);
    await pass(30_000);
    Comm.queuePutRequest(...order(9));
    for (let i = 0; i < 3; i++) await pass();
    expect([steps(), Queue.allCount()]).toEqual(['090', 0]);
  });

  test('a step lets pass what the device asks by itself, and goes on as soon as that gets through again', async () => {
    answers.push(503);
    for (const number of [1, 2]) Comm.queuePutRequest(...order(number));
    Comm.queueGetRequest(`${SERVER}/3`);
    for (let i = 0; i < 3; i++) await pass();
    answers.push(503);
    Comm.queueGetRequest(`${SERVER}/4`);
    await pass();
    Comm.queueGetRequest(`${SERVER}/5`);
    await pass(1000);
    expect(paths()).toEqual(['1', '3', '4']);
    answers.push(503);
    await pass(29_000);
    for (let i = 0; i < 5; i++) await pass();
    expect([paths().slice(3), Queue.allCount()]).toEqual([['1', '4', '1', '2', '5'], 0]);
  });
});

test.for([
  { what: 'refused', bases: [404], tries: ['GET PUT'] },
  { what: 'failing', bases: [500, 503, 500], tries: ['GET', 'GET', 'GET PUT'] },
  { what: 'silent', bases: [0, 0, 0, 0], tries: ['GET', 'GET', 'GET GET PUT'] },
  { what: 'silent, then there', bases: [0, 0, 0], tries: ['GET', 'GET', 'GET GET PUT'], received: 1 },
])(
  'a form whose basis is $what waits for it, but for no more than 90 seconds',
  async ({ bases, tries, received = 0 }) => {
    answers.push(...bases);
    let count = 0;
    onTestFinished(Comm.on('basisReceived', () => count++));
    Comm.queuePutRequest(...order(1), { basis: { url: `${SERVER}/2`, changed: [] } });
    const made: string[] = [];
    for (const wait of [25, 30_025, 60_025].slice(0, tries.length)) {
      await pass(wait);
      made.push(
        sent
          .splice(0)
          .map(({ method }) => method)
          .join(' '),
      );
    }
    expect([made, count, Queue.allCount()]).toEqual([tries, received, 0]);
  },
);

test('a question that fails for 90 seconds is given up, and those behind it have one try each until one gets through', async () => {
  expectError('Comm.onSendFailure - Status=504');
  answers.push(0, 404, 409, 503, 200, 503);
  const options = { messageType: Queue.msgType.notification, failureEvent: 'testRefusal' } as const;
  for (const number of [1, 2, 3, 4]) Comm.queueDeleteRequest(`${SERVER}/${number}`, '{}', options);
  for (const wait of [25, 30_025, 60_025, 25, 25, 25]) await pass(wait);
  expect([paths(), heard]).toEqual([
    ['1', '1', '1', '2', '3', '4'],
    ['refused 504', 'refused 504'],
  ]);
  answers.push(503, 503);
  await pass(30_025);
  expect(Comm.isOutOfReach).toBe(true);
  await pass(60_025);
  expect([sent.length, Queue.allCount(), Comm.isOutOfReach]).toEqual([8, 0, false]);
});

test('only the pull of notices stays, to find out when the server is back', async () => {
  expectError('Comm.onSendFailure - Status=504');
  const { notification: messageType } = Queue.msgType;
  answers.push(...Array(8).fill(503));
  Comm.queueDeleteRequest(`${SERVER}/1`, '{}', { messageType });
  Comm.queueGetRequest(`${SERVER}/2`, { messageType });
  for (const wait of [25, 30_025, 60_025, 25, 90_025, 120_025, 120_025]) await pass(wait);
  expect([paths().join(''), Queue.allCount()]).toEqual(['1112222', 1]);
});

test('the pull of notices lets the questions behind it pass once it has failed', async () => {
  answers.push(503, 200, 503);
  Comm.queueGetRequest(`${SERVER}/1`, { messageType: Queue.msgType.notification });
  Comm.queueGetRequest('http://other:80/2');
  for (const wait of [25, 30_025, 25]) await pass(wait);
  expect([paths().join(''), Queue.allCount()]).toEqual(['121', 1]);
});

test('a server that is silent for a minute counts as out of reach', async () => {
  answers.push(SILENCE);
  Comm.queuePutRequest(...order(1), { callbackEvent: 'testAttempt' });
  await pass();
  await pass(REQUEST_TIMEOUT);
  expect(heard).toEqual(['not sent 0']);
});

test('what is waiting for another try goes on with the first answer that anybody gets from the server', async () => {
  answers.push(503, 500);
  Comm.queuePutRequest(...order(1));
  await pass();
  await Comm.sendGetRequest(`${SERVER}/2`);
  await pass();
  expect(paths()).toEqual(['1', '2', '1']);
});

test('but only once, where the server goes on failing at that alone', async () => {
  Comm.queuePutRequest(...order(1));
  for (let i = 0; i < 13; i++) {
    answers.splice(0, 1, 503);
    await pass(10_000);
    answers.splice(0, 1, 200);
    await Comm.sendGetRequest(`${SERVER}/2`);
  }
  expect(paths().filter((number) => number === '1')).toHaveLength(4);
});

describe('what is urgent', () => {
  const urgent = { priority: PRIORITY.high, callbackEvent: 'testAttempt' } as const;

  test.for(['Put', 'Post', 'Delete'] as const)(
    'ends a %s that gets no answer, which then goes again',
    async (method) => {
      answers.push(SILENCE);
      Comm[`queue${method}Request`](...order(1), { callbackEvent: 'testAttempt' });
      await pass();
      Comm.queuePutRequest(...order(2), urgent);
      await stored();
      for (let i = 0; i < 3; i++) await pass();
      expect([paths(), heard]).toEqual([
        ['1', '2', '1'],
        ['sent 200', 'sent 200'],
      ]);
      expect(sent[2]).toEqual(sent[0]);
    },
  );

  test('is tried again at once after 15 and 30 seconds without an answer, and dead connections are closed', async () => {
    answers.push(...Array(15).fill(SILENCE));
    Comm.queuePutRequest(...order(1), urgent);
    await pass();
    for (const [index, time] of [15_000, 30_000, 60_000].entries()) {
      await pass(time - 1);
      expect(heard).toHaveLength(index);
      await pass(1);
      expect(heard).toHaveLength(index + 1);
      await pass();
    }
    const round = 'PUT HEAD HEAD HEAD HEAD HEAD HEAD';
    const methods = () => sent.map(({ method }) => method).join(' ');
    expect(methods()).toBe([round, round, round].join(' '));
    await pass(30_000);
    expect([methods(), heard.at(-1)]).toEqual([[round, round, round, 'PUT'].join(' '), 'sent 200']);
  });
});

describe('a message that the server refuses for good makes way, and the crew learns of it', () => {
  test.for([
    { title: 'by its status', refusals: [[500, '{"Status":500,"Message":"Order closed"}']], waits: [] },
    {
      title: 'as a bad request, four times',
      refusals: Array(4).fill([400, '{"Message":"Order closed"}']),
      waits: Array(3).fill(30_000),
    },
    {
      title: 'as taken, ten times in its own words',
      refusals: Array(10).fill([409, '{"Status":409,"Message":"Order closed"}']),
      waits: Array(9).fill(121_000),
    },
  ] as { title: string; refusals: [number, string][]; waits: number[] }[])('$title', async ({ refusals, waits }) => {
    expectError('Comm.onSendFailure - ');
    answers.push(...refusals);
    const refused: string[] = [];
    const release = Comm.on('messageRefused', ({ data }) => refused.push(data.url));
    Comm.queuePutRequest(...order(4711));
    Comm.queuePutRequest(...order(2));
    await pass();
    for (const wait of waits) await pass(wait);
    await pass();
    expect(heard).toEqual(['Not accepted: En route (4711). Order closed']);
    expect(refused).toEqual([order(4711)[0]]);
    release();
    expect(paths()).toEqual([...refusals.map(() => '4711'), '2']);
  });

  test('as about an order that it says three times not to know, and with it all else that was done there', async () => {
    expectError('Comm.onSendFailure - Status=404');
    const unknown: [number, string] = [404, '{"Status":404,"Message":"Withdrawn"}'];
    answers.push(unknown, unknown, unknown, 200, unknown, 200, unknown);
    for (const number of [4712, 2, 4712, 3, 4]) Comm.queuePutRequest(...order(number));
    for (const wait of [25, 30_025, 60_025, 25, 25, 25, 25]) await pass(wait);
    expect(paths()).toEqual(['4712', '4712', '4712', '2', '4712', '3', '4']);
    expect([heard, Queue.allCount()]).toEqual([Array(2).fill('Not accepted: En route (4712). Withdrawn'), 1]);
  });

  test('but not where the server says something else in between', async () => {
    const answer = (status: number): [number, string] => [status, JSON.stringify({ Status: status, Message: '' })];
    answers.push(answer(404), answer(404), answer(409), answer(404), answer(409), answer(404));
    Comm.queuePutRequest(...order(1));
    for (let i = 0; i < 7; i++) await pass(121_000);
    expect([paths(), heard]).toEqual([Array(7).fill('1'), []]);
  });

  test.for([
    { what: 'the network comes and goes', away: 4000, count: 9 },
    { what: 'the network is away for long', away: 600_000, count: 9 },
    { what: 'the device sleeps', asleep: 3_600_000, count: 2 },
  ])('but not while nobody could try again: $what', async ({ away = 0, asleep = 0, count }) => {
    let slept = 0;
    const { now } = performance;
    vi.spyOn(performance, 'now').mockImplementation(() => now.call(performance) + slept);
    onTestFinished(() => void vi.restoreAllMocks());
    for (const refusal of [400, [404, '{"Status":404,"Message":""}'] as [number, string]]) {
      answers.push(...Array(count).fill(refusal));
      Comm.queuePutRequest(...order(1));
      await pass();
      for (let i = 0; i < count; i++) {
        await pass(4000);
        Comm.setNetworkConnectivity(!away);
        Comm.stopTimer();
        await pass(away);
        slept += asleep;
        Comm.setNetworkConnectivity(true);
        Comm.restartTimer();
        await pass();
      }
      expect([heard, Queue.allCount()]).toEqual([[], 0]);
    }
    expect(sent).toHaveLength(2 * (count + 1));
  });

  test('as a request to the host, after 90 seconds: a passing failure must not undo a finished job', async () => {
    expectError('Comm.onSendFailure - Status=500');
    answers.push(500, 500, 500, 500);
    Comm.queuePostRequest(...order(1), { messageType: Queue.msgType.hostRequest });
    await pass();
    for (let i = 0; i < 3; i++) {
      expect(heard).toEqual([]);
      await pass(30_000);
    }
    expect([heard, Queue.allCount()]).toEqual([['Not accepted: En route (1)'], 0]);
  });

  test('or its sender, where that asked to be told', async () => {
    expectError('Comm.onSendFailure - Status=500');
    answers.push(500);
    Comm.queuePutRequest(...order(1), { callbackEvent: 'testAttempt', failureEvent: 'testRefusal' });
    await pass();
    expect([heard, Queue.allCount()]).toEqual([['refused 500', 'not sent 500'], 0]);
  });

  test('but never its sender alone where the request was bad', async () => {
    expectError('Comm.onSendFailure - bad request');
    answers.push(400, 400, 400, 400);
    Comm.queuePutRequest(...order(1), { failureEvent: 'testRefusal' });
    for (const wait of [25, 30_000, 30_000, 30_000]) await pass(wait);
    expect([heard, Queue.allCount()]).toEqual([['Not accepted: En route (1)'], 0]);
  });

  test('so it does not rely on a time to complete that the desk has not got', async () => {
    expectError('Comm.onSendFailure - Status=500');
    answers.push(500);
    ETC.updateETC('4711', null, 30);
    await pass();
    expect(heard).toEqual(['Not accepted: Time to complete (4711)']);
  });
});

describe('a refused credential', () => {
  test('ends the session and holds the queue, which goes on when it is told to', async () => {
    answers.push(401);
    Comm.queuePutRequest(...order(1));
    await pass();
    Comm.queuePutRequest(...order(2));
    await pass(1_000_000);
    expect([heard, paths()]).toEqual([['forced log-off'], ['1']]);
    Comm.restartTimer();
    for (let i = 0; i < 2; i++) await pass();
    expect(paths()).toEqual(['1', '1', '2']);
  });

  test('drops the message only when the server has accepted a new sign-in in between', async () => {
    expectError('Comm.onSendFailure - Status=403');
    answers.push(401, 401, 403);
    Comm.queuePutRequest(...order(1));
    await pass();
    Comm.restartTimer();
    await pass();
    expect([heard.splice(0), Queue.allCount()]).toEqual([['forced log-off', 'forced log-off'], 1]);
    Comm.signInAccepted();
    Comm.restartTimer();
    await pass();
    expect([heard, Queue.allCount()]).toEqual([['Not accepted: En route (1)'], 0]);
  });

  describe('that another sign-in did not help', () => {
    const refusals = (...orders: number[]) => orders.map((number) => `Not accepted: En route (${number})`);

    /** The first message has ended the session, and is refused once more in the next one. */
    async function refuseAgain(): Promise<void> {
      await pass();
      Comm.signInAccepted();
      Comm.restartTimer();
      await pass();
    }

    beforeEach(() => expectError('Comm.onSendFailure - Status=40'));

    test('drops what is refused right behind it, too, and what the server accepts arrives', async () => {
      answers.push(403, 403, 403, 401, 200, 403);
      for (const number of [1, 2, 3, 4, 5]) Comm.queuePutRequest(...order(number));
      await refuseAgain();
      for (let i = 0; i < 4; i++) await pass();
      expect(paths()).toEqual(['1', '1', '2', '3', '4', '5']);
      expect(heard).toEqual(['forced log-off', ...refusals(1, 2), 'Not accepted: En route (3)', 'forced log-off']);
    });

    test.for([
      { what: 'an outage', answer: 503, end: () => pass(30_025) },
      { what: 'a bad request', answer: 400, end: () => pass(30_000) },
      {
        what: 'the loss of the network',
        end() {
          Comm.setNetworkConnectivity(false);
          Comm.setNetworkConnectivity(true);
        },
      },
      { what: 'an empty queue', isLast: true, end: () => pass() },
    ])('ends the session again after $what', async ({ answer, isLast, end }) => {
      answers.push(403, 403, ...(answer ? [answer] : []), 403);
      Comm.queuePutRequest(...order(1));
      if (!isLast) Comm.queuePutRequest(...order(2));
      await refuseAgain();
      if (answer) await pass();
      await end();
      if (isLast) Comm.queuePutRequest(...order(2));
      await pass();
      expect([heard, Queue.allCount()]).toEqual([['forced log-off', ...refusals(1), 'forced log-off'], 1]);
    });
  });
});

test('a queue that cannot be read for once goes on with the next message', async () => {
  expectError('Comm.doSend - Error on queue peek');
  vi.spyOn(Queue, 'peek').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  for (const number of [1, 2]) {
    Comm.queuePutRequest(...order(number));
    await pass();
  }
  await pass();
  expect(paths()).toEqual(['1', '2']);
});

test('without a network nothing is sent; its return sends what waits', async () => {
  Comm.setNetworkConnectivity(false);
  Comm.queuePutRequest(...order(1));
  await pass(1_000_000);
  expect(sent).toEqual([]);
  Comm.setNetworkConnectivity(true);
  Comm.restartTimer();
  await pass();
  expect(paths()).toEqual(['1']);
});

test('new messages never overtake those that wait, also after the numbers began anew', async () => {
  Comm.setNetworkConnectivity(false);
  for (const number of [1, 2]) Comm.queuePutRequest(...order(number));
  Queue.resetSequence();
  Comm.queuePutRequest(...order(3));
  Comm.setNetworkConnectivity(true);
  Comm.restartTimer();
  for (let i = 0; i < 3; i++) await pass();
  expect(paths()).toEqual(['1', '2', '3']);
});

test('a stored message follows the switch to another protocol, but not to another server', async () => {
  const addresses: string[] = [];
  const original = globalThis.fetch;
  globalThis.fetch = async (url) => {
    addresses.push(new URL(String(url)).origin);
    return new Response();
  };
  Comm.queuePutRequest(...order(1));
  Comm.queuePutRequest('http://other:80/ZVWeb/resources/orders/2/state', '{}');
  setHostUrl('server', '80', 'https');
  for (let i = 0; i < 2; i++) await pass();
  globalThis.fetch = original;
  expect(addresses).toEqual(['https://server:80', 'http://other']);
});

test('when the queue is emptied, the answer under way changes nothing, and new messages are sent', async () => {
  let answer = (_: Response) => {};
  answers.push(new Promise((resolve) => (answer = resolve)));
  Comm.queuePutRequest(...order(1), { callbackEvent: 'testAttempt' });
  Comm.queuePutRequest(...order(2));
  await pass();
  const release = Comm.holdQueue();
  await getStore('MessageLoStore').clearAllData('');
  await pass(1000);
  release();
  Comm.queuePutRequest(...order(3));
  await pass();
  answer(new Response());
  for (let i = 0; i < 2; i++) await pass();
  expect([paths(), heard]).toEqual([['1', '3'], []]);
});

describe('a photo', () => {
  const photo = { FilePath: 'UploadAttachment/pole.jpg' };
  const queue = (options: QueueOptions = { failureEvent: 'testRefusal' }) =>
    Comm.queuePutRequest(`${SERVER}/Vuv/upload`, photo, {
      ...options,
      callbackEvent: 'testAttempt',
      messageType: Queue.msgType.formAttachment,
    });
  const exists = () => files.size(photo.FilePath).then(Boolean, () => false);
  /** Reading a file takes real time. */
  const until = (condition: () => boolean | Promise<boolean>) =>
    vi.waitFor(async () => expect(await condition()).toBe(true), { interval: 1 });

  /** Reading and removing files takes no time. */
  const hurryFiles = async () => {
    const bytes = await files.readBytes(photo.FilePath);
    vi.spyOn(files, 'readBytes').mockResolvedValue(bytes);
    vi.spyOn(files, 'remove').mockResolvedValue();
    onTestFinished(() => void vi.restoreAllMocks());
  };

  beforeEach(() => files.write(photo.FilePath, 'image'));

  test('is offered first, then sent, and leaves the device with its message', async () => {
    answers.push(503);
    queue();
    await pass();
    await until(() => sent.length === 1);
    await pass(30_025);
    await until(() => heard.includes(`removed ${photo.FilePath}`));
    expect(sent.map(({ method }) => method)).toEqual(['HEAD', 'HEAD', 'PUT']);
    expect(new TextDecoder().decode(sent[2]!.body as Uint8Array)).toBe('image');
    expect([heard, await exists(), Queue.allCount()]).toEqual([['sent 200', `removed ${photo.FilePath}`], false, 0]);
  });

  test('that has arrived keeps its file until the removal of its message is stored', async () => {
    const remove = vi.spyOn(files, 'remove').mockImplementationOnce(async () => void heard.push('file'));
    onTestFinished(() => remove.mockRestore());
    onTestFinished(Queue.on('messageDequeued', () => heard.push('message')));
    queue();
    await pass();
    await until(() => heard.length === 4);
    expect(heard).toEqual(['sent 200', 'message', 'file', `removed ${photo.FilePath}`]);
  });

  test('that the server refuses stays on the device', async () => {
    expectError('Comm.onSendFailure - Status=413');
    answers.push(200, 413);
    queue();
    await pass();
    await until(() => heard.length === 2);
    expect([heard, await exists(), Queue.allCount()]).toEqual([['refused 413', 'not sent 413'], true, 0]);
  });

  test('that counts as a bad request is refused only after 90 seconds, however often it is tried', async () => {
    expectError('Comm.onSendFailure - Status=400');
    /** Each try reads the file. */
    const tried = async (count: number) => {
      await until(() => sent.filter(({ method }) => method === 'HEAD').length === count);
      await stored();
    };
    answers.push(...Array(5).fill(400));
    queue();
    await pass();
    await tried(1);
    Comm.queueGetRequest(`${SERVER}/7`);
    Comm.queuePutRequest(...order(2));
    // The crew taps Refresh.
    Comm.restartTimer();
    answers.unshift(200);
    await pass();
    await pass();
    await tried(2);
    for (const count of [3, 4, 5]) {
      expect(heard).toEqual([]);
      await pass(30_000);
      await tried(count);
    }
    await until(() => heard.length === 1);
    await pass();
    expect(heard).toEqual(['refused 400']);
    expect(sent.map(({ method }) => method).join(' ')).toBe('HEAD GET HEAD HEAD HEAD HEAD PUT');
  });

  describe('that the server fails to take', () => {
    /** What was sent since the last time: "A" and "B" are photos, numbers other messages. */
    const news = () =>
      sent
        .splice(0)
        .filter(({ method, path }) => method === 'HEAD' || !path.includes('upload'))
        .map(({ path, headers }) => headers.Photo ?? path.match(/\d+/)![0])
        .join('');

    beforeEach(async () => {
      await hurryFiles();
      answerToPhotos = 500;
      queue({ failureEvent: 'testRefusal', headers: { Photo: 'A' } });
      Comm.queuePutRequest(...order(1));
      queue({ failureEvent: 'testRefusal', headers: { Photo: 'B' } });
      Comm.queuePutRequest(...order(2));
      await pass();
      for (let i = 0; i < 2; i++) await pass(30_000);
      expect(news()).toBe('AAA');
      await pass(30_000);
      for (let i = 0; i < 3; i++) await pass();
      expect(news()).toBe('A12');
    });

    test('waits with what the crew has done, and goes behind it', async () => {
      answers.push(503);
      Comm.queuePutRequest(...order(3));
      queue({ headers: { Photo: 'C' } });
      await pass();
      answerToPhotos = 200;
      await pass(30_000);
      expect(news()).toBe('3');
      for (let i = 0; i < 6; i++) await pass();
      expect([news(), Queue.allCount()]).toEqual(['3BAC', 0]);
    });

    test('lets everything pass after 90 seconds, and all go once it takes one', async () => {
      await pass(30_000);
      await pass(10_000);
      Comm.queuePutRequest(...order(3));
      await pass();
      expect(news()).toBe('B3');
      await pass(30_000);
      answerToPhotos = 200;
      expect(news()).toBe('A');
      await pass(30_000);
      for (let i = 0; i < 4; i++) await pass();
      expect([news(), Queue.allCount()]).toEqual(['BA', 0]);
    });

    test.for([
      {
        what: 'without a network',
        async stayAway() {
          Comm.setNetworkConnectivity(false);
          Comm.stopTimer();
          await pass(3_600_000);
          Comm.setNetworkConnectivity(true);
        },
      },
      {
        what: 'of an outage',
        async stayAway() {
          answerToPhotos = 503;
          for (let i = 0; i < 6; i++) {
            Comm.stopTimer();
            await pass(600_000);
            const { length } = sent;
            Comm.restartTimer();
            await pass();
            await until(() => sent.length > length);
            await stored();
          }
          Comm.stopTimer();
          await pass(30_000);
          answerToPhotos = 500;
        },
      },
    ])(
      'is given up 15 minutes after its own first refusal, and the time $what does not count',
      async ({ stayAway }) => {
        expectError('Comm.onSendFailure - Status=500');
        await stayAway();
        /** Lets one photo have its next try. */
        const nextTry = async (time: number) => {
          const { length } = sent;
          await pass(time);
          await until(() => sent.length > length);
          await stored();
        };
        Comm.restartTimer();
        await nextTry(25);
        const heardAt: number[] = [];
        for (let minutes = 2; Queue.allCount(); minutes += 0.5) {
          const before = heard.length;
          await nextTry(30_000);
          if (heard.length === before) continue;
          heardAt.push(minutes);
          // The next one follows at once.
          await pass();
        }
        expect(heardAt).toEqual([15, 16.5]);
      },
    );
  });

  test.for([503, 0])('that gets %s for 90 seconds holds nothing up, and nobody reads "off line"', async (status) => {
    await hurryFiles();
    answerToPhotos = status;
    queue();
    Comm.queuePutRequest(...order(1));
    for (const wait of [25, 30_025, 60_025, 25]) await pass(wait);
    expect([paths(), Comm.isOutOfReach]).toEqual([[undefined, undefined, undefined, '1'], false]);
    await pass(90_000);
    expect([sent.length, Comm.isOutOfReach]).toEqual([5, false]);
    Comm.setNetworkConnectivity(false);
    answerToPhotos = 200;
    Comm.setNetworkConnectivity(true);
    Comm.restartTimer();
    for (let i = 0; i < 2; i++) await pass();
    expect(Queue.allCount()).toBe(0);
  });

  test('lets pass what the device asks by itself, and what the crew has done keeps its order', async () => {
    await hurryFiles();
    let end = (_: Response) => {};
    answers.push(200, new Promise((resolve) => (end = resolve)));
    Comm.queuePutRequest(...order(1));
    for (let i = 0; i < 2; i++) queue();
    Comm.queuePutRequest(...order(2));
    queue();
    await pass();
    await pass();
    // It can take long, and none would get through if each question ended it.
    Comm.queueGetRequest(`${SERVER}/3`);
    Comm.queueDeleteRequest(`${SERVER}/4`, '{}', { messageType: Queue.msgType.notification });
    Comm.queuePutRequest(...order(5));
    await pass();
    end(new Response());
    for (let i = 0; i < 9; i++) await pass();
    const steps = sent.filter(({ method }) => method !== 'HEAD').map(({ path }) => path.match(/\d|upload/)![0]);
    expect(steps.join(' ')).toBe('1 upload 3 4 upload 2 upload 5');
  });

  test('that the server would take shows that it still accepts this user', async () => {
    expectError('Comm.onSendFailure - Status=403');
    answers.push(403, 403, 200, 403);
    Comm.queuePutRequest(...order(1));
    queue();
    await pass();
    Comm.signInAccepted();
    Comm.restartTimer();
    for (let i = 0; i < 2; i++) await pass();
    await until(() => heard.length === 4);
    expect(heard).toEqual(['forced log-off', 'Not accepted: En route (1)', 'forced log-off', 'not sent 403']);
  });

  test('that a hotspot answers for with its sign-in page waits', async () => {
    const page: [number, string] = [200, '<html>'];
    answers.push(200, page, page);
    queue();
    await pass();
    await until(() => heard.length === 1);
    expect([heard, await exists(), Queue.allCount()]).toEqual([['not sent 0'], true, 1]);
  });

  test.for([
    { moment: 'is read', begun: [] },
    { moment: 'is announced', begun: ['HEAD'] },
    { moment: 'is sent', begun: ['HEAD', 'PUT'] },
  ])('makes way for what is urgent while it $moment, and begins again', async ({ begun }) => {
    const bytes = await files.readBytes(photo.FilePath);
    let read = () => {};
    const reading = new Promise<void>((resolve) => (read = resolve));
    vi.spyOn(files, 'readBytes').mockImplementationOnce(() => reading.then(() => bytes));
    if (begun.length) {
      read();
      answers.push(...begun.slice(1).map(() => 200), SILENCE);
    }
    queue();
    await pass();
    await until(() => sent.length === begun.length);
    Comm.queuePutRequest(...order(2), { priority: PRIORITY.high });
    await stored();
    read();
    for (let i = 0; i < 3; i++) await pass();
    await until(() => heard.length === 2);
    expect(sent.map(({ method }) => method)).toEqual([...begun, 'PUT', 'HEAD', 'PUT']);
    expect([paths()[begun.length], heard]).toEqual(['2', ['sent 200', `removed ${photo.FilePath}`]]);
  });

  test('that can no longer be read holds nobody up, and the crew learns of it', async () => {
    expectError('Comm.onFileGetFailure on file: UploadAttachment/pole.jpg');
    expectError('stays on the device');
    await files.remove(photo.FilePath);
    queue({});
    Comm.queuePutRequest(...order(2));
    await pass();
    await until(() => heard.length === 2);
    await pass();
    expect([heard, paths()]).toEqual([['Not accepted: Photo', `removed ${photo.FilePath}`], ['2']]);
  });
});
