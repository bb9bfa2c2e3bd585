import type { Page } from 'playwright';
import { expect } from 'vitest';
import {
  chooseRow,
  DEVICES,
  openForm,
  openOrder,
  SURPRISE,
  signIn,
  tap,
  unmasked,
  work,
} from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { answer } from './support/panels.ts';

/** The supervisor app runs on these, not on desktops. */
const ANDROID = 'Mozilla/5.0 (Linux; Android 15; SM-X200) Chrome/140.0.0.0 Safari/537.36';

/** What the supervisor app has of the device: it gets links, and sends them. */
declare global {
  var supervisorApp: { received: string[]; send(link: string): void };
}

/** Opens the other app by a button of the form, and has it give back what it finds out. */
async function findOut(page: Page, button: string, told: string, answered: string): Promise<void> {
  // The wait for the new page starts together with the tap; started afterwards, it could miss the
  // opening.
  const [app] = await Promise.all([page.context().waitForEvent('page'), tap(page, button)]);
  // This text shows that the other app was handed something from the form: the order number for
  // the pole, the form's name for the part.
  await app.getByText(told).waitFor();
  await app.getByRole('link', { name: 'Give this to the form' }).tap();
  await page.getByText(answered).waitFor();
  await app.close();
}

test('another app fills in a form of an order', async ({ tablet, server }) => {
  await begin(tablet, server.address);
  await openOrder(tablet, 'Clear tree from line');
  await work(tablet, 'En route', 'On site');
  await openForm(tablet, 'Pole check');
  await findOut(tablet, 'Measure the pole', '4170010', 'Form PoleCheck has been updated');
  await tablet.getByText('Draft').first().waitFor();
  expect(await tablet.getByLabel('Height (m)').inputValue()).toBe('12.5');
  expect(await tablet.getByLabel('Depth in the ground (m)').inputValue()).toBe('1.9');
});

test('another app fills in a request on a phone', async ({ phone, server }) => {
  await begin(phone, server.address);
  await chooseRow(phone, 'Back office');
  await phone.getByText('Spare parts').tap();
  await unmasked(phone);
  // Filled in before the other app is opened, so that the last check can show that its answer
  // leaves the crew's own entry alone.
  await phone.getByLabel('Quantity').fill('2');
  await findOut(phone, 'Identify the part', 'PartRequest', 'Form PartRequest has been updated');
  expect(await phone.getByLabel('Part number').inputValue()).toBe('INS-33-P');
  expect(await phone.getByLabel('Quantity').inputValue()).toBe('2');
});

/** Puts the supervisor app in the place of all others. */
async function installSupervisorApp(page: Page): Promise<void> {
  // An init script runs before the page's own scripts at each load, so it has to be added before
  // the sign-in. The list of received links starts empty each time.
  await page.addInitScript(() => {
    const received: string[] = [];
    const Apps = {
      launchLink: location.href,
      // The global supervisorApp exists only after the client has registered its handler; until
      // then neither received nor askForSignIn can work.
      onLink: (send: (link: string) => void) => Object.assign(globalThis, { supervisorApp: { received, send } }),
      isAvailable: async () => true,
      openLink: async (link: string) => received.push(link),
    };
    Object.assign(globalThis, { nativeShell: { Apps } });
  });
}

const received = (page: Page) =>
  page.evaluate(() => supervisorApp.received.map((link) => /(userId=.*&password=\w+|logoff)/.exec(link)?.[0]));

const askForSignIn = (page: Page) => page.evaluate(() => supervisorApp.send('trekwell://start?supv_state=S_ON'));

test('the supervisor app gets a credential, and its sign-off, only after a Yes', async ({ open, server }) => {
  const tablet = await open({ ...DEVICES.tablet, userAgent: ANDROID });
  await installSupervisorApp(tablet);
  // The role is set before the sign-in, so that the client gets it from the start.
  await new Desk(new URL(server.address).origin).setMember('crew1', { UserRole: 'Supervisor' });
  await signIn(tablet, server.address);
  await askForSignIn(tablet);
  await answer(tablet, 'signed in as you', 'No');
  // After a No, not a single link may have been opened.
  expect(await received(tablet)).toEqual([]);
  await askForSignIn(tablet);
  await answer(tablet, 'signed in as you', 'Yes');
  await chooseRow(tablet, 'Supervisor');
  // One credential comes from the Yes, the other from the Supervisor row, which asks no further
  // question.
  await expect.poll(() => received(tablet)).toEqual(Array(2).fill('userId=crew1&password=crew1'));

  await tablet.locator('#btnusermenu').tap();
  await tablet.waitForTimeout(SURPRISE);
  await tablet.locator('#menu').getByText('Sign out', { exact: true }).tap();
  await answer(tablet, 'Do you want to sign out', 'Yes');
  // Signing out here doesn't sign out there unasked: the other app's sign-off needs a second Yes.
  await answer(tablet, 'not yet in the supervisor app', 'Yes');
  // The two earlier credentials are gone, because the list begins anew when the page loads.
  await expect.poll(() => received(tablet)).toEqual(['logoff']);
});
