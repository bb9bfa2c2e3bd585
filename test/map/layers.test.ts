/*
 * Checks the layers of the map in a real page: which of them can be made from their settings, how
 * the crew chooses between them, and where their tiles come from. Tests put a list of layers into
 * the store, show the map, and read the result from the images and controls in the document. The
 * simulated server can fail or delay tiles, and the index on the device can hold tiles under their
 * addresses. Servers, timers and spies are put back after each test.
 */
import { app } from 'Mobile/app';
import type { MapLayerProvider } from 'Mobile/model/MapPropertiesModel';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { MapComponent } from 'Morlan/common/map/MapComponent';
import { sourceOf } from 'Morlan/common/map/providers';
import { TileIndex } from 'Morlan/common/map/TileIndex';
import { text } from 'Morlan/mobile/common/Localization';
import { settings } from 'data/settings';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { connect, desk } from '../configuration/sample';
import { lines } from '../support/setup';
import { place, startMap } from './support';

const servers = settings.tileServers;
beforeAll(connect);
beforeEach(() => desk.reset());
afterEach(() => {
  settings.tileServers = servers;
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Shows a map with these layers once they are there. */
async function show(...providerList: MapLayerProvider[]) {
  // New stores each time, so a second call within a test starts with just the layers given to it.
  createStores();
  const store = getStore('MapPropertiesStore');
  store.removeAll();
  store.add({ providerList });
  await store.sync();
  const { view, device, show } = await startMap();
  device.moveTo(place());
  show();
  // The control is awaited only where there is a choice of layers.
  if (providerList.length > 1) await expect.poll(toggle).toBeTruthy();
  return view;
}

/**
 * Gives null until the control is there, which is what the polling above relies on.
 */
const toggle = () => document.querySelector<HTMLElement>('.leaflet-control-layers-toggle')!;
const choices = () => [...document.querySelectorAll<HTMLElement>('.leaflet-control-layers label')];
const names = () => choices().map(({ textContent }) => textContent.trim());
const isOpen = () => choices()[0]!.checkVisibility();
/** Whose tiles are drawn. */
const looks = () => {
  const tiles = [...document.querySelectorAll<HTMLImageElement>('.leaflet-tile')];
  // Cuts off zoom, column, row and ending, so that the many tiles of a layer shrink to one entry
  // such as /map/names after the origin.
  return [...new Set(tiles.map(({ src }) => src.replace(/\/\d+\/\d+\/\d+\.png$/, '')))].sort();
};
const look = (name: string) => `${location.origin}/map/${name}`;

// A name is a provider, with a variant after a dot. An unknown variant is refused for
// OpenStreetMap but accepted for OpenCycleMap, and OpenWeatherMap is refused without one.
test.each([
  { name: 'OpenStreetMap', source: { url: `${location.origin}/tiles/{z}/{x}/{y}.png` } },
  { name: 'OpenStreetMap.DE', source: { url: 'https://de.example/tiles/osmde/{z}/{x}/{y}.png' } },
  { name: 'OpenStreetMap.BlackAndWhite', failure: 'No such provider (OpenStreetMap)' },
  { name: 'OpenStreetMap.Foo', failure: 'No such name in provider (Foo)' },
  { name: 'OpenCycleMap.Foo', source: { url: 'https://{s}.cycle.example/cycle/{z}/{x}/{y}.png' } },
  { name: 'Esri.WorldTerrain', source: { options: { variant: 'World_Terrain_Base', maxZoom: 13 } } },
  { name: 'OpenWeatherMap', failure: 'No such provider (OpenWeatherMap)' },
  { name: 'OpenWeatherMap.Rain', source: { options: { opacity: 0.5 } } },
  { name: 'Nokia.normalDay', failure: 'No such provider (Nokia)' },
])('the tiles of $name', ({ name, source, failure }) => {
  // A variant can have a server of its own, as OpenStreetMap.DE does, and a server given as a path
  // is completed with the origin of the page.
  settings.tileServers = {
    OpenStreetMap: '/tiles',
    'OpenStreetMap.DE': 'https://de.example',
    OpenCycleMap: 'https://{s}.cycle.example',
    Esri: 'https://esri.example',
    OpenWeatherMap: 'https://weather.example',
  };
  // Only the parts named in the table are compared, as some rows give an address and others just
  // options.
  if (failure) expect(() => sourceOf(name)).toThrow(failure);
  else expect(sourceOf(name)).toMatchObject(source!);
});

test('layers that cannot be made are left out, and the crew is told once that the component is missing', async () => {
  // An image with a handler, a script link and an ordinary link: of these only the last may
  // survive as markup, as the end of the test shows.
  const attribution =
    '<img src="x" onerror="alert(1)">Town & <a href="javascript:alert(1)">a</a> <a href="https://b/">b</a>';
  await show(
    { name: 'Satellite', provider: 'MapQuest.Satellite' },
    { name: 'Names', provider: 'MapQuest.Hybrid', overlay: true },
    { name: 'Unknown', provider: 'Nowhere' },
    { name: 'Nameless' } as MapLayerProvider,
    null!,
    { name: 'Own<b>Map.New', provider: 'OpenStreetMap', options: { attribution } },
    { name: 'Map', provider: 'OpenStreetMap' },
  );
  expect(names()).toEqual(['Own<b>Map: New', text('Map')]);
  await expect.poll(looks).toEqual([look('map')]);
  // One message, although two layers need the component.
  expect([...document.querySelectorAll('.m-map-error')].map(({ textContent }) => textContent)).toEqual([
    text('MapUnavailableError'),
  ]);
  // The two layers of the component, the unknown provider, the missing provider and the null entry
  // make five. None of them keeps the last two layers from appearing.
  expect(lines.filter(({ message }) => message.startsWith('Map Provider Exception')).length).toBe(5);
  expect(document.querySelector('.leaflet-control-attribution')!.innerHTML).toBe(
    'Town &amp; a <a href="https://b/" target="_blank" rel="noopener">b</a>',
  );
});

test("the provider's component adds its layers, and reaches nothing else", async () => {
  // The code reports what it can see through the attribution, the one text of its own that reaches
  // the page. Two times undefined there means that neither document nor fetch was within its
  // reach.
  await MapComponent.store(`
    var reached = typeof document + typeof fetch;
    registerMapLayers({
      satellite: { url: '/map/satellite/{z}/{x}/{y}.png', options: { attribution: reached } },
      hybrid: { url: '/map/names/{z}/{x}/{y}{r}.png' }
    });`);
  await show(
    { name: 'Map', provider: 'OpenStreetMap' },
    { name: 'Names', provider: 'MapQuest.Hybrid', overlay: true },
    { name: 'Satellite', provider: 'MapQuest.Satellite' },
  );
  expect(isOpen()).toBe(false);
  toggle().click();
  expect(isOpen()).toBe(true);
  // For a moment the control takes no choice: the tap that opened it could be one.
  await new Promise((done) => setTimeout(done));
  // The position of each entry is looked up by name, since the list need not follow the order of
  // the settings.
  for (const name of ['Satellite', 'Names']) choices()[names().indexOf(name)]!.click();
  await expect.poll(looks).toEqual([look('names'), look('satellite')]);
  expect(document.querySelector('.leaflet-control-attribution')!.textContent).toBe('undefinedundefined');
  expect(document.querySelector('.m-map-error')).toBeNull();
});

const MAP: MapLayerProvider = { name: 'Map', provider: 'OpenStreetMap' };
/**
 * The map opens at zoom 17, so this is the start of the path of all tiles it asks for first.
 */
const CLOSE = '/map/map/17/';
const tiles = () => [...document.querySelectorAll<HTMLImageElement>('.leaflet-tile')];
const present = () => tiles().filter((tile) => tile.matches('.leaflet-tile-loaded'));

// With a last zoom of 15 the map at 17 enlarges the tiles of 15. Counted in reverse from 17, zoom
// 17 becomes 17 - 17 = 0.
test.each([
  { name: 'the last tiles, enlarged', options: { maxZoom: 15 }, zoom: '15' },
  { name: 'those counted from its last zoom', options: { maxZoom: 17, zoomReverse: true }, zoom: '0' },
])('where the map opens, a layer shows $name', async ({ options, zoom }) => {
  await show({ ...MAP, options });
  await expect.poll(() => tiles().length).toBeGreaterThan(0);
  // The third part from the end of an address is its zoom.
  expect(new Set(tiles().map(({ src }) => src.split('/').at(-3)))).toEqual(new Set([zoom]));
});

test.each([{ cache: false }, { cache: true }])(
  'tiles that fail are asked for again, later each time, and with the network (cache: $cache)',
  async ({ cache }) => {
    await desk.fault({ path: CLOSE, status: 503, times: 1000 });
    await show({ ...MAP, cache });
    // Faked only once the map is up, so that showing it runs on real time.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // A request has a status once it was answered, so those still open are not counted.
    const failed = async () => (await desk.requests()).filter(({ path, status }) => path.startsWith(CLOSE) && status);
    await expect.poll(async () => tiles().length && (await failed()).length === tiles().length).toBe(true);
    const [count, all] = [tiles().length, tiles()];
    const expectTries = (tries: number) => expect.poll(async () => (await failed()).length).toBe(tries * count);
    for (const [index, seconds] of [10, 20, 40].entries()) {
      // The failure reaches the page after the answer has left the server. Each poll also moves the clock on a little.
      await expect.poll(() => vi.getTimerCount()).toBeGreaterThanOrEqual(count);
      // Stops five seconds before the pause is over, when no further try may have been made. The
      // margin covers the little by which polling moves the clock.
      await vi.advanceTimersByTimeAsync(seconds * 1000 - 5000);
      await expectTries(index + 1);
      await vi.advanceTimersByTimeAsync(5000);
      // In the first round each tile has been asked for once, and twice after 10 seconds; the
      // third round ends with four tries for each.
      await expectTries(index + 2);
    }
    await desk.liftFaults();
    // Each tile is waiting for its next try again, so it is the returning network, not a pause
    // that ran out, that brings the tiles.
    await expect.poll(() => vi.getTimerCount()).toBeGreaterThanOrEqual(count);
    app.fire('connectivityChanged', false);
    expect(present()).toEqual([]);
    app.fire('connectivityChanged', true);
    await expect.poll(present).toEqual(all);
  },
);

test.each([{ cache: false }, { cache: true }])(
  'a crew that drives where no tile comes leaves the tiles behind (cache: $cache)',
  async ({ cache }) => {
    await desk.fault({ path: CLOSE, status: 503, times: 1000 });
    const view = await show({ ...MAP, cache });
    await expect.poll(() => tiles().length).toBeGreaterThan(5);
    const passed = tiles();
    // Five steps of 700 pixels make 3500, well beyond what is kept around the visible part.
    for (let step = 0; step < 5; step++) view.map!.panBy([700, 0], { animate: false });
    // Tiles that never loaded have to leave the document too, and not wait there for a
    // replacement.
    expect(passed.filter(({ isConnected }) => isConnected)).toEqual([]);
  },
);

test.each([
  { state: 'fails', fault: { status: 503 }, wait: 0 },
  { state: 'is late', fault: { delay: 5000 }, wait: 2000 },
])('while a tile $state, the next stored one above it stands in for it', async ({ fault, wait }) => {
  const standIns = () => [...document.querySelectorAll<HTMLElement>('.m-map-stand-in')];
  const picture = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256"/>').buffer;
  // This first showing only serves to learn which tiles the map needs, so that the ones above them
  // can be stored.
  await show(MAP);
  await expect.poll(() => tiles().length).toBeGreaterThan(5);
  const addresses = tiles().map(
    ({ src }) =>
      src
        .match(/(\d+)\/(\d+)\.png$/)!
        .slice(1)
        .map(Number) as [number, number],
  );
  for (const [x, y] of addresses) {
    // Three zooms up, one tile covers 8 by 8, so the shift by 3 divides by 8. The tile of zoom 13
    // is stored as well, to show that the nearer one is preferred.
    await TileIndex.store(`${look('map')}/14/${x >> 3}/${y >> 3}.png`, 'image/svg+xml', picture);
    await TileIndex.store(`${look('map')}/13/${x >> 4}/${y >> 4}.png`, 'image/svg+xml', picture);
  }
  await desk.fault({ path: CLOSE, ...fault, times: tiles().length });
  const view = await show({ ...MAP, cache: true });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // With the cache, a tile gets its address only after it has been looked up on the device.
  await expect.poll(() => tiles().filter(({ src }) => src).length).toBe(addresses.length);
  await vi.advanceTimersByTimeAsync(wait);
  await expect.poll(() => standIns().length).toBe(addresses.length);
  for (const standIn of standIns()) {
    const tile = standIn.nextElementSibling as HTMLImageElement;
    const [x, y] = tile.src
      .match(/(\d+)\/(\d+)\.png$/)!
      .slice(1)
      .map(Number) as [number, number];
    expect(standIn.getBoundingClientRect()).toEqual(tile.getBoundingClientRect());
    // 256 * 8 = 2048 proves that zoom 14 was used; zoom 13 would need 4096. The offset selects the
    // right part: for column 13, 13 % 8 = 5 gives -1280 pixels.
    expect(standIn.style).toMatchObject({
      backgroundSize: '2048px 2048px',
      backgroundPosition: `${-(x % 8) * 256}px ${-(y % 8) * 256}px`,
    });
  }
  await desk.liftFaults();
  // Late tiles arrive by themselves. Failed ones would wait for their next try, so the map goes
  // elsewhere and loads others.
  if (!wait) view.map!.setView([0, 0], 17, { animate: false });
  await expect.poll(() => present().length).toBe(tiles().length);
  await vi.advanceTimersByTimeAsync(250);
  expect(standIns()).toEqual([]);
});

test.each([
  { screen: 'with touch', touchPoints: 5 },
  { screen: 'without', touchPoints: 0 },
])('hovering over the choice of layers, on a screen $screen', async ({ touchPoints }) => {
  vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(touchPoints);
  await show({ name: 'Map', provider: 'OpenStreetMap' }, { name: 'Other', provider: 'OpenStreetMap' });
  toggle().dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  // With touch, hovering does nothing, so the tap that follows opens the list; without touch,
  // hovering has opened it already.
  expect(isOpen()).toBe(!touchPoints);
  toggle().click();
  expect(isOpen()).toBe(true);
  choices()[0]!.dispatchEvent(new MouseEvent('mouseout', { bubbles: true }));
  // Likewise, leaving the control closes the list only where there is no touch.
  expect(isOpen()).toBe(!!touchPoints);
});

test('tiles that the device has are drawn from there, and the others from the network', async () => {
  const pictures = () => [...document.querySelectorAll<HTMLImageElement>('.leaflet-tile')].filter(({ src }) => src);
  // A width of 7 pixels tells the stored picture from those the server sends.
  const small = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg" width="7" height="7"/>').buffer;
  const map: MapLayerProvider = { name: 'Map', provider: 'OpenStreetMap', cache: true };
  await show(map);
  await expect.poll(() => pictures().length).toBeGreaterThan(5);
  const [first, ...others] = pictures().map(({ src }) => src);
  await TileIndex.store(first!, 'image/svg+xml', small);
  await show(map);
  await expect.poll(() => pictures().filter(({ naturalWidth }) => naturalWidth === 7)).toHaveLength(1);
  await expect.poll(() => pictures().map(({ src }) => src)).toEqual(expect.arrayContaining(others));

  // The index can't be opened any more.
  await new Promise((done) => {
    indexedDB.deleteDatabase('TilesDB').onsuccess = done;
  });
  // The original is kept for databases of other names, which must go on working.
  const { open } = indexedDB;
  vi.spyOn(indexedDB, 'open').mockImplementation((name, version) => {
    if (name === 'TilesDB') throw new Error('No room');
    return open.call(indexedDB, name, version);
  });
  await show(map);
  // Without the index the first tile comes from the network again, like the others.
  await expect.poll(() => pictures().map(({ src }) => src)).toEqual(expect.arrayContaining([first, ...others]));
});

test('a tile that has left the map while it was looked up is not loaded', async () => {
  const searches: (() => void)[] = [];
  // Each lookup stays open until the test ends it, and then finds nothing.
  vi.spyOn(TileIndex, 'read').mockImplementation(
    () => new Promise((resolve) => searches.push(() => resolve(undefined))),
  );
  const view = await show({ name: 'Map', provider: 'OpenStreetMap', cache: true });
  await expect.poll(() => searches.length).toBeGreaterThan(5);
  const tiles = [...document.querySelectorAll<HTMLImageElement>('.leaflet-tile')];
  // The tiles are dropped while their lookups are still open.
  view.map!.setView([0, 0], 5, { animate: false });
  for (const end of searches) end();
  // Lets the ended lookups run on; a tile that ignored its removal would now set its address.
  await new Promise((done) => setTimeout(done));
  expect(tiles.filter(({ src }) => src.startsWith('http'))).toEqual([]);
});
