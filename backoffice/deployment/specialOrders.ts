/*
 * Builds orders that each tell a fixed story, such as an emergency, an outage, a long pole
 * inspection or a switching order spread over two substations. A typical function lays an address
 * from town.ts, a visit from the calendar and its own fields over one another, and hands the
 * result to newOrder with a list of activities. The order of the spreads matters, because a later
 * key replaces an earlier one. Where dice are used, their seed comes from the arguments, so equal
 * arguments give equal rolls.
 */
import type { Calendar } from './Calendar.ts';
import { attachment, newOrder, repair } from './newOrder.ts';
import type { Order, Values } from './Order.ts';
import { diceOf, houseIn, pick, poleAt, poleNumber, street, streetsOfFeeder } from './town.ts';

/**
 * The place is worked out from the street table while the texts are written by hand, so the two
 * have to be kept in step. Index 17 on Moor Lane gives pole number 101 + 17 = 118, which is the
 * ML-118 of the activity.
 */
const emergencies: { job: Values; activity: Values }[] = [
  {
    job: {
      ...poleAt(street('Moor Lane'), 17),
      JobCode: 'E10',
      JobDescription: 'Make fallen line safe',
      CustomerName: 'Tarnbridge Police',
      CustomerPhone: '01632 960999',
    },
    activity: repair(
      'Pole ML-118',
      'A car has hit the pole. The line lies across the road, which is closed.',
      'EMERGENCY',
    ),
  },
  {
    job: {
      ...houseIn(street('Station Road'), 61),
      JobCode: 'E20',
      JobDescription: 'Make damaged cable safe',
      CustomerName: 'Site manager, Station Road',
      CustomerPhone: '01632 960417',
    },
    activity: repair(
      'Low-voltage cable',
      'A digger has hit the cable. Nobody is hurt, and the trench is fenced off.',
      'EMERGENCY',
    ),
  },
  {
    job: {
      ...houseIn(street('Weaver Street'), 30),
      JobCode: 'E30',
      JobDescription: 'Secure open pillar',
      CustomerName: 'Tarnbridge Council',
      CustomerPhone: '01632 960100',
    },
    activity: repair('Pillar 214', 'The door has come off. Children can reach the live parts.', 'EMERGENCY'),
  },
  {
    job: {
      ...houseIn(street('Rowan Drive'), 8),
      JobCode: 'E40',
      JobDescription: 'Make burnt meter safe',
      CustomerName: 'Fire brigade, Northfield',
      CustomerPhone: '01632 960998',
    },
    activity: repair(
      'Meter and service fuse',
      'There was smoke from the meter. The house has been cleared.',
      'EMERGENCY',
    ),
  },
];

/**
 * The seed chooses the story by its remainder: with four entries, 4 gives the fallen line again
 * and 5 the damaged cable. It has to be a whole number from 0 up, since -1 would find no entry and
 * throw on the destructuring.
 */
export const emergency = (OrderNumber: string, seed: number, calendar: Calendar): Order => {
  const { job, activity } = emergencies[seed % emergencies.length]!;
  const values = { ...job, ...calendar.urgentVisit(15, 60), OrderCode: 'NETWORK', IsEmergency: true };
  return newOrder(OrderNumber, values, [activity]);
};

export const outage = (OrderNumber: string, calendar: Calendar): Order =>
  newOrder(
    OrderNumber,
    {
      ...calendar.urgentVisit(40, 180),
      ...houseIn(street('Heron Way'), 23),
      JobCode: 'N10',
      JobDescription: 'Replace service fuse',
      OrderCode: 'NETWORK',
      CustomerName: 'Edith Raine',
      CustomerPhone: '01632 960283',
      HasMedicalDevice: true,
      AccessNotes: 'Please ring before you come.',
    },
    [repair('Service fuse, 80 A', 'No supply. The neighbours have theirs.', 'OUTAGE')],
  );

/** Two jobs at one house. */
export function jobsAtOneHouse(OrderNumbers: [string, string], calendar: Calendar): Order[] {
  // Both orders take their address and position from this one object, so they lie on exactly the
  // same spot: house 12 of 72, which is 11/72 of the way along Weaver Street.
  const values = {
    ...houseIn(street('Weaver Street'), 12),
    OrderCode: 'NETWORK',
    CustomerName: 'Una Thwaite',
    CustomerPhone: '01632 960512',
    ReportedAt: calendar.on(-3, 200),
  };
  return [
    newOrder(
      OrderNumbers[0],
      { ...values, ...calendar.visitOn(2, 2), JobCode: 'N60', JobDescription: 'Renew earth connection' },
      [repair('Earth rod', 'The clamp at the rod has rusted through.')],
    ),
    newOrder(
      OrderNumbers[1],
      { ...values, ...calendar.visitOn(2, 4), JobCode: 'N70', JobDescription: 'Seal cable duct' },
      [repair('Cable duct', 'Water runs along the cable into the cellar.')],
    ),
  ];
}

/** Nobody has noted where it is. The map knows its address. */
export const jobWithoutPosition = (OrderNumber: string, calendar: Calendar): Order =>
  newOrder(
    OrderNumber,
    {
      ...houseIn(street('Larch Grove'), 21),
      ...calendar.visitOn(2, 6),
      PositionLatitude: null,
      PositionLongitude: null,
      JobCode: 'N80',
      JobDescription: 'Inspect overhead service',
      OrderCode: 'NETWORK',
      CustomerName: 'Oscar Lister',
      CustomerPhone: '01632 960744',
      ReportedAt: calendar.on(-2, 90),
    },
    [repair('Service line', 'The line hangs lower than before the storm.')],
  );

/** The network has to bear what the crew connects. */
export const heatPump = (OrderNumber: string, calendar: Calendar): Order =>
  newOrder(
    OrderNumber,
    {
      ...houseIn(street('Rowan Drive'), 15),
      ...calendar.visitOn(2, 7),
      JobCode: 'N90',
      JobDescription: 'Connect heat pump',
      OrderCode: 'NETWORK',
      CustomerName: 'Priya Nair',
      CustomerPhone: '01632 960655',
      ReportedAt: calendar.on(-4, 200),
    },
    [repair('Service line and main fuse', 'The new heat pump needs a connection of its own.', 'CONNECTION')],
  );

/**
 * Worked out once, when the module loads, and shared by the remote control and the switching
 * steps, so that they lie on one spot.
 */
const switchboard = houseIn(street('Mill Row'), 17);

/** Every kind of document that a crew can meet. The server has lost the old wiring plan, and nobody can show a table. */
const stationDocuments = [
  attachment('mill-row.png', 'Single line diagram', 15_443),
  attachment('remote-control.jpg', 'The open cabinet', 35_519),
  attachment('permit.tiff', 'Scanned permit', 4_838),
  attachment('Brück & Sohn RC-7.pdf', 'Manual of the maker', 2194),
  { ...attachment('mill-row/access.pdf', 'How to get in', 1144), FileName: '' },
  attachment('2025/test-report.pdf', 'Test report of last year', 1167),
  attachment('2026/test-report.pdf', 'Test report of this year', 1198),
  attachment('old-wiring.pdf', 'Wiring before the rebuild', 20_000),
  attachment('settings.xlsx', 'Settings of the remote control', 1522),
  attachment('station-handbook.pdf', 'Scanned handbook', 26_103_295),
];

/**
 * AddressLine1 has to come after the spread of the switchboard, or the order would show 17 Mill
 * Row in place of the substation. SlrAddress keeps the house number.
 */
export const remoteControl = (OrderNumber: string, calendar: Calendar): Order =>
  newOrder(
    OrderNumber,
    {
      ...switchboard,
      ...calendar.nextVisit(3),
      AddressLine1: 'Substation Mill Row',
      JobCode: 'S20',
      JobDescription: 'Repair remote control',
      OrderCode: 'SCADA',
      PreviousAssignedMobileUserId: 'crew2',
      CustomerName: 'Control room',
      CustomerPhone: '01632 960001',
      ReportedAt: calendar.on(-1, 400),
      OrderAttachment: stationDocuments,
    },
    [repair('Remote control unit RC-07', 'The control room gets no signals from the substation.', 'REMOTE_CONTROL')],
  );

/**
 * Poles along a line, six at a time. Each sixth needs no form. Nobody has noted where the third one is.
 */
export function inspection(OrderNumber: string, calendar: Calendar, poles = 36): Order {
  // The seed is the number of poles, so a line of 36 gets the same heights each time. The dice
  // keep state: one more roll for an early pole would shift the rolls of those after it.
  const dice = diceOf(poles);
  const road = street('Low Farm Road');
  const lost = { PositionLatitude: null, PositionLongitude: null };
  const plan = attachment('low-farm-road.pdf', 'Plan of the line', 35_365);
  const inspectionOf = (index: number): Values => {
    const PoleNumber = poleNumber(road, index);
    // Index 2 is the third pole, LF-103, which keeps its number and loses only its position. The
    // others stand 50 m apart, so the last of 36 is at 35 × 50 = 1750 m, still beside the road.
    const { PositionLatitude, PositionLongitude } = index === 2 ? lost : poleAt(road, index);
    const photo = attachment(`pole-${PoleNumber}.jpg`, 'Last inspection', 22_600);
    // Index 11, the twelfth pole, shows the arithmetic: 11 % 6 is 5, so it gets
    // PASSING_INSPECTION, 1 + floor(11 / 6) makes its sequence number 2, and its date is
    // calendar.on(-1700, 110). Index 12 moves on to number 3 and calendar.on(-1701, 0). Heights
    // run from 8.5 to 12 in steps of a half.
    return {
      ActivityType: 'PoleInspection',
      ActivityName: 'Inspection',
      CompletionModel: index % 6 === 5 ? 'PASSING_INSPECTION' : 'INSPECTION',
      SequenceNumber: 1 + Math.floor(index / 6),
      ActivityPositionLatitude: PositionLatitude,
      ActivityPositionLongitude: PositionLongitude,
      ActivityAttachment: index % 9 === 0 ? [plan, photo] : [plan],
      PoleNumber,
      PoleHeight: 8.5 + dice(8) / 2,
      LastInspectedAt: calendar.on(-1700 - Math.floor(index / 12), 10 * (index % 12)),
    };
  };
  // The order is placed at the first pole but named after the road alone. LastPoleChecked is the
  // number just before the first, LF-100. Array.from goes through the indexes upwards from 0,
  // which keeps the rolls in step with the poles.
  return newOrder(
    OrderNumber,
    {
      ...poleAt(road, 0),
      ...calendar.visitOn(1),
      AddressLine1: road.name,
      JobCode: 'I10',
      JobDescription: 'Inspect poles',
      OrderCode: 'INSPECTION',
      SimpleWorkflow: true,
      IsSingleActivity: false,
      AccessNotes: 'Close the gates behind you.',
      LastPoleChecked: poleNumber(road, -1),
      AccessCode: 'OWNER',
      SiteHazards: [
        {
          HazardCode: 'BULL',
          HazardPlace: 'Between the first pole and the barn',
          Measures: [
            { MeasureCode: 'CALL', MeasureOwner: 'Back office' },
            { MeasureCode: 'SECOND', MeasureOwner: 'Crew' },
          ],
        },
        {
          HazardCode: 'TRAFFIC',
          HazardPlace: 'Along the road',
          Measures: [{ MeasureCode: 'SIGNS', MeasureOwner: 'Crew' }],
        },
      ],
      OrderAttachment: [plan],
    },
    Array.from({ length: poles }, (_, index) => inspectionOf(index)),
  );
}

/** The transformers of one feeder. */
export function maintenance(OrderNumber: string, calendar: Calendar, transformers = 6): Order {
  const dice = diceOf(transformers);
  // Feeder 3 supplies Station Road, Signal Terrace and Depot Street, in the order of the town's
  // table. The first of them also places the order itself, so the list must not be empty.
  const streets = streetsOfFeeder(3);
  // Transformers go round the streets in turn: 4 % 3 is 1, so index 4, T-305, stands in Signal
  // Terrace. Each takes two rolls, first the house and then the rating, and another order of rolls
  // would change the results.
  const service = (index: number): Values => {
    const road = streets[index % streets.length]!;
    const { AddressLine1, PositionLatitude, PositionLongitude } = houseIn(road, 1 + dice(road.houses));
    return {
      ActivityType: 'TransformerService',
      ActivityName: 'Maintenance',
      CompletionModel: 'MAINTENANCE',
      ActivityPositionLatitude: PositionLatitude,
      ActivityPositionLongitude: PositionLongitude,
      TransformerNumber: `T-${301 + index}`,
      TransformerRating: pick(dice, [315, 500, 800, 1000]),
      TransformerPlace: `Beside ${AddressLine1}`,
    };
  };
  return newOrder(
    OrderNumber,
    {
      ...houseIn(streets[0]!, 1),
      ...calendar.visitOn(2),
      AddressLine1: 'Several substations',
      JobCode: 'T10',
      JobDescription: 'Service transformers',
      AccessCode: 'KEY',
      SiteHazards: [
        {
          HazardCode: 'TRAFFIC',
          HazardPlace: 'At the gate',
          Measures: [{ MeasureCode: 'SIGNS', MeasureOwner: 'Crew' }],
        },
      ],
      OrderCode: 'MAINTENANCE',
      SimpleWorkflow: false,
      IsSingleActivity: false,
    },
    Array.from({ length: transformers }, (_, index) => service(index)),
  );
}

const otherSwitchboard = houseIn(street('Weaver Street'), 40);

/** The step of the switching order that has its turn. */
const ACTIVE_STEP = 2;

/**
 * The visit follows from the distance to the active step: step 3 asks for nextVisit(1), step 8 for
 * nextVisit(6), and steps 1 and 2 for nextVisit(0). As values comes last, it can replace the
 * address or OrderCode, but the activity is made from StepAction and StepDevice alone.
 */
export const switchingStep = (
  OrderNumber: string,
  calendar: Calendar,
  stepSequenceNumber = 3,
  StepAction = 'Open',
  StepDevice = 'Switch S-14, Mill Row',
  values: Values = {},
): Order =>
  newOrder(
    OrderNumber,
    {
      ...switchboard,
      ...calendar.nextVisit(Math.max(stepSequenceNumber - ACTIVE_STEP, 0)),
      AddressLine1: 'Substation Mill Row',
      WorkOrderNumber: 'SO-2417',
      OrderClass: '3',
      OrderCode: 'NON-CUST',
      JobCode: 'W10',
      JobDescription: `${StepAction}: ${StepDevice}`,
      stepSequenceNumber,
      SwitchingReason: 'Replace cable',
      ...values,
    },
    [{ ActivityType: 'SwitchingStep', ActivityName: 'Step', CompletionModel: 'SWITCHING', StepAction, StepDevice }],
  );

/** The steps at one end of a cable, to take it out of service, and to bring it back once it is replaced. */
export const switchingSteps = (calendar: Calendar): Order[] => [
  switchingStep('SO-2417-03', calendar),
  switchingStep('SO-2417-04', calendar, 4, 'Earth', 'Cable at switch S-14, Mill Row'),
  switchingStep('SO-2417-07', calendar, 7, 'Remove earth', 'Cable at switch S-14, Mill Row'),
  switchingStep('SO-2417-08', calendar, 8, 'Close', 'Switch S-14, Mill Row', { OrderCode: 'CUSTOMER' }),
];

/** Those at the other end. The first one is done: the customers have their supply from elsewhere. */
export function otherSwitchingSteps(calendar: Calendar): Order[] {
  // It goes in through values and so replaces the whole address and position of Mill Row.
  // AddressLine1 has to be given again, because the spread brings 40 Weaver Street with it.
  const there = { ...otherSwitchboard, AddressLine1: 'Substation Weaver Street' };
  const done = { ...there, CompletedAt: calendar.ago(20) };
  // The numbers fill the gaps that switchingSteps leaves around 3, 4, 7 and 8. Step 1 is completed
  // and step 2 equals ACTIVE_STEP, so a change to one of these calls for the other.
  return [
    switchingStep('SO-2417-01', calendar, 1, 'Close', 'Switch S-09, Weaver Street', done),
    switchingStep('SO-2417-02', calendar, 2, 'Open', 'Switch S-21, Weaver Street', there),
    switchingStep('SO-2417-05', calendar, 5, 'Earth', 'Cable at switch S-21, Weaver Street', there),
    switchingStep('SO-2417-06', calendar, 6, 'Remove earth', 'Cable at switch S-21, Weaver Street', there),
  ];
}
