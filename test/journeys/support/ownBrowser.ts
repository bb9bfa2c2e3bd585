import { cpSync, existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright';
import { onTestFinished } from 'vitest';
import { findChromium } from '../../../scripts/setup.js';

/** A browser for this test alone. Each start finds what the one before has left on the disk. */
export function ownBrowser(options: BrowserContextOptions = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'browser-'));
  const localStorage = join(folder, 'Default/Local Storage');
  const earlier = join(folder, 'earlier');
  let context: BrowserContext | undefined;
  onTestFinished(async () => {
    await context?.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });
  return {
    /** Starts the browser, or ends it properly and starts it anew. */
    async start(): Promise<Page> {
      await context?.close();
      replace(earlier, localStorage);
      context = await chromium.launchPersistentContext(folder, { ...options, executablePath: findChromium() });
      return context.newPage();
    },
    /**
     * Ends it as a loss of power does: no part of it has another word. What went into the local storage since the start
     * isn't on the disk then: that can take a browser a minute.
     */
    async kill(): Promise<void> {
      const session = await context!.browser()!.newBrowserCDPSession();
      const { processInfo } = await session.send('SystemInfo.getProcessInfo');
      const end = new Promise((resolve) => context!.once('close', resolve));
      process.kill(processInfo.find(({ type }) => type === 'browser')!.id, 'SIGKILL');
      await end;
      replace(localStorage, earlier);
    },
  };
}

function replace(folder: string, by: string): void {
  rmSync(folder, { recursive: true, force: true });
  if (existsSync(by)) cpSync(by, folder, { recursive: true });
}
