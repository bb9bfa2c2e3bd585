/*
 * Checks which markers and clusters the map draws for the records of its stores, and how
 * selection, pop-ups and taps behave while these records change. Tests change records with `set`,
 * `bring` or the store, or tap an element, then compare `markers()`, `selectedMarkers()`,
 * `popupText()` and `map.selected`, the list of reported selections. What follows a record is
 * mostly compared at once, while what follows a tap is polled. In `markers()` a cluster appears as
 * the number of orders it holds, which can look like the id of an order.
 */
import { getStore } from 'Mobile/store/getStore';
import { beforeEach, expect, test } from 'vitest';
import { bring, marker, markers, orders, place, popupText, selectedMarkers, startMap, tap } from './support';

let map: Awaited<ReturnType<typeof startMap>>;

/**
 * Runs before each test, and once more inside a test that needs other settings. That second call
 * replaces `map`, so whatever was taken from the earlier one must not be used afterwards.
 */
async function showMap(settings?: { hasPopups: boolean }) {
  map = await startMap(settings);
  map.device.moveTo(place());
  map.show();
  await expect.poll(() => map.view.isReady).toBe(true);
}

beforeEach(() => showMap());

test('markers follow their records', () => {
  // Two of the four get no marker: [0, 0] counts as having no position, and a latitude of 95 lies
  // beyond the 90 degrees that exist.
  const [order] = bring({ 1: place(), 2: place(100), none: [0, 0], nowhere: [95, 5] });
  expect(markers()).toEqual(['1', '2']);
  order!.set({ PositionLatitude: 0, PositionLongitude: 0 });
  expect(markers()).toEqual(['2']);
  const [PositionLatitude, PositionLongitude] = place(0, 100);
  order!.set({ PositionLatitude, PositionLongitude });
  expect(markers()).toEqual(['1', '2']);
  const picture = marker('1').getAttribute('src');
  order!.set({ IsEmergency: true });
  expect(marker('1').getAttribute('src')).not.toBe(picture);
  getStore('MapTaskDetailViewStore').filters = [({ data }) => data.OrderNumber === '2'];
  expect(markers()).toEqual(['2']);
  // Order 1 is still kept out by the filter, so a new position must not bring its marker back.
  order!.set({ PositionLatitude: place(50)[0] });
  expect(markers()).toEqual(['2']);
  map.view.destroy();
  // A destroyed view must have stopped following the store: order 3 has a good position and still
  // adds no marker.
  bring({ 3: place() });
  expect(markers()).toEqual([]);
});

test('a cluster looks like an emergency while it holds one, and orders that cover each other alone are gathered', () => {
  const [order] = bring({ 1: place(), 2: place(10), apart: place(40) });
  // Orders 1 and 2 are only 10 apart and share a cluster, shown as '2' for its two orders. The
  // third, at 40, stands by itself.
  expect(markers()).toEqual(['2', 'apart']);
  const colour = () => getComputedStyle(marker('2')).backgroundColor;
  const usual = colour();
  order!.set({ IsEmergency: true });
  const urgent = colour();
  expect(urgent).not.toBe(usual);
  map.view.selectMarker('current-tasks', order!);
  // Selecting order 1 leaves it inside the cluster here. The cluster is marked as holding the
  // selection and keeps its urgent colour, so the one look must not overwrite the other.
  expect([colour(), marker('2').classList.contains('m-holds-selected')]).toEqual([urgent, true]);
  order!.set({ IsEmergency: false });
  expect(colour()).toBe(usual);
});

test('the selected marker stays selected, with its pop-up, whatever comes and goes around it', async () => {
  const [, other] = bring({ 1: place(), 2: place(100) });
  await tap(marker('1'));
  const expectSelection = () => expect([selectedMarkers(), popupText()?.slice(0, 5)]).toEqual([['1'], 'Job 1']);
  await expect.poll(() => popupText()).toContain('Job 1');
  expectSelection();
  // In a batch the removal and the two additions reach the map as one change, and the selection of
  // order 1 has to survive it.
  orders().batch(() => {
    orders().remove(other!);
    bring({ 3: place(0, 100), 4: place(0, -100) });
  });
  expect(markers()).toEqual(['1', '3', '4']);
  expectSelection();
  // It would be gathered with the new one.
  bring({ 5: place(1) });
  // The '2' is not order 2, which was removed above. It is the cluster of orders 1 and 5, which
  // stays on the map while both are drawn on their own; it goes when order 1 is removed.
  expect(markers()).toEqual(['1', '2', '3', '4', '5']);
  expectSelection();
  orders().remove(orders().records.find(({ id }) => id === '1')!);
  expect(selectedMarkers()).toEqual([]);
  await expect.poll(popupText).toBeUndefined();
  expect(markers()).toEqual(['3', '4', '5']);
});

test('a selected order that moves is followed there, and out of sight tells nobody', () => {
  const [order] = bring({ 1: place() });
  map.view.selectMarker('current-tasks', order!);
  order!.set({ PositionLatitude: place(20_000)[0] });
  expect(selectedMarkers()).toEqual(['1']);
  expect(map.view.map!.getBounds().contains([...place(20_000)])).toBe(true);
  // Two reports for one order: the first from selecting it, the second from following it to its
  // new position.
  expect(map.selected).toEqual(['1', '1']);
  map.hide();
  order!.set({ PositionLatitude: place()[0] });
  // While the map is hidden the order moves and stays selected, but the list of reports does not
  // grow.
  expect([map.view.selectedRecord, map.selected]).toEqual([order, ['1', '1']]);
  // A latitude of 0 is enough to lose the position, though the longitude is kept, and the
  // selection ends even on a hidden map.
  order!.set({ PositionLatitude: 0 });
  expect(map.view.selectedRecord).toBeUndefined();
});

test('a pop-up shows its order as it is', async () => {
  const [order] = bring({ 1: place() });
  await tap(marker('1'));
  await expect.poll(popupText).toContain('Job 1');
  order!.set({ JobDescription: 'Leaning pole' });
  expect(popupText()).toContain('Leaning pole');
});

test('of all layers one marker is selected, and those at one spot take turns', async () => {
  bring({ 1: place(), away: place(150) });
  const steps = getStore('SwitchingOrderStepStore');
  const [PositionLatitude, PositionLongitude] = place();
  // The step lies exactly on order 1 but belongs to another layer, so the two compete for the same
  // tap.
  steps.add({ OrderNumber: 'step', OrderClass: '3', PositionLatitude, PositionLongitude });
  map.view.showAllMarkers('switching-steps');
  expect(markers()).toEqual(['1', 'away', 'step']);
  await tap(marker('1'));
  await expect.poll(() => map.selected.length).toBe(1);
  for (const count of [2, 3, 4]) {
    // Each tap goes to the marker that is selected at that moment and must hand the selection to
    // the other one. The wait for the count keeps the next tap from coming too early.
    await tap(document.querySelector('.m-selected')!);
    await expect.poll(() => map.selected.length).toBe(count);
    expect(selectedMarkers()).toEqual(map.selected.slice(-1));
  }
  // Which of the two comes first is left open. Only the alternation is fixed: after '1', 'step'
  // the next two must be '1', 'step' again, or the same the other way round.
  expect(new Set(map.selected.slice(0, 2))).toEqual(new Set(['1', 'step']));
  expect(map.selected.slice(2)).toEqual(map.selected.slice(0, 2));
  map.view.hideAllMarkers('switching-steps');
  map.view.selectMarker('current-tasks', orders().first!);
  // Showing a layer with a marker on the same spot must not take the selection away from order 1.
  map.view.showAllMarkers('switching-steps');
  expect(selectedMarkers()).toEqual(['1']);
  map.view.hideAllMarkers('current-tasks');
  expect(selectedMarkers()).toEqual([]);
});

test('a marker that stands alone opens its pop-up again', async () => {
  bring({ 1: place() });
  await tap(marker('1'));
  await expect.poll(popupText).toContain('1');
  // A tap on the bare map closes the pop-up but keeps the selection, so the next tap meets a
  // marker that is already selected.
  await tap(map.view.element, { x: 100, y: 200 });
  await expect.poll(popupText).toBeUndefined();
  expect(selectedMarkers()).toEqual(['1']);
  await tap(marker('1'));
  await expect.poll(popupText).toContain('1');
});

test('a cluster comes nearer with a tap, fans out at the highest zoom, and folds again', async () => {
  const leaflet = map.view.map!;
  bring({ 1: place(), 2: place(), 3: place() });
  expect(markers()).toEqual(['3']);
  // The listener is in place before the tap; added afterwards, it could miss the end of the zoom.
  const zoomed = new Promise((done) => leaflet.once('zoomend', done));
  await tap(marker('3'));
  await zoomed;
  expect(leaflet.getZoom()).toBe(18);
  expect(markers()).toEqual(['3']);
  await tap(marker('3'));
  // Fanned out, the three orders are drawn beside their cluster, whose count is also 3, hence '3'
  // twice.
  await expect.poll(markers).toEqual(['1', '2', '3', '3']);
  await tap(marker('2'));
  await expect.poll(selectedMarkers).toEqual(['2']);
  map.view.fitAllToBound();
  expect(markers()).toEqual(['3']);
  // Folding hides the marker of order 2 but not its selection, which the cluster now shows in its
  // place.
  expect(map.view.selectedRecord!.id).toBe('2');
  expect(marker('3').classList).toContain('m-holds-selected');
});

test('a button shows everything, and on the phone another one leads back to the selected order', async () => {
  const button = (id: string) => document.querySelector<HTMLElement>(`[data-item-id=${id}]`);
  expect(button('tmap-locate-selected-marker')).toBeNull();
  await showMap({ hasPopups: false });
  const [order] = bring({ 1: place(3000), 2: place(-3000) });
  map.view.panAndSelectMarker('current-tasks', order!);
  // The orders lie 6000 apart, so with order 1 brought close the other one is out of sight until
  // everything is shown.
  await expect.poll(markers).toEqual(['1']);
  await tap(button('tmap-cluster')!);
  await expect.poll(markers).toEqual(['1', '2']);
  await tap(button('tmap-locate-selected-marker')!);
  const leaflet = map.view.map!;
  await expect.poll(() => leaflet.getCenter().distanceTo([...place(3000)])).toBeLessThan(100);
  expect(popupText()).toBeUndefined();
  expect([button('tmap-cluster')!.textContent, button('tmap-locate-selected-marker')!.textContent]).toEqual([
    'Show everything on the map',
    'Back to the selected order',
  ]);
});
