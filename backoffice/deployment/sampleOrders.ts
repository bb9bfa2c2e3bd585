import { Refusal } from '../answer.ts';
import type { Order, Values } from './Order.ts';
import { address, between, customer, type Dice, diceOf, latitude, longitude, type Point, pick } from './town.ts';

/** A time on the server's own day, or so many days later, as clients get it. */
function timeAt(minutes: number, days = 0): string {
  const today = new Date();
  const time = new Date(today.getFullYear(), today.getMonth(), today.getDate() + days, 0, minutes);
  return `${time.toISOString().slice(0, 19)}Z`;
}

const visit = (start: number, days = 0): Values => ({
  EarliestOnSiteAt: timeAt(start, days),
  LatestOnSiteAt: timeAt(start + 120, days),
});

const placeAt = (point: Point): Values => ({ PositionLatitude: latitude(point), PositionLongitude: longitude(point) });

const file = (FileName: string, Description: string, Size: number) => ({ FileName, Url: '', Description, Size });

/** What isn't said is as in most orders. */
function order(OrderNumber: string, values: Values, activities: Values[]): Order {
  return {
    values: {
      OrderNumber,
      WorkOrderNumber: `W${OrderNumber}`,
      OrderClass: '1',
      OrderState: '1',
      IsEmergency: false,
      IsSingleActivity: activities.length === 1,
      CurrentAssignedMobileUserId: 'crew1',
      ...values,
    },
    activities: activities.map((activity, index) => ({
      ActivityNumber: String(index + 1).padStart(4, '0'),
      ActivityState: '0',
      CompletionModelVersion: 1,
      ...activity,
    })),
  };
}

/** A job without a fault is one on the customer's meter. */
const jobs: { JobCode: string; JobDescription: string; fault?: string }[] = [
  { JobCode: 'M10', JobDescription: 'Exchange meter' },
  { JobCode: 'M20', JobDescription: 'Fit smart meter' },
  { JobCode: 'M30', JobDescription: 'Read meter' },
  { JobCode: 'M40', JobDescription: 'Reconnect supply' },
  { JobCode: 'M50', JobDescription: 'Disconnect supply' },
  { JobCode: 'N10', JobDescription: 'Replace service fuse', fault: 'No supply since this morning.' },
  { JobCode: 'N20', JobDescription: 'Check low voltage', fault: 'The lights dim when the cooker is on.' },
  { JobCode: 'N30', JobDescription: 'Repair street light', fault: 'The light goes on and off at night.' },
  { JobCode: 'N40', JobDescription: 'Clear tree from line', fault: 'Branches touch the line in the wind.' },
  { JobCode: 'N50', JobDescription: 'Repair meter box', fault: 'The door is broken and lets water in.' },
];

const meterPlaces = ['Hall cupboard', 'Under the stairs', 'Cellar', 'Garage', 'Outside, left of the door', 'Kitchen'];

const meterWork = (dice: Dice): Values => ({
  ActivityType: 'MeterWork',
  ActivityName: 'Meter',
  CompletionModel: 'METER',
  MeterNumber: `E${20_000_000 + dice(9_000_000)}`,
  MeterPlace: pick(dice, meterPlaces),
  LastReading: 1000 + dice(90_000),
});

const networkWork = (Equipment: string, FaultDescription: string): Values => ({
  ActivityType: 'NetworkWork',
  ActivityName: 'Repair',
  CompletionModel: 'REPAIR',
  Equipment,
  FaultDescription,
});

const accessNotes = [
  'Please ring before you come.',
  'Dog in the garden.',
  'Entrance at the back.',
  'Key with the neighbour.',
  'The bell does not work, please knock.',
];

const FIRST_NUMBER = 4170001;

/** The same for the same index. Of some the position isn't known. */
function regularOrder(index: number, OrderNumber = String(FIRST_NUMBER + index)): Order {
  const dice = diceOf(index);
  const { fault, ...job } = pick(dice, jobs);
  const values = {
    ...job,
    ...customer(dice),
    ...address(dice),
    ...(index % 10 === 8 && { PositionLatitude: null, PositionLongitude: null }),
    OrderCode: fault ? 'NETWORK' : 'METER',
    Feeder: `Feeder ${1 + dice(24)}`,
    ReportedAt: timeAt(-60 * (1 + dice(72))),
    HasMedicalDevice: dice(12) === 0,
    AccessNotes: dice(3) === 0 ? pick(dice, accessNotes) : null,
    OrderAttachment: dice(5) === 0 ? [file('house-connection.pdf', 'Plan of the house connection', 48_320)] : null,
  };
  return order(OrderNumber, values, [fault ? networkWork(`Pillar ${100 + dice(500)}`, fault) : meterWork(dice)]);
}

const START_OF_DAY = 7.5 * 60;
const QUARTERS_OF_DAY = 9 * 4;
const WORKING_DAYS = 10;

/** Spreads visits over the days to come. Some orders have no time. */
function plan(orders: Order[], CurrentAssignedMobileUserId = 'crew1'): Order[] {
  const ordersPerDay = Math.max(8, Math.ceil(orders.length / WORKING_DAYS));
  for (const [index, { values }] of orders.entries()) {
    const start = START_OF_DAY + 15 * Math.floor((QUARTERS_OF_DAY * (index % ordersPerDay)) / ordersPerDay);
    Object.assign(values, { CurrentAssignedMobileUserId, SlrSequenceNumber: index + 1 });
    if (index % 10 !== 6) Object.assign(values, visit(start, Math.floor(index / ordersPerDay)));
  }
  return orders;
}

const emergency = (OrderNumber: string): Order =>
  order(
    OrderNumber,
    {
      ...visit(START_OF_DAY),
      ...placeAt([-1460, 690]),
      JobCode: 'E10',
      JobDescription: 'Make fallen line safe',
      OrderCode: 'NETWORK',
      OrderState: '2',
      IsEmergency: true,
      AddressLine1: 'Moor Lane, pole 118',
      AddressLine2: 'Upper Moor',
      CustomerName: 'Tarnbridge Police',
      CustomerPhone: '01632 960999',
      ReportedAt: timeAt(START_OF_DAY - 15),
      Feeder: 'Feeder 11',
    },
    [networkWork('Pole 118', 'A car has hit the pole. The line lies across the road, which is closed.')],
  );

const remoteControl = (OrderNumber: string): Order =>
  order(
    OrderNumber,
    {
      ...visit(START_OF_DAY + 240),
      ...placeAt([230, 470]),
      JobCode: 'S20',
      JobDescription: 'Fix remote control',
      OrderCode: 'SCADA',
      PreviousAssignedMobileUserId: 'crew2',
      AddressLine1: 'Substation Mill Row',
      AddressLine2: 'Mill End',
      Feeder: 'Feeder 7',
    },
    [networkWork('Remote control unit RC-07', 'The control room has lost contact.')],
  );

/** Poles along a line, six at a time. Some can be inspected whenever the crew passes. */
function inspection(OrderNumber: string, poles = 36): Order {
  const dice = diceOf(poles);
  const first: Point = [-980, 430];
  const last: Point = [-2600, 1300];
  const pole = (index: number): Values => {
    const point = between(first, last, index / poles);
    return {
      ActivityType: 'PoleInspection',
      ActivityName: 'Inspection',
      CompletionModel: 'INSPECTION',
      SequenceNumber: index % 6 === 5 ? null : 1 + Math.floor(index / 6),
      ActivityPositionLatitude: latitude(point),
      ActivityPositionLongitude: longitude(point),
      ActivityAttachment: index % 9 === 0 ? [file(`pole-${101 + index}.jpg`, 'Last inspection', 184_320)] : null,
      PoleNumber: `ML-${101 + index}`,
      PoleHeight: 8.5 + dice(8) / 2,
      LastInspectedAt: timeAt(START_OF_DAY, -1700 - dice(200)),
    };
  };
  return order(
    OrderNumber,
    {
      ...visit(START_OF_DAY, 1),
      ...placeAt(first),
      JobCode: 'I10',
      JobDescription: 'Inspect poles',
      OrderCode: 'INSPECTION',
      SimpleWorkflow: true,
      IsSingleActivity: false,
      AddressLine1: 'Moor Lane line',
      AddressLine2: 'Upper Moor',
      AccessNotes: 'Close the gates behind you.',
      Feeder: 'Feeder 11',
      OrderAttachment: [file('moor-lane-line.pdf', 'Plan of the line', 512_000)],
    },
    Array.from({ length: poles }, (_, index) => pole(index)),
  );
}

function maintenance(OrderNumber: string, transformers = 6): Order {
  const dice = diceOf(transformers);
  const transformer = (index: number): Values => {
    const { AddressLine1, PositionLatitude, PositionLongitude } = address(dice);
    return {
      ActivityType: 'TransformerService',
      ActivityName: 'Maintenance',
      CompletionModel: 'MAINTENANCE',
      ActivityPositionLatitude: PositionLatitude,
      ActivityPositionLongitude: PositionLongitude,
      TransformerNumber: `T-${401 + index}`,
      TransformerRating: pick(dice, [200, 315, 500, 800]),
      TransformerPlace: AddressLine1,
    };
  };
  return order(
    OrderNumber,
    {
      ...visit(START_OF_DAY, 2),
      ...placeAt([0, 0]),
      JobCode: 'T10',
      JobDescription: 'Service transformers',
      OrderCode: 'MAINTENANCE',
      SimpleWorkflow: false,
      IsSingleActivity: false,
      AddressLine1: 'Several substations',
      AddressLine2: 'Tarnbridge',
      Feeder: 'Feeder 3',
    },
    Array.from({ length: transformers }, (_, index) => transformer(index)),
  );
}

/** A step of a switching order whose second step is under way, by another crew. */
const switchingStep = (
  OrderNumber: string,
  stepSequenceNumber = 3,
  OrderCode = 'NON-CUST',
  StepAction = 'Open',
  StepDevice = 'Switch S-14, Mill Row',
): Order =>
  order(
    OrderNumber,
    {
      ...visit(START_OF_DAY + 330),
      ...placeAt([230, 470]),
      WorkOrderNumber: 'SO-2417',
      OrderClass: '3',
      OrderCode,
      JobCode: 'W10',
      JobDescription: `${StepAction}: ${StepDevice}`,
      AddressLine1: 'Substation Mill Row',
      AddressLine2: 'Mill End',
      stepSequenceNumber,
      isActiveStep: false,
      numberOfStepsBeforeActive: 1,
      SwitchingReason: 'Replace cable',
      Feeder: 'Feeder 7',
    },
    [{ ActivityType: 'SwitchingStep', ActivityName: 'Step', CompletionModel: 'SWITCHING', StepAction, StepDevice }],
  );

/** One order of every kind that isn't regular, a switching order with the three steps that are the crew's. */
const specialOrders = (): Order[] => [
  emergency('4190001'),
  remoteControl('4190002'),
  inspection('4190003'),
  maintenance('4190004'),
  switchingStep('SO-2417-03'),
  switchingStep('SO-2417-04', 4, 'NON-CUST', 'Earth', 'Cable end 7B, Mill Row'),
  switchingStep('SO-2417-06', 6, 'CUSTOMER', 'Close', 'Switch S-14, Mill Row'),
];

export const MOST_REGULAR_ORDERS = 5000;

/** What the crews have to do: `crew1` so many regular orders and each special kind, `crew2` a few regular ones. */
export function sampleOrders(regularOrders: number): Order[] {
  const regular = Array.from({ length: regularOrders }, (_, index) => regularOrder(index));
  const others = Array.from({ length: 4 }, (_, index) => regularOrder(MOST_REGULAR_ORDERS + index));
  return [...plan(regular), ...specialOrders(), ...plan(others, 'crew2')];
}

/** A sample order of the kind that these values belong to. */
function orderLike(OrderNumber: string, values: Values, activities?: number): Order {
  if (values.OrderClass === '3') return switchingStep(OrderNumber);
  if (values.IsSingleActivity === false) {
    const several = values.SimpleWorkflow === false ? maintenance : inspection;
    return several(OrderNumber, activities);
  }
  return values.IsEmergency ? emergency(OrderNumber) : plan([regularOrder(0, OrderNumber)])[0]!;
}

/** An order with these changes, or a new one that is for the rest like a sample order of its kind. */
export function changedOrder(OrderNumber: string, previous: Order | undefined, changes: Values): Order {
  const count = changes.NumberOfActivities as number | undefined;
  const values: Values = { ...previous?.values, ...(count && { IsSingleActivity: count === 1 }), ...changes };
  if (values.OrderClass === '3' && values.IsSingleActivity === false) {
    throw new Refusal(400, 'A step of a switching order has a single activity.');
  }
  const sample = orderLike(OrderNumber, values, count ?? previous?.activities.length);
  const [first, ...others] = sample.activities.map((activity, index) => previous?.activities[index] ?? activity);
  return { values: { ...(previous ?? sample).values, ...values }, activities: [{ ...first, ...changes }, ...others] };
}
