import type { TileSource } from './MapComponent';

/** Its column and row, and the zoom of the map. */
export interface Tile {
  x: number;
  y: number;
  z: number;
}

/** In pixels, unless a layer has others. */
const TILE_SIZE = 256;

/** How many tiles of a layer lie where one of the usual size does, in a row. */
export const tilesPerTile = ({ options }: TileSource): number => TILE_SIZE / Number(options?.tileSize ?? TILE_SIZE);

/** Where a tile is, to fetch it, and to find it among those on the device. */
export function tileAddress(source: TileSource, { x, y, z }: Tile): string {
  const { url, options = {} } = source;
  const { subdomains = 'abc', maxZoom = 18, zoomReverse, zoomOffset = 0, tms } = options;
  const fromBelow = 2 ** z * tilesPerTile(source) - 1 - y;
  const values: Record<string, unknown> = {
    s: subdomains[(x + y) % subdomains.length],
    r: devicePixelRatio > 1 ? '@2x' : '',
    x,
    y: tms ? fromBelow : y,
    '-y': fromBelow,
    z: (zoomReverse ? maxZoom - z : z) + zoomOffset,
    ...options,
  };
  return url.replaceAll(/\{ *([\w-]+) *\}/g, (_, name) => {
    if (values[name] === undefined) throw new Error(`The address of tiles lacks a value (${name})`);
    return String(values[name]);
  });
}
