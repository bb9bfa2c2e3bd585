/*
 * Follows `view.route` from the wish for a way to an order up to the banner, the line on the map
 * and the hand-over to another app. The desk plays the directions service: it records requests and
 * can be told to fail or to delay, while `map.device` supplies positions or refusals. Tests read
 * the visible state through `banner`, `hasLine` and `isMasked`, and what was asked for through
 * `wishes`. The last two tests check the trip texts and the reading of a shape on their own.
 */
import { decodeShape } from 'Morlan/common/map/decodeShape';
import { distanceText, durationText } from 'Morlan/ux/map/tripText';
import { settings } from 'data/settings';
import { otherApps } from 'platform/Apps';
import { device } from 'platform/Device';
import { beforeEach, expect, test, vi } from 'vitest';
import { desk } from '../configuration/sample';
import { lines } from '../support/setup';
import { bring, orders, type Position, place, startMap } from './support';

const MARKET = place();
const MILL_ROW = place(700, 80);
const QUARRY_HILL = place(-30, 640);
/**
 * The destination for which the tests expect that no route is found. It also serves as the answer
 * that must not win when two wishes overlap.
 */
const ABROAD: Position = [47, 8];

const [PositionLatitude, PositionLongitude] = MILL_ROW;
const atMillRow = { PositionLatitude, PositionLongitude };

let map: Awaited<ReturnType<typeof startMap>>;

beforeEach(async () => {
  await desk.reset();
  map = await startMap({ hasPopups: false });
  // So the map shows, also where nobody knows where the device is.
  bring({ elsewhere: QUARRY_HILL });
  map.show();
  await expect.poll(() => map.view.isReady).toBe(true);
});

// biome-ignore lint/performance/useDomNodeTextContent: a note hides the rest
const banner = () => map.view.hud.element.innerText.trim().replaceAll(/\s+/g, ' ');
const button = () => map.view.hud.element.querySelector('button')!;
const hasLine = () => !!map.view.element.querySelector('.m-route-line');
const isMasked = () => map.view.element.classList.contains('ui-masked');

/**
 * Turns each recorded directions request into an object of its query parameters. `location.origin`
 * is there because `URL` cannot parse a bare path. The counts in the tests rely on the
 * `desk.reset()` that runs before each of them.
 */
const wishes = async () => {
  const requests = (await desk.requests()).filter(({ path }) => path.startsWith(settings.directionsUrl));
  return requests.map(({ path }) => Object.fromEntries(new URL(path, location.origin).searchParams));
};

/**
 * Fits '12 minutes ( 3.4km )' and '< 1 minute ( 0.5km )', but no trip of an hour or more. The
 * single spaces come from `banner`, which collapses white space.
 */
const TRIP = /^(< )?\d+ minutes? \( [\d.]+(km|miles) \)$/;

test('the way to an order shows with its time and distance, and a tap leads there', async () => {
  const showDirections = vi.spyOn(otherApps, 'showDirections').mockResolvedValue(true);
  const { view, device } = map;
  device.moveTo(MARKET);
  const [order] = bring({ 1: MILL_ROW });
  view.route(order);
  // Read before any answer can have come: the map is masked at once and stops centring by itself.
  expect([isMasked(), view.autoMapCenter]).toEqual([true, false]);
  await expect.poll(banner).toMatch(TRIP);
  expect([isMasked(), hasLine()]).toEqual([false, true]);
  expect(await wishes()).toEqual([
    expect.objectContaining({ from: MARKET.join(), to: MILL_ROW.join(), shapeFormat: 'cmp' }),
  ]);
  button().click();
  // With 2 digits `closeTo` accepts a difference below 0.005 degrees, so the hand-over may differ
  // slightly from the order's position.
  expect(showDirections).toHaveBeenCalledWith(expect.closeTo(MILL_ROW[0], 2), expect.closeTo(MILL_ROW[1], 2));
  expect(JSON.stringify(lines)).not.toContain(settings.mapProviderKey);

  view.route();
  // Without an order, `route()` takes the banner and the line away immediately, with no request to
  // wait for.
  expect([banner(), hasLine()]).toEqual(['', false]);
});

test('without an answer the crew can try again, and without a way it is told so', async () => {
  map.device.moveTo(MARKET);
  const [near, far] = bring({ 1: MILL_ROW, 2: ABROAD });
  // The fault meets the first request only, so the tap on the button below gets a proper answer.
  await desk.fault({ path: settings.directionsUrl, status: 503 });
  map.view.route(near);
  await expect.poll(banner).toBe('Get the route');
  button().click();
  await expect.poll(banner).toMatch(TRIP);
  map.view.route(far);
  await expect.poll(banner).toBe('No route was found.');
  expect([isMasked(), hasLine()]).toEqual([false, false]);
});

// The limit for asking again lies between the two rows: 400 m from the start the first answer
// stands, making one request in all, while 600 m causes a second one.
test.each([
  { metres: 400, more: 0 },
  { metres: 600, more: 1 },
])('the next position is $metres m from where the way begins: it is asked for $more more times', async (moved) => {
  const { view, device } = map;
  device.moveTo(place(-3000));
  const [order] = bring({ 1: MILL_ROW });
  view.route(order);
  await expect.poll(banner).toMatch(TRIP);
  const [before, centre] = [banner(), view.map!.getCenter()];
  device.moveTo(place(-3000 + moved.metres));
  // Even where the way is asked for again, the old line and text stay and no mask appears until
  // the new answer is there.
  expect([isMasked(), hasLine(), banner()]).toEqual([false, true, before]);
  await expect.poll(async () => (await wishes()).length).toBe(1 + moved.more);
  if (moved.more) await expect.poll(banner).not.toBe(before);
  // Far more than 600 m from the start, yet this later position must neither ask again nor move
  // the map: only the next position after the answer counts.
  device.moveTo(MARKET);
  // A request that must not happen cannot be polled for, so the test gives it 200 ms to turn up.
  await new Promise((done) => setTimeout(done, 200));
  expect([isMasked(), hasLine(), view.map!.getCenter()]).toEqual([false, true, centre]);
  expect(await wishes()).toHaveLength(1 + moved.more);
});

test.each([
  { language: 'en-GB', unit: 'k', scale: /\d k?m$/ },
  { language: 'en-US', unit: 'm', scale: /\d (ft|mi)$/ },
])('scale and way have the unit of $language', async ({ language, unit, scale }) => {
  // The language has to be set before the map starts, so the map from `beforeEach` is of no use
  // here and a second one is started.
  vi.spyOn(device, 'language', 'get').mockReturnValue(language);
  map = await startMap({ hasPopups: false });
  map.device.moveTo(MARKET);
  map.show();
  await expect.poll(() => map.view.isReady).toBe(true);
  const [order] = bring({ 1: MILL_ROW });
  map.view.route(order);
  await expect.poll(wishes).toEqual([expect.objectContaining({ unit })]);
  const scales = [...document.querySelectorAll('.leaflet-control-scale-line')];
  // The list must hold exactly one text, so this also fails if the scale of the first map is still
  // in the document.
  expect(scales.map(({ textContent }) => textContent)).toEqual([expect.stringMatching(scale)]);
});

test('only the latest wish counts, whatever is answered later', async () => {
  map.device.moveTo(MARKET);
  const [far, near] = bring({ 1: ABROAD, 2: MILL_ROW });
  // Covers the three requests of this test, so each answer comes well after the next wish has been
  // made.
  await desk.fault({ path: settings.directionsUrl, delay: 300, times: 3 });
  map.view.route(far);
  map.view.route(near);
  await expect.poll(banner).toMatch(TRIP);
  map.view.route(far);
  map.view.route();
  expect(isMasked()).toBe(false);
  // Waits until each recorded request has its status. Only then has the withdrawn answer had its
  // chance to show up wrongly.
  await expect.poll(async () => (await desk.requests()).every(({ status }) => status !== undefined)).toBe(true);
  expect([banner(), hasLine()]).toEqual(['', false]);
});

test('a way that is found while the map is away fills the map when that is back', async () => {
  const { view, device } = map;
  device.moveTo(MARKET);
  const [order] = bring({ 1: MILL_ROW });
  view.route(order);
  map.hide();
  await expect.poll(banner).toMatch(TRIP);
  map.show();
  await expect.poll(() => view.map!.getBounds().contains([...MILL_ROW])).toBe(true);
  // Bounds that contain the mill would also fit a map of the whole country; a zoom above 13 shows
  // that the map has closed in on the way.
  expect(view.map!.getZoom()).toBeGreaterThan(13);
});

test('while nobody knows where the device is, nothing is asked for; its first position asks by itself', async () => {
  const [order] = bring({ 1: MILL_ROW });
  map.view.route(order);
  expect([banner(), isMasked()]).toEqual(['Get the route', false]);
  const onRefusal = vi.fn();
  map.view.on('gpsdenied', onRefusal);
  for (const taps of [1, 2]) {
    button().click();
    // The string has two characters, so each tap is followed by two refusals, of which only one
    // may be passed on as 'gpsdenied'.
    for (const _ of 'ab') map.device.fail('denied');
    expect(onRefusal).toHaveBeenCalledTimes(taps);
  }
  expect(await wishes()).toEqual([]);
  map.device.moveTo(MARKET);
  // The second position, 10 m on, comes before the answer to the first and must not cause another
  // request.
  map.device.moveTo(place(10));
  await expect.poll(banner).toMatch(TRIP);
  expect(await wishes()).toHaveLength(1);
});

test('the way follows its order: to its first position, to another one, and away with it', async () => {
  const { view, device } = map;
  device.moveTo(MARKET);
  const [order] = bring({ 1: [0, 0] });
  view.route(order);
  // With no position to lead to, nothing is asked for and the map goes on centring by itself,
  // unlike after a wish that can be met.
  expect([banner(), view.autoMapCenter]).toEqual(['No position known', true]);
  order!.set(atMillRow);
  expect(view.selectedRecord).toBe(order);
  await expect.poll(banner).toMatch(TRIP);
  // Only the latitude changes, so the second request goes to the latitude of the market with the
  // longitude of the mill. The old way vanishes at once instead of staying until the new one is
  // found.
  order!.set({ PositionLatitude: MARKET[0] });
  expect([banner(), hasLine()]).toEqual(['', false]);
  await expect.poll(banner).toMatch(TRIP);
  expect((await wishes()).map(({ to }) => to)).toEqual([MILL_ROW.join(), `${MARKET[0]},${MILL_ROW[1]}`]);
  orders().removeAllRecords(['1']);
  expect([banner(), hasLine()]).toEqual(['', false]);
});

test('an order that gets its position is selected, unless the crew has turned to another one', async () => {
  const { view, device } = map;
  device.moveTo(MARKET);
  const [order, other] = bring({ 1: [0, 0], 2: QUARRY_HILL });
  view.route(order);
  view.selectMarker('current-tasks', other!);
  order!.set(atMillRow);
  expect(view.selectedRecord).toBe(other);
  // The wish for the way outlives the change of selection: order 1 still gets its route although
  // order 2 stays selected.
  await expect.poll(banner).toMatch(TRIP);
});

test('a trip is told in whole minutes and tenths', () => {
  const times = [45, 60, 3725, 90_000, 86_700, 172_800].map(durationText);
  // Spare seconds are dropped: 3725 s is 1 hour, 2 minutes and 5 seconds. At most two units are
  // told and empty ones are left out, so 86,700 s, a day and 300 s, gives '1 day 5 minutes'.
  expect(times).toEqual(['< 1 minute', '1 minute', '1 hour 2 minutes', '1 day 1 hour', '1 day 5 minutes', '2 days']);
  // Rounded to tenths, 12.25 becomes 12.3, and 7.04 becomes 7.0, of which the zero is dropped.
  expect([distanceText(12.25, 'K'), distanceText(7.04, 'M')]).toEqual(['12.3km', '7miles']);
});

test('the shape of a way is read', () => {
  // Latitude comes first in each pair, as in `Position`. `toEqual` compares numbers exactly, so
  // sums of decimal fractions must not leave a remainder such as 40.700000000000003.
  expect(decodeShape('_p~iF~ps|U_ulLnnqC_mqNvxq`@')).toEqual([
    [38.5, -120.2],
    [40.7, -120.95],
    [43.252, -126.453],
  ]);
});
