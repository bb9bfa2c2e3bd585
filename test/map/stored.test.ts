/*
 * Checks how map tiles get onto the device, how long they stay and when they give way to other
 * data. The first test goes the whole way, from a finished refresh through the positions of orders
 * and activities to the requests at the desk; the later ones mostly give addresses straight to a
 * `TilesManager`. Results are read from two sides: `askedFor` tells what was requested and
 * `stored` what `TileIndex` holds. Both are emptied before each test, because many checks compare
 * complete lists or counts.
 */
import { app } from 'Mobile/app';
import type { MapLayerProvider } from 'Mobile/model/MapPropertiesModel';
import { getStore } from 'Mobile/store/getStore';
import { TileIndex } from 'Morlan/common/map/TileIndex';
import { TilesManager } from 'Morlan/common/map/TilesManager';
import { TilesOfWork } from 'Morlan/common/map/TilesOfWork';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { OfflineMap } from 'Morlan/mobile/logic/OfflineMap';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { deleteDB, openDB } from 'idb';
import { files } from 'platform/Files';
import type { LocationFacility } from 'platform/Location';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { desk } from '../configuration/sample';
import {
  activities,
  activity,
  answerActivities,
  answerDetails,
  details,
  emptyDevice,
  startOrders,
} from '../orders/support';
import { lines } from '../support/setup';
import { place } from './support';

const DAY = 24 * 3600 * 1000;
/** The server draws a hundred tiles for the first test alone. */
const PATIENCE = { timeout: 60_000 };
const MAP: MapLayerProvider = { name: 'Map', provider: 'OpenStreetMap', cache: true };

beforeAll(async () => {
  await startOrders();
  OfflineMap.start();
});
beforeEach(async () => {
  await desk.reset();
  await TileIndex.clear();
});
// Several tests replace the clock, the network state or the free space. Left in place, these would
// change the age of tiles or stop requests in the tests that follow.
afterEach(() => vi.restoreAllMocks());

/**
 * The tests take x from 100, 200, 250, 300 and 400, so their addresses do not overlap. The rows
 * that share 300 depend on the index being cleared in between.
 */
const tile = (x: number, look = 'map') => `${location.origin}/map/${look}/15/${x}/10500.png`;
const tiles = (first: number, count: number) => Array.from({ length: count }, (_, index) => tile(first + index));

/** Which of these the device has. */
async function stored(urls: readonly string[]): Promise<string[]> {
  // The index only tells what it lacks, so the answer is turned round; the result keeps the order
  // of `urls`.
  const missing = await TileIndex.findMissing(urls);
  return urls.filter((url) => !missing.includes(url));
}

/** Every tile that was asked for. */
async function askedFor(): Promise<string[]> {
  return (await desk.requests()).map(({ path }) => path).filter((path) => path.includes('.png'));
}

function begin(): TilesManager {
  const manager = new TilesManager();
  manager.start();
  return manager;
}

const keep = (url: string) => TileIndex.store(url, 'image/svg+xml', new TextEncoder().encode('<svg/>').buffer);

const at = ([PositionLatitude, PositionLongitude]: readonly unknown[]) => ({ PositionLatitude, PositionLongitude });

test('the streets of each order and activity are stored after the refresh, and of what gets a position later', async () => {
  await emptyDevice();
  const settings = getStore('MapPropertiesStore');
  settings.removeAll();
  // The list also holds an empty entry, which must do no harm, and a layer with `cache: false`, of
  // which no tile may be requested.
  settings.add({ providerList: [null!, MAP, { ...MAP, name: 'Satellite', cache: false }] });
  const pole = (number: number, position: readonly unknown[]) => {
    const { ActivityData, ...values } = activity(number);
    return { ...values, ActivityData: { BusinessRuleData: { ...ActivityData.BusinessRuleData, ...at(position) } } };
  };
  answerDetails(details('one', { data: at(place()) }));
  answerDetails(details('several', { activities: 2, data: at([0, 0]) }));
  // The order itself has no position, so its tiles can only come from its activities. Coordinates
  // given as text count as a position; null and a blank do not.
  answerActivities(activities('several', pole(1, place(1000).map(String)), pole(2, [null, ' '])));
  answerDetails(details('later'));
  const isRunning = vi.spyOn(TaskRefresh, 'isRunning', 'get').mockReturnValue(true);
  app.fire('taskRefreshComplete', true, []);
  // While a refresh is running the event must lead to no request. Absence cannot be polled for, so
  // the test waits a moment before it looks.
  await new Promise((done) => setTimeout(done, 300));
  expect(await askedFor()).toEqual([]);

  isRunning.mockReturnValue(false);
  app.fire('taskRefreshComplete', true, []);
  // Counts different tiles of one zoom level; the set keeps an address that is requested twice
  // from counting double.
  const atZoom = async (zoom: number) =>
    new Set((await askedFor()).filter((path) => path.startsWith(`/map/map/${zoom}/`))).size;
  // Two places are known so far, order 'one' and the first activity of 'several', with nine tiles
  // each at zoom 18. The order that gets its position later raises this from 18 to 27.
  await expect.poll(() => atZoom(18), PATIENCE).toBe(2 * 9);
  await expect.poll(() => atZoom(14), PATIENCE).toBe(64);
  Task.getOrderRecord('later')!.set(at(place(2000)));
  await expect.poll(() => atZoom(18), PATIENCE).toBe(3 * 9);
  Task.getOrderRecord('later')!.set({ JobCode: 'X' });
  expect((await askedFor()).every((path) => path.startsWith('/map/map/'))).toBe(true);
  await expect.poll(() => lines.some(({ message }) => message.startsWith('No tile of the map')), PATIENCE).toBe(true);
});

test('of the places that the crew passes, only the first one is stored', async () => {
  getStore('MapPropertiesStore').add({ providerList: [MAP] });
  // Nothing is fetched in this test: the spy only takes what `TilesOfWork` hands over, so that it
  // can be counted.
  const cacheTiles = vi.spyOn(TilesManager.prototype, 'cacheTiles').mockReturnValue();
  const isStored: boolean[] = [];
  for (const [latitude, longitude] of [place(3000), place(4000)]) {
    vi.spyOn(DevicePosition, 'getGeo').mockReturnValue({ lastFix: { latitude, longitude } } as LocationFacility);
    await TilesOfWork.request();
    // The argument need not be an array, so it is spread before its entries are counted.
    isStored.push([...cacheTiles.mock.lastCall![0]].length > 0);
  }
  expect(isStored).toEqual([true, false]);
});

test('only pictures are stored, and what does not exist is asked for once', async () => {
  const [missing, page, good] = tiles(100, 3) as [string, string, string];
  const path = (url: string) => new URL(url).pathname;
  await desk.fault({ path: path(missing), status: 404 });
  // A network that wants a login answers with status 200 and a page. The status alone would let
  // that page in as a tile.
  await desk.fault({ path: path(page), status: 200, body: '<p>Sign in to this network</p>' });
  const manager = begin();
  manager.cacheTiles([[missing, `${page}?key=secret`, good]]);
  await expect.poll(() => stored([`${page}?key=secret`, good]), PATIENCE).toHaveLength(2);
  manager.cacheTiles([[missing, good]]);
  // The first round asks for all three. The second names `missing` and `good`, but a 404 is not
  // tried again and `good` is stored. Only `page` is requested twice, since its first answer was
  // no picture. The query is cut off because the desk records it with the path.
  expect((await askedFor()).map((each) => each.split('?')[0])).toEqual([missing, page, good, page].map(path));
  expect((await TileIndex.read(good))!.type).toBe('image/svg+xml');
  expect(JSON.stringify(lines)).not.toContain('secret');
});

test('a tile is shown for 14 days, and replaced where there is a network', async () => {
  const [old, recent] = tiles(200, 2) as [string, string];
  const now = Date.now();
  // The age of a tile comes from the clock at the time of storing. So `old` is exactly 14 days of
  // age later on and due for replacement, while `recent` is one millisecond younger and is not.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now - 14 * DAY);
  await keep(old);
  clock.mockReturnValue(now - 14 * DAY + 1);
  await keep(recent);
  clock.mockReturnValue(now);
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const manager = begin();
  manager.cacheTiles([[old, recent]]);
  // Without a network the outdated tile stays, as there is nothing to put in its place.
  expect(await stored([old, recent])).toHaveLength(2);
  isOnline.mockReturnValue(true);
  // An empty list is enough: the call also renews what is out of date, here `old` alone.
  manager.cacheTiles([]);
  await expect.poll(askedFor, PATIENCE).toEqual([new URL(old).pathname]);
  await expect.poll(() => stored([old, recent]), PATIENCE).toHaveLength(2);
});

test('tiles that an earlier version has stored make way for new ones', async () => {
  const [present] = tiles(250, 1) as [string];
  await deleteDB('TilesDB');
  const earlier = await openDB('TilesDB', 1, {
    upgrade: (made) => void made.createObjectStore('tiles', { keyPath: 'url' }),
  });
  await earlier.put('tiles', { url: present, type: 'image/png', bytes: new ArrayBuffer(5) });
  // IndexedDB holds back an upgrade while a connection of the earlier version is open, so this one
  // must be closed before `TileIndex` opens the database.
  earlier.close();
  // The entry has the very address that is asked for and still must not be found.
  expect(await TileIndex.read(present)).toBeUndefined();
  await keep(present);
  expect(await (await TileIndex.read(present))!.text()).toBe('<svg/>');
});

// The rows enclose two limits. Stored tiles are kept with 150 MB free but not with 50, and new
// ones are fetched with 300 MB but not with 150. In the middle row the old tile therefore stays
// and the next one is not requested.
test.each([
  { room: 300, left: 1, asked: 1 },
  { room: 150, left: 1, asked: 0 },
  { room: 50, left: 0, asked: 0 },
])('with $room MB free, $left tiles stay and $asked more are fetched', async ({ room, left, asked }) => {
  const [present, next] = tiles(300, 2) as [string, string];
  await keep(present);
  const hasSpace = vi.spyOn(files, 'hasSpace').mockImplementation(async (bytes) => bytes <= room * 1024 * 1024);
  begin().cacheTiles([[next]]);
  // Both questions about space must have been put before the tiles are counted, or the middle row
  // could pass before anything was decided.
  await expect.poll(() => hasSpace.mock.calls.length).toBe(2);
  await expect.poll(() => stored([present, next])).toHaveLength(left + asked);
  expect(await askedFor()).toHaveLength(asked);
});

test("tiles make room for the crew's work", async () => {
  const [present, next] = tiles(400, 2) as [string, string];
  await keep(present);
  const manager = begin();
  const hasSpace = vi.spyOn(files, 'hasSpace').mockResolvedValue(true);
  // The event alone removes nothing: with enough space the tile stays, and only the second round,
  // without space, clears it.
  app.fire('allStored', false);
  await expect.poll(() => hasSpace.mock.calls.length).toBeGreaterThan(0);
  expect(await stored([present])).toEqual([present]);
  hasSpace.mockResolvedValue(false);
  app.fire('allStored', false);
  await expect.poll(() => stored([present])).toEqual([]);
  // Having given up its tiles, the manager must not fetch new ones, even though there is space
  // again. Otherwise it would soon fill what it has just freed.
  hasSpace.mockResolvedValue(true);
  manager.cacheTiles([[next]]);
  await new Promise((done) => setTimeout(done, 100));
  expect(await askedFor()).toEqual([]);
});
