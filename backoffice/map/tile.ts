/*
 * Draws one map tile as SVG text. Shapes of the landscape, houses and streets are prepared once on
 * loading and shared by all tiles. For each tile a Sheet is made, the layers for its zoom are
 * drawn from the bottom up, and house numbers and names go on top in a group of their own.
 */
import { fieldsOf, type Land, treesOf, wildsOf } from './countryside.ts';
import { houses } from './houses.ts';
import { labelsAt } from './labels.ts';
import * as landscape from './landscape.ts';
import type { Colours, Lettering, Look } from './looks.ts';
import { boxOf, overlap, placeOf, type Tile } from './projection.ts';
import { Sheet, shapeOf } from './Sheet.ts';
import { METRES_WIDE, type Rank, streetPlan } from './streetPlan.ts';

const river = [shapeOf(landscape.river)];
const lakes = [shapeOf(landscape.lake), shapeOf(landscape.farLake)];
const railway = [shapeOf(landscape.railway)];
const platform = [shapeOf(landscape.platform)];
const marketPlace = [shapeOf(landscape.marketPlace)];
const woods = landscape.woods.map(shapeOf);
const parks = landscape.parks.map(shapeOf);
const town = [shapeOf(landscape.town)];
/**
 * Adds the number and the projected middle to the outline; the middle places both the number and
 * the dot at zoom 15.
 */
const homes = houses.map(({ number, middle, corners }) => ({ ...shapeOf(corners), number, middle: placeOf(middle) }));
const doors = homes.map(({ middle }) => middle);
const streets = streetPlan.map(({ rank, way }) => ({ ...shapeOf(way), rank }));
/**
 * Without highways, or the built-up strip along streets would follow them far out into the
 * country.
 */
const townStreets = streets.filter(({ rank }) => rank !== 'highway');

/** How wide gardens and yards along a street are, with the street. */
const METRES_BUILT_ON = 70;

/**
 * Makes one call for each fill, with the lands whose kind is the position of that fill. A land
 * whose kind has no fill is not drawn.
 */
function land(sheet: Sheet, lands: Land[], fills: string[], edge?: string): string {
  const shapes = lands.map(({ kind, places }) => ({ kind, places, box: boxOf(places) }));
  return fills
    .map((fill, kind) =>
      sheet.areas(
        shapes.filter((each) => each.kind === kind),
        fill,
        edge,
      ),
    )
    .join('');
}

/** Those of higher ranks lie above the others. From afar streets are drawn wider than they are. */
const ranks: { rank: Rank; from: number; least: number; colour: 'streets' | 'roads' }[] = [
  { rank: 'side', from: 13, least: 1, colour: 'streets' },
  { rank: 'main', from: 11, least: 1.8, colour: 'roads' },
  { rank: 'highway', from: 8, least: 2, colour: 'roads' },
];

/**
 * Draws the kerbs of all ranks before the first street surface. Rank by rank, the kerb of one
 * street would cut across the surface of another where they meet.
 */
function drawStreets(sheet: Sheet, colours: Colours): string {
  const seen = ranks.filter(({ from }) => sheet.zoom >= from);
  const draw = (border: number, colourOf: (rank: (typeof ranks)[number]) => string) =>
    seen.map((each) => {
      // Where a metre is 0.1 pixels, a main street would be 1 wide and is raised to 1.8; its kerb
      // is then 3.3, which leaves 0.75 to see on each side.
      const width = Math.max(METRES_WIDE[each.rank] * sheet.metre, each.least) + border;
      return sheet.lines(
        streets.filter(({ rank }) => rank === each.rank),
        colourOf(each),
        width,
      );
    });
  return [...draw(1.5, () => colours.kerb), ...draw(0, ({ colour }) => colours[colour])].join('');
}

/** What is drawn, from the ground up, and at which zooms. */
const layers: { from: number; to?: number; draw(sheet: Sheet, colours: Colours): string }[] = [
  { from: 0, draw: (sheet, { ground }) => sheet.ground(ground) },
  { from: 14, draw: (sheet, { fields, hedge }) => land(sheet, fieldsOf(fields.length, sheet), fields, hedge) },
  { from: 0, draw: (sheet, { wilds }) => land(sheet, wildsOf(wilds.length, sheet), wilds) },
  { from: 10, draw: (sheet, { wood }) => sheet.areas(woods, wood) },
  { from: 9, to: 13, draw: (sheet, colours) => sheet.areas(town, colours.town) },
  { from: 14, draw: (sheet, { gardens }) => sheet.areas(town, gardens) },
  { from: 9, draw: (sheet, colours) => sheet.lines(townStreets, colours.town, METRES_BUILT_ON * sheet.metre) },
  { from: 14, draw: (sheet, { park }) => sheet.areas(parks, park) },
  { from: 17, draw: (sheet, { tree }) => sheet.dots(treesOf(sheet), tree, 9 * sheet.metre) },
  { from: 8, draw: (sheet, { water }) => sheet.lines(river, water, Math.max(18 * sheet.metre, 1.5)) },
  { from: 8, draw: (sheet, { water }) => sheet.areas(lakes, water) },
  { from: 15, draw: (sheet, colours) => sheet.areas(platform, colours.platform) },
  { from: 15, to: 15, draw: (sheet, { house }) => sheet.dots(doors, house, 9 * sheet.metre, 'square') },
  { from: 16, draw: (sheet, { house, wall }) => sheet.areas(homes, house, wall) },
  { from: 9, draw: (sheet, { rails }) => sheet.lines(railway, rails, Math.max(3 * sheet.metre, 1.2)) },
  { from: 16, draw: (sheet, { sleepers }) => sheet.lines(railway, sleepers, 1.6 * sheet.metre) },
  { from: 8, draw: drawStreets },
  { from: 14, draw: (sheet, { square, kerb }) => sheet.areas(marketPlace, square, kerb) },
];

/**
 * One pass, so the ampersands it puts in are not replaced again. Quotes stay as they are: it suits
 * text between elements, not attribute values.
 */
const escaped = (text: string): string => text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`);

function drawNames(sheet: Sheet, { colours, halo }: Lettering): string {
  const box = sheet.box(0);
  // A name that reaches over an edge is drawn in each tile it touches. The parts fit together
  // because labels are placed for the zoom and not for the tile.
  const seen = labelsAt(sheet.zoom).filter((label) => overlap(label.box, box));
  const names = seen.map(({ kind, text, size, middle, angle }) => {
    const [x, y] = sheet.pixel(middle).map((each) => each.toFixed(1));
    // Level names have angle 0 and need no turn.
    const turn = angle ? ` rotate(${angle.toFixed(1)})` : '';
    const weight = kind === 'place' ? ' font-weight="700"' : '';
    return `<text fill="${colours[kind]}" font-size="${size}"${weight} transform="translate(${x} ${y})${turn}">${escaped(text)}</text>`;
  });
  // The stroke is painted before the fill, so the halo surrounds the letters without thinning
  // them.
  const looks = `font-weight="500" stroke="${halo}" stroke-width="3.5" stroke-linejoin="round" paint-order="stroke"`;
  return names.length ? `<g ${looks}>${names.join('')}</g>` : '';
}

const FIRST_ZOOM_WITH_NUMBERS = 18;

function drawNumbers(sheet: Sheet, colour: string): string {
  const box = sheet.box(0);
  // Tested by the outline of the house, so a number near an edge appears in both tiles if the
  // house spans them.
  const numbers = homes.filter((home) => overlap(home.box, box));
  const texts = numbers.map(({ number, middle }) => {
    const [x, y] = sheet.pixel(middle).map(Math.round);
    return `<text x="${x}" y="${y}">${number}</text>`;
  });
  return texts.length ? `<g font-size="10" fill="${colour}">${texts.join('')}</g>` : '';
}

/** The tile as SVG. */
export function drawTile({ colours, names }: Look, tile: Tile): string {
  const sheet = new Sheet(tile);
  const { zoom } = tile;
  // A layer without an upper limit takes the zoom of the tile as its limit and so always passes
  // that test.
  const seen = layers.filter(({ from, to = zoom }) => zoom >= from && zoom <= to);
  // The order of layers is the order of painting: later ones cover earlier ones. Without colours
  // this is empty and the scaled group is left out.
  const drawn = colours ? seen.map(({ draw }) => draw(sheet, colours)).join('') : '';
  // Numbers take their colour from the names but belong to drawn houses, so a look with only one
  // of the two has none.
  const numbers = colours && names && zoom >= FIRST_ZOOM_WITH_NUMBERS ? drawNumbers(sheet, names.colours.place) : '';
  return [
    '<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256">',
    drawn && `<g transform="scale(.1)" stroke-linejoin="round" stroke-linecap="round">${drawn}</g>`,
    '<g font-family="Roboto,Arial,sans-serif" text-anchor="middle" dominant-baseline="central">',
    numbers,
    names ? drawNames(sheet, names) : '',
    '</g></svg>',
  ].join('');
}
