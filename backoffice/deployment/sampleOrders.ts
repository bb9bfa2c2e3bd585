import { hash } from 'node:crypto';
import { Refusal } from '../answer.ts';
import type { Calendar } from './Calendar.ts';
import type { Order, Values } from './Order.ts';
import { regularOrder } from './regularOrders.ts';
import {
  emergency,
  heatPump,
  inspection,
  jobsAtOneHouse,
  jobWithoutPosition,
  maintenance,
  otherSwitchingSteps,
  outage,
  remoteControl,
  switchingStep,
  switchingSteps,
} from './specialOrders.ts';

const FIRST_NUMBER = 4170001;
const MOST_WORKING_HOURS = 100;

/** Visits follow each other by the hour, or closer where there would be more than ten days of them. */
function regularOrders(count: number, calendar: Calendar, firstSeed = 0): Order[] {
  const hoursEach = Math.min(1, MOST_WORKING_HOURS / count);
  return Array.from({ length: count }, (_, index) => {
    const seed = firstSeed + index;
    return regularOrder(String(FIRST_NUMBER + seed), seed, calendar, index * hoursEach);
  });
}

export const MOST_REGULAR_ORDERS = 5000;

/** Numbers orders by the time at which they are due. Those without a time come last. */
function inSequence(orders: Order[]): Order[] {
  const dueAt = ({ values }: Order) => (values.EarliestOnSiteAt as string | undefined) ?? 'never';
  const sorted = orders.toSorted((a, b) => dueAt(a).localeCompare(dueAt(b)));
  for (const [index, { values }] of sorted.entries()) values.SlrSequenceNumber = index + 1;
  return orders;
}

/** What each crew member has to do: `crew1` so many regular orders and each special kind, the others a few. */
export const sampleOrders = (regular: number, calendar: Calendar): Record<string, Order[]> => ({
  crew1: inSequence([
    ...regularOrders(regular, calendar),
    emergency('4190001', 0, calendar),
    outage('4190002', calendar),
    remoteControl('4190003', calendar),
    inspection('4190004', calendar),
    maintenance('4190005', calendar),
    ...jobsAtOneHouse(['4190006', '4190007'], calendar),
    jobWithoutPosition('4190008', calendar),
    heatPump('4190009', calendar),
    ...switchingSteps(calendar),
  ]),
  crew2: inSequence([...regularOrders(4, calendar, MOST_REGULAR_ORDERS), ...otherSwitchingSteps(calendar)]),
  crew3: inSequence(regularOrders(4, calendar, MOST_REGULAR_ORDERS + 4)),
});

/** A sample order of the kind that these values belong to. Which job it is, the number decides. */
function orderLike(OrderNumber: string, values: Values, calendar: Calendar, activities?: number): Order {
  if (values.OrderClass === '3') return switchingStep(OrderNumber, calendar);
  if (values.IsSingleActivity === false) {
    const several = values.SimpleWorkflow === false ? maintenance : inspection;
    return several(OrderNumber, calendar, activities);
  }
  const seed = hash('sha256', OrderNumber, 'buffer').readUInt16BE();
  return (values.IsEmergency ? emergency : regularOrder)(OrderNumber, seed, calendar);
}

/** An order with these changes, or a new one that is for the rest like a sample order of its kind. */
export function changedOrder(
  OrderNumber: string,
  previous: Order | undefined,
  changes: Values,
  calendar: Calendar,
): Order {
  const count = changes.NumberOfActivities as number | undefined;
  const values: Values = { ...previous?.values, ...(count && { IsSingleActivity: count === 1 }), ...changes };
  if (values.OrderClass === '3' && values.IsSingleActivity === false) {
    throw new Refusal(400, 'A step of a switching order has a single activity.');
  }
  const sample = orderLike(OrderNumber, values, calendar, count ?? previous?.activities.length);
  const [first, ...others] = sample.activities.map((activity, index) => previous?.activities[index] ?? activity);
  return { values: { ...(previous ?? sample).values, ...values }, activities: [{ ...first, ...changes }, ...others] };
}
