/*
 * Checks how a phone hands over photos, forms and steps when its network returns, and what can
 * pass between two photos. Both tests let the crew work offline, count what the server has listed
 * so far, slow or break the upload, and then go online. The list from exchanged, cut at that
 * count, is compared entry by entry, so the order of arrival is tested too. The fault has to be
 * set before the network returns, since the uploads can start then.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openForm, openOrder, takePhoto, tap, work } from '../../scripts/browser.js';
import type { Desk } from '../backoffice/Desk.ts';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { act } from './support/panels.ts';
import { photosSent } from './support/photos.ts';

const NUMBER = '4170002';
const UPLOAD = '/Vuv/upload';
/**
 * The number of photos taken and the expected lists come from this array. The four delays and the
 * final length of 4 are written out on their own and have to change with it.
 */
const PHOTOS = ['photo', 'photo', 'photo', 'photo'];

const row = (page: Page, text: string) => page.getByRole('row').filter({ hasText: text, visible: true });

async function sendForm(page: Page, title: string, ...switches: string[]): Promise<void> {
  for (const name of switches) await page.getByRole('switch', { name }).tap();
  await tap(page, 'Send');
  const form = page.locator('#updateFormList .ui-list-row').filter({ hasText: title });
  await form.getByText('Handed in: ').waitFor();
}

/** On site and without a network, the crew sends a form with four photos. */
async function sendPhotos(page: Page): Promise<void> {
  await openOrder(page, NUMBER);
  await work(page, 'En route', 'On site');
  // Steps still waiting here would reach the server only after the network returns, and so get
  // into the compared list.
  await allSent(page);
  await page.context().setOffline(true);
  await openForm(page, 'Safety on site');
  for (const _ of PHOTOS) await takePhoto(page);
  await sendForm(page, 'Safety on site', 'Site secured');
}

/** The photos, forms and steps that the server has taken, and the orders that it was asked for, as they came. */
async function exchanged(desk: Desk): Promise<string[]> {
  // An empty array drops a request from the list, a string adds one entry. An upload answered with
  // 500 is dropped, so failed tries don't count as photos.
  return (await desk.requests()).flatMap(({ method, path, body, status }) => {
    if (method === 'PUT' && path === UPLOAD && status !== 500) return 'photo';
    // A path ending in /orders/4711/detailsonly gives 4711 and detailsonly. Without a match the
    // empty array leaves both undefined, and the request is dropped.
    const [, number, what] = /\/orders\/([^/]+)\/(\w+)$/.exec(path) ?? [];
    if (what === 'detailsonly') return `asked for ${number}`;
    return number && method === 'PUT' ? Object.keys(body)[0]! : [];
  });
}

test('what the desk changes shows after one photo at the latest, and what the crew has done keeps its order', async ({
  phone,
  server,
}) => {
  const desk = await begin(phone, server.address);
  await sendPhotos(phone);
  await act(phone, 'Suspend');
  await choose(phone, 'Reason', 'Waiting for parts');
  await phone.getByRole('textbox', { name: 'Notes' }).fill('Back later');
  await tap(phone, 'Submit');
  const before = (await exchanged(desk)).length;
  // The push socket has to be there again before the first one has gone.
  for (const delay of [6000, 1000, 1000, 1000]) await desk.fault({ method: 'PUT', path: UPLOAD, delay });
  await phone.context().setOffline(false);
  await expect.poll(async () => (await exchanged(desk)).at(-1)).toBe('photo');
  await desk.putOrder('crew1', '4711', { IsEmergency: true, JobDescription: 'Cut the power' });
  await desk.putOrder(undefined, NUMBER, { JobDescription: 'Wait for the fitter' });
  await row(phone, 'Wait for the fitter').waitFor();
  await phone.getByRole('tab', { name: 'Emergency' }).tap();
  await row(phone, 'Cut the power').waitFor();
  await allSent(phone);
  // Suspend was tapped before the network came back, yet it stays behind all four photos, while
  // the two orders are fetched right after the first.
  expect((await exchanged(desk)).slice(before)).toEqual([
    'OrderUpdate',
    'photo',
    'asked for 4711',
    `asked for ${NUMBER}`,
    ...PHOTOS.slice(1),
    'Suspend',
    `asked for ${NUMBER}`,
  ]);
});

test('photos that the server fails to take for a minute arrive, and a new order does in the meantime', async ({
  phone,
  server,
}) => {
  await phone.clock.install();
  const desk = await begin(phone, server.address);
  await sendPhotos(phone);
  await openForm(phone, 'Job report');
  await choose(phone, 'Work done', 'Repaired');
  const before = (await exchanged(desk)).length;
  await desk.fault({ path: UPLOAD, status: 500, times: 99 });
  await phone.context().setOffline(false);
  const tries = async () => (await desk.requests()).filter(({ method }) => method === 'HEAD').length;
  await expect.poll(tries).toBeGreaterThan(0);
  await sendForm(phone, 'Job report', 'Supply is on', 'Site left safe');
  await desk.putOrder('crew1', '4711', { IsEmergency: true });
  for (let halfMinute = 0; halfMinute < 2; halfMinute++) {
    // Counted before the clock jumps, as a try made by the jump could otherwise be in it already
    // and the poll would wait for one more.
    const count = await tries();
    await phone.clock.fastForward(30_000);
    await expect.poll(tries).toBeGreaterThan(count);
  }
  const meantime = ['OrderUpdate', 'asked for 4711'];
  expect((await exchanged(desk)).slice(before)).toEqual(meantime);
  await desk.liftFaults();
  await phone.clock.fastForward(30_000);
  await allSent(phone);
  // The second OrderUpdate is the job report. It was sent while the uploads failed, and still
  // comes after the photos taken before it.
  expect((await exchanged(desk)).slice(before)).toEqual([...meantime, ...PHOTOS, 'OrderUpdate']);
  expect(await photosSent(desk, server.address, NUMBER)).toHaveLength(4);
});
