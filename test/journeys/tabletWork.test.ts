/*
 * Works whole orders through their forms and checks what reaches the server, in which order. The
 * helpers fill and send forms on the page; stepsSent then turns the requests that the desk has
 * recorded into lines that can be compared. Two tests do much of the work offline, so their lists
 * also show that the waiting steps go out in the order in which the crew took them. The last test
 * is about a form that needs an answer from the utility before it can be sent.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openForm, openOrder, signIn, tap, unmasked, work } from '../../scripts/browser.js';
import { begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { act, answer } from './support/panels.ts';
import { stepsSent } from './support/stepsSent.ts';

const EMERGENCY = 'Make fallen line safe';
const METER = 'Fit smart meter';
const REMOTE_CONTROL = 'Repair remote control';
const WARNED = 'There are warnings on this form';

/**
 * Flips the switch, whatever its state: a second call would undo the first.
 */
const toggle = (page: Page, name: string) => page.getByRole('switch', { name }).tap();
const write = (page: Page, notes: string) => page.getByRole('textbox', { name: 'Notes' }).fill(notes);

/** Sends the form that is open, and waits until the checklist says so. */
async function sendForm(page: Page, title: string): Promise<void> {
  await tap(page, 'Send');
  // Looks within the entry of this form, as "Handed in" of a form sent earlier would otherwise end
  // the wait too soon.
  await page.locator('.m-submitted-update').filter({ hasText: title }).getByText('Handed in: ').waitFor();
  await unmasked(page);
}

/** The list of orders is back, without this one. */
async function isDone(page: Page, order: string): Promise<void> {
  // The count below doesn't wait. Taken before the list is there, it would be zero for an order
  // that is still open.
  await page.locator('#tasklist').waitFor();
  expect(await page.getByRole('row').filter({ hasText: order }).count()).toBe(0);
}

/**
 * Leaves the form filled but unsent, so that the caller decides how it goes.
 */
async function reportJob(page: Page, done: string): Promise<void> {
  await choose(page, 'Work done', done);
  await toggle(page, 'Supply is on');
  await toggle(page, 'Site left safe');
}

test('an emergency is completed by its only form, without a network', async ({ tablet, server }) => {
  const desk = await begin(tablet, server.address);
  await openOrder(tablet, EMERGENCY);
  await work(tablet, 'Acknowledge', 'En route', 'On site');
  // From here until the order is done the tablet is offline, so the draft, the checks and the
  // completion have to manage without the server.
  await tablet.context().setOffline(true);
  await openForm(tablet, 'Job report');
  await choose(tablet, 'Work done', 'Made safe');

  // The choice made above was never sent. After this new start it has to come back as a draft from
  // the tablet itself.
  await signIn(tablet, server.address);
  await openOrder(tablet, EMERGENCY);
  await work(tablet, 'Resume');
  await openForm(tablet, 'Job report');
  await tablet.getByText('Draft').waitFor();
  expect(await tablet.getByRole('combobox', { name: 'Work done' }).textContent()).toContain('Made safe');
  await work(tablet, 'Send + Complete');
  // The first attempt is refused because an entry is wrong or missing. With "Site left safe" on,
  // warnings are all that remains, and those can be confirmed.
  await answer(tablet, 'Some entries need to be corrected', 'OK');
  await toggle(tablet, 'Site left safe');
  await work(tablet, 'Send + Complete');
  await answer(tablet, WARNED, 'Yes');
  await isDone(tablet, EMERGENCY);

  await tablet.context().setOffline(false);
  // A path ending in /orders/4190001/0001/state gives "4190001/0001", the activity within the
  // order. The form goes first, then the activity, then the order; an OrderUpdate also names its
  // form.
  await expect
    .poll(() => stepsSent(desk))
    .toEqual([
      '204 4190001 Acknowledgement',
      '204 4190001 Enroute',
      '204 4190001 Onsite',
      '204 4190001 OrderUpdate JobReport',
      '204 4190001/0001 Complete',
      '204 4190001 Complete',
    ]);
});

test('orders are put aside, taken up again, handed back and completed', async ({ tablet, server }) => {
  const desk = await begin(tablet, server.address);
  await openOrder(tablet, METER);
  await work(tablet, 'En route', 'On site');
  await tablet.context().setOffline(true);
  await openForm(tablet, 'Safety on site');
  await toggle(tablet, 'Site secured');
  await sendForm(tablet, 'Safety on site');
  // Typed in but not sent. The reading has to outlast the suspension, and is read back once the
  // order is taken up again.
  await tablet.getByLabel('Reading (kWh)').fill('99000');
  await act(tablet, 'Suspend');
  await choose(tablet, 'Reason', 'Customer not there');
  await write(tablet, 'Back at two');
  await tap(tablet, 'Submit');
  await answer(tablet, WARNED, 'Yes');

  await openOrder(tablet, 'Exchange meter');
  // The server knows this action by another name: it arrives as "Refer" for order 4170003.
  await act(tablet, 'Reject');
  await choose(tablet, 'Reason', 'Needs another skill');
  await write(tablet, 'The meter board has to be renewed first');
  await tap(tablet, 'Submit');

  await openOrder(tablet, METER);
  // A suspended order starts over with its journey, which is why Enroute and Onsite stand twice in
  // the list below.
  await work(tablet, 'En route', 'On site');
  // Arrives as "UpdateEtc", between the second Onsite and the form with the meter reading.
  await act(tablet, 'Time to complete');
  await tablet.getByLabel('Time left').fill('45');
  await tap(tablet, 'Submit');
  await openForm(tablet, 'Meter reading');
  expect(await tablet.getByLabel('Reading (kWh)').inputValue()).toBe('99000');
  await sendForm(tablet, 'Meter reading');
  await openForm(tablet, 'Job report');
  await reportJob(tablet, 'Replaced');
  await sendForm(tablet, 'Job report');
  await work(tablet, 'Complete');
  await isDone(tablet, METER);

  await tablet.context().setOffline(false);
  // Everything since the first Onsite has waited on the tablet. The exact comparison demands that
  // steps of two orders come out in the sequence in which they were taken, with none missing or
  // doubled.
  await expect
    .poll(() => stepsSent(desk))
    .toEqual([
      '204 4170001 Enroute',
      '204 4170001 Onsite',
      '204 4170001 OrderUpdate SiteSafety',
      '204 4170001 Suspend',
      '204 4170003 Refer',
      '204 4170001 Enroute',
      '204 4170001 Onsite',
      '204 4170001 UpdateEtc',
      '204 4170001 OrderUpdate MeterReading',
      '204 4170001 OrderUpdate JobReport',
      '204 4170001/0001 Complete',
      '204 4170001 Complete',
    ]);
});

test('work that consists of its forms opens them on arrival', async ({ tablet, server }) => {
  const desk = await begin(tablet, server.address);
  await openOrder(tablet, REMOTE_CONTROL);
  await work(tablet, 'En route', 'On site');
  // No form has been opened by a tap, so this switch can be found only if arriving on site has
  // opened its form.
  await toggle(tablet, 'Site secured');
  await sendForm(tablet, 'Safety on site');
  // Sending one form moves the crew on to the next. That one is passed over here, and the order
  // can be completed without it: the list below has no such form.
  await tablet.locator('[aria-current=true]').filter({ hasText: 'Substation check' }).waitFor();
  await openForm(tablet, 'Job report');
  await reportJob(tablet, 'Repaired');
  await sendForm(tablet, 'Job report');
  await work(tablet, 'Complete');
  await isDone(tablet, REMOTE_CONTROL);
  await expect
    .poll(() => stepsSent(desk))
    .toEqual([
      '204 4190003 Enroute',
      '204 4190003 Onsite',
      '204 4190003 OrderUpdate SiteSafety',
      '204 4190003 OrderUpdate JobReport',
      '204 4190003/0001 Complete',
      '204 4190003 Complete',
    ]);
});

test('a form that the utility finds wrong is corrected, and goes once it is found right', async ({
  tablet,
  server,
}) => {
  const desk = await begin(tablet, server.address);
  // A locator looks for its field anew at each use, so it can be made before the form is open.
  const current = tablet.getByLabel('Highest current (A)');
  await openOrder(tablet, 'Connect heat pump');
  await work(tablet, 'En route', 'On site');
  await openForm(tablet, 'Heat pump');
  await tablet.getByLabel('Model').fill('HP-12');
  await current.fill('150');
  // The form can't be sent while the utility has not yet agreed to it.
  expect(await tablet.getByRole('button', { name: 'Send' }).isDisabled()).toBe(true);
  // The place is noted beforehand, because the button changes its name after the first tap and
  // could no longer be found by it.
  const { x, y } = (await tablet.getByRole('button', { name: 'Validate' }).boundingBox())!;
  // The button offers to cancel by the time that the second tap comes.
  for (const _ of 'ab') await tablet.touchscreen.tap(x + 9, y + 9);
  // The field is still locked, so the validation goes on: the second tap has not cancelled it.
  expect(await current.isDisabled()).toBe(true);
  await expect.poll(() => tablet.getByLabel('What the network planning says').inputValue()).toContain('80 A at most');
  // Filling waits until the field can be edited, which it can again after an unfavourable answer.
  await current.fill('60');
  // Two seconds of delay leave time to tap Cancel before the answer is there.
  await desk.fault({ path: '/ZVWeb/resources/host/response', delay: 2000 });
  await tap(tablet, 'Validate');
  await tap(tablet, 'Cancel');
  // The answer comes while the crew member still thinks about the question.
  await expect.poll(() => tablet.getByLabel('What the network planning says').inputValue()).toContain('carries 60 A');
  await answer(tablet, 'Do you want to cancel it?', 'Yes');
  // The late "Yes" has nothing left to cancel. The favourable answer stands, the field stays
  // locked, and the form can go.
  expect(await current.isDisabled()).toBe(true);
  await sendForm(tablet, 'Heat pump');
  await expect.poll(() => stepsSent(desk)).toContain('204 4190009 OrderUpdate HeatPump');
  // The server has to hold the corrected 60 and not the 150 of the first attempt, together with
  // the finding that belongs to it.
  const [form] = (await desk.order('4190009')).forms;
  expect(form.data).toMatchObject({ PumpCurrent: 60, PumpFinding: 'The cable carries 60 A.' });
});
