import { between, type Point } from '../deployment/town.ts';

export const distance = (a: Point, b: Point): number => Math.hypot(b[0] - a[0], b[1] - a[1]);

export const lengthOf = (line: Point[]): number =>
  line.slice(1).reduce((length, point, index) => length + distance(line[index]!, point), 0);

/** The point that lies so many metres along a line, and the direction there. */
export function along(line: Point[], metres: number): { point: Point; ahead: Point } {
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

function nearestOfStretch(from: Point, to: Point, point: Point): { point: Point; share: number } {
  const [east, north] = [to[0] - from[0], to[1] - from[1]];
  const along = (point[0] - from[0]) * east + (point[1] - from[1]) * north;
  const share = Math.min(1, Math.max(0, along / (east * east + north * north)));
  return { point: between(from, to, share), share };
}

export function nearestOn(line: Point[], point: Point): Nearest {
  let nearest: Nearest = { point: line[0]!, distance: Number.POSITIVE_INFINITY, stretch: 0, share: 0 };
  for (let stretch = 0; stretch < line.length - 1; stretch++) {
    const found = nearestOfStretch(line[stretch]!, line[stretch + 1]!, point);
    const away = distance(found.point, point);
    if (away < nearest.distance) nearest = { ...found, distance: away, stretch };
  }
  return nearest;
}

export function isInside(outline: Point[], [east, north]: Point): boolean {
  return outline.reduce((inside, a, index) => {
    const b = outline.at(index - 1)!;
    const isCrossed = a[1] > north !== b[1] > north && east < a[0] + ((north - a[1]) / (b[1] - a[1])) * (b[0] - a[0]);
    return inside !== isCrossed;
  }, false);
}

const STEPS = 8;

/** A curve through these points, as a line of short stretches. A closed one comes back to its first point. */
export function smooth(points: Point[], isClosed = false): Point[] {
  const at = (index: number): Point =>
    isClosed ? points.at(index % points.length)! : points[Math.min(Math.max(index, 0), points.length - 1)]!;
  const curve = (index: number, share: number, axis: 0 | 1): number => {
    const [a, b, c, d] = [at(index - 1)[axis], at(index)[axis], at(index + 1)[axis], at(index + 2)[axis]];
    const bend = 2 * a - 5 * b + 4 * c - d + (3 * (b - c) + d - a) * share;
    return b + (share * (c - a + share * bend)) / 2;
  };
  const stretches = isClosed ? points.length : points.length - 1;
  const line = Array.from({ length: stretches * STEPS }, (_, step): Point => {
    const index = Math.floor(step / STEPS);
    const share = (step % STEPS) / STEPS;
    return [curve(index, share, 0), curve(index, share, 1)];
  });
  return [...line, at(stretches)];
}

const AROUND = [-1, 0, 1].flatMap((right) => [-1, 0, 1].map((up) => [right, up] as const));

/** Points that keep a distance from each other. */
export class Spots {
  readonly #cells = new Map<string, Point[]>();
  readonly #apart: number;

  constructor(apart: number) {
    this.#apart = apart;
  }

  isFree(point: Point): boolean {
    const [column, row] = this.#cellOf(point);
    for (const [right, up] of AROUND) {
      const near = this.#cells.get(`${column + right} ${row + up}`);
      if (near?.some((other) => distance(point, other) < this.#apart)) return false;
    }
    return true;
  }

  take(point: Point): void {
    const cell = this.#cellOf(point).join(' ');
    this.#cells.set(cell, [...(this.#cells.get(cell) ?? []), point]);
  }

  #cellOf([east, north]: Point): [number, number] {
    return [Math.floor(east / this.#apart), Math.floor(north / this.#apart)];
  }
}
