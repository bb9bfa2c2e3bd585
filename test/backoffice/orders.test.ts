/*
 * Checks the sample orders and what the desk can do with orders: put them on a list, change them,
 * hand them over and withdraw them. Orders are read back as the server sends them, and `read`
 * finds a field by the mapping of the order layout, so tests name fields and not places in the
 * JSON. Changes are also checked through the notifications that crew members get. The desk is
 * reset before each test to its default set of samples, which tests replace when they need more
 * orders or a fixed time.
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { orderLayout } from '../../backoffice/deployment/configuration/recordLayouts.ts';
import { pathReader } from '../../framework/data/paths.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
afterAll(stop);
beforeEach(() => desk.reset());

const readers = new Map(orderLayout.map(({ name, mapping }) => [name, pathReader(mapping)]));
/** The value of an order's field, without what the server wraps some in. */
const read = (order: any, name: string): any => {
  // A value may be wrapped in an object with `content`. The `??` keeps a wrapped `false` or 0 as
  // it is and falls back to the plain value only where there is no `content`.
  const value = readers.get(name)!(order) as any;
  return value?.content ?? value;
};
const numbersOf = async (user: string) => (await desk.orders(user)).map((order) => read(order, 'OrderNumber'));
const find = async (user: string, number: string) =>
  (await desk.orders(user)).find((order) => read(order, 'OrderNumber') === number);
/**
 * Looks into the deployment rather than asking over HTTP, and gives texts such as "ORDER ADD 4711"
 * in the order in which they are kept.
 */
const newsOf = (user: string) =>
  deployment()
    .member(user)!
    .notifications.map(({ Type, Action, CorrelationKey }) => `${Type} ${Action} ${CorrelationKey}`);

describe('the sample orders', () => {
  // What counts as a value of each type in the layout. An empty string doesn't, dates are in UTC
  // with whole seconds, and `auto` is one object or a list of them, but not an empty list.
  const isOfType: Record<string, (value: any) => boolean> = {
    string: (value) => typeof value === 'string' && value !== '',
    boolean: (value) => typeof value === 'boolean',
    int: Number.isInteger,
    float: Number.isFinite,
    date: (value) => /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/.test(value),
    auto: (value) => [value].flat().length > 0 && [value].flat().every((element) => typeof element === 'object'),
  };

  test('have a value for every field, of its type', async () => {
    const orders = await desk.orders('crew1');
    for (const { name, type } of orderLayout) {
      // Fields may be missing from single orders, so only values that are there are checked for
      // their type. The second expectation then makes sure that at least one order has the field,
      // or the first would pass on nothing.
      const values = orders.map((order) => read(order, name)).filter((value) => value !== undefined);
      expect([name, values.filter((value) => !isOfType[type]!(value))]).toEqual([name, []]);
      // Nothing on the list is completed yet.
      expect([name, values.length > 0]).toEqual([name, name !== 'CompletedAt']);
    }
  });

  test('are of every kind that crews work on', async () => {
    const orders = await desk.orders('crew1');
    const count = (fits: (order: any) => boolean) => orders.filter(fits).length;
    const has = (name: string, value: unknown) => (order: any) => read(order, name) === value;
    // Orders with several activities, told apart by whether their workflow is the simple one.
    const reviews = (simple: boolean) => (order: any) =>
      !read(order, 'IsSingleActivity') && order.Order.InternalData.SimpleWorkflow === simple;
    expect(count(has('IsEmergency', true))).toBe(1);
    expect(count(has('OrderCode', 'SCADA'))).toBe(1);
    expect(count(has('OrderClass', '3'))).toBe(4);
    expect([count(reviews(true)), count(reviews(false))]).toEqual([1, 1]);
    // `undefined` counts the orders that lack the field: one has no earliest time and two have no
    // position, so clients have to cope with both.
    expect(count(has('EarliestOnSiteAt', undefined))).toBe(1);
    expect(count(has('PositionLatitude', undefined))).toBe(2);
    expect(await numbersOf('crew2')).toHaveLength(7);
  });

  test('come as servers write them: some values wrapped, some lists without a list', async () => {
    const orders = await desk.orders('crew1');
    // Walks through an order and gives the path to each wrapped value, without looking further
    // inside it. Orders must not contain null, which counts as an object here and would make `in`
    // throw.
    const pathsOfWrapped = (json: any, path = ''): string[] => {
      if (typeof json !== 'object') return [];
      if ('content' in json) return [path];
      return Object.entries(json).flatMap(([name, value]) => pathsOfWrapped(value, `${path}.${name}`));
    };
    const wrapped = orders.flatMap((order) => pathsOfWrapped(order));
    expect(wrapped.length).toBeGreaterThan(10);
    // Wrapping is confined to extended data, and orders of class 3 have none at all.
    expect(wrapped.filter((path) => !path.includes('.ExtendedData.'))).toEqual([]);
    expect(orders.filter((order) => read(order, 'OrderClass') === '3').flatMap((step) => pathsOfWrapped(step))).toEqual(
      [],
    );
    // A single activity comes either as a bare object or as a list of one. The samples need
    // several of both, so that clients meet each form.
    const isLone = (order: any) => !Array.isArray(order.Order.Activities.Activity);
    const single = orders.filter((order) => read(order, 'IsSingleActivity'));
    expect(single.filter(isLone).length).toBeGreaterThan(3);
    expect(single.filter((order) => !isLone(order)).length).toBeGreaterThan(3);
  });

  test('are as many as asked for, and the same each time', { timeout: 30_000 }, async () => {
    const now = '2026-03-10T09:40:00';
    // The default is 12 ordinary orders, and the special ones come on top of any number asked for.
    // So 5000 asked for gives 5000 plus this number.
    const special = (await desk.orders('crew1')).length - 12;
    await desk.reset(5000);
    const numbers = await numbersOf('crew1');
    expect([numbers.length, new Set(numbers).size]).toEqual([5000 + special, 5000 + special]);
    // The times of the orders follow from the present. Only with the same `now` can two sets be
    // compared as a whole.
    await desk.reset(30, now);
    const orders = await desk.orders('crew1');
    await desk.reset(30, now);
    expect(await desk.orders('crew1')).toEqual(orders);
    await expect(desk.reset(5001)).rejects.toThrow('"orders" must be a whole number from 0 to 5000.');
    // A reset without a body falls back to the default number.
    await fetch(`${origin}/backoffice/reset`, { method: 'POST' });
    expect(await numbersOf('crew1')).toHaveLength(12 + special);
  });
});

describe.each([
  ['in the morning', '2026-03-10T09:40:00'],
  ['late in the afternoon', '2026-03-10T17:50:00'],
  ['at night', '2026-03-10T23:10:00'],
])('the sample day %s', (_, now) => {
  // The time has no zone and is read as local time, as are the hours below. So the sample day is
  // the same wherever the tests run.
  const present = new Date(now).getTime();
  const time = (order: any, name: string) => Date.parse(read(order, name));
  let orders: any[];
  beforeEach(async () => {
    // Runs after the reset at the top of the file and replaces its orders with 200 for the given
    // time.
    await desk.reset(200, now);
    orders = await desk.orders('crew1');
  });

  test('lies around the present: nothing is overdue or reported in the future, and what is urgent is due now', () => {
    // Orders without an appointment are left out first. Their time would be NaN, which no
    // comparison finds overdue.
    const appointments = orders.filter((order) => read(order, 'LatestOnSiteAt'));
    expect(appointments.filter((order) => time(order, 'LatestOnSiteAt') <= present)).toEqual([]);
    expect(orders.filter((order) => time(order, 'ReportedAt') > present)).toEqual([]);
    const urgent = orders.filter(
      (order) => read(order, 'IsEmergency') || /No supply/.test(read(order, 'FaultDescription')),
    );
    expect(urgent).toHaveLength(2);
    for (const order of urgent) {
      // What is urgent must have begun within the last hour, even at night.
      expect(time(order, 'EarliestOnSiteAt')).toBeGreaterThan(present - 3_600_000);
      expect(time(order, 'EarliestOnSiteAt')).toBeLessThan(present);
    }
  });

  test('has customers visited by day, within the two hours by which lists group orders', () => {
    // Having a meter number is what marks an order as a visit to a customer here.
    const visits = orders.filter((order) => read(order, 'MeterNumber'));
    const hours = visits.flatMap((order) => [
      new Date(read(order, 'EarliestOnSiteAt')).getHours(),
      new Date(read(order, 'LatestOnSiteAt')).getHours(),
    ]);
    // Appointments begin and end on even hours from 8 to 18, so each fits a group of two hours.
    // The filter keeps odd hours, and there must be none.
    expect([Math.min(...hours), Math.max(...hours), hours.filter((hour) => hour % 2)]).toEqual([8, 18, []]);
  });
});

test('the sample orders fit together: one feeder a street, and nobody who depends on the supply is cut off', async () => {
  await desk.reset(1000);
  const orders = await desk.orders('crew1');
  const feeders = new Map<string, string>();
  for (const order of orders.filter((each) => read(each, 'IsSingleActivity'))) {
    // Leaves only the street: "12 Mill Row" and "Mill Row, pole 7" both become "Mill Row".
    const street = read(order, 'AddressLine1').replace(/^\d+ |^Plot \d+, |, pole .*/g, '');
    const feeder = read(order, 'Feeder');
    // The first order of a street sets its feeder, and later ones have to agree with it.
    expect([street, feeders.get(street) ?? feeder]).toEqual([street, feeder]);
    feeders.set(street, feeder);
  }
  expect(feeders.size).toBeGreaterThan(20);
  // The lower limit makes sure that there are such customers, or the check after it would pass
  // without looking at anything.
  const medical = orders.filter((order) => read(order, 'HasMedicalDevice'));
  expect(medical.length).toBeGreaterThan(10);
  expect(medical.filter((order) => /Disconnect|Reconnect/.test(read(order, 'JobDescription')))).toEqual([]);
});

describe('an order put on a list', () => {
  test('has the given values at their places, and the rest as in a sample order', async () => {
    // The values land in three places: the rule data, the extended data of the order, and that of
    // its activity. Null removes a field that the sample would have. The slash in the number has
    // to survive the way to the server.
    const values = { IsEmergency: true, CustomerName: 'Ada Fell', Equipment: 'Pole 7', PositionLatitude: null };
    await desk.putOrder('crew1', 'A/1', values);
    const order = await find('crew1', 'A/1');
    expect(order.Order.OrderData.BusinessRuleData).toMatchObject({ IsEmergency: true, IsSingleActivity: true });
    expect(order.Order.OrderData.BusinessRuleData).not.toHaveProperty('PositionLatitude');
    expect(order.Order.OrderData.ExtendedData.OrderRecord.CustomerName).toBe('Ada Fell');
    expect(order.Order.Activities.Activity.ActivityData.ExtendedData.Repair.Equipment).toBe('Pole 7');
    expect(read(order, 'OrderState')).toBe('2');
    expect(newsOf('crew1')).toEqual(['ORDER ADD A/1']);
  });

  // What isn't given is filled in from the samples and varies with the number. Six numbers in a
  // row must give at least three job codes, whether or not they are emergencies.
  test.each([{}, { IsEmergency: true }])('is not the same job as the next one, with %o', async (values) => {
    const numbers = ['7001', '7002', '7003', '7004', '7005', '7006'];
    for (const number of numbers) await desk.putOrder('crew1', number, values);
    const orders = (await desk.orders('crew1')).filter((order) => numbers.includes(read(order, 'OrderNumber')));
    expect(new Set(orders.map((order) => read(order, 'JobCode'))).size).toBeGreaterThan(2);
  });

  test('changes, and goes to another crew member', async () => {
    // An undefined user leaves the order with its crew member, while null, as used further below,
    // takes it away.
    await desk.putOrder(undefined, '4170001', { JobCode: 'X1' });
    const [before] = await desk.orders('crew1');
    expect(read(before, 'JobCode')).toBe('X1');
    await desk.putOrder('crew2', '4170001');
    expect(await numbersOf('crew1')).not.toContain('4170001');
    expect(read(await find('crew2', '4170001'), 'CustomerName')).toBe(read(before, 'CustomerName'));
    // The change is told to the member who has the order. The handover then removes it from the
    // one and adds it to the other.
    expect(newsOf('crew1')).toEqual(['ORDER MOD 4170001', 'ORDER REM 4170001']);
    expect(newsOf('crew2')).toEqual(['ORDER ADD 4170001']);
  });

  test('gets and loses activities', async () => {
    const activities = async () => (await find('crew1', '7')).Order.Activities.Activity;
    await desk.putOrder('crew1', '7', { NumberOfActivities: 1500, SimpleWorkflow: false });
    const all = await activities();
    expect(all).toHaveLength(1500);
    await desk.putOrder('crew1', '7', { NumberOfActivities: 40 });
    // Activities are cut off at the end, so the first 40 stay exactly as they were. A change that
    // doesn't mention their number keeps it.
    expect(await activities()).toEqual(all.slice(0, 40));
    await desk.putOrder('crew1', '7', { JobCode: 'X1' });
    expect(await activities()).toHaveLength(40);
  });

  // A `user` among the values replaces the one given as an argument, which is how the first two
  // rows get theirs. Misspelt fields are refused rather than ignored, and 1501 is just over the
  // limit.
  test.each([
    [{ user: 'nobody' }, 'There is no user "nobody".'],
    [{ user: null, OrderState: '1' }, 'An order in state 1 needs a "user".'],
    [{ OrderState: 5 }, '"OrderState" must be a text from "0" to "7".'],
    [{ JobCod: 'X1' }, '"JobCod" is not allowed here.'],
    [{ OrderNumber: '1' }, '"OrderNumber" is not allowed here.'],
    [{ IsEmergency: 'yes' }, '"IsEmergency" must be true or false.'],
    [{ EarliestOnSiteAt: 'tomorrow' }, '"EarliestOnSiteAt" must be a time such as 2026-03-01T08:00:00Z.'],
    [{ NumberOfActivities: 1501 }, '"NumberOfActivities" must be a whole number from 1 to 1500.'],
    [{ IsSingleActivity: true, NumberOfActivities: 2 }, 'An order with a single activity must have 1'],
    [{ OrderClass: '3', NumberOfActivities: 4 }, 'A step of a switching order has a single activity.'],
  ])('is refused with %o', async (values, message) => {
    await expect(desk.putOrder('crew1', '4711', values)).rejects.toThrow(message);
    // A refused order must leave nothing behind, not even one with the rest as in a sample.
    expect(await numbersOf('crew1')).not.toContain('4711');
  });
});

describe('the state of an order', () => {
  // Gives undefined if the order isn't on the list of that user, otherwise its state and who had
  // it before.
  const stateOf = async (user: string, number: string) => {
    const order = await find(user, number);
    return order && [read(order, 'OrderState'), read(order, 'PreviousAssignedMobileUserId')];
  };

  test('begins anew with another crew member', async () => {
    await desk.putOrder('crew1', '4170001', { OrderState: '4' });
    await desk.putOrder('crew2', '4170001');
    // State 4 doesn't travel along: the order starts again at 1 and remembers its former crew
    // member. The other order below starts at 2.
    expect(await stateOf('crew2', '4170001')).toEqual(['1', 'crew1']);
    await desk.putOrder('crew1', '4190001', { OrderState: '3' });
    await desk.putOrder('crew2', '4190001');
    expect(await stateOf('crew2', '4190001')).toEqual(['2', 'crew1']);
  });

  test('lets one order of a crew member be under way', async () => {
    await desk.putOrder('crew1', '4170001', { OrderState: '4' });
    await desk.putOrder('crew2', '4175001', { OrderState: '3' });
    await desk.putOrder('crew1', '4170002', { OrderState: '3' });
    // Putting 4170002 in state 3 sets the order that was in state 4 back to 1. The order of
    // `crew2` stays in state 3, as the rule holds for each crew member separately. Nothing changed
    // hands, so there is no previous one.
    expect(await stateOf('crew1', '4170001')).toEqual(['1', undefined]);
    expect(await stateOf('crew1', '4170002')).toEqual(['3', undefined]);
    expect(await stateOf('crew2', '4175001')).toEqual(['3', undefined]);
  });

  // With null the order loses its user. With undefined it is state 5 or 6 that ends its time on
  // the list.
  test.each([
    ['taken from its crew member', null, {}],
    ['completed', undefined, { OrderState: '5' }],
    ['cancelled', undefined, { OrderState: '6' }],
  ])('%s takes it off the list until it is given to somebody again', async (_, user, values) => {
    await desk.putOrder(user, '4170001', values);
    expect(await numbersOf('crew1')).not.toContain('4170001');
    await desk.putOrder(undefined, '4170001', { CustomerName: 'Ada Fell' });
    // Changing an order that is on no list is news to nobody, but the change is kept for the next
    // crew member.
    expect(newsOf('crew1')).toEqual(['ORDER REM 4170001']);
    await desk.putOrder('crew2', '4170001');
    expect(await stateOf('crew2', '4170001')).toEqual(['1', 'crew1']);
    expect(read(await find('crew2', '4170001'), 'CustomerName')).toBe('Ada Fell');
    // The removal was already told, so handing the order to `crew2` must not tell `crew1` again.
    expect(newsOf('crew1')).toHaveLength(1);
  });

  test('may be that of an order that nobody has yet', async () => {
    await desk.putOrder(undefined, '4711');
    await desk.putOrder('crew1', '4711');
    // Nobody had the order before `crew1`, so no previous crew member is recorded.
    expect(await stateOf('crew1', '4711')).toEqual(['1', undefined]);
    await desk.putOrder(null, '4711');
    await desk.withdrawOrder('4711');
    // The order had already left the list when it was withdrawn, so there is one removal and not
    // two.
    expect(newsOf('crew1')).toEqual(['ORDER ADD 4711', 'ORDER REM 4711']);
  });
});

test('a withdrawn order leaves the list of its crew member', async () => {
  await desk.withdrawOrder('4170001');
  expect(await numbersOf('crew1')).not.toContain('4170001');
  expect(newsOf('crew1')).toEqual(['ORDER REM 4170001']);
  // The order is gone for good and not merely off the list, so withdrawing it again fails.
  await expect(desk.withdrawOrder('4170001')).rejects.toThrow('There is no order "4170001".');
});

test('a list is that of a crew member', async () => {
  // Asks without the desk's client, whose `orders` takes a user, to see what a request without one
  // gets.
  const answer = await fetch(`${origin}/backoffice/orders`);
  expect([answer.status, (await answer.json()).Message]).toEqual([400, '"user" is missing.']);
  await expect(desk.orders('nobody')).rejects.toThrow('There is no user "nobody".');
});
