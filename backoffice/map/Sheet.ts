/*
 * Draws the part of a map that falls into one tile as SVG path elements. Points are converted once
 * into places, which are shares of the world's width and so fit every zoom; a sheet turns them
 * into pixels from its own corner. Each drawing method drops what lies outside the tile and its
 * margin, then joins the rest into a single path. The methods return strings and change nothing,
 * so the caller decides what lies on top.
 */
import type { Point } from '../deployment/town.ts';
import {
  type Box,
  boxOf,
  overlap,
  type Place,
  pixelsAt,
  placeOf,
  TILE_SIZE,
  type Tile,
  widthAt,
} from './projection.ts';

/** Something on the map, and where to look for it. */
export interface Shape {
  places: Place[];
  /**
   * Computed once with the shape, so that a tile can pass over distant shapes without looking at
   * their points.
   */
  box: Box;
}

export function shapeOf(points: Point[]): Shape {
  const places = points.map(placeOf);
  return { places, box: boxOf(places) };
}

/** Paths are written in tenths of a pixel, which saves the decimal points. */
const FINENESS = 10;

/** One tile, on which shapes are drawn as SVG. */
export class Sheet implements Tile {
  /** In pixels. */
  readonly metre: number;
  readonly zoom: number;
  readonly x: number;
  readonly y: number;
  readonly #width: number;
  readonly #left: number;
  readonly #top: number;

  constructor({ zoom, x, y }: Tile) {
    this.zoom = zoom;
    this.x = x;
    this.y = y;
    this.metre = pixelsAt(zoom);
    this.#width = widthAt(zoom);
    this.#left = x * TILE_SIZE;
    this.#top = y * TILE_SIZE;
  }

  /** The tile and so many pixels around it. */
  box(margin: number): Box {
    const [left, top] = [this.#left - margin, this.#top - margin];
    // The margin counts twice, because left and top have already moved out by it.
    const [right, bottom] = [left + TILE_SIZE + 2 * margin, top + TILE_SIZE + 2 * margin];
    const width = this.#width;
    return { left: left / width, top: top / width, right: right / width, bottom: bottom / width };
  }

  pixel([across, down]: Place): [x: number, y: number] {
    // Outside the tile the result is negative or larger than the tile; nothing is cut off here.
    return [across * this.#width - this.#left, down * this.#width - this.#top];
  }

  ground(fill: string): string {
    const size = TILE_SIZE * FINENESS;
    return this.#path(`M0 0h${size}v${size}H0z`, `fill="${fill}"`);
  }

  areas(shapes: Shape[], fill: string, edge?: string, edgeWidth = 0.6): string {
    // The margin keeps shapes just outside whose border still reaches into the tile.
    const box = this.box(edgeWidth);
    const seen = shapes.filter((shape) => overlap(shape.box, box));
    // Widths are multiplied too, as they are in the same tenths as the path.
    const border = edge ? ` stroke="${edge}" stroke-width="${edgeWidth * FINENESS}"` : '';
    return this.#path(seen.map(({ places }) => `${this.#outline(places)}z`).join(''), `fill="${fill}"${border}`);
  }

  dots(places: Place[], colour: string, width: number, form = 'round'): string {
    const box = this.box(width);
    const seen = places.filter(([x, y]) => overlap({ left: x, top: y, right: x, bottom: y }, box));
    const data = seen.map((place) => {
      const [x, y] = this.pixel(place).map((each) => Math.round(each * FINENESS));
      // A line of no length shows up only through its cap, so form has to be round or square; with
      // butt nothing would be drawn.
      return `M${x} ${y}h0`;
    });
    const looks = `stroke="${colour}" stroke-width="${Math.round(width * FINENESS)}" stroke-linecap="${form}"`;
    return this.#path(data.join(''), looks);
  }

  /** Only those stretches that reach into the tile. */
  lines(shapes: Shape[], colour: string, width: number): string {
    const box = this.box(width);
    const seen = shapes.filter((shape) => overlap(shape.box, box));
    const data = seen.flatMap(({ places }) => stretchesIn(box, places)).map((places) => this.#outline(places));
    return this.#path(data.join(''), `fill="none" stroke="${colour}" stroke-width="${Math.round(width * FINENESS)}"`);
  }

  #path(data: string, attributes: string): string {
    // Without data the result is the empty string, and no empty element gets into the tile.
    return data && `<path ${attributes} d="${data}"/>`;
  }

  /** Each point is counted from the one before. Those that nobody could tell from it are left out. */
  #outline(places: Place[]): string {
    // Places are rounded before the steps between them are taken, so rounding errors do not add up
    // along the line. There must be at least one place.
    const [first, ...others] = places.map((place) => this.pixel(place).map((each) => Math.round(each * FINENESS)));
    let [left, top] = first as [number, number];
    let path = `M${left} ${top}l`;
    for (const [index, place] of others.entries()) {
      const [right, down] = [place[0]! - left, place[1]! - top];
      // Steps are measured from the last point kept, so small ones add up until they count: 0 0, 4
      // 3, 9 6, 50 6 becomes M0 0l9 6 41 0. The last point always stays, or the line would end
      // short.
      if (Math.abs(right) + Math.abs(down) < FINENESS && index < others.length - 1) continue;
      // A minus sign separates the numbers by itself, which saves the space.
      path += `${right}${down < 0 ? '' : ' '}${down} `;
      left += right;
      top += down;
    }
    return path.trimEnd();
  }
}

function stretchesIn(box: Box, places: Place[]): Place[][] {
  const runs: Place[][] = [];
  let isIn = false;
  for (let index = 1; index < places.length; index++) {
    const stretch = [places[index - 1]!, places[index]!];
    const wasIn = isIn;
    // Judged by the box around the stretch, so a slanting one that just misses the tile may be
    // kept. A line that leaves and comes back starts a new run, which avoids a false line between
    // the two.
    isIn = overlap(boxOf(stretch), box);
    if (isIn && wasIn) runs.at(-1)!.push(places[index]!);
    else if (isIn) runs.push(stretch);
  }
  return runs;
}
