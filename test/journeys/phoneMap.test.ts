/*
 * Goes from order to order by swiping the summary above the map, opens one and gets a route to it.
 * The numbers come from the list of regular orders, so the map is held against the sequence that
 * the list shows. The test then takes the network away, moves the crew, adds an order and
 * withdraws the one that is shown. After each of these the map has to stay at, or return to, an
 * order that exists.
 */
import type { Locator } from 'playwright';
import { expect } from 'vitest';
import { SURPRISE, swipe, tap, work } from '../../scripts/browser.js';
import { begin } from './support/begin.ts';
import { test } from './support/client.ts';

/** Taps the order above the map, and waits until what that has brought can be tapped. */
async function press(summary: Locator): Promise<void> {
  await summary.tap();
  await summary.page().waitForTimeout(SURPRISE);
}

test('the crew goes through its orders on the map, and is led to one of them', async ({ phone, server }) => {
  const desk = await begin(phone, server.address);
  const summary = phone.locator('#ordersMapSummary');
  const shows = (number: string) => summary.getByRole('button', { name: number }).waitFor();
  const jobs = phone.getByRole('heading', { name: 'Jobs' });
  await phone.getByRole('tab', { name: 'Regular' }).tap();
  const rows = phone.locator('#regularTaskList').getByRole('row');
  await rows.first().waitFor();
  // The numbers stand in bold in the rows. The list needs at least two orders, as the cast doesn't
  // check it.
  const [first, second] = (await rows.locator('b').allInnerTexts()) as [string, string];

  await tap(phone, 'Map');
  await shows(first);
  await swipe(phone, summary, 'right');
  // The map begins with the first regular order, and the emergency comes before it: a swipe to the
  // right goes back to 4190001, and two to the left lead to the first and the second regular
  // order.
  await shows('4190001');
  for (const number of [first, second]) {
    await swipe(phone, summary, 'left');
    await shows(number);
  }
  await press(summary);
  const marker = phone.locator('#selectedOrderMap .leaflet-marker-icon[title]');
  // The map of a single order has one marker with a title, its own. Those of the other orders must
  // not be on it.
  await expect.poll(() => marker.evaluateAll((all) => all.map((it) => it.getAttribute('title')))).toEqual([second]);
  await work(phone, 'En route');
  const route = phone.locator('.m-map-hud').getByRole('button');
  await expect.poll(() => route.innerText()).toMatch(/minute/);
  // The map moves to show it whole.
  await phone.waitForTimeout(SURPRISE);
  const ownPosition = phone.locator('#selectedOrderMap .m-map-own-position');
  const place = await ownPosition.boundingBox();
  await phone.context().setGeolocation({ latitude: 54.4979, longitude: -2.5901 });
  // The box was measured after the map had come to rest. Had it been measured earlier, the map's
  // own movement would already have made a difference.
  await expect.poll(() => ownPosition.boundingBox()).not.toEqual(place);

  await phone.context().setOffline(true);
  await press(phone.locator('#taskSummary'));
  await shows(second);
  await press(summary);
  // Without a network there is no route, and the button offers to get one. It has to work later in
  // the same view, once the network is back.
  await expect.poll(() => route.innerText()).toBe('Get the route');
  await phone.context().setOffline(false);
  await route.tap();
  await expect.poll(() => route.innerText()).toMatch(/minute/);
  await press(phone.locator('#taskSummary'));
  await shows(second);

  const before = await jobs.innerText();
  await desk.putOrder('crew1', '4711', { JobDescription: 'Wait for the fitter' });
  // The heading of the jobs changes when the new order has arrived. Only then does it mean
  // anything that the summary still shows the second one.
  await expect.poll(() => jobs.innerText()).not.toBe(before);
  await shows(second);
  await desk.withdrawOrder(second);
  await phone.getByText('has been removed from your list').waitFor();
  await phone.getByRole('button', { name: 'OK' }).click();
  // The order that was shown is gone, so the crew is back at the list, and the map begins with the
  // first order again.
  await rows.filter({ hasText: first }).waitFor();
  await tap(phone, 'Map');
  await shows(first);
  await tap(phone, 'Jobs');
  await rows.filter({ hasText: first }).waitFor();
});
