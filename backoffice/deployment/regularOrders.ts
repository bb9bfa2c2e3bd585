/*
 * Makes up planned orders from a seed. The seed picks a kind of job, the job's `site` rolls a
 * place and an activity, and `regularOrder` joins these with a customer and dates. One dice goes
 * through all the steps, so an added, removed or moved roll changes what the later ones give for
 * the same seed.
 */
import type { Calendar } from './Calendar.ts';
import { attachment, newOrder, repair } from './newOrder.ts';
import type { Order, Values } from './Order.ts';
import {
  address,
  countryRoads,
  customer,
  type Dice,
  diceOf,
  houseIn,
  pick,
  poleAt,
  poleNumber,
  townStreets,
} from './town.ts';

/** What is found or done where the job is: the order's values there, and its activity. */
type Site = (dice: Dice) => { values: Values; activity: Values };

/**
 * About one home in three gets one of these; the others have null.
 */
const accessNotes = [
  'Please ring before you come.',
  'Dog in the garden.',
  'Entrance at the back.',
  'The bell does not work, please knock.',
];

/** Where somebody lives, who may depend on the supply. */
const home =
  (activityOf: (dice: Dice) => Values): Site =>
  (dice) => ({
    values: {
      ...houseOf(dice),
      AccessNotes: dice(3) === 0 ? pick(dice, accessNotes) : null,
      HasMedicalDevice: dice(10) === 0,
    },
    activity: activityOf(dice),
  });

/**
 * Uses the same note for each order of its kind and sets no `HasMedicalDevice`.
 */
const emptyHouse =
  (AccessNotes: string): Site =>
  (dice) => ({ values: { ...houseOf(dice), AccessNotes }, activity: meter(dice) });

/** In a street so new that no map shows it. */
const newHouse: Site = (dice) => ({
  values: {
    ...address(`Plot ${1 + dice(24)}, Tannery Court`, 'Mill End', 7),
    AccessNotes: 'Ask the site manager for the key.',
  },
  activity: { ...meter(dice), MeterPlace: 'Outside, left of the door', LastReading: 0 },
});

function houseOf(dice: Dice): Values {
  const street = pick(dice, townStreets);
  const plan = attachment('house-connection.pdf', 'Plan of the house connection', 3586);
  // The `1 +` makes house numbers start at 1, as rolls start at 0.
  return { ...houseIn(street, 1 + dice(street.houses)), OrderAttachment: dice(4) === 0 ? [plan] : null };
}

const meterPlaces = ['Hall cupboard', 'Under the stairs', 'Cellar', 'Garage', 'Outside, left of the door', 'Kitchen'];

/**
 * `home(meter)` passes only the dice, so the default model applies; meter readings ask for
 * `READING` instead. A roll of 5 gives the number `E20000005`.
 */
const meter = (dice: Dice, CompletionModel = 'METER'): Values => ({
  ActivityType: 'MeterWork',
  ActivityName: 'Meter',
  CompletionModel,
  MeterNumber: `E${20_000_000 + dice(9_000_000)}`,
  MeterPlace: pick(dice, meterPlaces),
  LastReading: 1000 + dice(90_000),
});

function streetLight(dice: Dice) {
  const street = pick(dice, townStreets);
  const house = 1 + dice(street.houses);
  // Four houses share a light: houses 1 to 4 have light 1, house 5 has light 2.
  const activity = repair(
    `Street light ${Math.ceil(house / 4)}`,
    'The light goes on and off at night.',
    'STREET_LIGHT',
  );
  return { values: houseIn(street, house), activity };
}

function treeAtLine(dice: Dice) {
  const road = pick(dice, countryRoads);
  const index = dice(20);
  // The text and the position use the same road and index, so the order lies at the pole it names.
  const activity = repair(`Line at pole ${poleNumber(road, index)}`, 'Branches touch the line in the wind.', 'POLE');
  return { values: poleAt(road, index), activity };
}

/**
 * Apart from `site` and `isAnyTime`, what a job holds is copied into the values of the order.
 */
interface Job {
  JobCode: string;
  JobDescription: string;
  site: Site;
  /** The crew does it when it passes, without an appointment. */
  isAnyTime?: boolean;
}

/**
 * Positions matter, since the seed modulo the length picks the job. `openOrders` uses seeds that
 * end in 0 to 7 and thereby leaves out the last two, which works only while there are ten.
 */
const jobs: Job[] = [
  { JobCode: 'M20', JobDescription: 'Fit smart meter', site: home(meter) },
  {
    JobCode: 'N20',
    JobDescription: 'Check low voltage',
    site: home(() => repair('Service cable', 'The lights dim when the cooker is on.')),
  },
  { JobCode: 'M10', JobDescription: 'Exchange meter', site: home(meter) },
  { JobCode: 'M50', JobDescription: 'Disconnect supply', site: emptyHouse('Empty house, to be pulled down.') },
  {
    JobCode: 'N50',
    JobDescription: 'Repair meter box',
    site: home(() => repair('Outdoor meter box', 'The door is broken and lets water in.')),
  },
  { JobCode: 'M30', JobDescription: 'Read meter', site: home((dice) => meter(dice, 'READING')) },
  { JobCode: 'N30', JobDescription: 'Repair street light', site: streetLight, isAnyTime: true },
  { JobCode: 'M40', JobDescription: 'Reconnect supply', site: emptyHouse('New tenants wait at the house.') },
  { JobCode: 'M60', JobDescription: 'Fit meter in new house', site: newHouse },
  { JobCode: 'N40', JobDescription: 'Clear tree from line', site: treeAtLine },
];

/** A planned job. Orders whose seeds follow each other have one of each kind in turn; the same seed gives the same. */
export function regularOrder(OrderNumber: string, seed: number, calendar: Calendar, hours = 0): Order {
  const dice = diceOf(seed);
  // Seed 23 gives index 3, `Disconnect supply`.
  const { site, isAnyTime, ...job } = jobs[seed % jobs.length]!;
  // Rolls the site before the customer and the report date. Its values are spread after theirs and
  // win where names meet.
  const { values, activity } = site(dice);
  return newOrder(
    OrderNumber,
    {
      ...job,
      ...customer(dice),
      ReportedAt: calendar.on(-2 - dice(9), dice(9 * 60)),
      ...(!isAnyTime && calendar.nextVisit(hours)),
      ...values,
      OrderCode: activity.ActivityType === 'MeterWork' ? 'METER' : 'NETWORK',
    },
    [activity],
  );
}
