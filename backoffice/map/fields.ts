import type { Place } from './projection.ts';

/** Always the same share from 0 to below 1 for the same corner of the same net. */
function chance(column: number, row: number, salt: number): number {
  let mixed = Math.imul(column, 0x27d4eb2d) ^ Math.imul(row, 0x165667b1) ^ Math.imul(salt, 0x9e3779b1);
  mixed = Math.imul(mixed ^ (mixed >>> 15), 0x85ebca6b);
  mixed = Math.imul(mixed ^ (mixed >>> 13), 0xc2b2ae35);
  return ((mixed ^ (mixed >>> 16)) >>> 0) / 2 ** 32;
}

/** The earth is cut into 2 ** net fields each way. From near they are real fields, from afar whole landscapes. */
const netAt = (zoom: number): number => (zoom > 12 ? 17 : 3 * Math.floor(zoom / 3) + 4);

function corner(column: number, row: number, net: number): Place {
  const across = 2 ** net;
  const wrapped = ((column % across) + across) % across;
  return [
    (column + 0.7 * chance(wrapped, row, 1) - 0.35) / across,
    (row + 0.7 * chance(wrapped, row, 2) - 0.35) / across,
  ];
}

export interface Field {
  /** From 0 to below 1: what grows there. */
  kind: number;
  corners: Place[];
}

/** All fields that reach into a tile. */
export function fieldsOf(zoom: number, x: number, y: number): Field[] {
  const net = netAt(zoom);
  const across = 2 ** (net - zoom);
  const fields: Field[] = [];
  for (let row = Math.floor(y * across) - 1; row <= (y + 1) * across; row++) {
    for (let column = Math.floor(x * across) - 1; column <= (x + 1) * across; column++) {
      const corners = [
        [0, 0],
        [1, 0],
        [1, 1],
        [0, 1],
      ].map(([right, down]) => corner(column + right!, row + down!, net));
      fields.push({ kind: chance(column, row, 3), corners });
    }
  }
  return fields;
}
