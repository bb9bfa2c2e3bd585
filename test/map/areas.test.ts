/*
 * Checks the arithmetic that leads from places to map tiles. Places become areas, either the
 * streets around one place or a region spanning several; an area and a layer give a list of tiles;
 * and a layer's pattern with a tile's numbers gives an address. The plain pattern used for most
 * layers lets tiles be compared as texts of zoom, column and row.
 */
import { regionOf, streetsAround, tilesOf } from 'Morlan/common/map/areas';
import type { TileSource } from 'Morlan/common/map/MapComponent';
import { tileAddress } from 'Morlan/common/map/tileAddress';
import { expect, test } from 'vitest';

const ZURICH = [47.36865, 8.539183] as const;

const layer = (options: TileSource['options'] = {}): TileSource => ({ url: '{z}/{x}/{y}', options });

const range = (first: number, count: number) => Array.from({ length: count }, (_, index) => first + index);

/** All tiles in so many columns and rows. */
const block = (z: number, [x, across]: [number, number], [y, down]: [number, number]) =>
  range(x, across).flatMap((column) => range(y, down).map((row) => `${z}/${column}/${row}`));

// The place is in the middle tile of each block. From one zoom to the next the numbers double, or
// double plus one: column 17161 becomes 34322, 68645 and 137290.
test('the streets around a place are nine tiles at each zoom', () => {
  expect([...tilesOf(streetsAround(ZURICH), layer())]).toEqual([
    ...block(15, [17160, 3], [11474, 3]),
    ...block(16, [34321, 3], [22950, 3]),
    ...block(17, [68644, 3], [45902, 3]),
    ...block(18, [137289, 3], [91806, 3]),
  ]);
});

test('a region has every tile between its places, seen from far and from near', () => {
  const areas = regionOf([
    [47.31865, 8.589183],
    [47.41865, 8.489183],
  ]);
  // A set, since only the tiles count here, not how often or in which order the areas name them.
  const tiles = new Set(areas.flatMap((area) => [...tilesOf(area, layer())]));
  const far = ['4/8/5', '5/16/11', '6/33/22', '7/67/44', '8/134/89', '9/268/179', '10/536/358'];
  const near = [11, 12, 13, 14].flatMap((z) => {
    const size = 2 ** (z - 11);
    // At zoom 11 this is one column and two rows; at zoom 14 it is 8 columns from 8576 and 16 rows
    // from 5728.
    return block(z, [1072 * size, size], [716 * size, 2 * size]);
  });
  expect([...tiles].sort()).toEqual([...far, ...near].sort());
});

// A region that would be too wide is given up altogether rather than cut down: places one degree
// apart yield no area.
test.each([
  { name: 'one place', places: [ZURICH], areas: 1 },
  { name: 'no place', places: [], areas: 0 },
  { name: 'a town and its surroundings', places: [[0, 0.1] as const, [0.2, 0.3] as const], areas: 6 },
  { name: 'a whole country', places: [[0, 0] as const, [1, 1] as const], areas: 0 },
])('the region of $name', ({ places, areas }) => {
  expect(regionOf(places)).toHaveLength(areas);
});

test('a crew that signs in far from its work has the region of that all the same', () => {
  const region = regionOf([ZURICH]);
  expect(regionOf([ZURICH], [46.2, 6.1])).toEqual(region);
  // A sign-in nearby widens the region, while the distant one above is ignored.
  expect(regionOf([ZURICH], [47.3, 8.3]).length).toBeGreaterThan(region.length);
});

// Without options the zooms are 15 to 18. An offset of -1 makes them 14 to 17; counted in reverse
// from 18 they become 3 to 0.
test.each([
  { name: 'no finer pictures than the layer has', options: { maxNativeZoom: 16 }, zooms: [15, 16] },
  { name: 'no zoom at which the layer is hidden', options: { maxZoom: 15 }, zooms: [15] },
  { name: 'the zooms as the server counts them', options: { zoomOffset: -1 }, zooms: [14, 15, 16, 17] },
  { name: 'the other way round', options: { zoomReverse: true }, zooms: [3, 2, 1, 0] },
])('of a layer are stored: $name', ({ options, zooms }) => {
  const tiles = [...tilesOf(streetsAround(ZURICH), layer(options))];
  expect([...new Set(tiles.map((tile) => Number(tile.split('/')[0])))]).toEqual(zooms);
  // Nine for each remaining zoom: those left out do not return as duplicates.
  expect(tiles).toHaveLength(9 * zooms.length);
});

test('an address can name a server and options, and count the rows from below', () => {
  const place = { x: 5, y: 1, z: 3 };
  const source = {
    url: 'https://{s}.example/{z}/{x}/{y}/{-y}?look={look}',
    options: { subdomains: '1234', look: 'day' },
  };
  // The server is (5 + 1) % 4 = 2, the third character. Zoom 3 has 8 rows, so row 1 is row 6 from
  // below.
  expect(tileAddress(source, place)).toBe('https://3.example/3/5/1/6?look=day');
  // Tiles of 512 pixels leave 4 rows at zoom 3, so row 1 is row 2 from below.
  expect(tileAddress({ url: '{y}', options: { tms: true, tileSize: 512 } }, place)).toBe('2');
  // A placeholder without a value is an error that names it.
  expect(() => tileAddress({ url: '{look}' }, place)).toThrow('look');
});

test('the map goes on beyond the 180th meridian, and ends at the poles', () => {
  const tiles = [...tilesOf(streetsAround([90, 180]), layer({ maxZoom: 15 }))];
  // Column 32768 wraps round to 0, but no row exists above row 0, which leaves three columns of
  // two rows.
  expect(tiles).toEqual([32767, 0, 1].flatMap((x) => [`15/${x}/0`, `15/${x}/1`]));
});
