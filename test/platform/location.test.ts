/*
 * Checks how the module answers requests for a position, what it keeps as the last fix and what
 * its listeners hear. The position is set through the debugging protocol, except in the test of
 * the time limit, which replaces the browser's call and the clock. The module is not reset between
 * tests, so their order matters: the first needs a module without a fix, and later ones build on
 * the fix it leaves.
 */
import { location as position } from 'platform/Location';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { browser } from './browser';

/**
 * Fixes go in as numbers and errors as text, in one list that also shows their order.
 */
const events: unknown[] = [];
position.onFix(({ latitude }) => events.push(latitude));
position.onError(({ kind, message }) => events.push(`${kind}: ${message}`));

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  events.length = 0;
});
afterAll(() => browser('Emulation.clearGeolocationOverride'));

test('gives a fresh fix when asked, and keeps it as the last one', async () => {
  expect(position.lastFix).toBeUndefined();
  await browser('Emulation.setGeolocationOverride', { latitude: 45.5, longitude: -73.6, accuracy: 8 });
  const fix = { latitude: 45.5, longitude: -73.6, altitude: null, accuracy: 8, altitudeAccuracy: null };
  expect(await position.requestFix()).toEqual(fix);
  expect(position.lastFix).toEqual(fix);
  await browser('Emulation.setGeolocationOverride', { latitude: 45.6, longitude: -73.6, accuracy: 8 });
  // A change of position does not touch the last fix until someone asks.
  expect(position.lastFix).toEqual(fix);
  expect((await position.requestFix())!.latitude).toBe(45.6);
  expect(events).toEqual([45.5, 45.6]);
});

test('answers with nothing when there is no position, and keeps the last one', async () => {
  const { lastFix } = position;
  // Without coordinates the browser reports that no position is available.
  await browser('Emulation.setGeolocationOverride');
  expect(await position.requestFix()).toBeUndefined();
  expect(position.lastFix).toBe(lastFix);
  expect(events).toHaveLength(1);
});

test('answers after 15 seconds while the browser still asks for permission, and takes what comes later', async () => {
  vi.useFakeTimers();
  // The browser never answers here. Its own time limit does not run while it asks for permission,
  // so the module needs a timer of its own.
  const ask = vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockReturnValue();
  const answers: unknown[] = [];
  position.requestFix().then((fix) => answers.push(fix));
  await vi.advanceTimersByTimeAsync(14_999);
  expect(answers).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(answers).toEqual([undefined]);
  const [succeed, fail] = ask.mock.calls[0]!;
  // The request has already ended, so this late timeout adds no second error. The late fix still
  // becomes the last one and reaches the listeners.
  fail!({ code: 3, message: 'Timeout expired' } as GeolocationPositionError);
  succeed({ coords: { latitude: 1 } } as GeolocationPosition);
  expect(position.lastFix!.latitude).toBe(1);
  expect([answers, events]).toEqual([[undefined], ['timeout: No position within 15 seconds', 1]]);
});

test('follows the device as soon as that is allowed', async () => {
  // The permission is set for a browser context, so the one that this page belongs to is looked
  // up.
  const { browserContextId } = (await browser('Target.getTargetInfo')).targetInfo;
  const allow = (setting: string) =>
    browser('Browser.setPermission', { permission: { name: 'geolocation' }, setting, browserContextId });
  await browser('Emulation.setGeolocationOverride', { latitude: 45.7, longitude: -73.6, accuracy: 8 });
  await allow('denied');
  position.follow();
  await expect.poll(() => events).toEqual([expect.stringMatching('^denied')]);
  // `follow` is not called again, so the module itself has to notice the change.
  await allow('granted');
  await expect.poll(() => events.at(-1)).toBe(45.7);
});
