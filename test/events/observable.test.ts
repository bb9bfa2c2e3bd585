import { Observable } from 'framework/events/Observable';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';

class Source extends Observable {
  declare readonly events: { moved: [from: number, to: number]; stopped: [] };
}

describe('listeners', () => {
  const calls: string[] = [];
  const note = (text: string) => () => calls.push(text);
  let source: Source;

  beforeEach(() => {
    vi.useFakeTimers();
    calls.length = 0;
    source = new Source();
  });
  afterEach(() => vi.useRealTimers());

  test('run at once, in the order of subscription, those marked last at the end', () => {
    source.on('moved', note('last'), { last: true });
    source.on('moved', (from, to) => calls.push(`${from}-${to}`));
    source.once('moved', note('once'));
    source.fire('moved', 1, 2);
    source.fire('moved', 3, 4);
    expect(calls).toEqual(['1-2', 'once', 'last', '3-4', 'last']);
  });

  test('that fail are logged and leave the others alone', async () => {
    expectError('Source.stopped - caught with following exception: Error: now');
    expectError('Error: later');
    source.on('stopped', () => {
      throw new Error('now');
    });
    source.on('stopped', () => Promise.reject(new Error('later')));
    source.on('stopped', note('next'));
    source.fire('stopped');
    await vi.runAllTimersAsync();
    expect(calls).toEqual(['next']);
  });

  test('that have left are not called, not even later in the same call', () => {
    let leave = () => {};
    source.on('stopped', () => leave());
    leave = source.on('stopped', note('left'));
    source.on('stopped', note('delayed'), { delay: 10 })();
    source.fire('stopped');
    vi.runAllTimers();
    expect(calls).toEqual([]);
  });

  test('can come late, or once for a burst with its last payload', () => {
    source.on('moved', (from) => calls.push(`delayed ${from}`), { delay: 100 });
    source.on('moved', (from) => calls.push(`buffered ${from}`), { buffer: 50 });
    source.fire('moved', 1, 0);
    vi.advanceTimersByTime(40);
    source.fire('moved', 2, 0);
    vi.advanceTimersByTime(200);
    expect(calls).toEqual(['buffered 2', 'delayed 1', 'delayed 2']);
  });

  test('hear nothing while events are held, and the waiting ones once every hold is released', () => {
    source.on('moved', (from) => calls.push(String(from)));
    const first = source.suspendEvents('queue');
    const second = source.suspendEvents('queue');
    source.fire('moved', 1, 0);
    first();
    first();
    source.fire('moved', 2, 0);
    expect(calls).toEqual([]);
    second();
    expect(calls).toEqual(['1', '2']);
    const drop = source.suspendEvents('drop');
    source.fire('moved', 3, 0);
    drop();
    expect(calls).toEqual(['1', '2']);
  });
});
