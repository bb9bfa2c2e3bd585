/*
 * Checks that work histories once read stay readable without a network, on a phone and on a tablet
 * that has the details beside the list. The tests read one history online, cut the network and
 * read it again; the first also opens one that was never read and expects the message about the
 * server.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openHistory, openOrder, SURPRISE, tap } from '../../scripts/browser.js';
import { begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { answer } from './support/panels.ts';

const NO_SERVER = 'Cannot contact server';

const form = (page: Page, name: string) => page.locator('#workhistorylist').getByRole('row', { name });

async function read(page: Page, name: string, text: string): Promise<void> {
  await form(page, name).tap();
  await page.locator('#workhistorydetailcontainer').getByText(text).waitFor();
  await page.waitForTimeout(SURPRISE);
}

const GENERATOR = 'A generator supplies the medical device';

test('a phone shows what was done on an order before, once read without a network too', async ({ phone, server }) => {
  await begin(phone, server.address);
  await openOrder(phone, 'Replace service fuse');
  await openHistory(phone);
  expect(await phone.locator('#workhistorylist .ui-list-header').allInnerTexts()).toHaveLength(2);
  await read(phone, 'Tom Okafor', GENERATOR);
  await tap(phone, 'Show materials');
  await phone.getByText('20 × CABLE-16').waitFor();
  await tap(phone, 'Done');
  await phone.context().setOffline(true);
  await tap(phone, 'Back');
  // These details were never fetched, so opening them offline has to end in the message, unlike
  // those read above.
  await form(phone, 'Ruth Hartley').last().tap();
  await answer(phone, NO_SERVER, 'OK');
  await tap(phone, 'Back');
  await openHistory(phone);
  await read(phone, 'Tom Okafor', GENERATOR);
});

test('a tablet shows it beside the list, and gets the list anew', async ({ tablet, server }) => {
  const desk = await begin(tablet, server.address);
  await openOrder(tablet, 'Replace service fuse');
  await openHistory(tablet);
  await tablet.getByText('Select a work history').waitFor();
  await read(tablet, 'Tom Okafor', GENERATOR);
  await tap(tablet, 'Refresh');
  await tablet.getByText('Select a work history').waitFor();
  await tablet.context().setOffline(true);
  await read(tablet, 'Tom Okafor', GENERATOR);
  await tap(tablet, 'Back');
  await openHistory(tablet);
  await read(tablet, 'Tom Okafor', GENERATOR);
  const asked = (await desk.requests()).map(({ path }) => path.split('/').at(-1));
  // The two lists are the opening and the refresh. The details appear once, since the readings
  // after the refresh use what the tablet has kept, and the list is reopened offline, where no
  // request arrives.
  expect(asked.filter((name) => name?.startsWith('workhistory'))).toEqual([
    'workhistory',
    'workhistorydetails',
    'workhistory',
  ]);
});
