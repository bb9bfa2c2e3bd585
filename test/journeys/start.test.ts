/*
 * Checks what happens before anybody works with the client: the first card, the language, browsers
 * that are too old, a second window, framing and links to another server. Most journeys load a
 * page, wait for `#tovFrame` to go and then look at the card, the address or `localStorage`. Those
 * about the start itself watch the frame instead, since its text is what the user sees while the
 * client isn't running.
 */
import type { Page } from 'playwright';
import { describe, expect } from 'vitest';
import { DEVICES, signIn } from '../../scripts/browser.js';
import { test } from './support/client.ts';

/** Opens a page of the client and waits until the start frame has gone. */
async function open(page: Page, address = '/'): Promise<void> {
  await page.goto(address);
  await page.locator('#tovFrame').waitFor({ state: 'hidden' });
}

/**
 * The function runs in the browser and can't see variables of the test, so the keys are passed as
 * an argument. Values come back in the order of the keys, with null for one that isn't stored.
 */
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
  // Holds the application script back until the Turkish text is visible, so that text can't depend
  // on this script. The route has to be set before the page is opened.
  await page.route('**/application-*.js', async (route) => {
    await page.getByText('Yükleniyor...').waitFor();
    await route.continue();
  });
  await open(page);
  expect(await page.getByPlaceholder('Kullanıcı adı').count()).toBe(1);
});

test.for([
  {
    locale: 'en-GB',
    sentence: 'This browser is too old for Oxvale Trekwell. It needs iOS 18, Chrome 126, Firefox 140',
  },
  { locale: 'tr-TR', sentence: 'Bu tarayıcı Oxvale Trekwell için çok eski. iOS 18, Chrome 126, Firefox 140' },
])(
  'an old browser gets one sentence ($locale), and nothing is stored',
  async ({ locale, sentence }, { open: page }) => {
    const old = await page({ ...DEVICES.phone, locale });
    // Runs before the page's own scripts, so the client finds a browser without `URL.parse`, which
    // is how a current Chromium passes for an old one.
    await old.addInitScript(() => Reflect.deleteProperty(URL, 'parse'));
    // `open` would wait in vain here: the frame stays, as it carries the sentence.
    await old.goto('/', { waitUntil: 'networkidle' });
    expect(await old.locator('#tovFrame').innerText()).toContain(sentence);
    // Spreading turns the storage into a plain object, so an untouched device compares equal to no
    // databases and `{}`.
    expect(await old.evaluate(async () => [await indexedDB.databases(), { ...localStorage }])).toEqual([[], {}]);
  },
);

test('a second window says that the client is open, and hands its link to the first', async ({ phone }) => {
  await open(phone);
  // A page of the same context shares its storage with the first, which two separate contexts
  // wouldn't.
  const second = await phone.context().newPage();
  await second.goto('/');
  await second.getByText('already open in another window').waitFor();
  await second.goto('/updateform?formid=1&formname=Meter&data=%7B%7D');
  await second.getByText('goes on in its other window').waitFor();
  // The link arrives through `localStorage`, after the second window has shown its message, so it
  // has to be waited for.
  await phone.waitForFunction(() => localStorage.getItem('externalInterfaceURLScheme'));
  expect(await kept(phone, 'externalInterfaceURLScheme')).toEqual([
    'trekwell:updateform?formid=1&formname=Meter&data=%7B%7D',
  ]);
  // Loading it anew leaves the client where it is; closing it doesn't.
  await phone.reload();
  await phone.locator('#tovFrame').waitFor({ state: 'hidden' });
  // The second window has dropped the query that it handed over.
  expect(new URL(second.url()).search).toBe('');
  await phone.close();
  // With the first window closed, the second starts the client without being loaded anew.
  await second.locator('#tovFrame').waitFor({ state: 'hidden' });
});

test('no page can show the client in a frame, be it from the server or from the device', async ({
  phone,
  expected,
}) => {
  // The browser logs its refusal as a Content Security Policy message, which the `open` fixture
  // would otherwise count as a fault.
  expected.push("frame-ancestors 'none'");
  // The first round gets the framed address from the server. The second waits for the service
  // worker and goes offline, so that only the device can answer.
  for (const isOnDevice of [false, true]) {
    if (isOnDevice) {
      await open(phone);
      await phone.evaluate(() => navigator.serviceWorker.ready);
    }
    await phone.goto('/backoffice/app');
    // Comes after `goto`, so the surrounding page itself is still loaded with the network on.
    await phone.context().setOffline(isOnDevice);
    await phone.evaluate(async () => {
      const frame = Object.assign(document.createElement('iframe'), { src: '/updateform' });
      document.body.append(frame);
      await new Promise((loaded) => frame.addEventListener('load', loaded));
    });
    // Frame 0 is the page itself and frame 1 the iframe. Its load event comes for a refused
    // document too, so the content has to be looked at.
    expect(await phone.frames()[1]!.locator('#tovFrame').count()).toBe(0);
  }
});

describe('a link to another server', () => {
  const LINK = '/?host=other.example&port=8443&protocol=https&servername=Depot%201';
  const KEYS = ['serverhost', 'serverport', 'serverprotocol', 'servername', 'newUrl'];

  test('is taken at once by a device without data', async ({ phone }) => {
    await open(phone, LINK);
    // In the order of `KEYS`; `Depot%201` is stored decoded, as `Depot 1`.
    await expect.poll(() => kept(phone, ...KEYS)).toEqual(['other.example', '8443', 'https', 'Depot 1', 'false']);
    expect(new URL(phone.url()).search).toBe('');
  });

  test('is forgotten or taken as the crew decides, where there is data to lose', async ({ phone, server }) => {
    await signIn(phone, server.address);
    const before = await kept(phone, ...KEYS);
    // "No" has to come first: it must leave the stored values as they were, and "Yes" replaces
    // them.
    for (const [answer, expected] of [
      ['No', before],
      ['Yes', ['other.example', '8443', 'https', 'Depot 1', 'false']],
    ] as const) {
      await phone.goto(`${LINK}&deviceType=Phone`);
      await phone.getByText('will delete all Oxvale Trekwell data').waitFor();
      // While the question is open, nothing of the link may have been stored, whichever answer
      // follows.
      expect(await kept(phone, ...KEYS)).toEqual(before);
      await phone.getByRole('button', { name: answer, exact: true }).click();
      await phone.locator('#tovFrame').waitFor({ state: 'hidden' });
      await expect.poll(() => kept(phone, ...KEYS)).toEqual(expected);
      // Only the parameters that name the server are removed from the address; `deviceType` has to
      // stay.
      expect(new URL(phone.url()).search).toBe('?deviceType=Phone');
    }
  });
});
