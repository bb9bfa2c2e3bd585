import type { Point } from '../deployment/town.ts';
import { fieldsOf } from './fields.ts';
import { type House, houses } from './houses.ts';
import { labelsAt } from './labels.ts';
import { lake, railway, river, woods } from './landscape.ts';
import type { Look } from './looks.ts';
import { type Box, boxOf, overlap, type Place, pixelsAt, placeOf, TILE_SIZE, widthAt } from './projection.ts';
import { type Rank, streetPlan } from './streetPlan.ts';

interface Shape {
  places: Place[];
  box: Box;
}

const shapeOf = (points: Point[]): Shape => {
  const places = points.map(placeOf);
  return { places, box: boxOf(places) };
};

const shapes = {
  river: shapeOf(river),
  lake: shapeOf(lake),
  railway: shapeOf(railway),
  woods: woods.map(shapeOf),
  houses: houses.map((house: House) => ({ ...shapeOf(house.corners), house, middle: placeOf(house.middle) })),
  streets: streetPlan.map(({ rank, way }) => ({ ...shapeOf(way), rank })),
};

/** Streets so wide, in pixels, where their real width would be too thin. */
const LEAST_WIDTH: Record<Rank, number> = { highway: 1.8, main: 1.4, side: 0.8 };
const METRES_WIDE: Record<Rank, number> = { highway: 10, main: 10, side: 7.5 };
const FIRST_ZOOM: Record<Rank, number> = { highway: 8, main: 11, side: 12 };

const TOWN_BORDER = 38;

export function drawTile({ colours, text, halo }: Look, zoom: number, x: number, y: number): string {
  const width = widthAt(zoom);
  const metre = pixelsAt(zoom);
  const margin = Math.max(12, TOWN_BORDER * metre) / width;
  const box: Box = {
    left: x / 2 ** zoom - margin,
    top: y / 2 ** zoom - margin,
    right: (x + 1) / 2 ** zoom + margin,
    bottom: (y + 1) / 2 ** zoom + margin,
  };
  const isSeen = (shape: Shape) => overlap(shape.box, box);
  const pixel = ([across, down]: Place) => [
    Math.round((across * width - x * TILE_SIZE) * 10),
    Math.round((down * width - y * TILE_SIZE) * 10),
  ];

  /** In tenths of a pixel, each point counted from the one before. */
  const outline = (places: Place[], end = ''): string => {
    let [left, top] = pixel(places[0]!) as [number, number];
    let path = `M${left} ${top}l`;
    for (const place of places.slice(1)) {
      const [right, bottom] = pixel(place) as [number, number];
      path += `${right - left} ${bottom - top} `;
      [left, top] = [right, bottom];
    }
    return path.trimEnd() + end;
  };
  /** Only those stretches of a line that reach into the tile. */
  const line = ({ places }: Shape): string => {
    let path = '';
    let run: Place[] = [];
    for (const [index, place] of places.entries()) {
      const next = places[index + 1];
      if (next && overlap(boxOf([place, next]), box)) {
        if (!run.length) run.push(place);
        run.push(next);
      } else if (run.length) {
        path += outline(run);
        run = [];
      }
    }
    return path;
  };
  const path = (data: string, attributes: string) => (data ? `<path d="${data}" ${attributes}/>` : '');
  const area = (seen: Shape[], fill: string, more = '') =>
    path(seen.map(({ places }) => outline(places, 'z')).join(''), `fill="${fill}" ${more}`);
  const stroke = (seen: Shape[], colour: string, pixels: number, more = '') =>
    path(seen.map(line).join(''), `fill="none" stroke="${colour}" stroke-width="${(pixels * 10).toFixed()}" ${more}`);

  const drawn: string[] = [];
  if (colours) {
    const { fields } = colours;
    drawn.push(`<path d="M0 0h2560v2560H0z" fill="${fields[0]}"/>`);
    const growing = fieldsOf(zoom, x, y);
    for (const [kind, colour] of fields.entries()) {
      const same = growing.filter((field) => Math.floor(field.kind * fields.length) === kind);
      const data = same.map(({ corners }) => outline(corners, 'z')).join('');
      drawn.push(path(data, `fill="${colour}" stroke="${zoom > 13 ? colours.hedge : colour}" stroke-width="8"`));
    }
    const streets = shapes.streets.filter((each) => zoom >= FIRST_ZOOM[each.rank] && isSeen(each));
    const townStreets = shapes.streets.filter((each) => each.rank !== 'highway' && isSeen(each));
    drawn.push(area(shapes.woods.filter(isSeen), colours.wood));
    drawn.push(stroke(townStreets, colours.town, Math.max(TOWN_BORDER * 2 * metre, 1)));
    drawn.push(stroke([shapes.river], colours.water, Math.max(18 * metre, zoom > 8 ? 1.5 : 0.6)));
    drawn.push(area([shapes.lake].filter(isSeen), colours.water));
    if (zoom > 14) {
      const seen = shapes.houses.filter(isSeen);
      drawn.push(area(seen, colours.house, zoom > 15 ? `stroke="${colours.wall}" stroke-width="6"` : ''));
    }
    if (zoom > 9) drawn.push(stroke([shapes.railway], colours.railway, Math.max(2 * metre, 1)));
    const wide = (rank: Rank) => Math.max(METRES_WIDE[rank] * metre, LEAST_WIDTH[rank]);
    for (const layer of ['kerb', 'street']) {
      for (const rank of ['side', 'main', 'highway'] as const) {
        const seen = streets.filter((each) => each.rank === rank);
        if (layer === 'street') drawn.push(stroke(seen, colours.streets[rank], wide(rank)));
        else if (zoom > 11) drawn.push(stroke(seen, colours.kerb, wide(rank) + 1.6));
      }
    }
  }
  const names = labelsAt(zoom)
    .filter((label) => overlap(label.box, { left: x * 256, top: y * 256, right: x * 256 + 256, bottom: y * 256 + 256 }))
    .map(({ text, size, x: across, y: down, angle }) => {
      const place = `${(across - x * TILE_SIZE).toFixed(1)} ${(down - y * TILE_SIZE).toFixed(1)}`;
      return `<text font-size="${size}" transform="translate(${place}) rotate(${angle.toFixed(1)})">${text}</text>`;
    });
  return [
    '<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256">',
    `<g transform="scale(.1)" stroke-linejoin="round" stroke-linecap="round">${drawn.join('')}</g>`,
    `<g font-family="Roboto,Arial,sans-serif" font-weight="500" text-anchor="middle" dominant-baseline="central" `,
    `fill="${text}" stroke="${halo}" stroke-width="3" stroke-linejoin="round" paint-order="stroke">${names.join('')}</g>`,
    '</svg>',
  ].join('');
}
