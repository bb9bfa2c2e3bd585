import type { Page } from 'playwright';

/** Ends the client without another word, as a system does that needs the memory. Gives the page for its next start. */
export async function kill(page: Page): Promise<Page> {
  const end = page.waitForEvent('crash');
  page.goto('chrome://crash').catch(() => {});
  await end;
  await page.close();
  return page.context().newPage();
}
