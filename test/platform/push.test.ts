/*
 * Tests the push socket, first against the running server and then against a stubbed WebSocket on
 * a fake clock. The handlers registered at the top collect what arrives in messages, errors and
 * misses, which the tests read. The two arrays are emptied before each test, while misses runs on,
 * so a later test compares it with an earlier value.
 */
import { push } from 'platform/Push';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CrewClient } from '../backoffice/CrewClient';
import { Desk } from '../backoffice/Desk';
import { lines } from '../support/setup';
import { browser } from './browser';

const desk = new Desk(location.origin);
const sessionKey = await new CrewClient(location.origin, 'crew1').sessionKey();
const messages: any[] = [];
const errors: string[] = [];
/** How often the client was woken because it may have missed a call, as with each new connection. */
let misses = 0;
push.onMessage((data) => (data ? messages.push(data) : misses++));
push.onError((message) => errors.push(message));

const start = (user: string, sessionKey: string) =>
  push.startSocket(location.hostname, location.port, encodeURIComponent(encodeURIComponent(user)), sessionKey, false);

/** The sockets that the server has admitted or refused, by their status. */
const sockets = async () =>
  (await desk.requests()).filter(({ path }) => path === '/ZVWeb/push').map((one) => one.status);

beforeEach(async () => {
  // Emptied in place, because the handlers keep adding to these same arrays.
  messages.length = errors.length = 0;
  await desk.reset();
});
afterEach(() => {
  // The socket stops while the clock that it was started under is still in place.
  push.stopSocket();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('the server wakes the client, also after the network was away, until the socket is stopped', async () => {
  start('crew1', sessionKey);
  await expect.poll(sockets).toEqual([101]);
  // A throughput of -1 sets no limit, so only offline differs between the two calls.
  const state = { latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
  await browser('Network.overrideNetworkState', { ...state, offline: true });
  await browser('Network.overrideNetworkState', { ...state, offline: false });
  await expect.poll(sockets).toEqual([101, 101]);
  await desk.notify('crew1', 'ORDER', '4711', 'MOD');
  await expect.poll(() => messages).toEqual([expect.objectContaining({ CorrelationKey: '4711' })]);
  // One miss for each of the two connections: the first, and the one after the network came back.
  expect(misses).toBe(2);
  push.stopSocket();
  // This change falls into the time without a socket. The next connection doesn't bring it, so
  // messages still holds 4711 alone.
  await desk.notify('crew1', 'ORDER', '4712', 'MOD');
  start('crew1', sessionKey);
  await expect.poll(sockets).toHaveLength(3);
  expect(messages).toHaveLength(1);
  expect(lines.filter(({ message }) => message.includes(sessionKey))).toEqual([]);
});

test('the server refuses a wrong key', async () => {
  start('crew1', 'wrong');
  await expect.poll(() => errors).toEqual(['The server refused the push socket']);
  expect(await sockets()).toEqual([4401]);
});

interface Connection {
  onopen(): void;
  onmessage(event: { data: string }): void;
  onclose(event: { code: number }): void;
}

/** Starts a socket without a server. Gives its connections, the latest of them last. */
function startAlone(): Connection[] {
  const opened: Connection[] = [];
  class Socket implements Connection {
    onopen = () => {};
    onmessage = () => {};
    onclose = () => {};
    constructor() {
      // Each socket registers itself, so the length of the list counts the attempts to connect.
      opened.push(this);
    }
    send() {}
    close() {}
  }
  // Both stubs come before the start, so that the socket is of the fake class and its timers run
  // on the fake clock.
  vi.stubGlobal('WebSocket', Socket);
  vi.useFakeTimers();
  start('crew1', sessionKey);
  return opened;
}

test('a socket without a message for 5 minutes is opened anew, and the client looks what it has missed', () => {
  const opened = startAlone();
  const before = misses;
  const state = () => [opened.length, misses - before];
  // The network lets no socket through.
  vi.advanceTimersByTime(300_000);
  expect(state()).toEqual([2, 1]);
  opened.at(-1)!.onopen();
  // A message starts the 5 minutes anew: 299 seconds before it and 299 after it pass without
  // another socket, and one more second makes 300.
  vi.advanceTimersByTime(299_000);
  opened.at(-1)!.onmessage({ data: '{}' });
  vi.advanceTimersByTime(299_000);
  expect(state()).toEqual([2, 2]);
  vi.advanceTimersByTime(1000);
  expect(state()).toEqual([3, 3]);
  push.stopSocket();
  vi.advanceTimersByTime(300_000);
  expect(state()).toEqual([3, 3]);
});

test('a lost socket is opened again, after longer and longer', async () => {
  const opened = startAlone();
  /** Seconds until the client tries again. */
  const retry = () => {
    // Copied before the close, so that the loop notices when a further socket has been added.
    const { length } = opened;
    const lost = Date.now();
    opened.at(-1)!.onclose({ code: 1006 });
    while (opened.length === length) vi.advanceTimersByTime(1000);
    return (Date.now() - lost) / 1000;
  };
  // The wait doubles from 1 second and stays at 60, where 64 would have come next.
  expect(Array.from({ length: 8 }, retry)).toEqual([1, 2, 4, 8, 16, 32, 60, 60]);
  opened.at(-1)!.onopen();
  vi.advanceTimersByTime(61_000);
  expect([retry(), retry()]).toEqual([1, 2]);
});

test('a refused socket is opened again each minute, for on a bad line the greeting can come late', () => {
  const opened = startAlone();
  const counts = Array.from({ length: 3 }, () => {
    opened.at(-1)!.onclose({ code: 4401 });
    // Nothing happens for 59 seconds and a socket opens with the 60th. The wait doesn't grow from
    // one refusal to the next.
    vi.advanceTimersByTime(59_000);
    const early = opened.length;
    vi.advanceTimersByTime(1000);
    return [early, opened.length];
  });
  expect(counts).toEqual([
    [1, 2],
    [2, 3],
    [3, 4],
  ]);
});

test('the icon carries a count where it can', async () => {
  expect(await push.setBadge(3)).toBe(true);
  const { setAppBadge } = Navigator.prototype;
  // Plays a browser without badges. The method is put back by hand at the end, since no hook here
  // does it.
  Reflect.deleteProperty(Navigator.prototype, 'setAppBadge');
  expect(await push.setBadge(3)).toBe(false);
  Navigator.prototype.setAppBadge = setAppBadge;
});
