/*
 * Exercises the lookup that gives a position to orders which have an address but no coordinates,
 * against a simulated server that logs requests and can be told to fail or to be slow. Tests put
 * orders into the store with bring, then fire the event that ends a refresh, which sets the lookup
 * going. Results are read from two sides: the latitude in the order record, and the location
 * parameter of the logged requests. The lookup is started once for the whole file, so the server's
 * log and the device are emptied before each test.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Features } from 'Morlan/mobile/logic/Features';
import { GeoCoder } from 'Morlan/mobile/logic/GeoCoder';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { settings } from 'data/settings';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { configure, desk, downloadConfiguration } from '../configuration/sample';
import { answerDetails, bring, details, emptyDevice, startOrders } from '../orders/support';
import { lines } from '../support/setup';

beforeAll(async () => {
  await startOrders();
  GeoCoder.start();
});

beforeEach(async () => {
  await desk.reset();
  await emptyDevice();
});

// A feature left on would reach the next test, and DisableOrderGPSEstimate keeps the lookup from
// asking for anything.
afterEach(() => Features.disableAllFeatures());

const at = (SlrAddress: string) => ({ data: { SlrAddress, SlrAddressSupp: ' ', SlrCity: 'Tarnbridge' } });

const endRefresh = () => app.fire('taskRefreshComplete', false, []);

/**
 * Parsing the query undoes its encoding, so an address with & and + comes back whole only if it
 * was escaped when it was sent. The origin is the base for a path that has none.
 */
const askedFor = async () => {
  const requests = (await desk.requests()).filter(({ path }) => path.startsWith(settings.geocodingUrl));
  return requests.map(({ path }) => new URL(path, location.origin).searchParams.get('location'));
};

const latitudeOf = (number: string) => Task.getOrderRecord(number)!.data.PositionLatitude;

/**
 * Polls because the answer comes later. One digit means a difference below 0.05: 54.46 passes,
 * 54.56 does not.
 */
const isFound = (number: string) => expect.poll(() => latitudeOf(number)).toBeCloseTo(54.5, 1);

test('an order gets the position of its address', async () => {
  bring('found', at('12 Mill Row'));
  bring('known', { data: { ...at('14 Mill Row').data, PositionLatitude: 1, PositionLongitude: 1 } });
  bring('unknown', at('12 Nowhere & Co + Sons'));
  // An address that is no text must neither be asked for nor stop the others.
  bring('nameless', { data: { SlrAddress: {} } });
  endRefresh();
  await isFound('found');
  // The exact list also shows that the order with a position and the one without a usable address
  // caused no request.
  await expect.poll(askedFor).toEqual(['12 Mill Row, Tarnbridge, ', '12 Nowhere & Co + Sons, Tarnbridge, ']);
  expect(['known', 'unknown', 'nameless'].map((number) => latitudeOf(number) || 0)).toEqual([1, 0, 0]);
  expect(JSON.stringify(lines)).not.toContain(settings.mapProviderKey);
});

test('an address is asked for once, unless the service was away', async () => {
  for (let house = 1; house <= 12; house++) bring(`${house}`, at(`${house} Nowhere`));
  // Only the first three requests fail; from the fourth on the service answers.
  await desk.fault({ path: settings.geocodingUrl, status: 503, times: 3 });
  endRefresh();
  await expect.poll(askedFor).toHaveLength(3);
  // A request is in the log before its failure has been dealt with, so the next round waits for
  // the messages too.
  await expect.poll(() => lines.filter(({ message }) => message.includes('503'))).toHaveLength(3);
  endRefresh();
  // 3 failed requests and then all 12 houses make 15: after a 503 the round stops, and the failed
  // addresses stay open for the next one.
  await expect.poll(askedFor).toHaveLength(15);
  endRefresh();
  bring('last', at('3 Mill Row'));
  endRefresh();
  await isFound('last');
  // 15 and 1 for the new order: the twelve addresses that were answered without a position are not
  // asked for again.
  expect(await askedFor()).toHaveLength(16);
});

// After a 500 the round goes on, and only the three failures are repeated: 6 + 3 = 9. A 429 ends
// the round after three, and the next asks for all: 3 + 6 = 9. A 403 is final for its address, so
// 6 stays 6.
test.each([
  { status: 500, first: 6, last: 9 },
  { status: 429, first: 3, last: 9 },
  { status: 403, first: 6, last: 6 },
])('of 6 addresses, $first are asked for if $status comes 3 times, then $last', async ({ status, first, last }) => {
  for (let house = 1; house <= 6; house++) bring(`${house}`, at(`${house} Nowhere`));
  await desk.fault({ path: settings.geocodingUrl, status, times: 3 });
  for (const requests of [first, last]) {
    endRefresh();
    await expect.poll(askedFor).toHaveLength(requests);
    await expect.poll(() => lines.filter(({ message }) => message.includes('Cannot geocode'))).toHaveLength(requests);
  }
});

test('nothing is asked for while a refresh runs, nor where the deployment wants no estimates', async () => {
  for (let house = 1; house <= 5; house++) bring(`${house}`, at(`${house} Mill Row`));
  Features.enableFeature('DisableOrderGPSEstimate');
  endRefresh();
  Features.disableAllFeatures();
  // The delay keeps the first three requests open while the refresh below begins.
  await desk.fault({ path: settings.geocodingUrl, delay: 300, times: 3 });
  endRefresh();
  TaskRefresh.fetch(['1']);
  await Promise.all(['1', '2', '3'].map(isFound));
  // The requests under way still deliver, but houses 4 and 5 are not asked for. The count also
  // covers the round with the feature on, which added none.
  expect(await askedFor()).toHaveLength(3);
});

// A changed address drops the old estimate, and a position from the server replaces it. toEqual
// takes an undefined property as absent, so in the last two cases the mark of an estimate has to
// be gone as well.
test.each([
  { news: 'nothing else', data: at('12 Mill Row').data, now: { PositionLatitude: 54.5, MyIsPositionEstimated: true } },
  { news: 'another address', data: at('1 Nowhere').data, now: { PositionLatitude: 0 } },
  {
    news: 'a position',
    data: { ...at('12 Mill Row').data, PositionLatitude: 7, PositionLongitude: 7 },
    now: { PositionLatitude: 7 },
  },
])('the server has $news: that holds, whether the answer has come or is on its way', async ({ data, now }) => {
  const result = () => {
    const { PositionLatitude, MyIsPositionEstimated } = Task.getOrderRecord('a')!.data;
    return { PositionLatitude: Math.round(PositionLatitude! * 10) / 10, MyIsPositionEstimated };
  };
  bring('a', at('12 Mill Row'));
  endRefresh();
  await isFound('a');
  answerDetails(details('a', { data }));
  expect(result()).toEqual(now);

  // Second half: the same news arrives while the request for the old address is still open.
  await emptyDevice();
  bring('a', at('12 Mill Row'));
  await desk.fault({ path: settings.geocodingUrl, delay: 200 });
  endRefresh();
  answerDetails(details('a', { data }));
  // Order b marks the end: once it is found and each logged request has a status, the late answer
  // for a has had its chance to do harm.
  bring('b', at('14 Mill Row'));
  endRefresh();
  await expect.poll(askedFor).toContain('14 Mill Row, Tarnbridge, ');
  await expect.poll(async () => (await desk.requests()).every(({ status }) => status)).toBe(true);
  await isFound('b');
  expect(result()).toEqual(now);
});

test('a position that was found is still there after a restart', async () => {
  bring('found', at('12 Mill Row'));
  endRefresh();
  await isFound('found');
  await TaskPersist.flush();
  configure(await downloadConfiguration());
  loadConfigs();
  // The fresh store is empty, so what is found below can only come from what was persisted.
  expect(getStore('TaskDetailStore').getAllCount()).toBe(0);
  await TaskPersist.syncMemoryStore();
  TaskPersist.listenToStore();
  expect(Task.getOrderRecord('found')!.data).toMatchObject({ MyIsPositionEstimated: true });
  await isFound('found');
});

test('the layout can have positions as texts, and parts of the address as numbers', async () => {
  const configuration = await downloadConfiguration();
  const types: Record<string, string> = { PositionLatitude: 'string', PositionLongitude: 'string', SlrZip: 'int' };
  const { fields } = configuration.find(({ obj }) => obj === 'TaskDetailModel').value;
  for (const field of fields) field.type = types[field.name] ?? field.type;
  configure(configuration);
  loadConfigs();
  bring('known', { data: { ...at('14 Mill Row').data, PositionLatitude: '54.5', PositionLongitude: '-2.6' } });
  bring('found', { data: { ...at('12 Mill Row').data, SlrZip: 4711 } });
  endRefresh();
  // In this layout the latitude is a text, hence the conversion before comparing.
  await expect.poll(() => Number(latitudeOf('found'))).toBeCloseTo(54.5, 1);
  // The position given as text counts as one, so only the other order is asked for.
  expect(await askedFor()).toEqual(['12 Mill Row, Tarnbridge, ']);
});
