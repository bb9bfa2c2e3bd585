import type { BrowserContext, Page } from 'playwright';

/** Ends the client without another word, as a system does that needs the memory. Gives the page for its next start. */
export async function kill(page: Page): Promise<Page> {
  const end = page.waitForEvent('crash');
  page.goto('chrome://crash').catch(() => {});
  await end;
  await page.close();
  return page.context().newPage();
}

/** Ends the browser's own process, and with it what the browser has still to write. */
export async function killBrowser(context: BrowserContext): Promise<void> {
  const session = await context.browser()!.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const end = new Promise((resolve) => context.once('close', resolve));
  process.kill(processInfo.find(({ type }) => type === 'browser')!.id, 'SIGKILL');
  await end;
}
