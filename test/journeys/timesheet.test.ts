/*
 * Follows the hours of a crew member from the taps on the screen to the timesheet on the server.
 * The tests move the clock of the page by hand, so hours pass in an instant and the durations can
 * be given exactly. Kills, lost networks and a cut sign-off come in between, and the entries have
 * to add up all the same. hoursOf gives the server's side, saveEntries what the client shows
 * before it stores them.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import {
  chooseInUserMenu,
  chooseRow,
  openOrder,
  SURPRISE,
  signIn,
  signOut,
  tap,
  unmasked,
  work,
} from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { allSent, begin } from './support/begin.ts';
import * as form from './support/beginDay.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { keysIn } from './support/keysIn.ts';
import { kill } from './support/kill.ts';
import { act, answer } from './support/panels.ts';
import { stallWrite } from './support/stallWrite.ts';

const REPAIR = 'Check low voltage';
const HOUR = 3_600_000;

/**
 * Gives what sets the clock of a page forward, by so many hours. It has to have been set before the client starts. The clock
 * begins at a quarter of an hour, to which hours are rounded.
 */
function startClock() {
  // Rounds the present down to a quarter: 10:22 becomes 10:15.
  let time = Math.floor(Date.now() / (HOUR / 4)) * (HOUR / 4);
  // The time is kept here and not in the page, so it carries over to the page that follows a kill.
  // Zero hours give such a page the current time without moving it on.
  return (page: Page, hours: number) => {
    time += hours * HOUR;
    // Sets what the page takes for the present without firing the timers in between.
    return page.clock.setSystemTime(time);
  };
}

async function giveReason(page: Page, reason: string): Promise<void> {
  await choose(page, 'Reason', reason);
  // More than one field for notes can be in the page, so the visible one is picked.
  await page.getByRole('textbox', { name: 'Notes' }).filter({ visible: true }).fill('Back later');
  await tap(page, 'Submit');
}

/** What the crew member did on that day, as the server has it: "TRV 60". */
async function hoursOf(desk: Desk): Promise<string[]> {
  const { Timesheets } = await desk.member('crew1');
  const entries = Timesheets.flatMap(({ TimeEntries }: any) => TimeEntries);
  // Leaves out the entries whose id marks them as samples, so that expectations name just what the
  // test has brought about.
  return entries
    .filter(({ TimeEntryId }: any) => !TimeEntryId.startsWith('sample'))
    .map(({ TimeEntryType, TimeEntryDuration }: any) => `${TimeEntryType} ${TimeEntryDuration}`);
}

test('the server gets each hour of a day once, though the network was away and the client was killed', async ({
  phone,
  server,
}) => {
  const pass = startClock();
  await pass(phone, 0);
  const desk = await begin(phone, server.address);
  await openOrder(phone, REPAIR);
  await work(phone, 'En route');
  await pass(phone, 1);
  await phone.context().setOffline(true);
  // Each write locks this table, so by then the step before is stored.
  await keysIn(phone, 'FeatureModel');
  // Has to come right before the step: whichever write is next gets stuck, and that must be the
  // one for "On site".
  await phone.evaluate(stallWrite);
  await work(phone, 'On site');

  // Nothing of that step was stored.
  const page = await kill(phone);
  // The new page knows nothing of the clock that was set. It gets the time of the kill before the
  // client starts, so the journey still ends after one hour.
  await pass(page, 0);
  await signIn(page, server.address);
  await openOrder(page, REPAIR);
  // The step is taken again, as the client has come back in the state before it.
  await work(page, 'On site');
  await pass(page, 2);
  // A new start in the middle of the job, still offline, must neither split its two hours nor
  // count them twice.
  await signIn(page, server.address);
  await openOrder(page, REPAIR);
  await act(page, 'Suspend');
  await giveReason(page, 'Weather');
  await page.context().setOffline(false);

  // This hour lies between the suspended job and the break, and makes no entry of its own.
  await pass(page, 1);
  await chooseRow(page, 'Available');
  await giveReason(page, 'Lunch');
  await pass(page, 1);
  await page.getByRole('button', { name: 'Available', exact: true }).tap();
  // One hour from "En route" to "On site", two until the suspension, one of lunch: 60, 120 and 60
  // minutes.
  await expect.poll(() => hoursOf(desk)).toEqual(['TRV 60', 'JOB 120', 'LUNCH 60']);
});

// Both cases cut the same request and differ in how long it hangs. With a minute, the client is
// killed while it still waits; with a second, the client lives to see it fail and say so.
test.for([
  {
    title: 'closed',
    delay: 60_000,
    async sleep(page: Page, pass: ReturnType<typeof startClock>, address: string) {
      const next = await kill(page);
      // The night passes before the client starts, so it wakes up to the next day.
      await pass(next, 16);
      await signIn(next, address);
      await openOrder(next, REPAIR);
      return next;
    },
  },
  {
    title: 'asleep',
    delay: 1000,
    async sleep(page: Page, pass: ReturnType<typeof startClock>) {
      const refusal = 'Some messages have not been sent';
      await page.getByText(refusal).waitFor();
      // The message has to be there first: the sign-off has then failed before the night begins,
      // and is answered after it.
      await pass(page, 16);
      await answer(page, refusal, 'OK');
      // When the network returns, the queue tries at once.
      for (const isOffline of [true, false]) await page.context().setOffline(isOffline);
      return page;
    },
  },
])(
  'nobody works the night when a sign-off is cut with the client $title',
  async ({ delay, sleep }, { phone, server }) => {
    const pass = startClock();
    await pass(phone, 0);
    const desk = await begin(phone, server.address);
    await openOrder(phone, REPAIR);
    await work(phone, 'En route', 'On site');
    await allSent(phone);
    await pass(phone, 2);
    const path = '/ZVWeb/resources/users/crew1/timesheet';
    await desk.fault({ method: 'PUT', path, status: 0, delay });
    await chooseInUserMenu(phone, /^sign out$/i);
    await answer(phone, 'Are you sure', 'Yes');
    // A request without a status has arrived but is not answered yet. Waiting for it makes sure
    // that the cut falls in the middle of the sign-off.
    const isUnderWay = async () => (await desk.requests()).some((request) => request.path === path && !request.status);
    await expect.poll(isUnderWay).toBe(true);

    const page = await sleep(phone, pass, server.address);
    // Half an hour of work after the night, to tell it from the two hours before.
    await pass(page, 0.5);
    await act(page, 'Suspend');
    await giveReason(page, 'Weather');
    await allSent(page);
    // The journey took no time, so it has 0 minutes. The job has 120 until the sign-off and 30
    // after the return; the 16 hours between them appear nowhere.
    expect(await hoursOf(desk)).toEqual(['TRV 0', 'JOB 120', 'JOB 30']);
  },
);

/** The entries that the crew member is asked about: "JOB 2:00". */
async function saveEntries(page: Page, ...entries: string[]): Promise<void> {
  const rows = page.locator('#inlinetimesheetentrylist .ui-list-row');
  // Reading the rows below doesn't wait for them, so the first one has to be there by now.
  await rows.first().waitFor();
  await page.waitForTimeout(SURPRISE);
  // The second and fifth cell of a row hold type and duration: "JOB" and "2:00" become "JOB 2:00".
  const texts = await rows.evaluateAll((all) =>
    all.map((row) => [2, 5].map((cell) => row.querySelector(`span:nth-child(${cell})`)!.textContent).join(' ')),
  );
  expect(texts).toEqual(entries);
  await tap(page, 'Save');
}

test('a crew member sees to the time of a whole day on a tablet', async ({ tablet, server }) => {
  const pass = startClock();
  await pass(tablet, 0);
  const desk = new Desk(new URL(server.address).origin);
  await desk.resetWithSignOnForms(10);
  await desk.setMember('crew1', { TimesheetOption: 1 });
  await desk.configure('features', { Timesheet: { EnableSubmissionMessage: false } });
  await tablet.goto(`/${new URL(server.link).search}`);
  await form.signIn(tablet);
  await choose(tablet, 'Vehicle', 'TB 1042');
  await form.beginDay(tablet);
  await tablet.getByPlaceholder('Username').waitFor({ state: 'hidden' });
  await unmasked(tablet);

  await openOrder(tablet, REPAIR);
  await work(tablet, 'En route');
  await pass(tablet, 1);
  await work(tablet, 'On site');
  await pass(tablet, 2);
  // Going off work brings up the entries so far, to be checked before they are saved.
  await chooseRow(tablet, 'Unavailable');
  await giveReason(tablet, 'Lunch');
  await tablet.locator('#inlinetimesheetentrylist').getByText('JOB').tap();
  await tablet.waitForTimeout(SURPRISE);
  // Changes the type of the entry and leaves its duration, so JOB 2:00 is saved as TRAINING 2:00.
  await choose(tablet, 'Type', 'Training');
  await saveEntries(tablet, 'TRV 1:00', 'TRAINING 2:00');
  await pass(tablet, 1);
  await chooseRow(tablet, 'Available');
  await saveEntries(tablet, 'LUNCH 1:00');
  await allSent(tablet);

  await chooseRow(tablet, 'Timesheet');
  await tablet.locator('#timesheetentrylist').getByText('MEETING').waitFor();
  await unmasked(tablet);
  await tablet.waitForTimeout(SURPRISE);
  // The second tap doesn't mean the next timesheet.
  const { x, y, width, height } = (await tablet
    .getByRole('button', { name: 'Submit', disabled: false })
    .boundingBox())!;
  // Taps a place and not the button, since a locator would first wait for a button that can be
  // used.
  for (const _ of Array(2)) await tablet.touchscreen.tap(x + width / 2, y + height / 2);
  await tablet.getByText('Timesheet submitted').waitFor();
  // After the submission the view moves on to the timesheet with the hours of this day.
  await tablet.locator('#timesheetentrylist').getByText('TRAINING').waitFor();

  await chooseRow(tablet, 'Jobs');
  await openOrder(tablet, 'Fit smart meter');
  await work(tablet, 'En route');
  // An hour on the way to another order. The sign-off ends it, and asks for it to be saved after
  // the odometer.
  await pass(tablet, 1);
  await signOut(tablet);
  await tablet.getByRole('textbox', { name: 'Odometer (km)' }).fill('48260');
  await tap(tablet, 'Submit');
  await saveEntries(tablet, 'TRV 1:00');
  await tablet.getByPlaceholder('Username').waitFor();
  expect(await hoursOf(desk)).toEqual(['TRV 60', 'TRAINING 120', 'LUNCH 60', 'TRV 60']);
  const { Timesheets } = await desk.member('crew1');
  // The timesheet of this day is still open, which shows that the double tap submitted one and not
  // two.
  expect(Timesheets.map(({ State }: any) => State)).toEqual(['open', 'submitted']);
});
