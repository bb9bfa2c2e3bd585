/*
 * Checks which part of the map stays visible when the window changes its size, when orders are
 * fitted in, and when the device moves on. Most tests start from a ready map centred on the device
 * and then compare the centre, the bounds or the visible markers before and after. What somebody
 * has chosen must outlast later events, but fitting nothing does not count as a choice.
 */
import { latLngBounds } from 'leaflet';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { bring, marker, markers, place, popupText, startMap, tap } from './support';

async function showMap(settings?: { hasPopups: boolean }) {
  const map = await startMap(settings);
  map.device.moveTo(place());
  map.show();
  await expect.poll(() => map.view.isReady).toBe(true);
  return map;
}

test('everything stays in sight when the device is turned, until somebody moves the map', async () => {
  const { view } = await showMap({ hasPopups: false });
  bring({ north: place(2000), south: place(-2000), west: place(0, -1500), east: place(0, 1500) });
  const all = ['east', 'north', 'south', 'west'];
  view.fitAllToBound();
  expect(markers()).toEqual(all);
  // Lower than the room that is usually left free.
  await page.viewport(640, 130);
  // The map learns of the new size later than the window, so its size is awaited before the bounds
  // are read.
  await expect.poll(() => view.map!.getSize().y).toBe(130);
  for (const [lat, lng] of [place(2000), place(-2000)]) expect(view.map!.getBounds().contains([lat, lng])).toBe(true);
  await page.viewport(390, 844);
  await expect.poll(markers).toEqual(all);

  // This stands for somebody moving the map: from here on, turning the device must not bring the
  // overview back.
  view.map!.setView([...place(2000)], 16, { animate: false });
  await page.viewport(844, 390);
  await expect.poll(() => view.map!.getSize().y).toBe(390);
  expect([view.map!.getZoom(), markers()]).toEqual([16, ['north']]);
});

test('what is fitted into the map leaves room for the pop-up at its end', async () => {
  const { view } = await showMap();
  const [order] = bring({ 1: place(900, -900) });
  view.locateMarker('current-tasks', order!);
  // The order is at the top left corner of the fitted area, so its pop-up is checked against the
  // left and the top edge.
  view.fit(latLngBounds([...place()], [...place(900, -900)]));
  const outer = view.element.getBoundingClientRect();
  const inner = document.querySelector('.leaflet-popup')!.getBoundingClientRect();
  expect(popupText()).toContain('Job 1');
  expect([inner.left > outer.left, inner.top > outer.top]).toEqual([true, true]);
});

test('with nothing to show, the map still waits for the first position', async () => {
  const { view, device, distanceTo, show } = await startMap();
  show();
  await new Promise((done) => view.once('painted', done));
  // The failure creates the map, still without any order.
  device.fail('unavailable');
  view.fitAllToBound();
  device.moveTo(place());
  expect([view.autoMapCenter, distanceTo(place()) < 5]).toEqual([true, true]);
});

test('a cluster that was tapped stays in sight while the device moves', async () => {
  const { view, device } = await showMap();
  bring({ 1: place(250, 200), 2: place(250, 230) });
  // Listens before the tap, as the zoom could otherwise end unnoticed.
  const zoomed = new Promise((done) => view.map!.once('zoomend', done));
  await tap(marker('2'));
  await zoomed;
  const before = view.map!.getCenter();
  device.moveTo(place(-5));
  // Gives an unwanted move the time to happen.
  await new Promise((done) => setTimeout(done, 300));
  expect(view.map!.getCenter().distanceTo(before)).toBeLessThan(1);
});
