/*
 * Has the server refuse steps of a crew and checks that nothing is lost: refused orders come back
 * with their forms, and what was accepted isn't sent again. Most of the tests work offline first,
 * set the faults at the desk, and then let the network back in, so the refusals meet steps that
 * have long been done on the phone. The helpers for working offline and for doing the work again
 * belong together, the second taking up what the faults have made of the first. The steps that the
 * desk has noted, with their status, decide at the end.
 */
import type { Page } from 'playwright';
import { beforeEach, expect } from 'vitest';
import { askToSignIn, openForm, openOrder, signIn, tap, unmasked, work } from '../../scripts/browser.js';
import type { Desk } from '../backoffice/Desk.ts';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { kill } from './support/kill.ts';
import { act, answer } from './support/panels.ts';
import { stepsSent } from './support/stepsSent.ts';

const REPAIR = 'Check low voltage';
const LIGHT = 'Repair street light';
const METER = 'Exchange meter';
const RETURNED = 'The server did not accept what you last sent for: ';
const RESOURCES = '/ZVWeb/resources/';

const toggle = (page: Page, name: string) => page.getByRole('switch', { name }).tap();
const danger = (page: Page) => page.getByRole('textbox', { name: 'What is dangerous' });

/** Sends the form that is open, and waits until the list of forms says so. */
async function sendForm(page: Page): Promise<void> {
  await tap(page, 'Send');
  // Phone and tablet have different lists of forms, so whichever of the two is visible will do.
  await page.locator('#updateFormList, #wfsubmittedupdates').filter({ visible: true }).waitFor();
  // The list can appear before the form has lost its mark as a draft, so that has to go as well.
  await page.getByText('Draft').filter({ visible: true }).waitFor({ state: 'detached' });
  await unmasked(page);
}

async function reportJob(page: Page): Promise<void> {
  await openForm(page, 'Job report');
  await choose(page, 'Work done', 'Repaired');
  await toggle(page, 'Supply is on');
  await toggle(page, 'Site left safe');
}

async function refer(page: Page): Promise<void> {
  await openOrder(page, METER);
  await act(page, 'Reject');
  await choose(page, 'Reason', 'Needs another skill');
  await page.getByRole('textbox', { name: 'Notes' }).fill('The meter board has to be renewed first');
  await tap(page, 'Submit');
}

/** Completes two orders and refers a third one. The server hears of that once the network is back. */
async function workOffline(page: Page): Promise<void> {
  // The network stays off when this is done. The caller sets the faults first and then switches it
  // on, or the steps would go through before they can be refused.
  await page.context().setOffline(true);
  await openOrder(page, REPAIR);
  await work(page, 'En route', 'On site');
  await openForm(page, 'Safety on site');
  await toggle(page, 'Site secured');
  await danger(page).fill('Mind the dog');
  await sendForm(page);
  await reportJob(page);
  await sendForm(page);
  await work(page, 'Complete');
  await openOrder(page, LIGHT);
  await work(page, 'En route', 'On site');
  await reportJob(page);
  await work(page, 'Send + Complete');
  // Three orders are now waiting: 4170002 with two forms and its completion, 4170007 with one form
  // and its completion, and 4170003 with the rejection.
  await refer(page);
}

/** Completes the first order, which is on site again with its form as it was, and refers the third one. */
async function workAgain(page: Page): Promise<void> {
  await openForm(page, 'Safety on site');
  // The refused form has to come back with what was written in it, so sending it again is enough.
  expect(await danger(page).inputValue()).toBe('Mind the dog');
  await sendForm(page);
  await work(page, 'Complete');
  await refer(page);
  await allSent(page);
}

/** Does the same after completing the second order, which has opened by itself: the server still has the crew there. */
async function workAllAgain(page: Page): Promise<void> {
  await page.getByRole('button', { name: '4170007' }).waitFor();
  // The server has accepted the report of this order and refused its completion, so nothing has to
  // be filled in again.
  await work(page, 'Complete');
  await openOrder(page, REPAIR);
  // The crew has been at another order since, so the first one needs both steps once more. On the
  // tablet below it is still on site and doesn't.
  await work(page, 'En route', 'On site');
  await workAgain(page);
}

const accepted = async (desk: Desk) => (await stepsSent(desk)).filter((step) => step.startsWith('204'));

/** A form of the first order, the completion of the second, and the third as a whole. */
async function refuse(desk: Desk): Promise<void> {
  // A fault strikes once unless told otherwise. Of the two forms of this order, the safety form is
  // sent first and is refused, while the job report gets through.
  await desk.fault({ path: `${RESOURCES}orders/4170002/update`, status: 500 });
  // The action picks one kind of step: en route and on site go to the same path and must be
  // accepted.
  await desk.fault({ path: `${RESOURCES}orders/4170007/state`, action: 'Complete', status: 500 });
  await desk.fault({ path: `${RESOURCES}orders/4170003/state`, action: 'Refer', status: 500 });
}

beforeEach<{ expected: string[] }>(({ expected }) => {
  expected.push('Comm.onSendFailure', 'Error submitting', 'Error completing');
});

test('a phone gets back the orders that the server refuses, and sends what was refused again', async ({
  phone,
  server,
}) => {
  const desk = await begin(phone, server.address);
  await workOffline(phone);
  await refuse(desk);
  await phone.context().setOffline(false);
  // The message names the orders by number and not in the order of the refusals: 4170003 was
  // rejected after 4170007 was completed, but comes before it.
  await answer(phone, `${RETURNED}4170002, 4170003, 4170007.`, 'OK');
  await workAllAgain(phone);
  // The job report of 4170002 appears once, as it was accepted the first time. The order's
  // completion comes only after the safety form has been accepted, on the second visit.
  expect(await accepted(desk)).toEqual([
    '204 4170002 Enroute',
    '204 4170002 Onsite',
    '204 4170002 OrderUpdate JobReport',
    '204 4170007 Enroute',
    '204 4170007 Onsite',
    '204 4170007 OrderUpdate JobReport',
    '204 4170007/0001 Complete',
    '204 4170007 Complete',
    '204 4170002 Enroute',
    '204 4170002 Onsite',
    '204 4170002 OrderUpdate SiteSafety',
    '204 4170002/0001 Complete',
    '204 4170002 Complete',
    '204 4170003 Refer',
  ]);
});

test.for([
  { title: 'is to be sent again', dangers: ['Mind the dog'] },
  { title: 'is still to be sent when the crew has begun it anew', dangers: ['Mind the dog', 'Mind the cat'] },
])('a required form that the server refuses $title', async ({ dangers }, { phone, server }) => {
  const desk = await begin(phone, server.address);
  const complete = phone.locator('#actionButton');
  // Reads the four signs by which the crew knows whether the form is handed in: the word Draft, a
  // time such as 8:05, the tick, and whether the order can be completed.
  const stateOfForm = async () => {
    const form = phone.locator('#updateFormList .ui-list-row').filter({ hasText: 'Safety on site' });
    const [row, tick] = [await form.textContent(), form.locator('.kep-icon-activity-good')];
    return {
      isDraft: row!.includes('Draft'),
      hasTime: /\d:\d\d/.test(row!),
      hasTick: (await tick.count()) > 0,
      canComplete: await complete.isEnabled(),
    };
  };
  await openOrder(phone, REPAIR);
  await work(phone, 'En route', 'On site');
  await reportJob(phone);
  // The job report is sent with the network on, so the refusal set below can strike nothing but
  // the safety form.
  await sendForm(phone);
  await phone.context().setOffline(true);
  await openForm(phone, 'Safety on site');
  await toggle(phone, 'Site secured');
  await danger(phone).fill(dangers[0]!);
  await sendForm(phone);
  // Without a network the form counts as handed in, and the order could be completed.
  expect(await stateOfForm()).toEqual({ isDraft: false, hasTime: true, hasTick: true, canComplete: true });
  if (dangers[1]) {
    await openForm(phone, 'Safety on site');
    await toggle(phone, 'Site secured');
    await danger(phone).fill(dangers[1]);
    // Going back without sending leaves a draft beside the form that is still waiting.
    await tap(phone, 'Back');
  }
  await desk.fault({ path: `${RESOURCES}orders/4170002/update`, status: 500, body: { Message: 'Try again' } });
  await phone.context().setOffline(false);
  // The text at the end is the message from the body of the refusal.
  await phone.getByText('Not accepted: Safety on site (4170002). Try again').waitFor();
  // The refusal undoes all four signs, so the crew can't complete the order without the form that
  // it requires.
  expect(await stateOfForm()).toEqual({ isDraft: true, hasTime: false, hasTick: false, canComplete: false });
  await openForm(phone, 'Safety on site');
  // The newest text wins: 'Mind the dog' in the first case, and 'Mind the cat' in the second,
  // where the refused form must not overwrite the later draft.
  expect(await danger(phone).inputValue()).toBe(dangers.at(-1));
  await sendForm(phone);
  await allSent(phone);
  expect(await stateOfForm()).toEqual({ isDraft: false, hasTime: true, hasTick: true, canComplete: true });
});

test('a phone that is killed before it has compared its orders has them again, too', async ({ phone, server }) => {
  const desk = await begin(phone, server.address);
  await workOffline(phone);
  await refuse(desk);
  // After a refusal the phone asks for its current orders. This answer is held back, so the client
  // is killed before it can compare them with its own.
  await desk.fault({ path: `${RESOURCES}users/crew1/currentorders`, delay: 60_000 });
  await phone.context().setOffline(false);
  // The rejection is the last step that was waiting, so by now every refusal has reached the
  // phone.
  await expect.poll(async () => (await stepsSent(desk)).at(-1)).toBe('500 4170003 Refer');
  const page = await kill(phone);
  await signIn(page, server.address);
  // No message is waited for here. It is enough that the orders are back after the sign-in and can
  // be worked on as in the first test.
  await workAllAgain(page);
});

test('a tablet gets back the orders that the server refuses, but for one that the desk has withdrawn', async ({
  tablet,
  server,
}) => {
  const desk = await begin(tablet, server.address);
  await workOffline(tablet);
  await desk.fault({ path: `${RESOURCES}orders/4170002/update`, status: 500 });
  await desk.fault({ path: `${RESOURCES}orders/4170003/state`, action: 'Refer', status: 500 });
  // The crew has completed this order offline, but the desk takes it away before the server hears
  // of it. It must neither come back nor be named in the message.
  await desk.withdrawOrder('4170007');
  await tablet.context().setOffline(false);
  // On site with the first one, as the server still has it.
  await answer(tablet, `${RETURNED}4170002, 4170003.`, 'OK');
  // The first order is still on site and no other has opened, so the work goes on without the two
  // steps.
  await workAgain(tablet);
  expect(await tablet.getByRole('row').filter({ hasText: LIGHT }).count()).toBe(0);
  // There is no step of 4170007 among these, and en route and on site stand once for 4170002.
  expect(await accepted(desk)).toEqual([
    '204 4170002 Enroute',
    '204 4170002 Onsite',
    '204 4170002 OrderUpdate JobReport',
    '204 4170002 OrderUpdate SiteSafety',
    '204 4170002/0001 Complete',
    '204 4170002 Complete',
    '204 4170003 Refer',
  ]);
});

test('a crew member whose steps are refused signs in once more, reads of each, and the others arrive', async ({
  phone,
  server,
}) => {
  const desk = await begin(phone, server.address);
  await phone.context().setOffline(true);
  await openOrder(phone, 'Make fallen line safe');
  await work(phone, 'Acknowledge', 'En route', 'On site');
  // Three refusals are enough for two steps: the first step uses up two of them, before and after
  // the new sign-in, and the second step uses up one.
  await desk.fault({ method: 'PUT', path: `${RESOURCES}orders/`, status: 403, times: 3 });
  await phone.context().setOffline(false);
  await answer(phone, 'The server has ended your session.', 'OK');
  await askToSignIn(phone);
  // Both refused steps are named to the crew, each in a message of its own.
  for (const step of ['Acknowledge', 'En route']) {
    await phone.getByText(`Not accepted: ${step} (4190001)`).waitFor();
  }
  await unmasked(phone);
  await allSent(phone);
  // The first 403 ends the session, so that step is tried again after the sign-in. The second 403
  // counts as a refusal of the step itself, and En route isn't repeated after its own. On site
  // comes after the faults are used up and arrives.
  expect(await stepsSent(desk)).toEqual([
    '403 4190001 Acknowledgement',
    '403 4190001 Acknowledgement',
    '403 4190001 Enroute',
    '204 4190001 Onsite',
  ]);
});
