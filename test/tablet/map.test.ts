/*
 * Checks that the map and the list of orders stay in step: what is selected in one, what the map
 * shows while an order is worked on, and how the steps of a switching order take the place of its
 * pins. One `MapView` at a fixed position serves all tests, while the orders are brought anew for
 * each. Its state is read through `pins`, as pins, steps and selection. The map follows with a
 * delay, so `shows` polls until the expected text appears.
 */
import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { MapView } from 'Mobile/view/MapView';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { paintedFrame } from 'framework/ui/frames';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { answerSteps, bring, bringStep, signIn } from '../orders/support';
import { standingAt } from '../support/standingAt';
import { choose, emptyTablet, startTablet, tap } from './support';

/**
 * Where the device stands. The orders are placed relative to it, so none of them depends on real
 * coordinates.
 */
const HERE = { latitude: 54.5, longitude: -2.6 };

let view: MapView;
let release: Release;
let orders: Record<string, Order>;

beforeAll(async () => {
  await startTablet();
  view = new MapView(standingAt(HERE), { hasPopups: true });
  // No route is fetched. The spy has to last for the whole file, since `lastRoute` reads its
  // calls, and so `afterEach` restores nothing here.
  vi.spyOn(view, 'route').mockImplementation(() => {});
  find('#mappane')!.add(view);
  await vi.waitUntil(() => view.isReady);
});

beforeEach(async () => {
  release = await emptyTablet();
  signIn();
  // Orders `a` and `b` lie 1 and 2 km to the north. A degree of latitude is about 111 km, so `a`
  // is at 54.5 + 1/111, roughly 54.509. Order `lost` has no position: it counts among the pins'
  // records but can't be selected on the map.
  orders = { a: bring('a', placedAt(1)), b: bring('b', placedAt(2)), lost: bring('lost') };
});
afterEach(() => release());

/** So many kilometres north of the device. */
const placedAt = (distance: number) => ({
  data: { PositionLatitude: HERE.latitude + distance / 111, PositionLongitude: HERE.longitude },
});

const work = () => app.getController('ActionController')!.processNextOperation();
const row = (order: Order) => find('#tasklist')!.rowOf(order)!;
const marker = (name: string) => document.querySelector<HTMLElement>(`.leaflet-marker-icon[title="${name}"]`);

/** Whose pins there are, whose steps, and which of them is selected. */
const pins = () =>
  [
    getStore('MapTaskDetailViewStore').records.map(({ id }) => id),
    getStore('MapSwitchingOrderStepViewStore').records.map(({ id }) => id),
    view.selectedRecord?.id ?? '-',
  ].join(' | ');

const shows = (expected: string) => expect.poll(pins).toBe(expected);

/**
 * Undefined both when the last route was cleared and when none was asked for yet, so a test has to
 * see an order's id first for the clearing to mean something.
 */
const lastRoute = () => vi.mocked(view.route).mock.lastCall?.[0]?.id;

test('the map follows an order through its work', async () => {
  await shows('a,b,lost |  | -');
  choose(orders.a!);
  await shows('a,b,lost |  | a');
  const isMarkedActive = () => !!document.querySelector('.m-map-card .m-active-list-item');
  expect(isMarkedActive()).toBe(false);
  work();
  // Once work has begun, the other orders leave the map and the route leads to this one.
  await shows('a |  | a');
  expect(lastRoute()).toBe('a');
  await expect.poll(isMarkedActive).toBe(true);
  work();
  tap('btnmap');
  // After the second step the route is called for without an order, which takes it away, while the
  // pin stays.
  await expect.poll(lastRoute).toBeUndefined();
  await shows('a |  | a');
  app.fire('showHomeScreen');
  await shows('a,b,lost |  | a');
  Task.removeTasks(['a'], true);
  await shows('b,lost |  | -');
});

test('it stays as it was left, until another order is chosen', async () => {
  row(orders.a!).click();
  await shows('a,b,lost |  | a');
  // The north-west corner of a square of 200 m around the centre, so about 141 m away. A map that
  // went back to its old place would miss the 10 m allowed below.
  const somewhere = view.map!.getCenter().toBounds(200).getNorthWest();
  // Without animation the new centre holds at once and can't be overtaken by the taps that follow.
  view.map!.setView(somewhere, 14, { animate: false });
  tap('btndetails');
  tap('btnmap');
  await expect.poll(() => view.isReady).toBe(true);
  // Nothing is expected to change, so there is nothing to poll for. A few frames give a late
  // movement time to show.
  for (let frame = 0; frame < 3; frame++) await paintedFrame();
  expect([view.map!.getZoom(), view.map!.getCenter().distanceTo(somewhere) < 10]).toEqual([14, true]);
  tap('btndetails');
  row(orders.b!).click();
  tap('btnmap');
  await shows('a,b,lost |  | b');
});

test('a marker selects the row of its order, and a row its marker', async () => {
  choose(orders.a!);
  await expect.poll(() => marker('a')).not.toBeNull();
  view.selectMarker('current-tasks', orders.b!);
  // The choice on the map has to reach both the row and the store, which other parts of the tablet
  // read.
  expect([find('#tasklist')!.selected, getStore('TaskDetailStore').getSelectedRecord()]).toEqual([orders.b, orders.b]);
  row(orders.a!).click();
  await shows('a,b,lost |  | a');
  // Selected in the list but not on the map, because there is no place to show.
  row(orders.lost!).click();
  await shows('a,b,lost |  | -');
  expect(find('#tasklist')!.selected).toBe(orders.lost);
});

test('a crew that becomes unavailable still sees the order that it has left, and has to begin it anew', async () => {
  choose(orders.a!);
  work();
  Task.clearActiveOrder();
  app.fire('handleUnavailable', orders.a!);
  // The order stays selected, but its next step is the first one again.
  expect([find('#tasklist')!.selected, find('#btnnextoperation')!.text]).toEqual([orders.a, 'En route']);
  await shows('a,b,lost |  | a');
});

describe('a switching order', () => {
  beforeEach(() => {
    // Steps 2 and 3 are orders of this crew and so have pins of their own. Step 1 belongs to
    // `crew2` and turns up only with the list of steps.
    bringStep(2);
    bringStep(3);
    for (const step of ['step 2', 'step 3']) Task.getOrderRecord(step)!.set(placedAt(3).data);
  });

  // Brings the full list of steps, each with a position. Until it is called, the map knows only
  // the two orders.
  function bringSteps(): void {
    answerSteps(['1 crew2', '2 crew1', '3 crew1']);
    for (const step of getStore('SwitchingOrderStepStore').getSteps('SO')) step.set(placedAt(4).data);
  }

  const ALL = 'a,b,lost,step 2,step 3';
  const STEPS = 'step 1,step 2,step 3';

  test('has its steps on the map in place of its pins, once they are there', async () => {
    choose(Task.getOrderRecord('step 2')!);
    await shows(`${ALL} |  | step 2`);
    bringSteps();
    // With the steps there, they replace the pins of `step 2` and `step 3`. The map points to step
    // 1, the one that is due, though step 2 is selected in the list.
    await shows(`a,b,lost | ${STEPS} | step 1`);
    // Once step 1 has been answered, the selection moves on to step 2.
    answerSteps(['1'], 'loadStepDetailsResponse');
    await shows(`a,b,lost | ${STEPS} | step 2`);
    choose(orders.a!);
    await shows(`${ALL} |  | a`);
    view.selectMarker('current-tasks', Task.getOrderRecord('step 3')!);
    await shows(`a,b,lost | ${STEPS} | step 3`);
    // A step picked on the map doesn't change the row that is selected in the list.
    expect(find('#tasklist')!.selected?.id).toBe('step 2');
    // One order of the crew is enough to keep the steps on the map. They go with the last one.
    Task.removeTasks(['step 2'], true);
    await shows(`a,b,lost | ${STEPS} | step 3`);
    Task.removeTasks(['step 3'], true);
    await shows('a,b,lost |  | -');
  });

  test('leaves the map alone while the repair that it is done for is selected', async () => {
    bringSteps();
    // Ties the repair to the switching order by its number. Selecting it must still show the
    // ordinary pins.
    orders.a!.set({ WorkOrderNumber: 'SO' });
    choose(orders.a!);
    await shows(`${ALL} |  | a`);
    view.deselectMarkers();
    // News about the steps must not bring them up or select anything while the repair is selected.
    answerSteps(['1'], 'loadStepDetailsResponse');
    for (let frame = 0; frame < 3; frame++) await paintedFrame();
    expect(pins()).toBe(`${ALL} |  | -`);
    choose(orders.b!);
    await shows(`${ALL} |  | b`);
  });

  test('leads on to the next step of a crew that was at work without the map', async () => {
    choose(orders.a!);
    await shows(`${ALL} |  | a`);
    bringSteps();
    answerSteps(['1'], 'loadStepDetailsResponse');
    const step = Task.getOrderRecord('step 2')!;
    choose(step);
    await shows(`a,b,lost | ${STEPS} | step 2`);
    // Work goes on here without a tap on the map, which still has to move on to step 3 after
    // completion.
    Task.onsite(step, false);
    app.fire('resumeWorkflow', step);
    await app.getController('ActionController')!.complete(step);
    await shows(`a,b,lost | ${STEPS} | step 3`);
  });

  test('shows them under way for as long as their list is open, and leads to each', async () => {
    bringSteps();
    answerSteps(['1'], 'loadStepDetailsResponse');
    choose(Task.getOrderRecord('step 2')!);
    work();
    work();
    app.getController('SwitchingOrderStepController')!.showPanel(Task.getOrderRecord('step 2')!);
    const list = find('#switchingordersteplist')!;
    // The rows are drawn only after the panel is shown, so the last one has to be waited for
    // before it can be tapped.
    await expect.poll(() => list.rowOf(list.store!.last!)).toBeDefined();
    list.rowOf(list.store!.last!)!.click();
    await shows(` | ${STEPS} | step 3`);
    // Closing the list takes the steps away again and leaves only the one at work.
    find('#switchingordersteplistpopup')!.hide();
    await shows('step 2 |  | step 2');
  });
});
