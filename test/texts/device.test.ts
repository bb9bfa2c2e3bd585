/*
 * Checks what the client knows about its build and its position before, during and after the start
 * of the device. Version and DevicePosition keep their state from test to test, so the order
 * counts: the first two tests need a device that hasn't started, and the third one starts it.
 */
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Version } from 'Morlan/mobile/common/Version';
import { device } from 'platform/Device';
import { afterEach, expect, test, vi } from 'vitest';
import { expectError, lines } from '../support/setup';

afterEach(() => vi.restoreAllMocks());

test('before the device is ready the client knows its type and no position', async () => {
  expect(Version.appInfo).toEqual({ clientType: 14, platformType: 2 });
  expect([DevicePosition.getGeo(), DevicePosition.getGeoLatLong(), await DevicePosition.getGeoLocation()]).toEqual([
    undefined,
    {},
    null,
  ]);
});

test('an unreadable build file leaves what is known', async () => {
  expectError('Could not get app build info 404');
  // A 404 resolves the fetch instead of rejecting it, so the loader has to look at the status
  // itself to keep the known values.
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response('', { status: 404 }));
  await Version.loadAppInfoFromDisk();
  expect(Version.appInfo).toEqual({ clientType: 14, platformType: 2 });
});

test('the ready device gives the build', async () => {
  Version.start();
  await device.start();
  // The build arrives some time after the start, hence the repeated check. The version must
  // consist of five numbers joined by dots.
  await vi.waitFor(() =>
    expect(Version.appInfo).toMatchObject({
      clientType: 14,
      version: expect.stringMatching(/^\d+(\.\d+){4}$/),
      gitCommitId: expect.stringMatching(/^[0-9a-f]{9}$/),
    }),
  );
});

test('messages carry the last position, and none without one', async () => {
  DevicePosition.start();
  expect(DevicePosition.getGeoLatLong()).toEqual({});
  expect(lines.at(-1)!.message).toBe('getGeoLatLong: invalid lat [undefined] or long [undefined]');
  // Latitude 0 is a real position on the equator. A check for truthy values would wrongly treat it
  // as missing.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((found) =>
    found({ coords: { latitude: 0, longitude: 12.5, accuracy: 8 } } as GeolocationPosition),
  );
  expect(await DevicePosition.getGeoLocation()).toMatchObject({ latitude: 0, longitude: 12.5, accuracy: 8 });
  expect(DevicePosition.getGeoLatLong()).toEqual({ latitude: 0, longitude: 12.5 });
});
