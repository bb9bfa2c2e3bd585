import type { Point } from '../deployment/town.ts';
import { along, lengthOf, nearestOn, Spots } from './geometry.ts';
import { type Box, pixelsAt, placeOf, widthAt } from './projection.ts';
import { type Rank, streetPlan } from './streetPlan.ts';

/** A name on the map, in pixels of the whole earth. */
export interface Label {
  text: string;
  size: number;
  x: number;
  y: number;
  angle: number;
  box: Box;
}

const FIRST_ZOOM: Record<Rank, number> = { highway: 11, main: 14, side: 15 };

/** How wide a letter is, as a share of its size. */
const LETTER = 0.56;
const PIXELS_BETWEEN = 350;

export const escaped = (text: string): string => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** Lays names along the streets, where these are straight enough for them and no other name stands. */
function place(zoom: number): Label[] {
  const metre = pixelsAt(zoom);
  const width = widthAt(zoom);
  const size = zoom < 16 ? 11 : 13;
  const spots = new Spots((size * 1.3) / metre);
  const labels: Label[] = [];
  for (const { name, rank, line } of streetPlan.toSorted((a, b) => b.houses - a.houses)) {
    if (zoom < FIRST_ZOOM[rank]) continue;
    const half = (name.length * size * LETTER) / metre / 2;
    const length = lengthOf(line);
    const count = Math.max(1, Math.round((length * metre) / PIXELS_BETWEEN));
    for (let index = 0; index < count; index++) {
      const middle = ((index + 0.5) / count) * length;
      if (half * 2 > length * 1.1) continue;
      let [from, to] = [along(line, Math.max(0, middle - half)).point, along(line, middle + half).point];
      if (from[0] > to[0]) [from, to] = [to, from];
      const centre: Point = [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2];
      if (nearestOn(line, centre).distance * metre > 4) continue;
      const letters = Array.from({ length: name.length }, (_, letter): Point => {
        const share = (letter + 0.5) / name.length;
        return [from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share];
      });
      if (!letters.every((letter) => spots.isFree(letter))) continue;
      for (const letter of letters) spots.take(letter);
      const [x, y] = placeOf(centre).map((share) => share * width) as [number, number];
      const reach = half * metre + size;
      labels.push({
        text: escaped(name),
        size,
        x,
        y,
        angle: (-Math.atan2(to[1] - from[1], to[0] - from[0]) * 180) / Math.PI,
        box: { left: x - reach, top: y - reach, right: x + reach, bottom: y + reach },
      });
    }
  }
  return labels;
}

const placed = new Map<number, Label[]>();

export function labelsAt(zoom: number): Label[] {
  const labels = placed.get(zoom) ?? place(zoom);
  placed.set(zoom, labels);
  return labels;
}
