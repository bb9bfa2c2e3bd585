/*
 * Checks how the map provider's component is downloaded and kept, and that a slow one does not
 * hold up a sign-in. The loader fetches it from the simulated server, and the kept component then
 * tells the address pattern of each layer. Log messages serve as evidence for refusals and for the
 * secrecy of the key.
 */
import { createStores } from 'Mobile/store/stores';
import { MapComponent } from 'Morlan/common/map/MapComponent';
import { LoginSynchronization } from 'Morlan/mobile/logic/LoginSynchronization';
import { loadMapProviderCode } from 'Morlan/mobile/logic/loadMapProviderCode';
import { settings } from 'data/settings';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { connect, desk } from '../configuration/sample';
import { lines } from '../support/setup';

const path = '/map/component.js';
const { signal } = new AbortController();
const urlOf = async (layer: string) => (await MapComponent.sourceOf(layer)).url;

beforeAll(connect);
beforeEach(async () => {
  await desk.reset();
  createStores();
});

test('the component is kept until another one comes, and its key stays secret', async () => {
  await loadMapProviderCode(signal);
  expect(await urlOf('satellite')).toBe('/map/satellite/{z}/{x}/{y}.png');
  await desk.fault({ path, status: 503 });
  await loadMapProviderCode(signal);
  // The failed download has not displaced the component that was there.
  expect(await urlOf('hybrid')).toBe('/map/names/{z}/{x}/{y}.png');
  expect(lines.filter(({ message }) => message.includes(settings.mapProviderKey))).toEqual([]);
});

test('a component that anybody on the way could have changed is not asked for', async () => {
  const address = vi.spyOn(settings, 'mapComponentUrl', 'get').mockReturnValue('http://provider.example/component.js');
  await loadMapProviderCode(signal);
  address.mockRestore();
  expect(lines.at(-1)!.message).toContain('by https only');
});

test('a sign-in does not wait long for the component alone', async () => {
  await desk.fault({ path, delay: 60_000 });
  // The real function is taken before the spy replaces it; otherwise the replacement would call
  // itself without end.
  const { setTimeout } = window;
  const waits: number[] = [];
  const clock = vi.spyOn(window, 'setTimeout').mockImplementation(((work: () => void, time = 0) => {
    waits.push(time);
    // Only the ten-second limit is cut short, so the test need not sit it out; other timers keep
    // their time.
    return setTimeout(work, time === 10_000 ? 0 : time);
  }) as typeof setTimeout);
  expect(await LoginSynchronization.execute()).toBeUndefined();
  clock.mockRestore();
  expect(waits.at(-1)).toBe(10_000);
});
