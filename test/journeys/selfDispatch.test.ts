/*
 * Plays a crew member on a tablet against a simulated back office, first taking open orders and
 * then meeting a refused search. `begin` resets and signs in, and the `desk` it gives back is used
 * both to interfere from outside and to ask what the server holds in the end. The first journey
 * depends on its order: the list has to be complete before its last two rows are picked, one to
 * lose to another crew and one to win.
 */
import { expect } from 'vitest';
import { chooseRow, findOpenOrders, openOrder, SURPRISE, tap, unmasked } from '../../scripts/browser.js';
import { begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { answer } from './support/panels.ts';

test('a crew member with time left finds open orders on the map, and takes one', async ({ tablet, server }) => {
  const desk = await begin(tablet, server.address);
  await findOpenOrders(tablet);
  const list = tablet.locator('#selfDispatchList');
  const pins = tablet.locator('.m-map').getByRole('button', { name: /^418/ });
  // The wheel acts where the pointer is, so the pointer has to rest on the list first.
  await list.hover();
  // Each attempt scrolls before it counts, so the number of pins can go on growing until it is
  // exactly 45.
  await expect
    .poll(async () => {
      await tablet.mouse.wheel(0, 2000);
      return pins.count();
    })
    .toBe(45);
  await tablet.mouse.wheel(0, 2000);

  const rows = list.getByRole('row');
  await expect.poll(() => rows.last().getByRole('button', { name: 'Dispatch' }).isVisible()).toBe(true);
  // Gives one number per row in list order. A row without a number that starts with 418 makes the
  // match null and ends the test here.
  const numbers = (await rows.allInnerTexts()).map((text) => /418\d+/.exec(text)![0]);
  const [late, wanted] = [numbers.at(-2)!, numbers.at(-1)!];
  const row = (number: string) => rows.filter({ hasText: number });
  const details = tablet.locator('#righttaskdetailspane');

  await row(late).getByRole('button', { name: 'Details' }).tap();
  await details.getByText(late).waitFor();
  await unmasked(tablet);
  await tap(tablet, 'Details');

  // `crew2` gets the order while this tablet still lists it, so the tap on Dispatch runs into the
  // conflict.
  await desk.putOrder('crew2', late);
  await row(late).getByRole('button', { name: 'Dispatch' }).tap();
  await tablet.waitForTimeout(SURPRISE);
  await tablet.locator('#selfdispatchpanel').getByRole('button', { name: 'Dispatch' }).tap();
  await answer(tablet, `Somebody else has taken order ${late}.`, 'OK');
  await row(late).waitFor({ state: 'detached' });
  await unmasked(tablet);

  await row(wanted).getByRole('button', { name: 'Details' }).tap();
  await details.getByText(wanted).waitFor();
  await unmasked(tablet);
  await tablet.waitForTimeout(SURPRISE);
  await tap(tablet, 'Dispatch');
  await row(wanted).waitFor({ state: 'detached' });
  await unmasked(tablet);
  await chooseRow(tablet, 'Jobs');
  await openOrder(tablet, wanted);
  // A row that has gone proves only what the tablet shows; the owner is therefore read from the
  // desk.
  expect((await desk.order(wanted)).user).toBe('crew1');
});

test('the crew hears at once that a search was refused', async ({ tablet, server, expected }) => {
  expected.push('Failed to log on to Search Server', 'SelfDispatch.search');
  const desk = await begin(tablet, server.address);
  await chooseRow(tablet, 'Self dispatch');
  // Set before the search button is tapped, so that this search meets the 401.
  await desk.fault({ path: '/viewport/', status: 401 });
  await tablet.getByRole('button', { name: 'Search for orders here' }).tap();
  await answer(tablet, 'Cannot contact server', 'OK');
});
