/*
 * Puts a crew member into an emergency or out of work, and checks the lock screen, what a phone
 * and a tablet show, and what the server hears. `raiseEmergency` and `unlock` work the lock
 * screen, `told` reads the reports of the member's own state, and `stepsSent` gives the steps of
 * orders. The two are read apart, because an alarm must not wait for the steps of an order.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { chooseRow, DEVICES, openOrder, SURPRISE, signIn, tap, work } from '../../scripts/browser.js';
import type { Desk } from '../backoffice/Desk.ts';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { answer } from './support/panels.ts';
import { stepsSent } from './support/stepsSent.ts';

const UNCONFIRMED = 'The server has not confirmed your emergency yet.';

async function raiseEmergency(page: Page): Promise<void> {
  await chooseRow(page, 'Emergency');
  await page.getByRole('button', { name: 'Unlock' }).waitFor();
  await page.waitForTimeout(SURPRISE);
}

async function unlock(page: Page, password: string): Promise<void> {
  await page.locator('#lockpassword input').tap();
  await page.keyboard.type(password);
  await tap(page, 'Unlock');
}

/** What the crew member has told of itself, as it came. */
async function told(desk: Desk): Promise<string[]> {
  const requests = (await desk.requests()).filter(({ path }) => path.endsWith('/resources/users/crew1/state'));
  // The first key of the body names what was reported, such as `Emergency`, and the requests keep
  // the order in which they came.
  return requests.map(({ body }) => Object.keys(body)[0]!);
}

test.for(['phone', 'tablet'] as const)(
  'on a %s an emergency locks the screen without a network, until the right password is typed',
  async (device, { open, server }) => {
    const page = await open(DEVICES[device]);
    const desk = await begin(page, server.address);
    await chooseRow(page, 'Emergency');
    // A cancelled emergency must not be reported: the list at the end holds just one.
    await tap(page, 'Cancel');
    await page.context().setOffline(true);
    await raiseEmergency(page);
    await page.getByText(UNCONFIRMED).waitFor();
    await tap(page, 'Unlock');
    // A phone writes the complaint into the page, while a tablet puts it in a dialog that has to
    // be closed first.
    if (device === 'phone') await page.getByText('Please enter your password.').waitFor();
    else await answer(page, 'Please enter your password.', 'OK');
    // Capitals count, so CREW1 is refused although crew1 is right.
    await unlock(page, 'CREW1');
    if (device === 'phone') await page.getByText('Password is wrong.').waitFor();
    else {
      await answer(page, 'The password is wrong.', 'OK');
      // Typing adds to what the field holds, so without this the next attempt could read
      // CREW1crew1.
      await page.locator('#lockpassword input').fill('');
    }
    await unlock(page, 'crew1');
    await page.locator('#lockscreenpane').waitFor({ state: 'hidden' });
    await page.context().setOffline(false);
    await allSent(page);
    expect(await told(desk)).toEqual(['Emergency', 'ClearEmergency']);
  },
);

test('the server knows of an alarm at once, though it gives no answer to the step before', async ({
  phone,
  server,
}) => {
  const desk = await begin(phone, server.address);
  await openOrder(phone, 'Check low voltage');
  // The answer to En route is held back for two minutes, while the alarm gets 20 seconds to be
  // confirmed, so the alarm can't have waited behind the step.
  await desk.fault({ method: 'PUT', path: '/ZVWeb/resources/orders/', delay: 120_000 });
  await work(phone, 'En route');
  await raiseEmergency(phone);
  await phone.getByText(UNCONFIRMED).waitFor({ state: 'hidden', timeout: 20_000 });
  await unlock(phone, 'crew1');
  await allSent(phone);
  // The first try got no answer, so the step was sent a second time.
  expect(await stepsSent(desk)).toEqual(['unanswered 4170002 Enroute', '204 4170002 Enroute']);
});

test.for(['phone', 'tablet'] as const)(
  'on a %s the crew leaves its order when it becomes unavailable, and comes back',
  async (device, { open, server }) => {
    const page = await open(DEVICES[device]);
    const desk = await begin(page, server.address);
    await openOrder(page, 'Check low voltage');
    await work(page, 'En route', 'On site');
    await chooseRow(page, device === 'phone' ? 'Available' : 'Unavailable');
    await choose(page, 'Reason', 'Lunch');
    await page.getByRole('textbox', { name: 'Notes' }).fill('Back at one');
    await tap(page, 'Submit');
    await allSent(page);
    expect(await desk.member('crew1')).toMatchObject({
      State: 'Unavailable',
      Unavailable: { UnavailableReasonCode: 'LUNCH', UnavailableReasonNotes: 'Back at one' },
    });
    // No step is tapped for this: becoming unavailable has to change the state of the order on the
    // server too.
    expect((await desk.order('4170002')).Order.OrderData.OrderStateData.OrderState).toBe('1');
    if (device === 'phone') {
      const available = page.getByRole('button', { name: 'Available', exact: true });
      expect(await available.getAttribute('aria-pressed')).toBe('false');
      await available.tap();
      expect(await available.getAttribute('aria-pressed')).toBe('true');
    } else {
      const title = () => page.locator('#maintoolbartitle').textContent();
      expect(await title()).toBe('Unavailable');
      // The state has to outlast a new sign-in, which must not report it a second time either.
      await signIn(page, server.address);
      expect(await title()).toBe('Unavailable');
      await chooseRow(page, 'Available');
      expect(await title()).toBe('');
    }
    await allSent(page);
    expect([await told(desk), (await desk.member('crew1')).State]).toEqual([['Unavailable', 'Available'], 'Available']);
  },
);

test('a locked device that signs in by itself is locked again, and only a typed password ends that', async ({
  tablet,
  server,
  expected,
}) => {
  const desk = await begin(tablet, server.address);
  await desk.configure('features', { ResumeLogin: true });
  // The crew signs in once more so that the client gets the changed setting.
  await signIn(tablet, server.address);
  await allSent(tablet);
  await raiseEmergency(tablet);
  await tablet.getByText(UNCONFIRMED).waitFor({ state: 'hidden' });
  // The sign-in that runs by itself fails with this answer. The tap on Sign in below then gets
  // through, though the test types no password.
  await desk.fault({ path: '/ZVWeb/resources/auth/', status: 500 });
  expected.push('500');
  await tablet.goto('/');
  await answer(tablet, 'Cannot contact server.', 'OK');
  await tap(tablet, 'Sign in');
  // A sign-in without typing leaves the device locked, and the alarm goes out again, hence the two
  // entries below.
  await tablet.getByRole('button', { name: 'Unlock' }).waitFor();
  await tablet.getByText(UNCONFIRMED).waitFor({ state: 'hidden' });
  expect(await told(desk)).toEqual(['Emergency', 'Emergency']);
  await desk.configure('features', { ResumeLogin: false });
  await tablet.goto('/');
  await tablet.getByRole('button', { name: 'Unlock' }).waitFor();
  await signIn(tablet, server.address);
  await allSent(tablet);
  // Only the last report is compared, because the reload may have repeated the alarm before it.
  expect((await told(desk)).at(-1)).toBe('ClearEmergency');
});
