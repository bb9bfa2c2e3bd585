/*
 * Follows the orders of a crew on a phone: where a session begins, work without a network, orders
 * put aside and taken up again, and a client killed while it sends. The tests act on the page as a
 * crew would and then read from the desk which steps reached the server, with their status and in
 * their order. What is done offline waits on the phone, so the tests switch the network on again
 * and wait for the sending before they compare. The server is also asked for its forms where a
 * step could have been done twice.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openForm, openOrder, SURPRISE, signIn, tap, work } from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { kill } from './support/kill.ts';
import { act, answer } from './support/panels.ts';
import { stepsSent } from './support/stepsSent.ts';

const EMERGENCY = 'Make fallen line safe';
const REPAIR = 'Check low voltage';
const ORDERS = '/ZVWeb/resources/orders/';
const WARNED = 'There are warnings on this form';

const toggle = (page: Page, name: string) => page.getByRole('switch', { name }).tap();
const write = (page: Page, notes: string) => page.getByRole('textbox', { name: 'Notes' }).fill(notes);

async function reportRepair(page: Page): Promise<void> {
  await openForm(page, 'Job report');
  await choose(page, 'Work done', 'Repaired');
  await toggle(page, 'Supply is on');
  await toggle(page, 'Site left safe');
}

test('a session begins with the emergencies, or else with the regular jobs', async ({ phone, server }) => {
  const desk = await begin(phone, server.address);
  // A locator looks anew each time it is used, so the same one tells which tab is selected after
  // the second sign-in, too.
  const shown = phone.getByRole('tab', { selected: true });
  expect(await shown.textContent()).toContain('Emergency');
  // Giving the emergency to another crew empties the open tab. That alone doesn't change the tab;
  // the next sign-in finds no emergency and begins with the regular jobs.
  await desk.putOrder('crew2', '4190001');
  await phone.getByText('No Emergency Jobs').waitFor();
  await signIn(phone, server.address);
  expect(await shown.textContent()).toContain('Regular');
  await phone.getByRole('row').filter({ hasText: REPAIR }).waitFor();
});

test('an emergency is completed by its only form, without a network', async ({ phone, server }) => {
  const desk = await begin(phone, server.address);
  await openOrder(phone, EMERGENCY);
  await work(phone, 'Acknowledge', 'En route');
  await act(phone, 'Time to complete');
  await phone.getByLabel('Time left').fill('45');
  await tap(phone, 'Submit');
  await phone.context().setOffline(true);
  await work(phone, 'On site');
  await openForm(phone, 'Job report');
  await choose(phone, 'Work done', 'Made safe');

  // There is still no network, so the order, its state and the draft of the form have to come from
  // what the phone has kept.
  await signIn(phone, server.address);
  await openOrder(phone, EMERGENCY);
  await phone.getByText('Draft').waitFor();
  await openForm(phone, 'Job report');
  expect(await phone.getByRole('combobox', { name: 'Work done' }).textContent()).toContain('Made safe');
  await work(phone, 'Send + Complete');
  // The first attempt fails because the switch for a safe site isn't set. Once it is, mere
  // warnings are left, and the crew may confirm those with Yes.
  await answer(phone, 'Some entries need to be corrected', 'OK');
  await toggle(phone, 'Site left safe');
  await work(phone, 'Send + Complete');
  await answer(phone, WARNED, 'Yes');
  // The order leaves the list at once, before the server has heard of its completion.
  await phone.getByText('No Emergency Jobs').waitFor();

  await phone.context().setOffline(false);
  await allSent(phone);
  // The steps arrive in the order in which the crew made them, with the form before the
  // completions: the server has the report by the time the activity and then the order are closed.
  await expect
    .poll(() => stepsSent(desk))
    .toEqual([
      '204 4190001 Acknowledgement',
      '204 4190001 Enroute',
      '204 4190001 UpdateEtc',
      '204 4190001 Onsite',
      '204 4190001 OrderUpdate JobReport',
      '204 4190001/0001 Complete',
      '204 4190001 Complete',
    ]);
});

test('orders are put aside, taken up again, handed back and completed', async ({ phone, server }) => {
  const desk = await begin(phone, server.address);
  // Without groups, a row comes to lie under the finger that completes an order.
  await phone.locator('#sortList').getByRole('combobox').tap();
  await phone.waitForTimeout(SURPRISE);
  await phone.getByRole('option', { name: 'By route' }).tap();
  await phone.waitForTimeout(SURPRISE);
  await openOrder(phone, REPAIR);
  await work(phone, 'En route', 'On site');
  // From here until the end of the work, everything waits on the phone: a form, a suspension, a
  // rejection, and the second visit to the same order.
  await phone.context().setOffline(true);
  await openForm(phone, 'Safety on site');
  await toggle(phone, 'Site secured');
  await tap(phone, 'Send');
  await act(phone, 'Suspend');
  await choose(phone, 'Reason', 'Customer not there');
  await write(phone, 'Back at two');
  await tap(phone, 'Submit');
  await answer(phone, WARNED, 'Yes');

  await openOrder(phone, 'Exchange meter');
  await act(phone, 'Reject');
  await choose(phone, 'Reason', 'Needs another skill');
  await write(phone, 'The meter board has to be renewed first');
  await tap(phone, 'Submit');

  // The suspended order can be taken up again though the server hasn't heard of the suspension
  // yet. It needs both steps a second time.
  await openOrder(phone, REPAIR);
  await work(phone, 'En route', 'On site');
  // The safety form of the first visit still counts as handed in, so the job report is what
  // remains to be filled in before the completion.
  await phone.getByText('Handed in: ').waitFor();
  await reportRepair(phone);
  await tap(phone, 'Send');
  await work(phone, 'Complete');
  await phone.getByRole('tab', { name: 'Regular' }).waitFor();
  await phone.context().setOffline(false);
  await allSent(phone);
  // Nothing is merged or left out: 4170002 is en route and on site twice, with its suspension and
  // the rejection of 4170003, sent as Refer, in between.
  await expect
    .poll(() => stepsSent(desk))
    .toEqual([
      '204 4170002 Enroute',
      '204 4170002 Onsite',
      '204 4170002 OrderUpdate SiteSafety',
      '204 4170002 Suspend',
      '204 4170003 Refer',
      '204 4170002 Enroute',
      '204 4170002 Onsite',
      '204 4170002 OrderUpdate JobReport',
      '204 4170002/0001 Complete',
      '204 4170002 Complete',
    ]);
  // Sending what had waited must not move the crew away from the list it was looking at.
  expect(await phone.getByRole('tab', { name: 'Regular' }).isVisible()).toBe(true);
});

test('a client that is killed while it sends loses nothing and does nothing twice', async ({ phone, server }) => {
  const desk = await begin(phone, server.address);
  // With true this keeps the steps that got an answer, with false those that got none. For
  // 'unanswered 4170007 ...' the comparison is true !== false, so it is kept when isAnswered is
  // false.
  const steps = async (isAnswered: boolean) =>
    (await stepsSent(desk)).filter((step) => step.startsWith('unanswered') !== isAnswered);
  await openOrder(phone, 'Repair street light');
  await work(phone, 'En route', 'On site');
  await reportRepair(phone);
  // The first time the server has done its work, and only the answer is missing. The second time it has done nothing.
  for (const after of [true, false]) await desk.fault({ method: 'PUT', path: ORDERS, delay: 60_000, after });
  await work(phone, 'Send + Complete');
  const form = 'unanswered 4170007 OrderUpdate JobReport';
  await expect.poll(() => steps(false)).toEqual([form]);
  const second = await kill(phone);
  // This sign-in isn't awaited, because the client is to be killed again as soon as it has sent
  // the form a second time. If that cuts the sign-in off, the rejection is swallowed here.
  const isIn = signIn(second, server.address).catch(() => {});
  // A whole sign-in comes before that.
  await expect.poll(() => steps(false), { timeout: 60_000 }).toEqual([form, form]);
  const third = await kill(second);
  // The sign-in that was cut off has to be over before the next one begins.
  await isIn;
  await signIn(third, server.address);
  // The form is sent three times and gets an answer once; the steps behind it have waited for that
  // answer.
  await expect
    .poll(() => steps(true))
    .toEqual([
      '204 4170007 Enroute',
      '204 4170007 Onsite',
      '204 4170007 OrderUpdate JobReport',
      '204 4170007/0001 Complete',
      '204 4170007 Complete',
    ]);
  // The server had already stored the form at the first attempt, so a repeated one must not add a
  // second.
  expect((await desk.order('4170007')).forms).toHaveLength(1);
});
