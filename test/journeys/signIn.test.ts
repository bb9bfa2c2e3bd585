/*
 * Takes the client through the ways a sign-in can go: an expired password, a cut connection, a
 * resumed session, a closed one and a change of server. The journeys share one server, which is
 * reset before each of them. A journey opens the client with a link that names the server, signs
 * in and waits for `arrives`; later loads use the bare address, because the client has kept the
 * server by then. Faults are set through a desk just before the step that should meet them, and
 * the log lines they cause are announced in `expected`.
 */
import type { Page } from 'playwright';
import { beforeEach, expect } from 'vitest';
import { DEVICES, openForm, openOrder, tap, work } from '../../scripts/browser.js';
import { serve } from '../../scripts/serve.js';
import { Desk } from '../backoffice/Desk.ts';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { stepsSent } from './support/stepsSent.ts';

/**
 * Part of a log line. The `open` fixture looks for it with `includes`, so a fragment is enough to
 * let the line pass.
 */
const REFUSED = 'forbidden or not authorize';

/**
 * Makes a new Desk at each call, so whatever has to last from one call to the next must be held by
 * the server.
 */
const deskOf = ({ address }: { address: string }) => new Desk(new URL(address).origin);

/** Sets a server, wherever the client itself comes from. */
const linkTo = ({ link }: { link: string }) => `/${new URL(link).search}`;

/**
 * Waits for the start frame to go, because the end of `goto` doesn't mean that the client is ready
 * for input.
 */
async function open(page: Page, address = '/'): Promise<void> {
  await page.goto(address);
  await page.locator('#tovFrame').waitFor({ state: 'hidden' });
}

/**
 * The password defaults to the user name, as with `crew2`. Placeholders match by substring and
 * without regard to case, so without `exact` "Password" would also find "Old password".
 */
async function signIn(page: Page, user: string, password = user): Promise<void> {
  await page.getByPlaceholder('Username').fill(user);
  await page.getByPlaceholder('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Sign in' }).click();
}

/** Waits for a message with this text, and presses one of its buttons. */
async function answer(page: Page, text: string, button = 'OK'): Promise<void> {
  await page.getByRole('alertdialog').getByText(text).waitFor();
  await page.getByRole('button', { name: button, exact: true }).click();
}

/**
 * Waits for the queue button only, not for an empty queue as `allSent` does. That is why it also
 * works offline.
 */
const arrives = (page: Page) => page.locator('#btnpendingqueuemessage').waitFor();

// Without this, one journey's changes would reach the next: the phone run gives `crew3` a new
// password, and the tablet run needs the expired one again.
beforeEach<{ server: { address: string } }>(({ server }) => deskOf(server).reset());

/** Its keyboard is still on the way down when a button is tapped. */
const ANDROID = 'Mozilla/5.0 (Linux; Android 15) Chrome/140.0.0.0 Mobile Safari/537.36';

test.for(['phone', 'tablet'] as const)(
  'a crew member gets in on a %s, and without a network again',
  async (device, { open: openScreen, server, expected }) => {
    expected.push(REFUSED, 'Request failed');
    const page = await openScreen({ ...DEVICES[device], userAgent: ANDROID });
    await open(page, linkTo(server));
    // The tablet's card has no such box, which is also why the name is expected back on the phone
    // alone.
    if (device === 'phone') await page.getByLabel('Remember me').check();
    await signIn(page, 'crew3');
    // A second tap on the way changes nothing.
    await page.getByRole('button', { name: 'Sign in' }).click({ force: true });
    await answer(page, 'The password has expired.');
    const requests = await deskOf(server).requests();
    // Counted once the answer is there: a second request from the extra tap would make this 2.
    expect(requests.filter(({ path }) => path.endsWith('authenticate'))).toHaveLength(1);
    const change = page.getByRole('button', { name: 'Change' });
    await page.getByPlaceholder('Old password').fill('crew3');
    await page.getByPlaceholder('New password', { exact: true }).fill('new');
    // The confirmation is still empty here, so the first attempt has to fail and leave the form
    // open for a second.
    await change.click();
    await answer(page, 'do not match');
    await page.getByPlaceholder('Confirm new password').fill('new');
    await change.click();
    await arrives(page);

    // Offline, the page can only be loaded through the service worker, so it has to be active
    // before the network goes.
    await page.evaluate(() => navigator.serviceWorker.ready);
    await page.context().setOffline(true);
    await open(page);
    expect(await page.getByPlaceholder('Username').inputValue()).toBe(device === 'phone' ? 'crew3' : '');
    // The password changed a moment ago has to be accepted with no server in reach.
    await signIn(page, 'crew3', 'new');
    await arrives(page);
  },
);

test('a sign-in that the network cuts short says so, and the next one succeeds', async ({
  phone,
  server,
  expected,
}) => {
  expected.push('Failed to get the feature set', 'LoginSynchronization.execute', 'SyncController: sync failure');
  await open(phone, linkTo(server));
  for (const [path, message] of [
    ['/ServerCore/', 'Error retrieving configuration data'],
    ['/ZVWeb/resources/auth/', 'Cannot contact server'],
    ['/ZVWeb/resources/config/', 'Error retrieving configuration data'],
    ['/ZVWeb/resources/v2/', 'Cannot contact server'],
  ] as const) {
    // Nothing clears a fault between the rounds, and the sign-in after the loop has to succeed, so
    // each fault must be used up by the attempt it spoils. The page isn't reloaded either: the
    // card has to stay usable after each message.
    await deskOf(server).fault({ path, status: 0, after: true });
    await signIn(phone, 'crew2');
    await answer(phone, message);
  }
  await signIn(phone, 'crew2');
  await arrives(phone);
});

test('a session goes on by itself where the deployment wants that, but never after a refusal', async ({
  tablet,
  server,
  expected,
}) => {
  expected.push(REFUSED);
  const desk = deskOf(server);
  await desk.configure('features', { ResumeLogin: true });
  await open(tablet, linkTo(server));
  await signIn(tablet, 'crew2');
  await arrives(tablet);
  // No sign-in follows this load; arriving proves that the session was resumed.
  await open(tablet);
  await arrives(tablet);

  const body = { Status: 1, Message: 'The password has expired.' };
  await desk.fault({ path: '/ZVWeb/resources/auth/', status: 401, body });
  await open(tablet);
  await answer(tablet, body.Message);
  // Leaves the refusal and moves between the cards before loading anew, so that a session kept
  // anywhere on this way would show itself as a resumed one.
  await tablet.getByRole('button', { name: 'Cancel' }).click();
  await tablet.getByRole('button', { name: 'Server Information' }).click();
  await tablet.getByRole('button', { name: 'Back' }).click();
  await open(tablet);
  expect(await tablet.getByPlaceholder('Username').inputValue()).toBe('');
  expect(await tablet.getByRole('button', { name: 'Sign in' }).isDisabled()).toBe(true);
  // A proper sign-in brings resuming back, as the load after it shows: the refusal ends one
  // session, not the feature.
  await signIn(tablet, 'crew2');
  await arrives(tablet);
  await open(tablet);
  await arrives(tablet);
});

test('a session that the server has closed costs the crew no work', async ({ phone, server, expected }) => {
  expected.push(REFUSED, 'Request failed');
  const desk = await begin(phone, server.address);
  await openOrder(phone, 'Check low voltage');
  await work(phone, 'En route');
  // "En route" has to be with the server before the network goes, so that only the later steps are
  // left waiting on the device.
  await allSent(phone);
  await phone.context().setOffline(true);
  await work(phone, 'On site');
  await openForm(phone, 'Safety on site');
  await phone.getByRole('switch', { name: 'Site secured' }).tap();

  await open(phone);
  await phone.context().setOffline(false);
  const body = { Message: 'Your session has ended.' };
  // The 403 meets the client while it still holds the unsent "On site" and a form that is half
  // filled in.
  await desk.fault({ action: 'Reconnect', status: 403, body });
  await signIn(phone, 'crew1');
  await answer(phone, body.Message);
  // After the refusal the crew must still get to their work, here without the server.
  await phone.context().setOffline(true);
  await signIn(phone, 'crew1');
  await arrives(phone);

  await open(phone);
  await phone.context().setOffline(false);
  await signIn(phone, 'crew1');
  await arrives(phone);
  // The client opens the forms of the order that is on site.
  await phone.getByText('Draft').waitFor();
  await openForm(phone, 'Safety on site');
  await tap(phone, 'Send');
  const steps = ['204 4170002 Enroute', '204 4170002 Onsite', '204 4170002 OrderUpdate SiteSafety'];
  // Compares the whole list, so a step that is lost, sent twice or out of order fails. It polls
  // because sending goes on after the tap.
  await expect.poll(() => stepsSent(desk)).toEqual(steps);
});

test('another server gets the device as new, once the crew agrees', async ({ phone, server, onTestFinished }) => {
  const other = await serve();
  // Registered at once, so the second server is closed even if a later step fails.
  onTestFinished(other.close);
  await open(phone, linkTo(server));
  await signIn(phone, 'crew2');
  await arrives(phone);

  // By a link: refused, then taken.
  await phone.goto(linkTo(other));
  await answer(phone, 'will delete all Oxvale Trekwell data', 'No');
  await signIn(phone, 'crew2');
  await arrives(phone);
  // After "No", the other server must not have received a single request.
  expect(await deskOf(other).requests()).toEqual([]);
  await phone.goto(linkTo(other));
  await answer(phone, 'will delete all Oxvale Trekwell data', 'Yes');
  await signIn(phone, 'crew1');
  await arrives(phone);
  // Requests without a user become an empty array, which `flatMap` drops. Had anything of `crew2`
  // been carried over, the set would hold two names instead of one.
  const users = (await deskOf(other).requests()).flatMap(({ user }) => user ?? []);
  expect(new Set(users)).toEqual(new Set(['crew1']));

  // And back by hand.
  await open(phone);
  await phone.getByRole('button', { name: 'Server information' }).click();
  await phone.getByRole('button', { name: 'Edit' }).click();
  // Only the port is edited, so this relies on the two servers sharing host and protocol.
  await phone.getByLabel('Server Port').fill(new URL(server.address).port);
  await phone.getByRole('button', { name: 'Done' }).click();
  await answer(phone, 'will delete all Oxvale Trekwell data', 'Yes');
  await phone.getByRole('button', { name: 'Back' }).click();
  await phone.getByPlaceholder('Username').waitFor();
  await signIn(phone, 'crew2');
  await arrives(phone);
});
