/*
 * Moves orders through steps, removals and application events, and checks which user state the
 * crew ends up in and what the device may then do for it. One listener, registered once in the
 * set-up, notes each 'UserStateChanged' in the shared list told, next to what the session holds at
 * that moment. Before each test the device is emptied, a crew member is signed in and told is
 * cleared last, so that a test sees only what it caused itself.
 */
import { app } from 'Mobile/app';
import { AuthController } from 'Mobile/controller/AuthController';
import { UserBusinessController } from 'Mobile/controller/UserBusinessController';
import type { UserState } from 'Mobile/model/UserSessionModel';
import { getStore } from 'Mobile/store/getStore';
import { AutoEnrouteOnsite } from 'Morlan/mobile/logic/AutoEnrouteOnsite';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { Task } from 'Morlan/mobile/logic/Task';
import { UserBusiness } from 'Morlan/mobile/logic/UserBusiness';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { bring, emptyDevice, signIn, startOrders } from './support';

const { COMPLETED, ENROUTE, ONSITE } = Task.ORDER_STATE;

/** Each state as it was told, with what the session held by then. */
const told: [told: UserState, stored: string | undefined][] = [];

beforeAll(async () => {
  await startOrders();
  app.start({ controllers: [AuthController, UserBusinessController] });
  // The session is read inside the listener, so a pair such as ['2', '2'] shows that the new state
  // was stored before it was told.
  app.on('UserStateChanged', (state) => told.push([state, UserBusiness.getCurrentUserState()]));
});
beforeEach(async () => {
  await emptyDevice();
  signIn({ State: '4' });
  told.length = 0;
});

/**
 * Has a record only while an order is active. The rows below may use it because they run after "a"
 * has gone en route.
 */
const active = () => Task.getActiveOrderRecord()!;
const completed = () => {
  active().set({ MyOrderState: COMPLETED });
  app.fire('completedOrder', active());
};

test.each([
  { what: 'the active order is on site', happens: () => Task.onsite(active()), state: '3' },
  { what: 'another order is en route', happens: () => Task.enroute(bring('b')), state: '2' },
  { what: 'the active order is completed', happens: completed, state: '1' },
  { what: 'the active order is suspended', happens: () => app.fire('orderSuspended', active()), state: '1' },
  { what: 'the active order is withdrawn', happens: () => Task.removeTasks(['a']), state: '1' },
  { what: 'the desk took the crew off it', happens: () => app.fire('activeOrderSetToDispatched'), state: '1' },
  { what: 'another order is suspended', happens: () => app.fire('orderSuspended', bring('b')) },
  { what: 'another order is withdrawn', happens: () => bring('b') && Task.removeTasks(['b']) },
  { what: 'an order was not completed after all', happens: () => app.fire('completedOrder', bring('b')) },
])('the user state is $state once $what', ({ happens, state }) => {
  Task.enroute(bring('a'));
  // splice(0) hands over what "a" caused and empties the list, so the last check sees the row's
  // effect alone. For another order en route that is ['2', '2'] once more: the state is told again
  // though it is the same. A row without a state expects silence.
  expect(told.splice(0)).toEqual([['2', '2']]);
  happens();
  expect(told).toEqual(state ? [[state, state]] : []);
});

test('an order that is resumed is the active one, and the user state stays', () => {
  const [order, other] = [bring('a'), bring('b')];
  order.set({ MyOrderState: ONSITE });
  app.fire('resumedWorkFlow', order);
  expect([active(), getStore('CurrentOrderStateStore').first!.data.State]).toEqual([order, ONSITE]);
  other.set({ MyOrderState: ENROUTE });
  app.fire('resumedWorkFlow', other);
  // told has not been emptied since the first resume, so the empty list covers both.
  expect([active(), CrewAvailability.isCrewUnavailable(), told]).toEqual([other, true, []]);
});

test('whoever acknowledges an emergency is available, and goes on with the work at hand', () => {
  Task.acknowledgement(bring('a'), false);
  Task.enroute(bring('b'));
  // Tells nothing, as "b" is being worked on: three calls give only '1' and '2'.
  Task.acknowledgement(bring('c'), false);
  expect(told.map(([state]) => state)).toEqual(['1', '2']);
});

test('without a session nothing is kept, and everybody is told', () => {
  getStore('UserSessionStore').removeAll();
  UserBusiness.changeUserState('1');
  expect(told).toEqual([['1', undefined]]);
});

test.each([
  { who: 'is available', session: {}, can: { goEnroute: true, goOnsite: true } },
  { who: 'is on its way', session: { State: '2' }, can: { goEnroute: false, goOnsite: true } },
  { who: 'is on site', session: { State: '3' }, can: { goEnroute: false, goOnsite: false } },
  { who: 'is in an emergency', session: { IsInEmergency: true }, can: { goEnroute: false, goOnsite: false } },
  { who: 'has signed off', session: undefined, can: { goEnroute: false, goOnsite: false } },
] as const)('what the device may do for a crew that $who', ({ session, can }) => {
  const order = bring('a');
  Task.enroute(order);
  // Must follow the enroute call, which changes the user state itself; signing in replaces the
  // session with the row's.
  signIn(session);
  // An undefined session makes signIn use its default, an available crew, so here only the sign-on
  // state stands in the way.
  if (!session) app.getController('AuthController')!.mobileNextState('M_IN');
  expect({
    goEnroute: AutoEnrouteOnsite.userCanGoEnroute(),
    goOnsite: AutoEnrouteOnsite.userCanGoOnsite() === order,
  }).toEqual(can);
  Task.clearActiveOrder();
  expect(AutoEnrouteOnsite.userCanGoOnsite()).toBe(null);
});
