import { between } from '../deployment/town.ts';
import { smooth } from './geometry.ts';
import type { Place, Tile } from './projection.ts';

/** The earth is cut into 2 ** net squares each way. */
interface Square {
  net: number;
  column: number;
  row: number;
}

/** From 0 to below 1: always the same for the same corner or square, though it looks random. */
function chance({ net, column, row }: Square, salt: number): number {
  const across = 2 ** net;
  let mixed = Math.imul((column + across) % across, 0x27d4eb2d) ^ Math.imul(row, 0x165667b1);
  mixed = Math.imul(mixed ^ (mixed >>> 15) ^ Math.imul(8 * net + salt, 0x9e3779b1), 0x85ebca6b);
  mixed = Math.imul(mixed ^ (mixed >>> 13), 0xc2b2ae35);
  return ((mixed ^ (mixed >>> 16)) >>> 0) / 2 ** 32;
}

/** What grows on a piece of land. */
export interface Land {
  kind: number;
  places: Place[];
}

/** All squares of a net that lie in a tile, and those around them. */
function squaresOf(net: number, { zoom, x, y }: Tile): Square[] {
  const across = 2 ** (net - zoom);
  const squares: Square[] = [];
  for (let row = Math.floor(y * across) - 1; row <= Math.floor((y + 1) * across) + 1; row++) {
    for (let column = Math.floor(x * across) - 1; column <= Math.floor((x + 1) * across) + 1; column++) {
      squares.push({ net, column, row });
    }
  }
  return squares;
}

/** Bends the corners of the squares, so that no two fields look alike. */
function corner({ net, column, row }: Square, right: number, down: number): Place {
  const square = { net, column: column + right, row: row + down };
  const [left, top] = [square.column + 0.6 * chance(square, 1) - 0.3, square.row + 0.6 * chance(square, 2) - 0.3];
  return [left / 2 ** net, top / 2 ** net];
}

const FIELD_NET = 17;

/** Fields in a tile, some 180 m wide in the town's latitude and cut into up to three strips. */
export function fieldsOf(kinds: number, tile: Tile): Land[] {
  return squaresOf(FIELD_NET, tile).flatMap((square) => {
    const [a, b, c, d] = [corner(square, 0, 0), corner(square, 1, 0), corner(square, 1, 1), corner(square, 0, 1)];
    const [first, second] =
      chance(square, 3) < 0.5 ? [[a, b] as const, [d, c] as const] : [[a, d] as const, [b, c] as const];
    const strips = 1 + Math.floor(3 * chance(square, 4));
    return Array.from({ length: strips }, (_, strip) => {
      const [from, to] = [strip / strips, (strip + 1) / strips];
      return {
        kind: Math.floor(kinds * chance(square, 5 + strip)),
        places: [between(...first, from), between(...first, to), between(...second, to), between(...second, from)],
      };
    });
  });
}

const TREE_NET = 21;

/** Where single trees stand. Some fields have none. */
export const treesOf = (tile: Tile): Place[] =>
  squaresOf(TREE_NET, tile)
    .filter((square) => {
      const [column, row] = [square.column >> 4, square.row >> 4];
      return chance(square, 0) < 0.5 * chance({ net: FIELD_NET, column, row }, 8) ** 2;
    })
    .map((square) => corner(square, 0, 0));

const CORNERS = 7;

/** Woods and moors in a tile: from near the real ones, some kilometres wide, from afar whole landscapes. */
export function wildsOf(kinds: number, tile: Tile): Land[] {
  const { zoom } = tile;
  const wilds: Land[] = [];
  for (let net = Math.min(zoom + 1, 11); net <= Math.min(zoom + 3, 14); net++) {
    for (const square of squaresOf(net, tile)) {
      if (chance(square, 0) > 0.3) continue;
      const [across, down] = corner(square, 0.5, 0.5);
      const places = Array.from({ length: CORNERS }, (_, index): Place => {
        const angle = (2 * Math.PI * index) / CORNERS;
        const radius = (0.15 + 0.35 * chance(square, 8 + index)) / 2 ** net;
        return [across + 1.3 * radius * Math.cos(angle), down + radius * Math.sin(angle)];
      });
      wilds.push({
        kind: Math.floor(kinds * chance(square, 3)),
        places: smooth(places, true, 3 * Math.max(1, zoom - net + 2)),
      });
    }
  }
  return wilds;
}
