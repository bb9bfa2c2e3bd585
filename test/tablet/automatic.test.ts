/*
 * Lets the device itself report that the crew drives off or arrives, by firing autoEnroute and
 * autoOnsite, and checks which order moves, what the screen shows and which messages are queued.
 * Each test brings its orders to an emptied tablet with a signed-in crew.
 */
import { app } from 'Mobile/app';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { bring, queued, signIn } from '../orders/support';
import { activeOrder, choose, emptyTablet, screen, startTablet, stateOf, tap } from './support';

const { ALLOCATED } = Task.ORDER_STATE;

let release: Release;

beforeAll(startTablet);
beforeEach(async () => {
  release = await emptyTablet();
  signIn();
});
afterEach(() => release());

const HOME = 'taskListContainer | mappane';

test('the device takes the steps that the crew would: en route, then on site', () => {
  bring('e', { isEmergency: true, state: '2' });
  bring('a');
  app.fire('autoEnroute');
  expect([activeOrder(), screen()]).toEqual(['a', 'En route | On site | - | mappane']);
  app.fire('showHomeScreen');
  choose(Task.getOrderRecord('e')!);
  // Order 'e' is chosen, yet 'a', which is under way, goes on site, and the repeated event queues
  // no second message.
  for (let position = 0; position < 2; position++) app.fire('autoOnsite');
  expect([activeOrder(), screen()]).toEqual(['a', 'On site | Complete (off) | - | righttaskdetailspane']);
  expect(queued()).toEqual(['PUT orders/a/state Enroute', 'PUT orders/a/state Onsite']);
});

test.each([
  { first: 'is not dispatched', arrange: () => bring('a').set({ MyOrderState: ALLOCATED }) },
  {
    first: 'is a switching order that waits for another crew',
    arrange: () => bring('a', { data: { OrderClass: '3' } }),
  },
])('nothing happens when the first order $first', ({ arrange }) => {
  arrange();
  const selected = bring('b');
  choose(selected);
  app.fire('autoEnroute');
  // The first order can't start, and the step isn't passed on to 'b' although that is chosen and
  // dispatched.
  expect([stateOf(selected), screen(), queued()]).toEqual(['dispatched', `- | En route | ${HOME}`, []]);
});

test('a tap comes first, and then the crew is on its way already', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  bring('a');
  choose(bring('b'));
  tap('btnnextoperation');
  // Comes within the second that the tap takes. The tap wins: 'b' leaves, and 'a' isn't set off as
  // well.
  app.fire('autoEnroute');
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  expect([activeOrder(), queued()]).toEqual(['b', ['PUT orders/b/state Enroute']]);
});
