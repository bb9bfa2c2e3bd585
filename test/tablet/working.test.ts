/*
 * Leads orders through their working states on a started tablet, both by taps on the one button
 * and by state updates fired as app events. The tests compare the text of the whole screen, the
 * states of the orders, the active order and the queue of requests, since a tap has to send
 * something and an update from elsewhere must not. Taps and updates take turns, so time is faked
 * and moved on by hand to look at the moments between a tap and its effect.
 */
import { app } from 'Mobile/app';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { bring, queued } from '../orders/support';
import { expectError, lines } from '../support/setup';
import { activeOrder, choose, emptyTablet, screen, startTablet, stateOf, tap } from './support';

let release: Release;
/**
 * Moves the clock of each test a minute further than that of the test before: 60,000 ms for the
 * first, 120,000 for the second. A test takes up only a few seconds of it, so the times that the
 * client sees keep rising.
 */
let minutes = 0;

beforeAll(startTablet);
beforeEach(async () => {
  release = await emptyTablet();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  // The clock begins anew with each test, and the client's never goes back.
  vi.advanceTimersByTime(++minutes * 60_000);
});
afterEach(() => {
  vi.useRealTimers();
  release();
});

/**
 * The last two of the four parts that screen() gives, which are the panes on the left and right.
 * Before them come the heading and what the one button offers, and a dash stands for a part that
 * isn't there.
 */
const HOME = 'taskListContainer | mappane';

/** Taps the one button, and waits until the next tap counts. */
async function step(): Promise<string> {
  tap('btnnextoperation');
  // One millisecond more than the second in which a further tap doesn't count. With 1000 the next
  // call of step() would come too early and its tap would be lost.
  await vi.advanceTimersByTimeAsync(1001);
  return screen();
}

/**
 * Puts all the pairs into one event, in the order given, so a test can check how one update
 * affects those after it in the same call.
 */
const elsewhere = (...updates: [orderNumber: string, state: string][]) =>
  app.fire('orderStateUpdated', updates.map(([orderNumber, state]) => ({ orderNumber, state })) as any);

test('one button leads an emergency from step to step, and the screen follows', async () => {
  // An emergency in this state needs three taps to get on site, as it has to be acknowledged
  // first. An order brought in with the default settings needs two.
  const order = bring('a', { state: '2', isEmergency: true });
  choose(order);
  expect(screen()).toBe(`- | Acknowledge | ${HOME}`);
  expect(await step()).toBe(`- | En route | ${HOME}`);
  expect(await step()).toBe('En route | On site | - | mappane');
  expect(await step()).toBe('On site | Complete (off) | - | righttaskdetailspane');
  expect(queued()).toEqual([
    'PUT orders/a/acknowledgement Acknowledgement',
    'PUT orders/a/state Enroute',
    'PUT orders/a/state Onsite',
  ]);
});

test.each([
  { kind: 'an inspection', settings: { activities: 2 }, onSite: 'To do Good Issues' },
  { kind: 'work with forms', settings: { data: { OrderCode: 'SCADA' } }, onSite: 'Forms' },
])('$kind has its own screen on site, and another order begins anew', async ({ settings, onSite }) => {
  const [first, second] = [bring('a', settings), bring('b', settings)];
  choose(first);
  await step();
  await step();
  const views = find('#tasksegmentedbtn')!.items.map((button: any) => button.text);
  expect(views.join(' ')).toBe(`Details Map ${onSite}`);
  app.fire('showHomeScreen');
  choose(second);
  expect(await step()).toBe('En route | On site | - | mappane');
  // One order is active at a time: when b goes en route, a falls back from on site to dispatched.
  expect([stateOf(first), stateOf(second), activeOrder()]).toEqual(['dispatched', 'enroute', 'b']);
});

test('an order of which the server makes another kind on the way goes on as one of that kind', async () => {
  const order = bring('a');
  choose(order);
  await step();
  // The kind changes between two steps, after the order was chosen. The screen on site must
  // therefore be picked when the step is made, not when the order is selected.
  order.set({ OrderCode: 'SCADA' });
  expect(await step()).toBe('On site | Complete (off) | wfsubmittedupdates | wftaskupdatepane');
});

test('a second tap within a second is no step', async () => {
  // The taps come at 0, 1000 and 1001 ms. Two requests are queued, not three, since the tap at
  // 1000 ms still falls within the second that the first one began.
  choose(bring('a'));
  tap('btnnextoperation');
  await vi.advanceTimersByTimeAsync(1000);
  tap('btnnextoperation');
  await vi.advanceTimersByTimeAsync(1);
  expect(screen()).toContain('On site');
  tap('btnnextoperation');
  await vi.advanceTimersByTimeAsync(1000);
  expect(queued()).toEqual(['PUT orders/a/state Enroute', 'PUT orders/a/state Onsite']);
});

test('the active order is resumed where it was left, and nothing is sent', async () => {
  const order = bring('a', { data: { OrderCode: 'SCADA' } });
  // With false the state changes here without a request being queued, as the empty queue at the
  // end confirms.
  Task.onsite(order, false);
  choose(order);
  expect(screen()).toBe(`- | Resume | ${HOME}`);
  expect(await step()).toBe('On site | Complete (off) | wfsubmittedupdates | wftaskupdatepane');
  tap('btnmap');
  expect(screen()).toBe('On site | Complete (off) | - | mappane');
  expect(queued()).toEqual([]);
});

test('a restart brings the active order into view, unless the crew has chosen another one', () => {
  // Forty orders are more than the list has rows for at once, so rowOf gives undefined for one
  // that is out of view. Counting from 10 keeps the numbers at two digits, so sorting them as text
  // doesn't change their order.
  const orders = Array.from({ length: 40 }, (_, index) => bring(`order ${index + 10}`));
  const [other, active] = [orders[0]!, orders[30]!];
  const list = find('#tasklist')!;
  Task.onsite(active, false);
  choose(other);
  app.fire('taskDetailStoreSynced');
  expect([list.selected, list.rowOf(active)]).toEqual([other, undefined]);
  // Without a selection of the crew's own, the next sync may select the active order and scroll to
  // it. The first sync had to leave both the selection and the scroll position alone.
  app.getController('ActionController')!.deselectTaskList();
  app.fire('taskDetailStoreSynced');
  expect([list.selected, !!list.rowOf(active), screen()]).toEqual([active, true, `- | Resume | ${HOME}`]);
});

test('a refresh leaves the order selected, and the button offers what comes next for it now', () => {
  const order = bring('a');
  choose(order);
  order.set({ IsEmergency: true, MyOrderState: Task.ORDER_STATE.UNACKNOWLEDGED });
  // Drops the selection without telling listeners, so the refresh has to restore it. The button
  // must then go by the new values of the order, now an unacknowledged emergency.
  find('#tasklist')!.selectSilently(undefined);
  app.fire('taskRefreshComplete', false, [order]);
  expect([find('#tasklist')!.selected, screen()]).toEqual([order, `- | Acknowledge | ${HOME}`]);
});

describe('what becomes of an order elsewhere', () => {
  test.each([
    { state: '2', isEmergency: true, pushed: 'ENR', expected: 'enroute' },
    { state: '2', isEmergency: false, pushed: 'ENR', expected: 'enroute' },
    { state: '2', isEmergency: false, pushed: 'ONS', expected: 'onsite' },
    { state: '2', isEmergency: true, pushed: 'ONS', expected: 'onsite' },
    { state: '1', isEmergency: false, pushed: 'ONS', expected: 'onsite' },
  ])('is followed within the call: $pushed from $state', ({ state, isEmergency, pushed, expected }) => {
    const order = bring('a', { state, isEmergency });
    // The order hasn't been chosen and no time passes before the checks: the update alone makes it
    // active and opens its screen, and nothing goes back into the queue.
    elsewhere(['a', pushed]);
    expect([stateOf(order), activeOrder(), queued()]).toEqual([expected, 'a', []]);
    expect(screen()).toContain(expected === 'enroute' ? 'En route | On site' : 'On site | Complete');
  });

  test('goes on from where this device has the order', async () => {
    choose(bring('a'));
    await step();
    elsewhere(['a', 'ONS']);
    expect(screen()).toContain('On site | Complete');
    // Taking the order back leaves no order active or selected, so the button has nothing to
    // offer.
    elsewhere(['a', 'STD']);
    expect([stateOf(Task.getOrderRecord('a')!), activeOrder(), screen()]).toEqual([
      'dispatched',
      undefined,
      `- | - | ${HOME}`,
    ]);
  });

  test('touches no other order, and the next one follows', () => {
    expectError('Order gone is not found.');
    const selected = bring('a');
    choose(selected);
    const hidden = bring('b');
    hidden.set({ ActivityType: null, ActivityNumber: null });
    const last = bring('c');
    // The update for b can't be carried out and the order gone is unknown. Both are logged, and c
    // still goes en route because one failure doesn't end the run through the list.
    elsewhere(['b', 'ENR'], ['gone', 'ENR'], ['c', 'ENR']);
    expect([selected, hidden, last].map(stateOf)).toEqual(['dispatched', 'dispatched', 'enroute']);
    expect(lines.map(({ message }) => message)).toContain("Order b can't be brought to the state enroute");
  });

  test('waits for a tap, which is still for the order that it was made for', async () => {
    const [mine, other] = [bring('a'), bring('b')];
    choose(mine);
    tap('btnnextoperation');
    await vi.advanceTimersByTimeAsync(100);
    const updates = [{ orderNumber: 'b', state: 'ONS' as const }];
    app.fire('orderStateUpdated', updates);
    // The sender empties its list while the update is still waiting, so the client mustn't rely on
    // that list staying as it was during the call.
    updates.length = 0;
    expect([stateOf(mine), stateOf(other)]).toEqual(['dispatched', 'dispatched']);
    await vi.advanceTimersByTimeAsync(1000);
    // The tap is carried out first and sends a en route, as the queue shows. Then b goes on site
    // and becomes the active order, which puts a back to dispatched.
    expect([stateOf(mine), stateOf(other), activeOrder()]).toEqual(['dispatched', 'onsite', 'b']);
    expect(queued()).toEqual(['PUT orders/a/state Enroute']);
  });

  test('a tap is dropped when the order has gone or the button has changed meanwhile', async () => {
    const order = bring('a');
    choose(order);
    await step();
    tap('btnnextoperation');
    // The button changes from On site to Resume before the tap is carried out, so the tap no
    // longer matches what it was made for and a stays en route.
    app.fire('showHomeScreen');
    await vi.advanceTimersByTimeAsync(1001);
    expect([stateOf(order), screen()]).toEqual(['enroute', `- | Resume | ${HOME}`]);
    tap('btnnextoperation');
    Task.removeTasks(['a'], true);
    choose(bring('b'));
    await vi.advanceTimersByTimeAsync(1001);
    // The first step had queued a request for a, and that has left the queue along with the order.
    // The waiting tap isn't passed on to b either.
    expect(queued()).toEqual([]);
    expect(stateOf(Task.getOrderRecord('b')!)).toBe('dispatched');
  });

  test('is followed also after a turn that has failed', async () => {
    expectError('a press has failed: Error: broken');
    const actions = app.getController('ActionController')!;
    // A turn that rejects is logged and must not block the turns behind it. The update now waits
    // for that turn, so the promises need a chance to settle before the state is checked.
    actions.takeTurn(() => Promise.reject(new Error('broken')));
    const order = bring('a');
    elsewhere(['a', 'ENR']);
    await vi.advanceTimersByTimeAsync(0);
    expect(stateOf(order)).toBe('enroute');
  });
});
