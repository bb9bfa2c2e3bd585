/*
 * Checks that the map and the list of orders agree, whichever of them the crew uses. A tap on a
 * pin has to select the order in the list, and an opened order or step has to move the popup on
 * the map. The popup is polled, since the map may follow a little later, while the selection is
 * read once that is settled. The longer test also covers the route and the crew's own position,
 * with and without a network.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openOrder, openSteps, SURPRISE, tap, work } from '../../scripts/browser.js';
import { begin } from './support/begin.ts';
import { test } from './support/client.ts';

/**
 * The name has to match as a whole, so a number that is part of a longer one doesn't find the
 * wrong pin.
 */
const pin = (page: Page, order: string) => page.locator('.m-map').getByRole('button', { name: order, exact: true });

/** The map points at this, and at nothing else. */
const pointsAt = (page: Page, text: string) =>
  expect.poll(() => page.locator('.leaflet-popup-content').allInnerTexts()).toEqual([expect.stringContaining(text)]);

/** What is selected in the list of orders. */
const selected = (page: Page) => page.locator('#tasklist [aria-selected=true]').allInnerTexts();

test('a crew chooses its work on the map, which follows it there and back', async ({ tablet, server }) => {
  const desk = await begin(tablet, server.address);
  await pin(tablet, '4170002').tap();
  await pointsAt(tablet, 'Check low voltage');
  expect(await selected(tablet)).toEqual([expect.stringContaining('Check low voltage')]);

  await openOrder(tablet, 'Replace service fuse');
  await pointsAt(tablet, 'Replace service fuse');
  const { PositionLatitude, PositionLongitude } = (await desk.order('4190002')).Order.OrderData.BusinessRuleData;
  // The new order is placed by an existing one, 0.0005 degrees or some 55 metres further south.
  // The two pins are neighbours but don't share a spot.
  await desk.putOrder('crew1', '4711', {
    JobDescription: 'Mend street lamp',
    PositionLatitude: Number(PositionLatitude) - 0.0005,
    PositionLongitude,
  });
  await pin(tablet, '4711').tap();
  await pointsAt(tablet, 'Mend street lamp');
  await desk.withdrawOrder('4711');
  await pin(tablet, '4711').waitFor({ state: 'detached' });
  // The withdrawn order was the selected one, and no other may take its place.
  expect(await selected(tablet)).toEqual([]);

  await openOrder(tablet, 'Replace service fuse');
  await work(tablet, 'En route');
  const route = tablet.locator('.m-map-hud').getByRole('button');
  await expect.poll(() => route.innerText()).toMatch(/minute/);
  const crew = tablet.locator('.m-map-own-position');
  // The position on the screen is kept, as the marker is judged by how it moves and not by where
  // it is.
  const before = await crew.boundingBox();
  await tablet.context().setGeolocation({ latitude: 54.499, longitude: -2.5905 });
  // Screen coordinates grow downwards, so a smaller y means that the marker went up, which is
  // north.
  await expect.poll(async () => (await crew.boundingBox())!.y).toBeLessThan(before!.y);

  await tablet.context().setOffline(true);
  await tablet.locator('#btnshowjoblist').tap();
  // Leaving the order for the list takes its route off the map too.
  await route.waitFor({ state: 'hidden' });
  await work(tablet, 'Resume');
  // Without a network there is no route to show, and the button offers to fetch one instead of
  // giving minutes. The popup still finds its order.
  await expect.poll(() => route.innerText()).toBe('Get the route');
  await pointsAt(tablet, 'Replace service fuse');
  await tablet.context().setOffline(false);
  // Once the network is back, this tap asks for the route, and the minutes return.
  await route.tap();
  await expect.poll(() => route.innerText()).toMatch(/minute/);

  await work(tablet, 'On site');
  await tap(tablet, 'Map');
  await pointsAt(tablet, 'Replace service fuse');
  await tablet.locator('#btnshowjoblist').tap();
  await pin(tablet, '4190002').waitFor();
  // The order that was worked on is still the selected one when the crew comes back to the list.
  expect(await selected(tablet)).toEqual([expect.stringContaining('Replace service fuse')]);
});

test('the steps of a switching order are found on the map, those of other crews too', async ({ tablet, server }) => {
  await begin(tablet, server.address);
  await openOrder(tablet, 'Switching: Replace cable');
  // The map starts at step 2, before any step has been chosen.
  await pointsAt(tablet, '2 Open');
  await tap(tablet, 'Details');
  await openSteps(tablet);
  await tablet.locator('#switchingordersteplist').getByText('3 Open').tap();
  await pointsAt(tablet, '3 Open');
  await tablet.mouse.click(900, 200);
  await tablet.waitForTimeout(SURPRISE);
  // Pins of a switching order are named by order and step, so this one stands for step 7. It is
  // chosen on the map here, where step 3 was chosen in the list.
  await pin(tablet, 'SO-2417-07').tap();
  await pointsAt(tablet, '7 Remove earth');
});
