import { addressStreets, type Point } from '../deployment/town.ts';
import { lengthOf, nearestOn, smooth } from './geometry.ts';

export type Rank = 'highway' | 'main' | 'side';

/** A street as the map knows it. */
interface PlannedStreet {
  name: string;
  rank: Rank;
  /** The houses stand along it, the first one at its start. */
  line: Point[];
  houses: number;
}

export interface JoinedStreet extends PlannedStreet {
  /** The line with what joins its ends to other streets. */
  way: Point[];
}

const MAIN = new Set([
  ...['Bridge Street', 'Chandler Street', 'Waterside', 'Station Road', 'Quarry Hill', 'Weaver Street'],
  ...['Northfield Avenue', 'Moor Lane', 'Low Farm Road'],
]);

const METRES_BETWEEN_HOUSES = 6.5;

/** They close the others into blocks. Nobody there has ordered anything yet. */
const side = (name: string, ...line: Point[]): PlannedStreet => ({
  name,
  rank: 'side',
  line,
  houses: Math.floor(lengthOf(line) / METRES_BETWEEN_HOUSES),
});

const highway = (name: string, ...line: Point[]): PlannedStreet => ({
  name,
  rank: 'highway',
  line: smooth(line),
  houses: 0,
});

const streets: PlannedStreet[] = [
  ...addressStreets.map(
    ({ name, first, last, houses }): PlannedStreet => ({
      name,
      rank: MAIN.has(name) ? 'main' : 'side',
      line: [first, last],
      houses,
    }),
  ),
  side('Priory Road', [-432, 85], [-470, -150], [-410, -430], [-270, -715]),
  side('Cooper Street', [55, -180], [-465, -130]),
  side('Alma Road', [75, -345], [-425, -335]),
  side('Union Street', [93, -490], [-370, -510]),
  side('School Lane', [-190, 38], [-205, -150], [-190, -335]),
  side('Orchard Street', [-205, -340], [-160, -695]),
  side('Castle Street', [335, -155], [350, -350], [420, -555]),
  side('Chapel Row', [60, -215], [338, -250]),
  side('Garth Road', [80, -385], [352, -375], [588, -370]),
  side('Quarry Bank', [425, -560], [620, -525]),
  side('Wharf Street', [14, 150], [250, 130], [470, 50], [560, -215]),
  side('Smithy Lane', [62, 42], [240, 130]),
  side('Ropewalk', [12, 140], [-220, 165], [-440, 105]),
  side('Minster Passage', [-225, 45], [-220, 160]),
  side('New Bridge Road', [412, 518], [480, 290], [470, 55]),
  side('Bank Street', [38, 415], [-250, 400], [-500, 460], [-695, 478]),
  side('Dyer Street', [82, 640], [-240, 615], [-490, 465]),
  side('Moss Street', [-250, 405], [-240, 615], [-170, 800], [60, 868]),
  side('Spinner Row', [412, 522], [440, 690], [290, 830], [62, 850]),
  side('Beech Avenue', [302, 1128], [250, 960], [66, 880]),
  side('Hazel Road', [-420, 1108], [-380, 920], [-172, 805]),
  side('Hawthorn Drive', [-178, 1398], [110, 1370], [300, 1132]),
  side('Elder Way', [-420, 1112], [-390, 1320], [-182, 1398]),
  side('Kiln Bank', [1178, -122], [1200, -330], [1010, -395]),
  side('Pit Lane', [620, -518], [850, -510], [900, -332]),
  side('Boathouse Lane', [-858, 158], [-790, 10], [-610, -60], [-468, -140]),
  side('Teal Way', [-698, 482], [-830, 590], [-990, 560], [-980, 430]),
  highway('Westmoor Road', [-2600, 1300], [-5200, 2100], [-9000, 1300], [-16000, 3400], [-26000, 2200], [-42000, 5000]),
  highway(
    'Eastdale Road',
    [2900, -1500],
    [6000, -2500],
    [11000, -2000],
    [18000, -4600],
    [30000, -3800],
    [43000, -7000],
  ),
  highway(
    'Northgate Road',
    [-180, 1400],
    [-60, 2600],
    [800, 5000],
    [300, 9000],
    [1900, 15000],
    [1000, 26000],
    [3200, 41000],
  ),
  highway(
    'Southgate Road',
    [120, -700],
    [160, -1000],
    [-300, -3000],
    [400, -7000],
    [-1300, -14000],
    [-300, -25000],
    [-2600, -42000],
  ),
];

/** Ends farther than this from any other street stay ends. */
const LONGEST_JOIN = 100;

/** The nearest point on another street, unless the street ends there already or none is near. */
function joinAt(end: Point, own: PlannedStreet): Point[] {
  const others = streets.filter((each) => each !== own).map(({ line }) => nearestOn(line, end));
  const nearest = others.reduce((a, b) => (a.distance <= b.distance ? a : b));
  return nearest.distance > 0 && nearest.distance < LONGEST_JOIN ? [nearest.point] : [];
}

/** Each end is joined to the nearest other street alone, or the market place would be a tangle. */
export const streetPlan: JoinedStreet[] = streets.map((each) => ({
  ...each,
  way: [...joinAt(each.line[0]!, each), ...each.line, ...joinAt(each.line.at(-1)!, each)],
}));
