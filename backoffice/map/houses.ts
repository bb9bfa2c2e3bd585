import type { Point } from '../deployment/town.ts';
import { along, isInside, lengthOf, nearestOn, Spots } from './geometry.ts';
import { lake, railway, river } from './landscape.ts';
import { type JoinedStreet, streetPlan } from './streetPlan.ts';

export interface House {
  number: number;
  middle: Point;
  corners: Point[];
}

const METRES_FROM_STREET = 14;
const DEPTH = 9;
const LARGEST = 12;
const METRES_APART = 10;

/** Odd numbers stand on the left, even ones on the right. */
function houseAt({ line, houses }: JoinedStreet, length: number, index: number): House {
  const { point, ahead } = along(line, (index / houses) * length);
  const side = index % 2 ? -1 : 1;
  const [east, north] = ahead;
  const at = (forward: number, left: number): Point => [
    point[0] + east * forward - north * left * side,
    point[1] + north * forward + east * left * side,
  ];
  const half = Math.min(LARGEST, (2 * length) / houses - 1.5) / 2;
  const [front, back] = [METRES_FROM_STREET - DEPTH / 2, METRES_FROM_STREET + DEPTH / 2 + (index % 5 ? 0 : 2)];
  return {
    number: index + 1,
    middle: at(0, METRES_FROM_STREET),
    corners: [at(-half, front), at(half, front), at(half, back), at(-half, back)],
  };
}

function isFree({ middle }: House, street: JoinedStreet): boolean {
  const isClear = (line: Point[], metres: number) => nearestOn(line, middle).distance > metres;
  return (
    isClear(river, 20) &&
    isClear(railway, 16) &&
    isClear(lake, 16) &&
    !isInside(lake, middle) &&
    streetPlan.every((each) => each === street || isClear(each.way, 11))
  );
}

/** All that have room: none stands in the water, on a street or in another house. */
export const houses: House[] = [];
const spots = new Spots(METRES_APART);
for (const street of streetPlan) {
  const length = lengthOf(street.line);
  for (let index = 0; index < street.houses; index++) {
    const house = houseAt(street, length, index);
    if (!spots.isFree(house.middle) || !isFree(house, street)) continue;
    spots.take(house.middle);
    houses.push(house);
  }
}
