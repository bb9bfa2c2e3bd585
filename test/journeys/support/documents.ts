import type { Locator } from 'playwright';
import { expect } from 'vitest';
import { SURPRISE } from '../../../scripts/browser.js';

/** Opens a picture by what stands for it in the list, and waits until it can be seen. */
export async function openPicture(listed: Locator): Promise<void> {
  const page = listed.page();
  await listed.tap();
  await page.locator('#imageViewer').getByRole('img').filter({ visible: true }).waitFor();
  await page.waitForTimeout(SURPRISE);
}

/** Opens a document that the device has in the viewer of the browser. */
export async function readPdf(listed: Locator): Promise<void> {
  const [viewer] = await Promise.all([listed.page().context().waitForEvent('page'), listed.tap()]);
  expect(await viewer.evaluate(async () => (await (await fetch(location.href)).text()).slice(0, 5))).toBe('%PDF-');
  // Its links can lead to pages that would put a false sign-in in the place of the client.
  expect(await viewer.evaluate(() => window.opener)).toBe(null);
  await viewer.close();
}
