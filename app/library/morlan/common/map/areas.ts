import { Logger } from 'Morlan/mobile/common/Logger';
import type { TileSource } from './MapComponent';
import { MapUtil } from './MapUtil';
import { type Tile, tileAddress, tilesPerTile } from './tileAddress';

export type Place = readonly [latitude: number, longitude: number];

/** The two zooms at which areas are as large as a tile: a few houses, and a few villages. */
const HOUSES = 18;
const VILLAGES = 11;

/** From here on the map shows single streets. */
const STREET_ZOOM = 15;

/** What is to be seen of an area, by its own zoom: at which zooms, and with how many tiles around it. */
const VIEWS: Record<number, { from: number; to: number; margin: number }> = {
  [HOUSES]: { from: STREET_ZOOM, to: MapUtil.ZOOMS.maxZoom, margin: 1 },
  [VILLAGES]: { from: MapUtil.ZOOMS.minZoom, to: STREET_ZOOM - 1, margin: 0 },
};

const MAX_SQUARE_KILOMETRES = 2500;
const KILOMETRES_PER_DEGREE = 111.2;

/** The map ends here, north and south. */
const LAST_LATITUDE = 85.0511;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

function tileAt([latitude, longitude]: Place, z: number): Tile {
  const sine = Math.sin(radians(Math.max(-LAST_LATITUDE, Math.min(LAST_LATITUDE, latitude))));
  return {
    x: Math.floor((longitude / 360 + 0.5) * 2 ** z),
    y: Math.floor((0.5 - Math.atanh(sine) / (2 * Math.PI)) * 2 ** z),
    z,
  };
}

/** The area of the streets around a place. */
export const streetsAround = (place: Place): Tile => tileAt(place, HOUSES);

/** The areas of the region that the work lies in, with the device unless that is far away; none where it is too large. */
export function regionOf(work: readonly Place[], device?: Place): Tile[] {
  const places = device ? [...work, device] : work;
  if (!places.length) return [];
  const latitudes = places.map(([latitude]) => latitude);
  const longitudes = places.map(([, longitude]) => longitude);
  const [south, north] = rangeOf(latitudes);
  const [west, east] = rangeOf(longitudes);
  const height = (north - south) * KILOMETRES_PER_DEGREE;
  const width = (east - west) * KILOMETRES_PER_DEGREE * Math.cos(radians(north));
  if (Math.ceil(height || 1) * Math.ceil(width || 1) > MAX_SQUARE_KILOMETRES) {
    if (device) return regionOf(work);
    Logger.warn(`The map between the crew's places isn't stored: ${Math.ceil(width)} by ${Math.ceil(height)} km`);
    return [];
  }
  const first = tileAt([north, west], VILLAGES);
  const last = tileAt([south, east], VILLAGES);
  return steps(first.x, last.x).flatMap((x) => steps(first.y, last.y).map((y) => ({ x, y, z: VILLAGES })));
}

/** The addresses of all tiles by which a layer shows an area. */
export function* tilesOf(area: Tile, source: TileSource): Generator<string> {
  const { maxZoom = MapUtil.ZOOMS.maxZoom, maxNativeZoom = maxZoom } = source.options ?? {};
  const { from, to, margin } = VIEWS[area.z]!;
  const zooms = steps(from, Math.min(to, maxZoom)).map((zoom) => Math.min(zoom, maxNativeZoom));
  const tiles = tilesPerTile(source);
  for (const z of new Set(zooms)) {
    const across = 2 ** z * tiles;
    const scale = 2 ** (z - area.z) * tiles;
    const around = (at: number) => steps(Math.floor(at * scale) - margin, Math.ceil((at + 1) * scale) - 1 + margin);
    const rows = around(area.y).filter((y) => y >= 0 && y < across);
    for (const x of around(area.x)) {
      for (const y of rows) yield tileAddress(source, { x: (x + across) % across, y, z });
    }
  }
}

function rangeOf(values: readonly number[]): [lowest: number, highest: number] {
  return values.reduce<[number, number]>(
    ([lowest, highest], value) => [Math.min(lowest, value), Math.max(highest, value)],
    [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY],
  );
}

const steps = (first: number, last: number): number[] =>
  Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => first + index);
