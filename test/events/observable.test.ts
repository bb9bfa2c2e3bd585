/*
 * Checks how `Observable` calls its listeners, in which order and what happens when they fail,
 * leave or are silenced, and how `afterBurst` holds a listener back until the events pause. Each
 * test subscribes to a fresh `Source`, fires, and compares `calls`; delays pass only when the
 * faked timers are moved.
 */
import { afterBurst } from 'framework/events/afterBurst';
import { Observable } from 'framework/events/Observable';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';

class Source extends Observable {
  /**
   * `declare` gives the types of the events and their payloads without creating a field at run
   * time.
   */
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
    // Set once both have subscribed, so that the first listener removes the second while the event
    // is under way.
    leave = source.on('stopped', note('left'));
    source.fire('stopped');
    expect(calls).toEqual([]);
  });

  test('can wait for the end of a burst, and get its last payload', async () => {
    expectError('Source.moved - caught with following exception: Error: 2');
    const listener = afterBurst(50, (from: number) => {
      calls.push(String(from));
      throw new Error(String(from));
    });
    source.on('moved', listener);
    source.fire('moved', 1, 0);
    // Fired at 0 and at 40 ms, the burst ends 50 ms after the last event: nothing yet at 80, one
    // call with 2 at 90.
    await vi.advanceTimersByTimeAsync(40);
    source.fire('moved', 2, 0);
    await vi.advanceTimersByTimeAsync(40);
    expect(calls).toEqual([]);
    await vi.advanceTimersByTimeAsync(10);
    expect(calls).toEqual(['2']);
  });

  test('hear nothing of a silent change, but of what follows, also where the change fails', () => {
    source.on('moved', (from) => calls.push(String(from)));
    const change = () => {
      source.fire('moved', 1, 0);
      throw new Error('no room');
    };
    // The error reaches the caller, and the silence ends all the same, or 2 would not be heard.
    expect(() => source.silently(change)).toThrow('no room');
    source.fire('moved', 2, 0);
    expect(calls).toEqual(['2']);
  });
});
