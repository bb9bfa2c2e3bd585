/*
 * Checks the map services of the back office: tiles drawn as SVG, the component that registers map
 * layers, directions and the search for addresses. Most tests fetch from a running server as the
 * app would, with the key and addresses from the settings, while a few call the route search and
 * the shape encoder directly. `tile` fetches a drawing and hands it to `namesOn`, which checks its
 * markup and yields the names with their positions for comparison.
 */
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { pointAt } from '../../backoffice/deployment/town.ts';
import { findRoute } from '../../backoffice/map/directions.ts';
import { nearestOn } from '../../backoffice/map/geometry.ts';
import { encodeShape } from '../../backoffice/map/shape.ts';
import { streetPlan } from '../../backoffice/map/streetPlan.ts';
import { settings } from '../../data/settings.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, stop } = await startBackOffice();
afterAll(stop);
beforeEach(() => desk.reset());

const KEY = settings.mapProviderKey;

/**
 * Expects HTTP 200 even for a route that can't be found, because the directions report their
 * failures in the `statuscode` of the body.
 */
async function ask(path: string, query: Record<string, string> = {}): Promise<any> {
  const response = await fetch(`${origin}${path}?${new URLSearchParams({ key: KEY, ...query })}`);
  expect(response.status).toBe(200);
  return response.json();
}

/** Fails where a tag isn't closed, or closed twice. */
function namesOn(svg: string): { text: string; x: number; y: number }[] {
  // A stack of the tags still open. In `<g><path/></g>` the `g` is pushed, the `path` is skipped
  // as it closes itself, and `</g>` must take the `g` off again.
  const open: string[] = [];
  for (const [, close, name, rest] of svg.matchAll(/<(\/?)(\w+)([^<>]*)>/g)) {
    if (close) expect(open.pop()).toBe(name);
    else if (!rest!.endsWith('/')) open.push(name!);
  }
  // No tag may be left open, and the text between the tags may hold no stray bracket and no
  // ampersand except in a numeric character reference.
  expect([open, svg.replace(/<(\/?)(\w+)([^<>]*)>/g, '')]).toEqual([[], expect.not.stringMatching(/[<>]|&(?!#\d+;)/)]);
  const names = svg.matchAll(/translate\((\S+) (\S+)\)[^>]*>([^<]+)</g);
  return [...names].map(([, x, y, text]) => ({ text: text!, x: Number(x), y: Number(y) }));
}

async function tile(path: string) {
  const response = await fetch(`${origin}/map/${path}.png`);
  const { status, headers } = response;
  expect([status, headers.get('Content-Type'), headers.get('Cache-Control')]).toEqual([
    200,
    'image/svg+xml',
    'no-store',
  ]);
  const svg = await response.text();
  expect(svg.length).toBeLessThan(16_000);
  return { svg, names: namesOn(svg) };
}

describe('a tile', () => {
  test.each([
    ['map/0/0/0', true, []],
    ['map/8/126/81', true, ['Tarnbridge']],
    ['map/17/64592/41774', true, ['Market Place']],
    ['satellite/17/64592/41774', true, []],
    ['names/17/64592/41774', false, ['Market Place']],
    // Far away, and at the edge of the map.
    ['map/16/0/65535', true, []],
  ])('%s has land: %s, and the names %j', async (path, hasLand, names) => {
    // The layer comes first in the path, then zoom, column and row, so `map/0/0/0` is the whole
    // world in one tile.
    const { svg, names: drawn } = await tile(path);
    expect(svg.includes('<path')).toBe(hasLand);
    // Listed names must be among those drawn, and others may be there too. An empty list means
    // that none may be drawn.
    expect(drawn.map(({ text }) => text)).toEqual(names.length ? expect.arrayContaining(names) : []);
  });

  test('has all of a name that crosses its edge, as its neighbour has', async () => {
    const [left, right] = await Promise.all([tile('map/16/32296/20887'), tile('map/16/32297/20887')]);
    // Tiles are 256 wide, so this picks names placed within 20 of the right edge, which reach into
    // the next tile.
    const crossing = left.names.filter(({ x }) => x > 236);
    expect(crossing.length).toBeGreaterThan(0);
    for (const { text, x, y } of crossing) {
      const there = right.names.find((name) => name.text === text && Math.abs(name.y - y) < 0.2);
      // The neighbour begins 256 further right. A name at 250 here must be at -6 there, to within
      // half a unit, or it would look broken where the tiles meet.
      expect([text, there?.x]).toEqual([text, expect.closeTo(x - 256, 0)]);
    }
  });

  // Zoom 3 has columns 0 to 7, so 8 is just outside. `constructor` is a property that plain
  // objects inherit, so looking up the layer by name alone would find something.
  test.each(['map/3/8/0', 'map/3/0/-1', 'map/21/0/0', 'map/3/1.5/0', 'moon/3/0/0', 'constructor/3/0/0'])(
    'that is none, %s, gets 404',
    async (path) => {
      expect((await fetch(`${origin}/map/${path}.png`)).status).toBe(404);
    },
  );
});

test('the provider wants its key, and nobody else learns it', async () => {
  // The server runs in this process, so spies on the console see what it writes. The local name
  // hides the global one, hence `globalThis`.
  const console = [vi.spyOn(globalThis.console, 'warn'), vi.spyOn(globalThis.console, 'error')];
  for (const each of console) each.mockReturnValue();
  for (const path of ['component.js', 'directions/v2/route', 'geocoding/v1/address']) {
    // No key, an empty one, and the right one with a letter too many. The last would pass if only
    // the beginning were compared.
    for (const query of ['', '?key=', `?key=${KEY}x`]) {
      expect([path, query, (await fetch(`${origin}/map/${path}${query}`)).status]).toEqual([path, query, 403]);
    }
    expect((await fetch(`${origin}/map/${path}?key=${KEY}`)).status).toBe(200);
  }
  // The key is right but the path is unknown. One line on the console is expected in the whole
  // test, and it must not contain the key, though the address does.
  await fetch(`${origin}/map/nothing?key=${KEY}`);
  const written = console.flatMap(({ mock }) => mock.calls);
  vi.restoreAllMocks();
  expect(written).toHaveLength(1);
  const requests = await desk.requests();
  expect(requests.map(({ path }) => path)).toContain('/map/component.js?key=***');
  expect(JSON.stringify([written, requests])).not.toContain(KEY);
});

test("the provider's component registers layers, and the tiles of all layers are there", async () => {
  const script = await (await fetch(`${origin}${settings.mapComponentUrl}?key=${KEY}`)).text();
  const register = vi.fn();
  // Runs the script as the body of a function whose parameter has the name that the script calls.
  // So the test catches the layers without a global or a map library.
  new Function('registerMapLayers', script)(register);
  const [layers] = register.mock.calls[0]!;
  expect(Object.keys(layers)).toEqual(['map', 'satellite', 'hybrid']);
  const servers = Object.values(settings.tileServers);
  const templates = [
    ...Object.values<any>(layers).map(({ url }) => url),
    ...servers.map((server) => `${server}/{z}/{x}/{y}.png`),
  ];
  for (const template of templates) {
    // Each placeholder becomes 0, which asks for the one tile of zoom 0 that a layer must have.
    const path = template.replace(/\{[zxy]\}/g, '0');
    expect([template, (await fetch(origin + path)).status]).toEqual([template, 200]);
  }
});

describe('directions', () => {
  const MARKET = '54.4975,-2.5905';
  const route = (from: string, to: string, unit = 'k') => ask(settings.directionsUrl, { from, to, unit });

  test('follow the streets, at a speed that crews reach', async () => {
    const { info, route: found } = await route(MARKET, '54.5099,-2.5925');
    expect(info).toEqual({ statuscode: 0, messages: [] });
    expect(found.options.unit).toBe('K');
    // The ends are about 1.38 km apart as the crow flies, since 0.0124 degrees of latitude make up
    // nearly all of it. A shorter route would cut across the streets.
    expect(found.distance).toBeGreaterThan(1.38);
    expect(found.distance).toBeLessThan(1.8);
    // The time is in seconds and the distance in kilometres, so 1.5 km in 180 s would be 30 km/h.
    const speed = found.distance / (found.time / 3600);
    expect(speed).toBeGreaterThan(20);
    expect(speed).toBeLessThan(45);
    expect(found.realTime).toBeGreaterThanOrEqual(found.time);
    expect(found.locations[1].displayLatLng.lat).toBeCloseTo(54.5099, 3);
    const miles = await route(MARKET, '54.5099,-2.5925', 'm');
    expect(miles.route.options.unit).toBe('M');
    expect(miles.route.distance).toBeCloseTo(found.distance / 1.609, 2);
  });

  test('lead from every street to every other one, without leaving them', () => {
    for (const { name, line } of streetPlan) {
      const found = findRoute([0, 0], line.at(-1)!);
      // Collects points of the route that are more than 1 away from every street. The name of the
      // street is compared along with them so that a failure tells which route went astray.
      const astray = found.line.filter((point) => streetPlan.every(({ way }) => nearestOn(way, point).distance > 1));
      expect([name, astray]).toEqual([name, []]);
    }
  });

  // 402 is for a position that can't be reached, 400 for input that can't be read as one. Neither
  // answer has a `route`.
  test.each([
    ['an end that is too far away', '51.5,-0.12', 402],
    ['an end that is no position', 'Mill Row', 400],
    ['no end', '', 400],
  ])('are not given for %s', async (_, to, statuscode) => {
    const answer = await route(MARKET, to);
    expect(answer).toEqual({ info: { statuscode, messages: [expect.any(String)] } });
  });

  test('have their shape in the format that clients read', () => {
    // `pointAt` turns latitude and longitude into points of the plan, and the encoder has to turn
    // them back. The expected text only comes out if both conversions agree.
    const line = [pointAt(38.5, -120.2), pointAt(40.7, -120.95), pointAt(43.252, -126.453)];
    expect(encodeShape(line)).toBe('_p~iF~ps|U_ulLnnqC_mqNvxq`@');
  });
});

describe('an address', () => {
  const find = async (location: string) => (await ask(settings.geocodingUrl, { location })).results[0].locations;

  test('of a sample order is where the order is, but for the new house', async () => {
    await desk.reset(100);
    const data = (await desk.orders('crew1')).map(({ Order }) => Order.OrderData.BusinessRuleData);
    // Work at poles is left out, as its address names a pole and not a house.
    const houses = data.filter(({ SlrAddress }) => !/pole/.test(SlrAddress));
    expect(houses.length).toBeGreaterThan(80);
    const unlocated = [];
    for (const {
      SlrAddress,
      SlrAddressSupp,
      SlrCity,
      SlrState,
      SlrZip,
      PositionLatitude,
      PositionLongitude,
    } of houses) {
      const [location] = await find(`${SlrAddress}, ${SlrAddressSupp}, ${SlrCity}, ${SlrState}, ${SlrZip}, `);
      // Orders without a position can't be compared. What is kept is the street without its
      // number, such as "Larch Grove" for "Plot 3, Larch Grove", and whether the search found a
      // place.
      if (!PositionLatitude) unlocated.push([SlrAddress.replace(/\d+ |Plot \d+, /, ''), !!location]);
      else {
        expect([SlrAddress, location?.latLng.lat]).toEqual([SlrAddress, expect.closeTo(PositionLatitude, 5)]);
        expect([SlrAddress, location?.latLng.lng]).toEqual([SlrAddress, expect.closeTo(PositionLongitude, 5)]);
      }
    }
    // The set drops repetitions. Both streets have orders without a position, but the search
    // doesn't know Tannery Court, while it does find Larch Grove.
    expect(new Set(unlocated.map(String))).toEqual(new Set(['Tannery Court,false', 'Larch Grove,true']));
  });

  // Nothing, a street without a number, numbers below and beyond those of the street, an unknown
  // street, and a number alone. No place is better than a wrong one, so the list stays empty.
  test.each(['', 'Mill Row', '0 Mill Row', '9999 Mill Row', '3 Mill Lane', '3'])(
    'that is none, "%s", has no place',
    async (location) => {
      expect(await find(location)).toEqual([]);
    },
  );
});
