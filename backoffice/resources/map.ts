/*
 * Serves a map of the town: tiles for everybody and, through `keyed`, the map script, address
 * search and routes for those with the right key. Positions come in and go out as latitude and
 * longitude, but are measured in metres as points of the town between.
 */
import { settings } from '../../data/settings.ts';
import { type Answer, json, Refusal } from '../answer.ts';
import * as deployment from '../deployment/mapComponent.ts';
import { latitudeOf, longitudeOf, type Point, pointAt, round } from '../deployment/town.ts';
import { findHouse } from '../map/addresses.ts';
import { findRoute } from '../map/directions.ts';
import { lengthOf } from '../map/geometry.ts';
import { looks } from '../map/looks.ts';
import { encodeShape } from '../map/shape.ts';
import { drawTile } from '../map/tile.ts';
import { resource } from '../resource.ts';

const DEEPEST_ZOOM = 20;

/**
 * Gives NaN for anything but one to seven digits, so a sign, a fraction or a missing part fails
 * the comparisons that follow.
 */
const whole = (text = ''): number => (/^\d{1,7}$/.test(text) ? Number(text) : Number.NaN);

/** A piece of the map, for everybody. */
export const mapTile = resource({
  method: 'GET',
  path: '/map/:look/:zoom/:column/:file',
  open: true,
  answer({ params }) {
    const { look = '' } = params;
    const [zoom, x, y] = [whole(params.zoom), whole(params.column), whole(params.file?.replace(/\.png$/, ''))];
    // At zoom 2, columns and rows run from 0 to 3. NaN makes a comparison false, so unreadable
    // numbers end in the 404 too.
    const isOnEarth = zoom <= DEEPEST_ZOOM && x < 2 ** zoom && y < 2 ** zoom;
    if (!Object.hasOwn(looks, look) || !isOnEarth) throw new Refusal(404, 'There is no such tile.');
    return { status: 200, type: 'image/svg+xml', body: drawTile(looks[look]!, { zoom, x, y }) };
  },
});

/** What the map provider does for its own customers alone, whom it knows by their key. */
const keyed = (path: string, answer: (query: URLSearchParams) => Answer) =>
  resource({
    method: 'GET',
    path,
    open: true,
    answer({ query }) {
      // Compared before `answer` runs, so no search or route is worked out for a wrong key.
      if (query.get('key') !== settings.mapProviderKey) throw new Refusal(403, 'The key is wrong.');
      return answer(query);
    },
  });

export const mapComponent = keyed('/map/component.js', () => ({
  status: 200,
  type: 'text/javascript',
  body: deployment.mapComponent,
}));

const found = { statuscode: 0, messages: [] };
const placeOf = (point: Point) => ({ lat: round(latitudeOf(point)), lng: round(longitudeOf(point)) });

/** Finds the position of an address. */
export const geocoding = keyed('/map/geocoding/v1/address', (query) => {
  const location = query.get('location') ?? '';
  const house = findHouse(location);
  // An unknown address is no failure: it gets status 0 and an empty list.
  const locations = house ? [{ latLng: placeOf(house) }] : [];
  return json({ info: found, results: [{ providedLocation: { location }, locations }] });
});

const METRES_SERVED = 50_000;
const METRES_PER_UNIT = { K: 1000, M: 1609.344 };

/** With the traffic there is. */
const TRAFFIC = 1.1;

const noRoute = (statuscode: number, message: string) => json({ info: { statuscode, messages: [message] } });

/** Finds the way by car between two positions. */
export const directions = keyed('/map/directions/v2/route', (query) => {
  const ends: Point[] = [];
  for (const name of ['from', 'to']) {
    // Without a match both stay undefined, which `Number` turns into NaN for the check below;
    // `1.2.3` fits the pattern but becomes NaN as well.
    const [, latitude, longitude] = /^(-?[\d.]+),(-?[\d.]+)$/.exec(query.get(name) ?? '') ?? [];
    const point = pointAt(Number(latitude), Number(longitude));
    if (!point.every(Number.isFinite)) return noRoute(400, `"${name}" must be a latitude, a comma and a longitude.`);
    // Measured from the origin of the town: a point at 30000, 40000 is exactly 50000 metres away
    // and still served.
    if (Math.hypot(...point) > METRES_SERVED) return noRoute(402, `No street is known at ${latitude},${longitude}.`);
    ends.push(point);
  }
  const { line, seconds } = findRoute(ends[0]!, ends[1]!);
  // Anything but a small `k`, even nothing, means miles: 2500 metres become 2.5 with `K` and 1.553
  // with `M`.
  const unit = query.get('unit') === 'k' ? 'K' : 'M';
  return json({
    info: found,
    route: {
      distance: Number((lengthOf(line) / METRES_PER_UNIT[unit]).toFixed(3)),
      time: Math.round(seconds),
      realTime: Math.round(seconds * TRAFFIC),
      options: { unit },
      locations: [line[0]!, line.at(-1)!].map((end) => ({ displayLatLng: placeOf(end) })),
      shape: { shapePoints: encodeShape(line) },
    },
  });
});
