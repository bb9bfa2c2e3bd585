/*
 * Paints a drawing into a white buffer of RGB bytes. Texts first become strokes and then areas
 * like all others, so one fill routine does everything, and letters come last to lie on top. Each
 * area is blended into the same buffer in turn.
 */
import { type Area, Drawing } from './Drawing.ts';
import { strokesOf } from './lettering.ts';

export interface Raster {
  width: number;
  height: number;
  /** Red, green and blue of each pixel, row by row. */
  pixels: Buffer;
}

/** So many lines are looked at for each row, which makes slanting edges smooth. */
const LINES = 4;

/** The drawing as pixels, in so many times its size. */
export function rasterOf(drawing: Drawing, scale = 1): Raster {
  const width = Math.round(drawing.width * scale);
  const height = Math.round(drawing.height * scale);
  const pixels = Buffer.alloc(width * height * 3, 255);
  const letters = new Drawing(width, height);
  for (const { text, at, size, colour } of drawing.texts) {
    // Strokes stay in the drawing's own units, since fill does the scaling. Below size 8.4 the
    // least width of 1.2 applies.
    for (const stroke of strokesOf(text, at, size)) letters.line(colour, Math.max(size / 7, 1.2), ...stroke);
  }
  for (const area of [...drawing.areas, ...letters.areas]) fill({ width, height, pixels }, area, scale);
  return { width, height, pixels };
}

function fill({ width, height, pixels }: Raster, { corners, colour }: Area, scale: number): void {
  const rows = corners.map(([, y]) => y * scale);
  const first = Math.max(Math.floor(Math.min(...rows)), 0);
  const last = Math.min(Math.ceil(Math.max(...rows)), height);
  const cover = new Float32Array(width);
  for (let row = first; row < last; row++) {
    cover.fill(0);
    for (let line = 0; line < LINES; line++) {
      const y = (row + (line + 0.5) / LINES) / scale;
      const crossings = corners
        .flatMap(([x, top], index) => {
          const [nextX, bottom] = corners[(index + 1) % corners.length]!;
          // An edge counts only if its ends lie on different sides of y. This skips level edges,
          // which would divide by zero, and counts a corner that lies exactly on y correctly.
          return top <= y === bottom <= y ? [] : (x + ((y - top) / (bottom - top)) * (nextX - x)) * scale;
        })
        .sort((a, b) => a - b);
      for (let index = 0; index + 1 < crossings.length; index += 2) {
        const from = Math.max(crossings[index]!, 0);
        const to = Math.min(crossings[index + 1]!, width);
        // Pixels at the ends count by the share that is covered: from 2.25 to 4.5, pixel 2 gets
        // 0.75, pixel 3 gets 1 and pixel 4 gets 0.5, each divided by LINES.
        for (let x = Math.floor(from); x < to; x++) cover[x]! += (Math.min(x + 1, to) - Math.max(x, from)) / LINES;
      }
    }
    for (let x = 0; x < width; x++) {
      const part = cover[x]!;
      if (!part) continue;
      const place = (row * width + x) * 3;
      for (const [index, value] of colour.entries()) {
        // Black with a cover of 0.25 on white gives 191.25, stored as 191.
        pixels[place + index] = pixels[place + index]! * (1 - part) + value * part;
      }
    }
  }
}
