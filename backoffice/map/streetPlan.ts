/*
 * Builds the list of streets that houses, labels and tiles share. It starts with the streets of
 * known addresses, adds side streets and highways written as coordinates, and then joins loose
 * ends to their neighbours. The order of the list matters: earlier streets get room for their
 * houses and names first.
 */
import { addressStreets, type Point } from '../deployment/town.ts';
import { distance, lengthOf, nearestOn, pointsOf, smooth } from './geometry.ts';

export type Rank = 'highway' | 'main' | 'side' | 'square';

/**
 * In metres. Besides the drawing, it sets how far houses stand back and where a join counts as
 * reaching a street.
 */
export const METRES_WIDE: Record<Rank, number> = { highway: 10, main: 10, side: 7.5, square: 50 };

/** A street as the map knows it. */
interface PlannedStreet {
  name: string;
  rank: Rank;
  /** The houses stand along it, the first one at its start. */
  line: Point[];
  /**
   * How many sites are tried; those without room stay empty.
   */
  houses: number;
}

export interface JoinedStreet extends PlannedStreet {
  /** The line with what joins its ends to other streets. */
  way: Point[];
}

/**
 * Matched by the exact name. An address street that is renamed without a change here falls back to
 * a side street.
 */
const MAIN = new Set([
  ...['Bridge Street', 'Chandler Street', 'Waterside', 'Station Road', 'St Oswald Lane', 'Quarry Hill'],
  ...['Mill Row', 'Heron Way', 'Weaver Street', 'Northfield Avenue', 'Moor Lane', 'Low Farm Road'],
]);

function rankOf(name: string): Rank {
  if (name === 'Market Place') return 'square';
  return MAIN.has(name) ? 'main' : 'side';
}

/**
 * Counts both sides of the street, so neighbours on one side are 13 metres apart. Cooper Street is
 * about 522 metres long and gets 80 houses.
 */
const METRES_BETWEEN_HOUSES = 6.5;

/** They close the others into blocks. Nobody there has ordered anything yet. */
const side = (name: string, points: string): PlannedStreet => {
  const line = pointsOf(points);
  return { name, rank: 'side', line, houses: Math.floor(lengthOf(line) / METRES_BETWEEN_HOUSES) };
};

/**
 * Smoothed, so the written points become a line with 8 steps between each two. With 0 houses it
 * offers no sites.
 */
const highway = (name: string, points: string): PlannedStreet => ({
  name,
  rank: 'highway',
  line: smooth(pointsOf(points)),
  houses: 0,
});

const streets: PlannedStreet[] = [
  ...addressStreets.map(
    ({ name, first, last, houses }): PlannedStreet => ({
      name,
      rank: rankOf(name),
      line: [first, last],
      houses,
    }),
  ),
  side('Priory Road', '-440,100 -470,-150 -410,-430 -270,-715'),
  side('Cooper Street', '55,-180 -465,-130'),
  side('Alma Road', '75,-345 -425,-335'),
  side('Union Street', '93,-490 -370,-510'),
  side('School Lane', '-190,38 -205,-150 -190,-335'),
  side('Orchard Street', '-205,-340 -160,-695'),
  side('Castle Street', '335,-155 350,-350 420,-555'),
  side('Chapel Row', '60,-215 338,-250'),
  side('Garth Road', '80,-385 352,-375 588,-370'),
  side('Quarry Bank', '425,-560 620,-525'),
  side('Wharf Street', '14,150 250,130 470,50 560,-215'),
  side('Smithy Lane', '62,42 240,130'),
  side('Ropewalk', '12,140 -220,165 -440,105'),
  side('Minster Passage', '-225,45 -220,160'),
  side('New Bridge Road', '412,518 480,290 470,55'),
  side('Bank Street', '38,415 -250,400 -500,460 -695,478'),
  side('Dyer Street', '82,640 -240,615 -490,465'),
  side('Moss Street', '-250,405 -240,615 -170,800 60,868'),
  side('Spinner Row', '412,522 440,690 290,830 62,850'),
  side('Beech Avenue', '302,1128 250,960 66,880'),
  side('Hazel Road', '-420,1108 -380,920 -172,805'),
  side('Hawthorn Drive', '-178,1398 110,1370 300,1132'),
  side('Elder Way', '-420,1112 -390,1320 -182,1398'),
  side('Kiln Bank', '1178,-122 1200,-330 1010,-395'),
  side('Pit Lane', '620,-518 850,-510 900,-332'),
  side('Boathouse Lane', '-858,158 -790,10 -610,-60 -468,-140'),
  side('Teal Way', '-698,482 -830,590 -990,560 -980,430'),
  highway(
    'Westmoor Road',
    '-2600,1300 -5200,2100 -9000,1300 -16000,3400 -26000,2200 -42000,5000 -75000,-2000 -150000,18000 -300000,9000',
  ),
  highway(
    'Eastdale Road',
    '2900,-1500 6000,-2500 11000,-2000 18000,-4600 30000,-3800 43000,-7000 80000,-16000 160000,4000 300000,-12000',
  ),
  highway(
    'Northgate Road',
    '-180,1400 -60,2600 800,5000 300,9000 1900,15000 1000,26000 3200,41000 -6000,80000 14000,160000 2000,300000',
  ),
  highway(
    'Southgate Road',
    '120,-700 132,-800 110,-1200 -300,-3000 400,-7000 -1300,-14000 -300,-25000 -2600,-42000 6000,-80000 -12000,-160000 9000,-300000',
  ),
];

/** Ends farther than this from any other street stay ends. */
const LONGEST_JOIN = 100;

/** The nearest point on another street, unless none is near. */
function joinAt(end: Point, own: PlannedStreet): Point[] {
  // Measures against the plain lines of the others, not their ways, so the result does not depend
  // on which street is joined first.
  const others = streets
    .filter((each) => each !== own)
    .map(({ line, rank }) => {
      const nearest = nearestOn(line, end);
      // Counted from the edge of the other street. An end 30 metres from the middle of the square
      // has a gap of 5 and prefers it to a side street 12 metres away, whose gap is 8.25.
      return { point: nearest.point, gap: Math.max(0, nearest.distance - METRES_WIDE[rank] / 2) };
    });
  const { point, gap } = others.reduce((a, b) => (a.gap <= b.gap ? a : b));
  // The gap decides, but the point returned lies on the other street's middle line, so the drawn
  // streets overlap.
  return gap < LONGEST_JOIN ? [point] : [];
}

/** Each end is joined to the nearest other street alone, or the market place would be a tangle. */
function join(street: PlannedStreet): JoinedStreet {
  // Only way gets the joins. The line stays as it was, since houses are spaced along it.
  const { line, rank } = street;
  if (rank === 'square') return { ...street, way: line };
  const [start, end] = [joinAt(line[0]!, street), joinAt(line.at(-1)!, street)];
  // Drops own points within 10 metres of a join, which would otherwise make a short kink or a step
  // back.
  const isApart = (point: Point) => [...start, ...end].every((other) => distance(point, other) > 10);
  return { ...street, way: [...start, ...line.filter(isApart), ...end] };
}

/**
 * Runs after the whole list exists, because each join looks at all the other streets.
 */
export const streetPlan = streets.map(join);
