import type { Page } from 'playwright';
import { signIn } from '../../../scripts/browser.js';
import { Desk } from '../../backoffice/Desk.ts';

/** Waits until the client has told all, and has got what it asked for. */
export const allSent = (page: Page) => page.locator('#btnpendingqueuemessage .m-no-message-waits').waitFor();

/** Signs in, and waits until the client can do without its server. There is one regular order of each kind. */
export async function begin(page: Page, address: string): Promise<Desk> {
  const desk = new Desk(new URL(address).origin);
  await desk.reset(10);
  await signIn(page, address);
  await page.evaluate(() => navigator.serviceWorker.ready);
  await allSent(page);
  return desk;
}
