/*
 * Chooses which names appear at a zoom and where, for the whole map at once rather than by tile.
 * Fixed names are written first, then streets in the order of the plan, then the beck, and each
 * takes room from those after it. Lettering does its spacing in metres and converts sizes from
 * pixels. The result is kept for each zoom.
 */
import { between, type Point } from '../deployment/town.ts';
import { along, distance, lengthOf, nearestOn, Spots } from './geometry.ts';
import { river } from './landscape.ts';
import { type Box, type Place, pixelsAt, placeOf, widthAt } from './projection.ts';
import { type Rank, streetPlan } from './streetPlan.ts';

export type LabelKind = 'place' | 'water' | 'street';

/** A name on the map. */
export interface Label {
  kind: LabelKind;
  text: string;
  /** In pixels. */
  size: number;
  middle: Place;
  /** In degrees, clockwise. */
  angle: number;
  /**
   * In shares of the earth's width, like middle, so it can be compared with the box of a tile.
   */
  box: Box;
}

interface Name {
  text: string;
  kind: LabelKind;
  size: number;
  /** Shown at these zooms. */
  from: number;
  to: number;
  at: Point;
}

const district = (text: string, east: number, north: number): Name => ({
  text,
  kind: 'place',
  size: 13,
  from: 14,
  to: 16,
  at: [east, north],
});

const names: Name[] = [
  { text: 'Tarnbridge', kind: 'place', size: 17, from: 8, to: 13, at: [0, 0] },
  { text: 'Tarn Water', kind: 'water', size: 14, from: 13, to: 20, at: [-1250, 270] },
  { text: 'Eastmere', kind: 'water', size: 13, from: 9, to: 20, at: [49500, 5500] },
  { text: 'Station', kind: 'place', size: 12, from: 16, to: 20, at: [30, -775] },
  district('Town Centre', -110, -70),
  district('Mill End', 250, 620),
  district('Tarnside', -720, 80),
  district('Station Quarter', -40, -600),
  district('Quarry Hill', 760, -410),
  district('Northfield', -130, 1130),
  district('Upper Moor', -1950, 800),
  district('Nether Tarn', 1950, -720),
];

const FIRST_ZOOM: Record<Rank, number> = { highway: 11, main: 14, side: 15, square: 16 };

/** How wide a letter is, as a share of its size. */
const LETTER = 0.56;
/**
 * A long line repeats its name about every 480 pixels, but not more often than every 300 metres.
 */
const PIXELS_BETWEEN = 480;
const METRES_BETWEEN = 300;

/** Where along its part of the line a name may stand, the best place first. */
const TRIES = [0.5, 0.35, 0.65, 0.2, 0.8];

/** Finds room for the names at one zoom: none stands in the way of those before it. */
class Lettering {
  readonly labels: Label[] = [];
  readonly #metre: number;
  readonly #width: number;
  readonly #spots: Spots;

  constructor(zoom: number) {
    this.#metre = pixelsAt(zoom);
    this.#width = widthAt(zoom);
    // Letters of different names stay 18 pixels apart, turned into metres because the spots are in
    // metres.
    this.#spots = new Spots(18 / this.#metre);
  }

  /**
   * Returns false and takes nothing if one letter has no room. All letters are tested before the
   * first is taken, since letters of the same name stand closer than 18 pixels and would block
   * each other.
   */
  write(kind: LabelKind, text: string, size: number, middle: Point, ahead: Point = [1, 0]): boolean {
    const length = text.length * size * LETTER;
    const letters = Array.from({ length: text.length }, (_, index): Point => {
      // Metres from the middle to the centre of each letter. Four letters stand at -0.375, -0.125,
      // 0.125 and 0.375 of the length.
      const away = ((index + 0.5) / text.length - 0.5) * (length / this.#metre);
      return [middle[0] + ahead[0] * away, middle[1] + ahead[1] * away];
    });
    if (!letters.every((letter) => this.#spots.isFree(letter))) return false;
    for (const letter of letters) this.#spots.take(letter);
    const [x, y] = placeOf(middle);
    // Half the length plus one letter size, used in all four directions, so that the box holds the
    // name at every angle.
    const reach = (length / 2 + size) / this.#width;
    // North points up but pixels count downwards, hence the minus: a street to the north-east gets
    // -45.
    const angle = (-Math.atan2(ahead[1], ahead[0]) * 180) / Math.PI;
    const box = { left: x - reach, top: y - reach, right: x + reach, bottom: y + reach };
    this.labels.push({ kind, text, size, middle: [x, y], angle, box });
    return true;
  }

  /** Several times where the line is long, and only where it is straight enough. */
  writeAlong(kind: LabelKind, text: string, size: number, line: Point[]): void {
    const length = lengthOf(line);
    const half = (text.length * size * LETTER) / this.#metre / 2;
    // Also ends the work for lines that isNear has left without points, as their length is 0.
    if (length < 2 * half) return;
    // With 0.8 pixels to a metre the spacing is 600 metres, so 1500 metres make 3 parts. With 2
    // pixels it would be 240, raised to 300.
    const count = Math.ceil(length / Math.max(PIXELS_BETWEEN / this.#metre, METRES_BETWEEN));
    for (let index = 0; index < count; index++) {
      // Stops at the first place where write succeeds. If all five fail, this part of the line
      // goes without a name.
      TRIES.some((share) => {
        // Keeps half a name free at both ends of the line.
        const middle = Math.min(Math.max(((index + share) / count) * length, half), length - half);
        const ends = [along(line, middle - half).point, along(line, middle + half).point];
        // From west to east, so that no name stands on its head.
        const [from, to] = ends.sort((a, b) => a[0] - b[0]) as [Point, Point];
        const centre = between(from, to, 0.5);
        // On a bend the middle of the chord leaves the line; more than 3 pixels is too crooked for
        // straight text.
        if (nearestOn(line, centre).distance * this.#metre > 3) return false;
        const chord = distance(from, to);
        return this.write(kind, text, size, centre, [(to[0] - from[0]) / chord, (to[1] - from[1]) / chord]);
      });
    }
  }
}

/** Farther away the streets have no names. */
const isNear = ([east, north]: Point): boolean => Math.hypot(east, north) < 20_000;

function letter(zoom: number): Label[] {
  const lettering = new Lettering(zoom);
  for (const { kind, text, size, from, to, at } of names) {
    if (zoom >= from && zoom <= to) lettering.write(kind, text, size, at);
  }
  const size = zoom < 16 ? 12 : 14;
  for (const { name, rank, line } of streetPlan) {
    if (zoom >= FIRST_ZOOM[rank]) lettering.writeAlong('street', name, size, line.filter(isNear));
  }
  if (zoom > 13) lettering.writeAlong('water', 'Tarn Beck', size, river.filter(isNear));
  return lettering.labels;
}

const lettered = new Map<number, Label[]>();

export function labelsAt(zoom: number): Label[] {
  // All callers at a zoom share one array, so they must not change it. It stays valid because the
  // names and the plan are fixed on loading.
  const labels = lettered.get(zoom) ?? letter(zoom);
  lettered.set(zoom, labels);
  return labels;
}
