/*
 * Checks in which order, how many at a time and after what pauses a queue fetches map tiles. The
 * queue works through three functions handed to it, and the fetch given here stays open until the
 * test answers it, so a test can see exactly what is under way. Time is faked for timeouts alone
 * and moves only when a test waits. A typical round asks for tiles, looks at what is under way,
 * answers, and looks again.
 */
import { TileQueue } from 'Morlan/common/map/TileQueue';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** A queue whose requests wait until the test answers them. */
function start() {
  // A Map keeps the order of insertion, so the list of what is under way shows the order of the
  // requests.
  const underWay = new Map<string, (isDone: boolean) => void>();
  const work = {
    isHeld: vi.fn(() => false),
    findMissing: async (urls: readonly string[]) => urls.filter((url) => !url.startsWith('stored')),
    fetch: (url: string) => new Promise<boolean>((resolve) => underWay.set(url, resolve)),
  };
  const queue = new TileQueue(work);
  queue.start();
  // Even zero seconds are of use: the asynchronous variant lets waiting promises go on.
  const wait = (seconds = 0) => vi.advanceTimersByTimeAsync(seconds * 1000);
  return {
    work,
    queue,
    wait,
    underWay: () => [...underWay.keys()].join(' '),
    async ask(...lists: string[]) {
      for (const list of lists) queue.add(list.split(' '));
      queue.goOn();
      await wait();
    },
    /** Answers all requests: those for these tiles well, the others not. */
    async answer(good = '') {
      for (const [url, resolve] of [...underWay]) {
        // Removed before it is answered, so that a second try for the same tile appears as a new
        // entry.
        underWay.delete(url);
        resolve(good.split(' ').includes(url));
      }
      await wait();
    },
  };
}

function setNetwork(isOnline: boolean): void {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline);
  window.dispatchEvent(new Event(isOnline ? 'online' : 'offline'));
}

test('each tile that is missing is fetched once, four at a time', async () => {
  const { ask, answer, underWay } = start();
  await ask('a b stored1', 'b stored2', 'c d e');
  expect(underWay()).toBe('a b c d');
  await answer('a b c d');
  expect(underWay()).toBe('e');
  await answer('e');
  // a and e have been fetched already, so f alone is left.
  await ask('a e f');
  expect(underWay()).toBe('f');
});

test('a tile that fails is tried again when no other waits', async () => {
  const { ask, answer, underWay } = start();
  await ask('bad1 bad2 a b c d e f g');
  const tries: string[] = [];
  while (!tries.includes('g')) {
    tries.push(...underWay().split(' '));
    await answer('a b c d e f g');
  }
  // The two failures queue up behind the seven that had not been tried yet.
  expect(tries.slice(0, 9)).toEqual(['bad1', 'bad2', 'a', 'b', 'c', 'd', 'e', 'f', 'g']);
  expect([...tries.slice(9), underWay()].join(' ')).toContain('bad1 bad2');
});

test('a layer that never comes doesn’t keep the others waiting', async () => {
  const { ask, answer, underWay, wait } = start();
  const bad = Array.from({ length: 36 }, (_, index) => `bad${index}`).join(' ');
  await ask('a b', bad, 'c d', bad.replaceAll('bad', 'worse'), 'e f');
  const tries = new Set<string>();
  for (let pause = 0; pause < 5; pause++) {
    while (underWay()) {
      for (const url of underWay().split(' ')) tries.add(url);
      await answer('a b c d e f');
    }
    // Five seconds is the first pause after a run of failures; without it the queue would stay
    // idle here.
    await wait(5);
  }
  expect([...'abcdef'].filter((url) => !tries.has(url))).toEqual([]);
});

test('while nothing comes, pauses grow and fewer are tried, until one comes', async () => {
  const { ask, answer, underWay, wait } = start();
  await ask('a b c d');
  const tries: string[] = [];
  // After four failures two tiles are tried, then one at a time. The pause grows to 240 seconds
  // and stays there.
  for (const pause of [5, 15, 60, 120, 240, 240]) {
    await answer();
    await wait(pause - 1);
    expect(underWay()).toBe('');
    await wait(1);
    tries.push(underWay());
  }
  expect(tries).toEqual(['a b', 'c', 'd', 'a', 'b', 'c']);
  await answer('c');
  // One success raises the number from one to two, and the next pause is back at five seconds.
  expect(underWay()).toBe('d a');
  await answer();
  await wait(5);
  expect(underWay()).toBe('b');
});

test('in a window that has been removed, where no timer runs, a failure is the end', async () => {
  const { ask, answer, underWay } = start();
  await ask('a b');
  // The timer is accepted but never fires.
  vi.spyOn(window, 'setTimeout').mockReturnValue(0 as any);
  await answer();
  expect(underWay()).toBe('');
});

test('nothing is asked for without a network, nor in the first minute after its return', async () => {
  const { ask, answer, underWay, wait } = start();
  await ask('a b c d e');
  setNetwork(false);
  await answer();
  await wait(1000);
  expect(underWay()).toBe('');
  setNetwork(true);
  await wait(59);
  expect(underWay()).toBe('');
  await wait(1);
  // e comes first because it had not been tried; the failed ones follow, up to four in all.
  expect(underWay()).toBe('e a b c');
});

test('the queue waits for whoever needs the line', async () => {
  const { work, ask, answer, underWay } = start();
  await ask('a b c d e');
  work.isHeld.mockReturnValue(true);
  await answer('a b c d');
  expect(underWay()).toBe('');
  work.isHeld.mockReturnValue(false);
  // Without lists this only calls goOn, upon which the queue looks again whether it is held.
  await ask();
  expect(underWay()).toBe('e');
});
