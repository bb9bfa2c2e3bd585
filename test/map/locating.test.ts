/*
 * Calls `locateMarker`, `panAndSelectMarker` and `selectMarker` on a running map view and checks
 * which order ends up selected, where the map stands and which note is shown. Before each test a
 * new map is started and kept in the shared `map`, with the device at `place()`. The rows of the
 * two tables are callbacks that interrupt a search or end a note; they read `map` only when
 * called, so they work on the map of the running test.
 */
import type { Order } from 'Mobile/model/TaskDetailModel';
import { beforeEach, expect, test, vi } from 'vitest';
import { lines } from '../support/setup';
import { bring, markers, type Position, place, popupText, selectedMarkers, startMap } from './support';

let map: Awaited<ReturnType<typeof startMap>>;

// `isReady` turns true only some time after `show()`. Without this wait `map.view.map!` could
// still be missing when a test reads its bounds or zoom.
beforeEach(async () => {
  map = await startMap();
  map.device.moveTo(place());
  map.show();
  await expect.poll(() => map.view.isReady).toBe(true);
});

/**
 * Undefined stands for "no note in the document", which is what the tests compare with once a note
 * has ended.
 */
const note = () => document.querySelector('.m-map-note')?.textContent;
const isInView = (position: readonly [number, number]) => map.view.map!.getBounds().contains([...position]);

test('an order is brought into sight, out of its cluster', () => {
  const [neighbour, , , far] = bring({ 1: place(2000), 2: place(2000), 3: place(2090), far: place(5000) });
  const { view } = map;
  view.locateMarker('current-tasks', far!);
  // Nothing is awaited between the call and this line, so the jump to zoom 17 has to be complete
  // when `locateMarker` returns.
  expect([markers(), selectedMarkers(), view.map!.getZoom()]).toEqual([['far'], ['far'], 17]);
  expect(popupText()).toContain('far');
  view.locateMarker('current-tasks', neighbour!, true);
  expect(isInView(place(2000))).toBe(true);
  expect(selectedMarkers()).toEqual(['1']);
  expect(markers()).toContain('2');
  // Order 1 is selected by now, yet the list still ends with 'far': with `true` as third argument
  // the selection is not reported.
  expect(map.selected).toEqual(['far']);
});

test('an order that can be seen well is selected where it is', () => {
  const [order] = bring({ 1: place(50) });
  const onMove = vi.fn();
  map.view.map!.on('movestart', onMove);
  map.view.locateMarker('current-tasks', order!);
  expect([selectedMarkers(), popupText()]).toEqual([['1'], expect.stringContaining('Job 1')]);
  expect(onMove).not.toHaveBeenCalled();
});

/** What overtakes an order that is looked for while the map still zooms, what is selected then, and where the map is. */
const OVERTAKEN: [string, (second: Order) => void, string | undefined, Position][] = [
  ['nothing overtakes it', () => {}, '1', place(9000)],
  ['another order is located', (second) => map.view.locateMarker('current-tasks', second), '2', place(-9000)],
  ['another order is selected', (second) => map.view.selectMarker('current-tasks', second), '2', place()],
  ['its layer goes', () => map.view.hideAllMarkers('current-tasks'), undefined, place()],
];

test.each(OVERTAKEN)('only the latest search ends: %s', async (_, overtake, selected, centre) => {
  const [first, second] = bring({ 1: place(9000), 2: place(-9000) });
  const leaflet = map.view.map!;
  leaflet.setZoom(15);
  // The search must begin in the middle of a zoom. The listener is added after `setZoom`, so this
  // relies on the zoom being announced later; announced at once, it would be missed and the test
  // would hang.
  await new Promise((done) => leaflet.once('zoomstart', done));
  map.view.locateMarker('current-tasks', first!);
  overtake(second!);
  await new Promise((done) => leaflet.once('zoomend', done));
  // One more turn of the event loop, so that what is put off until after the zoom has also run
  // before the selection is read.
  await new Promise((done) => setTimeout(done));
  expect(map.view.selectedRecord?.id).toBe(selected);
  expect(map.distanceTo(centre)).toBeLessThan(200);
});

test('a search without a position says so for a moment', () => {
  const [order] = bring({ 1: [0, 0] });
  // Only `setTimeout` is faked, and before the search, so the note's own timer is the fake one and
  // its two seconds pass at once.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  map.view.locateMarker('current-tasks', order!);
  expect(note()).toBe('No position known');
  expect(lines.at(-1)!.message).toContain('current-tasks:1: No defined location');
  vi.advanceTimersByTime(2000);
  expect(note()).toBeUndefined();
  vi.useRealTimers();
});

/** What ends the note about an order without a position. */
const ENDS: [string, (orders: ReturnType<typeof bring>) => void, string | undefined][] = [
  [
    'its order gets a position',
    ([order]) => order!.set({ PositionLatitude: place()[0], PositionLongitude: place()[1] }),
    '1',
  ],
  ['another order is located', ([, other]) => map.view.locateMarker('current-tasks', other!), '2'],
  ['another order is selected', ([, other]) => map.view.selectMarker('current-tasks', other!), '2'],
  ['something else is shown', () => map.view.hideAllMarkers(), undefined],
];

test.each(ENDS)('the note about a missing position ends: %s', (_, end, selected) => {
  const orders = bring({ 1: [0, 0], 2: place(100) });
  // Order 2 is selected first so that the next call has a selection to clear: looking for order 1,
  // which has no position, leaves nothing selected.
  map.view.selectMarker('current-tasks', orders[1]!);
  map.view.panAndSelectMarker('current-tasks', orders[0]!);
  expect([note(), map.view.selectedRecord]).toEqual(['No position known', undefined]);
  end(orders);
  expect([note(), map.view.selectedRecord?.id]).toEqual([undefined, selected]);
});

test('nobody waits for a position any more once the note has gone', () => {
  const [order] = bring({ 1: [0, 0] });
  map.view.panAndSelectMarker('current-tasks', order!);
  // Another note replaces the one about the position. The order's position, set afterwards, must
  // then neither select it nor touch the new note.
  map.view.hud.showNote('Something else');
  order!.set({ PositionLatitude: place()[0], PositionLongitude: place()[1] });
  expect([note(), map.view.selectedRecord]).toEqual(['Something else', undefined]);
});
