import { chromium } from 'playwright';
import { findChromium } from './setup.js';

/** What crews carry. */
export const DEVICES = {
  phone: { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true },
  tablet: { viewport: { width: 1180, height: 820 }, isMobile: true, hasTouch: true },
};

export function launchChromium() {
  return chromium.launch({ executablePath: findChromium() });
}

/**
 * Opens the client with a link that names its server, and signs a crew member in. The orders are there afterwards.
 *
 * @param {import('playwright').Page} page
 * @param {string} address Where the client is served.
 */
export async function signIn(page, address, user = 'crew1') {
  const { hostname, port } = new URL(address);
  await page.goto(`/?host=${hostname}&port=${port}&protocol=http`);
  await page.getByPlaceholder('Username').fill(user);
  await page.getByPlaceholder('Password', { exact: true }).fill(user);
  await page.getByRole('button', { name: 'Sign in' }).tap();
  await page.getByPlaceholder('Username').waitFor({ state: 'hidden' });
  await page.locator('.ui-mask').waitFor({ state: 'detached' });
}
