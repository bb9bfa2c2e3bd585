/*
 * Walks through the views of the phone's map: the map of one order, the map of all orders with a
 * summary above it, and the ways between them, the lists and the details. The order that is open
 * is held in TaskDetailStore, and the tests compare it with the summary, the markers and the
 * selected record of the map. Arrow keys sent to the summary step from order to order. Each test
 * begins on an emptied device with the regular list requested.
 */
import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { bring, emptyDevice } from '../orders/support';
import { standingAt } from '../support/standingAt';
import { element, list, row, shown, startPhone } from './support';

let release: Release;

beforeAll(async () => {
  // Set before the app starts, so a position it asks for on the way up is this fixed one already.
  vi.spyOn(DevicePosition, 'getGeo').mockReturnValue(standingAt({ latitude: 54.5, longitude: -2.59 }));
  await startPhone();
});
beforeEach(async () => {
  release = await emptyDevice();
  app.fire('showRegularTaskList');
});
afterEach(() => release());

/** Puts orders on the device, emergencies in capitals. Those of the town lie side by side, the others nowhere. */
const bringAll = (numbers: string, isInTown = true) =>
  [...numbers].map((number, index) =>
    bring(number, {
      isEmergency: number !== number.toLowerCase(),
      data: isInTown ? { PositionLatitude: 54.5, PositionLongitude: -2.59 + index / 1000 } : {},
    }),
  );

/**
 * The selection has to be made separately, as the store holds it and the event only says what to
 * show. With isFromMap the order comes up on its map, without it in its details.
 */
function open(order: Order, isFromMap?: boolean): void {
  getStore('TaskDetailStore').setSelectedOrder(order.data.OrderNumber);
  app.fire('showTaskInfo', order, isFromMap);
}

const tap = (id: string) => element(id).click();
const turn = (side: 'Left' | 'Right') =>
  element('ordersMapSummary').dispatchEvent(new KeyboardEvent('keydown', { key: `Arrow${side}` }));
const selected = () => getStore('TaskDetailStore').getSelectedOrderNumber();
/** The order above the map of all. */
const summary = () => (shown('ordersMapSummary') === undefined ? undefined : find('#ordersMapSummary')!.order);
const markers = () =>
  [...document.querySelectorAll('.leaflet-marker-icon[title]')].map((it) => it.getAttribute('title')).sort();

test('each view offers the others', () => {
  const [order] = bringAll('a') as [Order];
  // Goes through the four buttons in a fixed order, so the text does not depend on where they
  // stand on the screen.
  const offered = () =>
    ['mapButton', 'listButton', 'detailButton', 'updateFormButton'].filter((id) => shown(id) !== undefined).join(' ');
  // The steps build on each other: each starts in the view where the one before ended, so moving a
  // row changes what the later ones mean. Note that enroute shows the order on its map and onsite
  // shows its forms, without a tap.
  const steps: [step: () => unknown, offered: string][] = [
    [() => {}, 'mapButton'],
    [() => tap('mapButton'), 'listButton'],
    [() => tap('listButton'), 'mapButton'],
    [() => open(order), 'mapButton'],
    [() => tap('mapButton'), 'detailButton'],
    [() => tap('taskSummary'), 'mapButton'],
    [() => open(order, true), 'detailButton'],
    [() => tap('detailButton'), 'mapButton'],
    [() => Task.enroute(order), 'detailButton'],
    [() => Task.onsite(order), 'mapButton detailButton'],
    [() => tap('mapButton'), 'detailButton updateFormButton'],
    [() => tap('detailButton'), 'mapButton updateFormButton'],
    [() => tap('taskSummary'), 'listButton'],
  ];
  // What is offered is read straight after the step, so each view has to change at once.
  const found = steps.map(([step]) => {
    step();
    return offered();
  });
  expect(found).toEqual(steps.map(([, wanted]) => wanted));
});

// With both kinds of orders the steps form a ring: to the right, ABcd goes from c to d, on to the
// emergencies A and B, and round to c. With one kind they stop at the ends, so cd stays at d going
// right and at c going left.
test.each([
  { orders: 'ABcd', keys: 'Right', seen: 'cdABc' },
  { orders: 'ABcd', keys: 'Left', seen: 'cBAdc' },
  { orders: 'cd', keys: 'Right', seen: 'cddd' },
  { orders: 'cd', keys: 'Left', seen: 'cccc' },
] as const)('of the orders $orders, steps to the $keys lead through $seen', ({ orders, keys, seen }) => {
  bringAll(orders);
  app.fire('showRegularTaskList');
  tap('mapButton');
  const found = [...seen].map((_, index) => {
    // Index 0 is read before any turn, so the first letter of seen is where the map opens.
    if (index) turn(keys);
    return summary()?.data.OrderNumber;
  });
  expect(found.join('')).toBe(seen);
  expect(selected()).toBe(seen.at(-1));
});

test('an order that is opened from the map leads back to it, and from there to its row', async () => {
  bringAll('aB');
  app.fire('showRegularTaskList');
  tap('mapButton');
  turn('Right');
  // Passing over an order on the map does not count as reading it.
  expect(summary()!.data.MyIsReadFlag).toBe(false);
  find('#ordersMapSummary')!.activeItem!.element.click();
  expect([shown('taskSummary'), selected()]).toEqual([expect.stringContaining('B'), 'B']);
  tap('taskSummary');
  expect([summary()!.data.OrderNumber, selected()]).toEqual(['B', 'B']);
  tap('listButton');
  await expect.poll(() => row('B').className).toContain('m-highlightlistitem');
  // B is an emergency, so the way back ends in the emergency list, with its row highlighted and
  // nothing selected any more.
  expect([list(), selected()]).toEqual(['emergencyTabPanel', undefined]);
});

test('the map of all orders stays when they come and go, but for the one above it', async () => {
  tap('mapButton');
  expect([shown('ordersMap'), summary()]).toEqual([expect.anything(), undefined]);
  // The markers can only be counted once the map itself has loaded.
  await expect.poll(() => find('#tmapview')!.isReady).toBe(true);
  bring('a', { data: { PositionLatitude: 54.6, PositionLongitude: -2.59 } });
  // The first order to arrive on the empty map is selected without a tap.
  expect([summary()?.data.OrderNumber, selected(), markers()]).toEqual(['a', 'a', ['a']]);
  bringAll('b');
  // Only b goes, which is not above the map, so the view stays. With a alone, a turn leads
  // nowhere.
  Task.removeTasks(['b']);
  turn('Right');
  expect(summary()?.data.OrderNumber).toBe('a');
  bring('c');
  Task.removeTasks(['a']);
  // Now the order above the map goes, and the lists come up although c is still there.
  expect([list(), selected()]).toEqual(['regularTabPanel', undefined]);
});

test('the one map shows the order that is open, or all', async () => {
  const [order] = bringAll('abc') as [Order];
  bringAll('d', false);
  open(order, true);
  await expect.poll(markers).toEqual(['a']);
  expect(find('#tmapview')!.selectedRecord).toBe(order);
  tap('taskSummary');
  // The fourth order has no position and so no marker, yet it can be reached by turning.
  await expect.poll(markers).toEqual(['a', 'b', 'c']);
  expect(find('#tmapview')!.selectedRecord).toBe(order);
  // Three turns lead from a over b and c to d.
  for (const _ of 'bcd') turn('Right');
  expect([selected(), find('#tmapview')!.selectedRecord]).toEqual(['d', undefined]);
  expect(shown('ordersMap')).toContain('No position known');
});
