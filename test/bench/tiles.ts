import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { TileIndex } from 'Morlan/common/map/TileIndex';
import { TilesManager } from 'Morlan/common/map/TilesManager';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { OfflineMap } from 'Morlan/mobile/logic/OfflineMap';
import { type IDBPDatabase, openDB } from 'idb';
import { downloadConfiguration } from '../configuration/sample';

const COUNT = 2000;
const TURNS = 8;
const AT_ONCE = 4;
const ORDERS = 5000;

/** In milliseconds: so long may the page be held, and so long is it watched. */
const HOLD = 50;
const WATCH = 3000;

/** In the middle of the town. */
const urlOf = (index: number) =>
  `${location.origin}/map/map/18/${129_160 + (index % 50)}/${83_480 + Math.floor(index / 50)}.png`;

/** A tile that both have from the beginning. */
const PRESENT = { url: 'present', type: 'image/png', bytes: new ArrayBuffer(20_000) };

type Probe = (database: IDBPDatabase) => Promise<unknown>;

const pause = (time: number) => new Promise((done) => setTimeout(done, time));

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]!;

/** How long something takes, again and again, while other work goes on. */
async function timeDuring(work: Promise<unknown>, probe: () => Promise<unknown>): Promise<number[]> {
  const times: number[] = [];
  let isOver = false;
  work.finally(() => {
    isOver = true;
  });
  while (!isOver) {
    const start = performance.now();
    await probe();
    times.push(performance.now() - start);
    await pause(10);
  }
  return times;
}

async function bringTiles(manager: TilesManager, urls: readonly string[]): Promise<void> {
  manager.cacheTiles([urls]);
  while ((await TileIndex.findMissing(urls.slice(-AT_ONCE))).length) await pause(50);
}

/** The same by hand: so many fetches at a time, and each tile into a table. */
async function bringByHand(database: IDBPDatabase, urls: readonly string[]): Promise<void> {
  const waiting = [...urls];
  const work = async () => {
    for (let url = waiting.shift(); url; url = waiting.shift()) {
      const answer = await fetch(url, { cache: 'no-store' });
      await database.put('tiles', { url, picture: await answer.blob() });
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, work));
}

/** The two take turns, so that whatever else the machine does slows them alike. */
async function compare(ourProbe: Probe, plainProbe = ourProbe) {
  const database = await openDB('plain', 1, {
    upgrade: (made) => void made.createObjectStore('tiles', { keyPath: 'url' }),
  });
  await database.clear('tiles');
  await database.put('tiles', { url: PRESENT.url, picture: new Blob([PRESENT.bytes]) });
  await TileIndex.clear();
  await TileIndex.store(PRESENT.url, PRESENT.type, PRESENT.bytes);
  const manager = new TilesManager();
  const ours: number[] = [];
  const plain: number[] = [];
  const size = COUNT / TURNS;
  for (let first = 0; first < COUNT; first += size) {
    const urls = Array.from({ length: size }, (_, index) => urlOf(first + index));
    ours.push(...(await timeDuring(bringTiles(manager, urls), () => ourProbe(database))));
    plain.push(...(await timeDuring(bringByHand(database, urls), () => plainProbe(database))));
  }
  database.close();
  return { ours: median(ours), plain: median(plain) };
}

const askServer = () => compare(async () => (await fetch('/data/AppInfo.json', { cache: 'no-store' })).text());

const readTile = () =>
  compare(
    () => TileIndex.read(PRESENT.url),
    (database) => database.get('tiles', PRESENT.url),
  );

/** The longest time in which nothing else had its turn. */
async function askForOrders() {
  createStores();
  getStore('ConfigStore').add(await downloadConfiguration());
  loadConfigs();
  getStore('MapPropertiesStore').add({ providerList: [{ name: 'Map', provider: 'OpenStreetMap', cache: true }] });
  getStore('TaskDetailStore').add(
    Array.from({ length: ORDERS }, (_, index) => ({
      OrderNumber: String(index),
      PositionLatitude: 54.4 + ((index * 7919) % ORDERS) / 25_000,
      PositionLongitude: -2.6 + ((index * 104_729) % ORDERS) / 12_500,
    })),
  );
  // The browser lists so many requests and no more, and the modules of this page come first.
  performance.clearResourceTimings();
  OfflineMap.start();
  app.fire('taskRefreshComplete', true, []);
  let longest = 0;
  const end = performance.now() + WATCH;
  for (let last = performance.now(); last < end; ) {
    await pause(0);
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }
  const requests = performance.getEntriesByType('resource');
  if (!requests.some(({ name }) => name.endsWith('.png'))) throw new Error('No tile was asked for.');
  return { ours: longest, plain: HOLD };
}

export const tileBenchmarks = [
  { name: `a request while ${COUNT} tiles are stored, against a bare loop`, limit: 2, runs: 3, run: askServer },
  { name: 'a stored tile read meanwhile', limit: 2, runs: 3, run: readTile },
  { name: `the tiles of ${ORDERS} orders asked for at once, in ${HOLD} ms`, limit: 1, runs: 1, run: askForOrders },
];
