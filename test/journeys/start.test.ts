import type { Page } from 'playwright';
import { describe, expect } from 'vitest';
import { DEVICES } from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { test } from './support/client.ts';

/** Opens a page of the client and waits until the start frame has gone. */
async function open(page: Page, address = '/'): Promise<void> {
  await page.goto(address);
  await page.locator('#tovFrame').waitFor({ state: 'hidden' });
}

const kept = (page: Page, ...keys: string[]) =>
  page.evaluate((names) => names.map((name) => localStorage.getItem(name)), keys);

test.for([
  { device: 'phone', remembers: 1 },
  { device: 'tablet', remembers: 0 },
] as const)('a $device starts to a sign-in card of its own', async ({ device, remembers }, { open: openScreen }) => {
  const page = await openScreen(DEVICES[device]);
  await open(page);
  expect(await page.getByPlaceholder('Username').isVisible()).toBe(true);
  expect(await page.getByRole('button', { name: 'Sign in' }).isDisabled()).toBe(true);
  expect(await page.getByText('Remember me').count()).toBe(remembers);
});

test('a Turkish device is spoken to in Turkish, from the first moment', async ({ open: openScreen }) => {
  const page = await openScreen({ ...DEVICES.phone, locale: 'tr-TR' });
  await page.route('**/application-*.js', async (route) => {
    await page.getByText('Yükleniyor...').waitFor();
    await route.continue();
  });
  await open(page);
  expect(await page.getByPlaceholder('Kullanıcı adı').count()).toBe(1);
});

test('a second window says that the client is open, and hands its link to the first', async ({ phone }) => {
  await open(phone);
  const second = await phone.context().newPage();
  await second.goto('/updateform?formid=1&formname=Meter&data=%7B%7D');
  await second.getByText('already open in another window').waitFor();
  await phone.waitForFunction(() => localStorage.getItem('externalInterfaceURLScheme'));
  expect(await kept(phone, 'externalInterfaceURLScheme')).toEqual([
    'trekwell:updateform?formid=1&formname=Meter&data=%7B%7D',
  ]);
  // Loading it anew leaves the client where it is; closing it doesn't.
  await phone.reload();
  await phone.locator('#tovFrame').waitFor({ state: 'hidden' });
  expect(new URL(second.url()).search).toBe('');
  await phone.close();
  await second.locator('#tovFrame').waitFor({ state: 'hidden' });
});

describe('a link to another server', () => {
  const LINK = '/?host=other.example&port=8443&protocol=https&servername=Depot%201';
  const KEYS = ['serverhost', 'serverport', 'serverprotocol', 'servername', 'newUrl'];

  test('is taken at once by a device without data', async ({ phone }) => {
    await open(phone, LINK);
    await expect.poll(() => kept(phone, ...KEYS)).toEqual(['other.example', '8443', 'https', 'Depot 1', 'false']);
    expect(new URL(phone.url()).search).toBe('');
  });

  test('is forgotten or taken as the crew decides, where there is data to lose', async ({ phone }) => {
    await open(phone, '/orders.html');
    for (const [answer, expected] of [
      ['No', [null, null, null, null, null]],
      ['Yes', ['other.example', '8443', 'https', 'Depot 1', 'false']],
    ] as const) {
      await phone.goto(`${LINK}&deviceType=Phone`);
      await phone.getByText('will delete all Oxvale Trekwell data').waitFor();
      expect(await kept(phone, 'urlscheme')).toEqual([null]);
      await phone.getByRole('button', { name: answer, exact: true }).click();
      await phone.locator('#tovFrame').waitFor({ state: 'hidden' });
      await expect.poll(() => kept(phone, ...KEYS)).toEqual(expected);
      expect(new URL(phone.url()).search).toBe('?deviceType=Phone');
    }
  });
});

test('the orders are there after a restart with the network cut, drawn as before', async ({ tablet, server }) => {
  await open(tablet, '/orders.html');
  const rows = () => tablet.locator('#tasklist [role=row]').allInnerTexts();
  const before = await rows();
  expect(before.join()).toContain('Make fallen line safe');
  await tablet.evaluate(() => navigator.serviceWorker.ready);
  await new Desk(new URL(server.address).origin).fault({ status: 0, times: 10 });
  await tablet.context().setOffline(true);
  await tablet.reload();
  await tablet.locator('#tovFrame').waitFor({ state: 'hidden' });
  expect(await rows()).toEqual(before);
});

test('the page of orders opens with the network cut, also before it has any', async ({ phone }) => {
  await open(phone);
  await phone.evaluate(() => navigator.serviceWorker.ready);
  await phone.context().setOffline(true);
  await open(phone, '/orders.html');
  expect(await phone.locator('#tasklist').innerText()).toContain('No');
});
