/*
 * Tests the daily work of a crew member: getting orders, taking them through their steps, becoming
 * unavailable, reporting a position and asking for a new sequence. Most changes go in through
 * `crew1`, by way of `step` or a message built in the test, and the result is read back with
 * `stateOf` or from the desk. Arrays in the expectations are evaluated from left to right, so a
 * request and the state that follows from it can stand side by side.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
const crew1 = new CrewClient(origin, 'crew1');
const crew2 = new CrewClient(origin, 'crew2');
afterAll(stop);
beforeEach(() => desk.reset());

const EMERGENCY = '4190001';
const INSPECTION = '4190004';

/**
 * An acknowledgement has a resource of its own, while the other steps share `state`. The body
 * repeats order and user, which have to match the path and the sender.
 */
const step = (OrderNumber: string, action: string) => {
  const resource = action === 'Acknowledgement' ? 'acknowledgement' : 'state';
  return crew1.send(`orders/${OrderNumber}/${resource}`, action, { OrderNumber, UserID: 'crew1' });
};
/**
 * The tests meet four states: 2 before work begins, 3 on the way, 4 on site, and 1 once the order
 * has been left for another or for a break.
 */
const stateOf = async (number: string) =>
  (await crew1.get(`orders/${number}/detailsonly`)).Order.OrderData.OrderStateData.OrderState;

test('a crew member gets the own orders, first without activities, then those by their places', async () => {
  const { CurrentOrders } = await crew1.get('users/crew1/currentorders');
  // The wrapping and `flat` allow for a single order that comes as an object instead of a list.
  const numbers = [CurrentOrders.Order].flat().map(({ OrderNumber }: any) => OrderNumber);
  expect(numbers).toContain(INSPECTION);
  const { Order } = await crew1.get(`orders/${INSPECTION}/detailsonly`);
  expect([Order.OrderNumber, Order.Activities]).toEqual([INSPECTION, undefined]);
  // The count stands in for the activities left out, so that a client knows how many to ask for.
  expect(Order.InternalData.ActivityCount).toBeGreaterThan(2);
  const some = await crew1.get(`orders/${INSPECTION}/activities/1/2`);
  expect(some.Order.Activities.Activity).toHaveLength(2);
  expect((await crew2.request('GET', `orders/${INSPECTION}/detailsonly`)).status).toBe(500);
});

test('one order is under way at a time, however often a step comes', async () => {
  const { Order } = (await crew1.get('users/crew1/currentorders')).CurrentOrders;
  // Has to be another order than the emergency, or the two states expected at the end could not
  // both hold.
  const other = Order[0].OrderNumber;
  await step(EMERGENCY, 'Acknowledgement');
  await step(EMERGENCY, 'Enroute');
  // The repeated step is answered like the first and changes nothing.
  expect([(await step(EMERGENCY, 'Onsite')).status, (await step(EMERGENCY, 'Onsite')).status]).toEqual([204, 204]);
  expect(await stateOf(EMERGENCY)).toBe('4');
  await step(other, 'Enroute');
  // Setting out for the other order puts the emergency from 4 back to 1.
  expect([await stateOf(EMERGENCY), await stateOf(other)]).toEqual(['1', '3']);
});

test('a step that names another order or another user is refused', async () => {
  for (const [action, resource] of [
    ['Acknowledgement', 'acknowledgement'],
    ['Enroute', 'state'],
  ] as const) {
    const send = async (names: object) => (await crew1.send(`orders/${EMERGENCY}/${resource}`, action, names)).status;
    expect([
      await send({ OrderNumber: INSPECTION, UserID: 'crew1' }),
      await send({ OrderNumber: EMERGENCY, UserID: 'crew2' }),
    ]).toEqual([400, 400]);
  }
  // None of the refused steps has moved the order from where it began.
  expect(await stateOf(EMERGENCY)).toBe('2');
});

test('a crew member who is unavailable has left the order under way, and is back with the next acknowledgement', async () => {
  const reason = { UnavailableReasonCode: 'LUNCH', UnavailableReasonNotes: 'Back at one' };
  const namespace = deployment().configuration.namespaceOf('UnavailableRecord');
  const leave = (record: object) =>
    crew1.send('users/crew1/state', 'Unavailable', {
      ExtendedData: { UnavailableRecord: { '@xmlns': namespace, ...record } },
    });
  await step(EMERGENCY, 'Onsite');
  // `Reason` is not a member of the record, so the message is refused as a whole and the order
  // stays on site.
  expect([(await leave({ Reason: 'LUNCH' })).status, await stateOf(EMERGENCY)]).toEqual([400, '4']);
  expect([(await leave(reason)).status, await stateOf(EMERGENCY)]).toEqual([204, '1']);
  // The desk gets the reason without the namespace that it was sent with.
  expect(await desk.member('crew1')).toMatchObject({ State: 'Unavailable', Unavailable: reason, IsInEmergency: false });
  await step(EMERGENCY, 'Acknowledgement');
  // Acknowledging makes the crew member available again, but does not yet count as being in an
  // emergency, even for this order.
  expect(await desk.member('crew1')).toMatchObject({ State: 'Available', IsInEmergency: false });
});

test('the desk knows where a crew member is', async () => {
  const position = { Latitude: 54.5, Longitude: -2.6, EventType: 'Location', SubmittedAt: '2026-03-10T09:40:00Z' };
  const put = (body: object) => crew1.put('users/crew1/position', body);
  expect([(await put(position)).status, (await put({ ...position, Latitude: 91 })).status]).toEqual([204, 400]);
  // The refused latitude of 91 must not have replaced the position sent before it.
  expect((await desk.member('crew1')).Position).toEqual(position);
});

test('an order is in the state that a notification tells of', async () => {
  // The notification alone moves the order to 3, as the step `Enroute` would.
  await desk.notify('crew1', 'ORDER', EMERGENCY, 'ENR');
  expect(await stateOf(EMERGENCY)).toBe('3');
});

test('a new sequence is told of, and needs a shift', async () => {
  const resequence = (crew: CrewClient, user: string) =>
    crew.request('POST', `users/${user}/slrResequence`, { SlrResequence: {} });
  expect([(await resequence(crew1, 'crew1')).status, (await resequence(crew2, 'crew2')).status]).toEqual([204, 400]);
  const { Notifications } = await crew1.get('users/crew1/notification');
  // A set, as the number of notifications does not matter here, only that there are some and all
  // are MOD.
  expect(new Set(Notifications.Notification.map(({ Action }: any) => Action))).toEqual(new Set(['MOD']));
});
