/*
 * Plane geometry on [east, north] points, where a line is a list of points and each neighbouring
 * pair makes a stretch. The functions parse, measure, walk, project onto, cross, enclose or smooth
 * such lines, and keep nothing between calls. Spots alone has state: a grid of taken points, which
 * callers ask with isFree before they add to it with take.
 */
import { between, type Point } from '../deployment/town.ts';

/** Points that are written as `east,north east,north`. */
export const pointsOf = (text: string): Point[] => text.split(' ').map((pair) => pair.split(',').map(Number) as Point);

export const distance = (a: Point, b: Point): number => Math.hypot(b[0] - a[0], b[1] - a[1]);

/**
 * After slice(1) the index is one behind, so line[index] is the point before. No points or a
 * single one give 0.
 */
export const lengthOf = (line: Point[]): number =>
  line.slice(1).reduce((length, point, index) => length + distance(line[index]!, point), 0);

/** The point that lies so many metres along a line, and the direction there. */
export function along(line: Point[], metres: number): { point: Point; ahead: Point } {
  // Needs two points or more. The walk stops at the last stretch, so metres past the end give a
  // share above 1. On 0,0 10,0 10,5 with 12 metres, 2 are left on the second stretch: share 0.4,
  // ahead [0, 1].
  let index = 0;
  let left = metres;
  let length = distance(line[0]!, line[1]!);
  while (left > length && index < line.length - 2) {
    left -= length;
    index++;
    length = distance(line[index]!, line[index + 1]!);
  }
  const [from, to] = [line[index]!, line[index + 1]!];
  const ahead: Point = [(to[0] - from[0]) / length, (to[1] - from[1]) / length];
  return { point: between(from, to, left / length), ahead };
}

export interface Nearest {
  point: Point;
  distance: number;
  /** Which stretch of the line it lies on, and at which share of that. */
  stretch: number;
  share: number;
}

/**
 * Projects the point onto each stretch and keeps the smallest squared distance; the root is taken
 * once, at the end. On a tie the earlier stretch stays.
 */
export function nearestOn(line: Point[], [east, north]: Point): Nearest {
  let [best, stretch, share] = [Number.POSITIVE_INFINITY, 0, 0];
  for (let index = 0; index < line.length - 1; index++) {
    const [from, to] = [line[index]!, line[index + 1]!];
    const [width, height] = [to[0] - from[0], to[1] - from[1]];
    const along = (east - from[0]) * width + (north - from[1]) * height;
    // Clamping keeps the foot on the stretch. From 0,0 to 10,0 the point 13,4 gives 130 / 100, cut
    // to 1, and a distance of 5. A stretch without length gives NaN, which never wins the
    // comparison below.
    const part = Math.min(1, Math.max(0, along / (width * width + height * height)));
    const away = (from[0] + part * width - east) ** 2 + (from[1] + part * height - north) ** 2;
    if (away < best) [best, stretch, share] = [away, index, part];
  }
  return { point: between(line[stretch]!, line[stretch + 1]!, share), distance: Math.sqrt(best), stretch, share };
}

/** Where two lines cross. */
export function crossings(line: Point[], other: Point[]): Point[] {
  const points: Point[] = [];
  for (const [index, b] of line.slice(1).entries()) {
    const a = line[index]!;
    for (const [place, d] of other.slice(1).entries()) {
      const c = other[place]!;
      const [x, y, u, v] = [b[0] - a[0], b[1] - a[1], d[0] - c[0], d[1] - c[1]];
      // Zero for parallel stretches. The shares are then infinite or NaN and fail the range test,
      // so even stretches that overlap add no point.
      const slant = x * v - y * u;
      const share = ((c[0] - a[0]) * v - (c[1] - a[1]) * u) / slant;
      const otherShare = ((c[0] - a[0]) * y - (c[1] - a[1]) * x) / slant;
      if (share >= 0 && share <= 1 && otherShare >= 0 && otherShare <= 1) points.push(between(a, b, share));
    }
  }
  return points;
}

/**
 * Counts the edges that a ray to the east crosses; an odd count means inside. Index -1 wraps to
 * the last point and so closes the outline. Level edges fail the first test, which also keeps the
 * division from zero.
 */
export function isInside(outline: Point[], [east, north]: Point): boolean {
  return outline.reduce((inside, a, index) => {
    const b = outline.at(index - 1)!;
    const isCrossed = a[1] > north !== b[1] > north && east < a[0] + ((north - a[1]) / (b[1] - a[1])) * (b[0] - a[0]);
    return inside !== isCrossed;
  }, false);
}

/** A curve through these points, as a line of short stretches. A closed one comes back to its first point. */
export function smooth(points: Point[], isClosed = false, steps = 8): Point[] {
  const at = (index: number): Point =>
    isClosed ? points.at(index % points.length)! : points[Math.min(Math.max(index, 0), points.length - 1)]!;
  // A Catmull-Rom curve: share 0 gives b and share 1 gives c, so the line runs through the points
  // themselves.
  const curve = (index: number, share: number, axis: 0 | 1): number => {
    const [a, b, c, d] = [at(index - 1)[axis], at(index)[axis], at(index + 1)[axis], at(index + 2)[axis]];
    const bend = 2 * a - 5 * b + 4 * c - d + (3 * (b - c) + d - a) * share;
    return b + (share * (c - a + share * bend)) / 2;
  };
  const stretches = isClosed ? points.length : points.length - 1;
  const line = Array.from({ length: stretches * steps }, (_, step): Point => {
    const index = Math.floor(step / steps);
    const share = (step % steps) / steps;
    return [curve(index, share, 0), curve(index, share, 1)];
  });
  // No stretch reaches share 1 itself, so the last point is added here. Three open points in 8
  // steps make 17.
  return [...line, at(stretches)];
}

/** More rows than any map of these has. */
const ROWS = 2 ** 26;

/** Points that keep a distance from each other. */
export class Spots {
  /**
   * A cell is as wide as the distance to keep, so anything too close lies in the same cell or one
   * of the eight around it. Adding 1 to a key goes one cell north, adding ROWS one cell east.
   */
  readonly #cells = new Map<number, Point[]>();
  readonly #apart: number;

  constructor(apart: number) {
    this.#apart = apart;
  }

  isFree(point: Point): boolean {
    const cell = this.#cellOf(point);
    for (const row of [cell - ROWS, cell, cell + ROWS]) {
      for (const near of [row - 1, row, row + 1]) {
        if (this.#cells.get(near)?.some((other) => distance(point, other) < this.#apart)) return false;
      }
    }
    return true;
  }

  /**
   * Does not check for room; callers ask isFree first.
   */
  take(point: Point): void {
    const cell = this.#cellOf(point);
    const taken = this.#cells.get(cell);
    if (taken) taken.push(point);
    else this.#cells.set(cell, [point]);
  }

  #cellOf([east, north]: Point): number {
    return Math.floor(east / this.#apart) * ROWS + Math.floor(north / this.#apart);
  }
}
