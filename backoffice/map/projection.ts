import { latitudeOf, longitudeOf, type Point } from '../deployment/town.ts';

/** Where something is on the map of the whole earth: from 0 in the west and north to 1 in the east and south. */
export type Place = [x: number, y: number];

export function placeOf(point: Point): Place {
  const sine = Math.sin((latitudeOf(point) * Math.PI) / 180);
  return [(longitudeOf(point) + 180) / 360, 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)];
}

export interface Tile {
  zoom: number;
  x: number;
  y: number;
}

export const TILE_SIZE = 256;

/** How many pixels wide the earth is. */
export const widthAt = (zoom: number): number => TILE_SIZE * 2 ** zoom;

const METRE = placeOf([1, 0])[0] - placeOf([0, 0])[0];

/** How many pixels a metre in the town is wide. */
export const pixelsAt = (zoom: number): number => METRE * widthAt(zoom);

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export function boxOf(places: Place[]): Box {
  const xs = places.map(([x]) => x);
  const ys = places.map(([, y]) => y);
  return { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
}

export const overlap = (a: Box, b: Box): boolean =>
  a.left <= b.right && b.left <= a.right && a.top <= b.bottom && b.top <= a.bottom;
