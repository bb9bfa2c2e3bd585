/*
 * Plays a crew that inspects poles or services transformers on a tablet, while the test, as the
 * desk, changes the same order on the server. Results are given in a list, in the details or on
 * the map, and the helpers above the tests tap through these. In the list, counts such as `To do
 * (2)` are awaited, because they show that the client has taken in a result or a change. Each test
 * ends by comparing the steps that reached the server, in their order.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openOrder, SURPRISE, signIn, tap, unmasked, work } from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { answer } from './support/panels.ts';
import { stepsSent } from './support/stepsSent.ts';

const INSPECTION = '4190004';
const MAINTENANCE = '4190005';

const pole = (page: Page, number: string) => page.locator('#activitylist').getByRole('row').filter({ hasText: number });
const header = (page: Page, text: string) => page.locator('#activitylistheader').getByText(text, { exact: true });

const mark = (page: Page, number: string, result: 'Good' | 'Issue') =>
  pole(page, number).getByRole('button', { name: result }).tap();

async function note(page: Page, notes: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Notes' }).fill(notes);
  await page.waitForTimeout(SURPRISE);
  await tap(page, 'Save');
}

/** Shows the activities in one state of their review, by the button below the order. */
async function show(page: Page, view: string): Promise<void> {
  await page.locator('#tasksegmentedbtn').getByRole('button', { name: view }).tap();
  await page.waitForTimeout(SURPRISE);
}

async function fillInPoleCheck(page: Page): Promise<void> {
  await unmasked(page);
  await page.getByLabel('Height (m)').fill('12.5');
  await page.getByLabel('Tag', { exact: true }).fill('TB-0118');
}

/** Sends the form that is open, and goes back to the activities. */
async function sendForm(page: Page): Promise<void> {
  await tap(page, 'Send');
  // The mark appears without a network too, so it says that the form is handed in, not that the
  // server has it.
  await page.locator('#updateformcontainer').getByText('Handed in: ').waitFor();
  await unmasked(page);
  await tap(page, 'Back');
}

test('poles are inspected with and without a network, while the desk adds one and takes it back', async ({
  tablet,
  server,
}) => {
  const desk = await begin(tablet, server.address);
  // The first pole has to wait for the others, and needs no form.
  const first = { SequenceNumber: 2, CompletionModel: 'PASSING_INSPECTION' };
  await desk.putOrder('crew1', INSPECTION, { NumberOfActivities: 3, ...first });
  await allSent(tablet);
  await openOrder(tablet, 'Inspect poles');
  await work(tablet, 'En route', 'On site');
  await tablet.getByText('To do (3)').waitFor();
  await show(tablet, 'To do');
  // LF-102 and LF-103 are still to do, so LF-101 can't be marked yet.
  expect(await pole(tablet, 'LF-101').getByRole('button', { name: 'Good' }).isDisabled()).toBe(true);
  await mark(tablet, 'LF-102', 'Good');
  await header(tablet, 'To do (2)').waitFor();

  await mark(tablet, 'LF-103', 'Issue');
  await note(tablet, 'A joint is hot');
  await header(tablet, 'To do (1)').waitFor();
  await show(tablet, 'Issues');
  await pole(tablet, 'LF-103').getByRole('button', { name: 'Forms' }).tap();
  await fillInPoleCheck(tablet);
  await sendForm(tablet);

  await show(tablet, 'To do');
  // LF-104 joins LF-101, the only pole left to do, so the count rises from 1 to 2.
  await desk.putOrder('crew1', INSPECTION, { NumberOfActivities: 4 });
  await header(tablet, 'To do (2)').waitFor();
  await unmasked(tablet);
  await pole(tablet, 'LF-104').tap();
  await tablet.locator('#slideoutdetails').getByRole('button', { name: 'Details' }).tap();
  // LF-104 is taken back while the crew has its details open, so the client has to tell them that
  // it is gone.
  await desk.putOrder('crew1', INSPECTION, { NumberOfActivities: 3 });
  await answer(tablet, 'has been removed from this order', 'OK');
  await unmasked(tablet);

  // The network goes between the new details of the order and its activities.
  await desk.fault({ path: `/ZVWeb/resources/orders/${INSPECTION}/activities`, delay: 60_000 });
  await desk.putOrder('crew1', INSPECTION, { JobDescription: 'Inspect all poles' });
  // Requests under `/map/` are passed over, as one of them could be the last and hide the request
  // awaited here.
  const latest = async () => (await desk.requests()).findLast(({ path }) => !path.startsWith('/map/'))?.path;
  await expect.poll(latest).toContain('/activities');
  await tablet.context().setOffline(true);
  await unmasked(tablet);
  await show(tablet, 'Issues');
  // A result can still be changed: LF-103 goes from Issue to Good without a network, which leaves
  // no issues.
  await mark(tablet, 'LF-103', 'Good');
  await header(tablet, 'Issues (0)').waitFor();
  // Signing in again while offline shows that the order and its results were kept on the device.
  await signIn(tablet, server.address);
  await work(tablet, 'Resume');
  await show(tablet, 'To do');
  const details = tablet.locator('#slideoutdetails');
  await details.getByText('LF-101', { exact: true }).waitFor();
  await details.getByRole('button', { name: 'Issue' }).tap();
  await note(tablet, 'Leans towards the road');
  await header(tablet, 'To do (0)').waitFor();
  await show(tablet, 'Details');
  const results = await tablet.locator('#chartcontainer li').allInnerTexts();
  // LF-102 and LF-103 are good and LF-101 has an issue, which makes 2, 1 and 0.
  expect(results.slice(0, 3)).toEqual(['Good (2)', 'Issues (1)', 'To do (0)']);
  const complete = tablet.getByRole('button', { name: 'Complete' });
  // Nothing is left to do, yet Complete stays disabled without a network, and has to become
  // enabled by itself once the network is back.
  expect(await complete.isDisabled()).toBe(true);
  await tablet.context().setOffline(false);
  await expect.poll(() => complete.isDisabled()).toBe(false);
  await work(tablet, 'Complete');
  await tablet.locator('#tasklist').waitFor();
  // Sending can go on after the task list is shown, so the steps are polled. Each line holds the
  // server's answer, the order and the step, and their sequence counts: the form lies between the
  // two updates.
  await expect
    .poll(() => stepsSent(desk))
    .toEqual([
      '204 4190004 Enroute',
      '204 4190004 Onsite',
      '204 4190004 OrderUpdate MobileActivityCheckUpdate_sr',
      '204 4190004 OrderUpdate PoleCheck',
      '204 4190004 OrderUpdate MobileActivityCheckUpdate_sr',
      '204 4190004 Complete',
    ]);
});

test('poles are inspected from marker to marker, while the desk takes back the one that is open', async ({
  tablet,
  server,
}) => {
  const desk = await begin(tablet, server.address);
  await desk.putOrder('crew1', INSPECTION, { NumberOfActivities: 4 });
  await allSent(tablet);
  await openOrder(tablet, 'Inspect poles');
  await work(tablet, 'En route', 'On site');
  await show(tablet, 'Map');
  const popup = tablet.locator('.leaflet-popup');
  const beside = tablet.locator('#mappane .m-map-act-detail-panel');
  /** Waits until this pole is shown there and can be tapped, and takes a button of it. */
  const choose = async (place: typeof popup, number: string, button: string) => {
    await place.getByText(number, { exact: true }).waitFor();
    await tablet.waitForTimeout(SURPRISE);
    await place.getByRole('button', { name: button }).tap();
  };
  // The markers start out as a cluster, which has to be opened before 0001 can be tapped.
  await tablet.locator('.m-map-cluster').tap();
  await tablet.getByRole('button', { name: '0001', exact: true }).tap();
  await choose(popup, 'LF-101', 'Good');
  // No second marker is tapped: the result for LF-101 moves the popup on to LF-102.
  await choose(popup, 'LF-102', 'Issue');
  await note(tablet, 'Leans towards the road');
  // LF-103 has no place on the map, so a message comes instead of a popup, and its button leads to
  // the panel beside the map.
  await tablet.getByText('This activity has no position.').waitFor();
  await tablet.waitForTimeout(SURPRISE);
  await tablet.locator('.m-map-message').getByRole('button', { name: 'Details' }).tap();
  await choose(beside, 'LF-103', 'Good');
  await beside.getByText('LF-104', { exact: true }).waitFor();
  await desk.putOrder('crew1', INSPECTION, { NumberOfActivities: 3 });
  await answer(tablet, 'has been removed from this order', 'OK');
  await beside.waitFor({ state: 'hidden' });
  await unmasked(tablet);

  const complete = tablet.getByRole('button', { name: 'Complete' });
  // LF-102 has an issue but its form has not been filled in, so the order can't be completed until
  // that is sent below.
  expect(await complete.isDisabled()).toBe(true);
  await tablet.getByRole('button', { name: '0002', exact: true }).tap();
  await choose(popup, 'LF-102', 'Forms');
  await fillInPoleCheck(tablet);
  await sendForm(tablet);
  await popup.getByText('LF-102', { exact: true }).waitFor();
  await work(tablet, 'Complete');
  await tablet.locator('#tasklist').waitFor();
  await expect
    .poll(() => stepsSent(desk))
    .toEqual([
      '204 4190004 Enroute',
      '204 4190004 Onsite',
      '204 4190004 OrderUpdate MobileActivityCheckUpdate_sr',
      '204 4190004 OrderUpdate MobileActivityCheckUpdate_sr',
      '204 4190004 OrderUpdate PoleCheck',
      '204 4190004 Complete',
    ]);
});

test('transformers are serviced form by form, and the order is completed', async ({ tablet, server }) => {
  const desk = await begin(tablet, server.address);
  await desk.putOrder('crew1', MAINTENANCE, { NumberOfActivities: 2 });
  await allSent(tablet);
  await openOrder(tablet, 'Service transformers');
  await work(tablet, 'En route', 'On site');
  await show(tablet, 'To do');
  // Each form that is sent takes its transformer off the list, so the first Issue button then
  // belongs to the next one. The count goes from 2 to 1 and then to 0.
  for (const left of [1, 0]) {
    await tablet.locator('#activitylist').getByRole('button', { name: 'Issue' }).first().tap();
    // Here an issue leads straight to a form, without notes as for the poles.
    await unmasked(tablet);
    await choose(tablet, 'Work done', 'Repaired');
    await tablet.getByRole('switch', { name: 'Supply is on' }).tap();
    await tablet.getByRole('switch', { name: 'Site left safe' }).tap();
    await sendForm(tablet);
    await header(tablet, `To do (${left})`).waitFor();
  }
  await work(tablet, 'Complete');
  await tablet.locator('#tasklist').waitFor();
  await expect
    .poll(() => stepsSent(desk))
    .toEqual([
      '204 4190005 Enroute',
      '204 4190005 Onsite',
      '204 4190005 OrderUpdate JobReport',
      '204 4190005 OrderUpdate JobReport',
      '204 4190005 Complete',
    ]);
});
