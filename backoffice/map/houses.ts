/*
 * Places the houses once, when the module loads. Each street of the plan offers evenly spaced
 * sites, and a site becomes a house only if its middle is clear of obstacles, the lake and the
 * houses before it. The spots are shared by all streets, so streets earlier in the plan win.
 * Skipped sites leave gaps in the numbers.
 */
import type { Point } from '../deployment/town.ts';
import { along, isInside, lengthOf, nearestOn, Spots } from './geometry.ts';
import { lake, railway, river } from './landscape.ts';
import { type JoinedStreet, METRES_WIDE, streetPlan } from './streetPlan.ts';

export interface House {
  number: number;
  middle: Point;
  corners: Point[];
}

const METRES_FROM_STREET = 10;
const DEPTH = 9;
const LARGEST = 12;
const METRES_APART = 10;

/** Odd numbers stand on the left, even ones on the right. */
function houseAt({ line, houses, rank }: JoinedStreet, length: number, index: number): House {
  // Four houses on 100 metres stand at 0, 25, 50 and 75, on alternating sides.
  const { point, ahead } = along(line, (index / houses) * length);
  const side = index % 2 ? -1 : 1;
  const [east, north] = ahead;
  const at = (forward: number, left: number): Point => [
    point[0] + east * forward - north * left * side,
    point[1] + north * forward + east * left * side,
  ];
  // Neighbours on one side are two steps apart, less a gap of 1.5 metres. Ten houses on 65 metres
  // are 13 - 1.5 = 11.5 wide, so half is 5.75.
  const half = Math.min(LARGEST, (2 * length) / houses - 1.5) / 2;
  const away = METRES_WIDE[rank] / 2 + METRES_FROM_STREET;
  // Every fifth house is 2 metres deeper at the back. Its middle, which all the tests for room
  // use, does not move.
  const [front, back] = [away - DEPTH / 2, away + DEPTH / 2 + (index % 5 ? 0 : 2)];
  return {
    number: index + 1,
    middle: at(0, away),
    corners: [at(-half, front), at(half, front), at(half, back), at(-half, back)],
  };
}

/**
 * Must exceed the farthest middle from its street plus the widest berth of an obstacle: (25 + 10)
 * + (25 + 6) = 66 metres. A smaller reach could drop obstacles that matter.
 */
const REACH = 80;

/** Could a house along one of them be in the way of the other? */
const areNear = (a: Point[], b: Point[]): boolean =>
  ([0, 1] as const).every((axis) => {
    const [these, those] = [a.map((point) => point[axis]), b.map((point) => point[axis])];
    return Math.min(...these) < Math.max(...those) + REACH && Math.min(...those) < Math.max(...these) + REACH;
  });

/** A stretch of something that houses keep away from. */
interface Obstacle {
  line: Point[];
  metres: number;
  street?: JoinedStreet;
}

const stretchesOf = (line: Point[], metres: number, street?: JoinedStreet): Obstacle[] =>
  line.slice(1).map((to, index) => ({ line: [line[index]!, to], metres, street }));

const obstacles = [
  ...stretchesOf(river, 20),
  ...stretchesOf(lake, 16),
  ...stretchesOf(railway, 16),
  ...streetPlan.flatMap((street) => stretchesOf(street.way, METRES_WIDE[street.rank] / 2 + 6, street)),
];

/** All that have room: none stands in the water, on a street or in another house. */
export const houses: House[] = [];
const spots = new Spots(METRES_APART);
for (const street of streetPlan) {
  const length = lengthOf(street.line);
  // The own street is recognised by identity, so obstacles must hold the same objects as
  // streetPlan.
  const near = obstacles.filter((each) => each.street !== street && areNear(each.line, street.line));
  for (let index = 0; index < street.houses; index++) {
    const house = houseAt(street, length, index);
    const { middle } = house;
    const isClear = near.every(({ line, metres }) => nearestOn(line, middle).distance > metres);
    // Rejected sites leave before take, so they block nobody else.
    if (!isClear || isInside(lake, middle) || !spots.isFree(middle)) continue;
    spots.take(middle);
    houses.push(house);
  }
}
