/*
 * Plays working days against the desk and checks both sides: what the crew sees, and which
 * requests arrived with which status. The first test takes orders through online and offline
 * phases; the others hold back or fail single answers and expect the client to cope by itself.
 * Faults are set before the change at the desk or the sign-in that makes the client ask. The tests
 * of a 500 replace the page's clock, so that passTwoMinutes can bring on a later attempt without a
 * real wait.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { chooseRow, openOrder, signIn, work } from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';

const RESOURCES = '/ZVWeb/resources/';
const STEPS = `${RESOURCES}advancedoutage/switchingorders/SO-2417/steps`;

/** How the server has answered what was asked there. */
async function answers(desk: Desk, path: string): Promise<(number | undefined)[]> {
  const requests = await desk.requests();
  // A request that is still waiting for its answer counts as undefined.
  return requests.filter((request) => request.path.startsWith(path)).map(({ status }) => status);
}

/** Sets the clock forward by steps, between which the server answers: no request meets its time limit. */
async function passTwoMinutes(page: Page): Promise<void> {
  // Twelve steps of 10 seconds make 120 seconds on the page's clock, and take about 6 seconds of
  // real time.
  for (let step = 0; step < 12; step++) {
    await page.clock.fastForward(10_000);
    await page.waitForTimeout(500);
  }
}

const row = (page: Page, text: string) => page.getByRole('row').filter({ hasText: text, visible: true });

const TITLE = 'a day on the phone: orders are worked with and without a network, and follow the desk';

test(TITLE, async ({ phone, server }) => {
  const desk = new Desk(new URL(server.address).origin);
  const steps = async () => {
    const sent = (await desk.requests()).filter(({ method, path }) => method === 'PUT' && path.includes('/orders/'));
    // The order number is the last part but one of the path, and the first key of the body names
    // the step, which gives texts such as "4190001 Enroute 204".
    return sent.map(({ path, body, status }) => `${path.split('/').at(-2)} ${Object.keys(body)[0]} ${status}`);
  };
  const regular = (await desk.orders('crew1')).find(({ Order }) => Order.OrderNumber.startsWith('417')).Order
    .OrderNumber;

  await signIn(phone, server.address);
  // The sign-in further down happens offline and needs an active service worker to get its page.
  await phone.evaluate(() => navigator.serviceWorker.ready);
  await openOrder(phone, '4190001');
  await work(phone, 'Acknowledge', 'En route');

  await phone.context().setOffline(true);
  await work(phone, 'On site');
  expect(await phone.getByRole('button', { name: 'COMPLETE' }).isDisabled()).toBe(true);
  await phone.getByRole('button', { name: '4190001' }).tap();
  await openOrder(phone, regular);
  await work(phone, 'En route');
  // Signs in again while the earlier steps are still unsent; they have to outlast that.
  await signIn(phone, server.address);
  await openOrder(phone, regular);
  await work(phone, 'On site');

  await phone.context().setOffline(false);
  // The list has to match exactly: steps of both orders arrive in the order in which they were
  // worked, none missing and none twice.
  await expect
    .poll(steps)
    .toEqual([
      '4190001 Acknowledgement 204',
      '4190001 Enroute 204',
      '4190001 Onsite 204',
      `${regular} Enroute 204`,
      `${regular} Onsite 204`,
    ]);

  await desk.putOrder('crew1', regular, { JobDescription: 'Wait for the fitter' });
  await phone.getByRole('button', { name: 'Wait for the fitter' }).waitFor();
  // Its activity is still being fetched, which the server would refuse for an order that is withdrawn.
  await allSent(phone);
  await desk.withdrawOrder(regular);
  await phone.getByText('has been removed from your list').waitFor();
  await phone.getByRole('button', { name: 'OK' }).click();
  await desk.putOrder('crew1', '4711', { IsEmergency: true, JobDescription: 'Cut the power' });
  await phone.getByRole('tab', { name: 'Emergency' }).tap();
  await row(phone, 'Cut the power').waitFor();

  await phone.getByRole('button', { name: 'Menu' }).tap();
  await phone.getByRole('button', { name: 'SIGN OUT' }).click();
  await phone.getByRole('button', { name: 'Yes' }).click();
  await phone.getByPlaceholder('Username').waitFor();
});

test('the crew can raise an alarm at once while the details of a changed order are slow to come', async ({
  tablet,
  server,
}) => {
  const desk = await begin(tablet, server.address);
  const asked = async (path: string) => (await desk.requests()).filter((request) => request.path.endsWith(path));
  // Ten requests are held for a minute each, so that a repeated attempt doesn't get through
  // either.
  await desk.fault({ path: `${RESOURCES}orders/4170002/`, delay: 60_000, times: 10 });
  await desk.putOrder('crew1', '4170002', { JobDescription: 'Wait for the fitter' });
  // The alarm is raised only when the slow request is under way, otherwise the two wouldn't
  // compete.
  await expect.poll(async () => (await asked('/4170002/detailsonly')).length).toBe(1);
  await chooseRow(tablet, 'Emergency');
  await tablet.getByRole('button', { name: 'Unlock' }).waitFor();
  const locked = Date.now();
  await expect.poll(async () => (await desk.member('crew1')).IsInEmergency, { timeout: 20_000 }).toBe(true);
  // Twenty seconds lie far below the delay of 60, so the alarm can't have waited for the details.
  expect(Date.now() - locked).toBeLessThan(20_000);
});

test.for([
  { what: 'the notices', path: `${RESOURCES}users/crew1/notification` },
  { what: 'the details of an emergency order', path: `${RESOURCES}orders/4711/` },
])('one 500 for $what: the order comes by itself', async ({ path }, { tablet, server, expected }) => {
  expected.push('Comm.onSendFailure', 'Request failed');
  const desk = await begin(tablet, server.address);
  // Installed after the sign-in, which thus runs on real time; passTwoMinutes needs it.
  await tablet.clock.install();
  await desk.fault({ method: 'GET', path, status: 500 });
  await desk.putOrder('crew1', '4711', { IsEmergency: true, JobDescription: 'Cut the power' });
  // The failure has to have happened before allSent is asked, which might otherwise find nothing
  // left to wait for.
  await expect.poll(() => answers(desk, path)).toContain(500);
  await allSent(tablet);
  // The crew sees that something may be missing.
  await tablet.getByRole('button', { name: /^Jobs .*!/ }).waitFor();
  // The order is absent until the clock moves, which shows that the passing time brings it and not
  // the first attempt.
  expect(await row(tablet, 'Cut the power').count()).toBe(0);
  await passTwoMinutes(tablet);
  await row(tablet, 'Cut the power').waitFor();
});

test('one 500 for the steps of a switching order: the crew gets its turn by itself', async ({
  tablet,
  server,
  expected,
}) => {
  expected.push('Comm.onSendFailure');
  const desk = await begin(tablet, server.address);
  await desk.putOrder(undefined, 'SO-2417-02', { OrderState: '5' });
  await tablet.getByText('Switching order SO-2417 is waiting for your step.').waitFor();
  await allSent(tablet);
  await tablet.clock.install();
  // The crew opens the order while they are on their way.
  await desk.fault({ path: STEPS, status: 500, delay: 5000 });
  await signIn(tablet, server.address);
  await openOrder(tablet, 'Switching: Replace cable');
  // The fault answers after 5 seconds, so the order is already open when the 500 comes in.
  await expect.poll(() => answers(desk, STEPS)).toContain(500);
  await allSent(tablet);
  const enRoute = tablet.getByRole('button', { name: 'En route' });
  expect(await enRoute.isDisabled()).toBe(true);
  await passTwoMinutes(tablet);
  // The crew touches nothing between the two checks; only the clock has moved.
  await expect.poll(() => enRoute.isEnabled()).toBe(true);
});
