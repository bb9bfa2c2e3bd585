/** The middle of Tarnbridge. The town and its map are invented. */
const CENTRE = { latitude: 54.4975, longitude: -2.5905 };

const METRES_PER_DEGREE = 111_320;
const METRES_PER_DEGREE_EAST = METRES_PER_DEGREE * Math.cos((CENTRE.latitude * Math.PI) / 180);

/** Always the same numbers for the same seed, though they look random: a whole one from 0 to below `sides`. */
export type Dice = (sides: number) => number;

export function diceOf(seed: number): Dice {
  let state = Math.imul(seed + 1, 0x9e3779b1);
  return (sides) => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) % sides;
  };
}

export const pick = <T>(dice: Dice, choices: readonly T[]): T => choices[dice(choices.length)];

export const round = (degrees: number): number => Number(degrees.toFixed(6));

/** Metres from the town's centre. */
export type Point = [east: number, north: number];

export const latitudeOf = ([, north]: Point): number => CENTRE.latitude + north / METRES_PER_DEGREE;
export const longitudeOf = ([east]: Point): number => CENTRE.longitude + east / METRES_PER_DEGREE_EAST;

export const pointAt = (latitude: number, longitude: number): Point => [
  (longitude - CENTRE.longitude) * METRES_PER_DEGREE_EAST,
  (latitude - CENTRE.latitude) * METRES_PER_DEGREE,
];

/** The point that lies so far from one to another, as a share of the whole way. */
export const between = (from: Point, to: Point, share: number): Point => [
  from[0] + (to[0] - from[0]) * share,
  from[1] + (to[1] - from[1]) * share,
];

export interface Street {
  name: string;
  district: string;
  /** It runs straight from its first house to its last one. */
  first: Point;
  last: Point;
  houses: number;
  /** The cable or line that supplies it. */
  feeder: number;
  /** How the numbers of its poles begin, where a line supplies it. */
  poles?: string;
}

const road = (
  name: string,
  district: string,
  first: Point,
  last: Point,
  houses: number,
  feeder: number,
  poles?: string,
): Street => ({ name, district, first, last, houses, feeder, poles });

const streets = [
  road('Market Place', 'Town Centre', [-60, -40], [60, 40], 24, 1),
  road('Bridge Street', 'Town Centre', [0, 30], [40, 420], 64, 1),
  road('Chandler Street', 'Town Centre', [-50, 0], [-430, 90], 58, 2),
  road('St Oswald Lane', 'Town Centre', [70, -20], [330, -150], 42, 2),
  road('Mill Row', 'Mill End', [60, 430], [410, 520], 36, 7),
  road('Weaver Street', 'Mill End', [100, 480], [60, 860], 72, 7),
  road('Fuller Close', 'Mill End', [220, 540], [260, 700], 18, 7),
  road('Waterside', 'Tarnside', [-440, 100], [-700, 480], 88, 4),
  road('Ferry Lane', 'Tarnside', [-520, 220], [-860, 160], 30, 4),
  road('Heron Way', 'Tarnside', [-620, 360], [-980, 420], 54, 4),
  road('Station Road', 'Station Quarter', [40, -60], [120, -700], 110, 3),
  road('Signal Terrace', 'Station Quarter', [110, -520], [420, -560], 40, 3),
  road('Depot Street', 'Station Quarter', [90, -660], [-260, -720], 46, 3),
  road('Quarry Hill', 'Quarry Hill', [340, -150], [900, -330], 96, 5),
  road('Slater Street', 'Quarry Hill', [560, -220], [620, -520], 52, 5),
  road('Lime Kiln Road', 'Quarry Hill', [760, -290], [1180, -120], 60, 6),
  road('Northfield Avenue', 'Northfield', [60, 870], [-180, 1400], 120, 8),
  road('Larch Grove', 'Northfield', [-20, 1040], [300, 1130], 34, 8),
  road('Rowan Drive', 'Northfield', [-90, 1200], [-420, 1110], 48, 9),
  road('Moor Lane', 'Upper Moor', [-980, 430], [-2600, 1300], 26, 11, 'ML'),
  road('Fellside', 'Upper Moor', [-1500, 700], [-1700, 1900], 14, 11, 'FS'),
  road('Low Farm Road', 'Nether Tarn', [900, -330], [2900, -1500], 22, 12, 'LF'),
];

export const street = (name: string): Street => streets.find((each) => each.name === name)!;

export const streetsOfFeeder = (feeder: number): Street[] => streets.filter((each) => each.feeder === feeder);

export const addressStreets: readonly Street[] = streets;
export const townStreets = streets.filter(({ poles }) => !poles);
export const countryRoads = streets.filter(({ poles }) => poles);

/** An address, and its parts as maps look for them. */
export const address = (AddressLine1: string, district: string, feeder: number) => ({
  AddressLine1,
  AddressLine2: district,
  SlrAddress: AddressLine1,
  SlrAddressSupp: district,
  SlrCity: 'Tarnbridge',
  SlrState: 'Tarnshire',
  SlrZip: `TB${feeder} 4QE`,
  Feeder: `Feeder ${feeder}`,
});

const place = (AddressLine1: string, { district, feeder }: Street, point: Point) => ({
  ...address(AddressLine1, district, feeder),
  PositionLatitude: round(latitudeOf(point)),
  PositionLongitude: round(longitudeOf(point)),
});

export function houseIn(street: Street, house: number) {
  const { name, first, last, houses } = street;
  return place(`${house} ${name}`, street, between(first, last, (house - 1) / houses));
}

const METRES_BETWEEN_POLES = 50;

export const poleNumber = ({ poles }: Street, index: number): string => `${poles}-${101 + index}`;

/** Where a pole stands. A line with more poles than its road has room for goes on across country. */
export function poleAt(road: Street, index: number) {
  const { name, first, last } = road;
  const length = Math.hypot(last[0] - first[0], last[1] - first[1]);
  const point = between(first, last, (index * METRES_BETWEEN_POLES) / length);
  return place(`${name}, pole ${poleNumber(road, index)}`, road, point);
}

const firstNames = [
  ...['Aisha', 'Alan', 'Amelia', 'Anwar', 'Beatrice', 'Callum', 'Carla', 'Daniel', 'Deepa', 'Edith', 'Elena', 'Farid'],
  ...['Fiona', 'George', 'Grace', 'Hannah', 'Ian', 'Ingrid', 'Jack', 'Joan', 'Kofi', 'Leah', 'Marek', 'Mei', 'Nadia'],
  ...['Nigel', 'Olive', 'Oscar', 'Peter', 'Priya', 'Rosa', 'Samuel', 'Sheila', 'Tariq', 'Una', 'Victor', 'Wanda'],
];

const lastNames = [
  ...['Abbott', 'Ahmed', 'Barrow', 'Birkett', 'Brennan', 'Carver', 'Chowdhury', 'Dent', 'Elliott', 'Fenwick', 'Garth'],
  ...['Grant', 'Harker', 'Hussain', 'Ivanov', 'Kendal', 'Kowalski', 'Lister', 'Mensah', 'Metcalfe', 'Nowak', 'Okoye'],
  ...[
    'Patel',
    'Pearson',
    'Quinn',
    'Raine',
    'Sanderson',
    'Shah',
    'Thwaite',
    'Tyson',
    'Udall',
    'Vance',
    'Wharton',
    'Yeo',
  ],
];

/** Somebody who lives there. Nobody has a phone number between 01632 960000 and 960999. */
export const customer = (dice: Dice) => ({
  CustomerName: `${pick(dice, firstNames)} ${pick(dice, lastNames)}`,
  CustomerPhone: `01632 960${String(dice(1000)).padStart(3, '0')}`,
});
