import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, type BrowserContextOptions, chromium } from 'playwright';
import { onTestFinished } from 'vitest';
import { findChromium } from '../../../scripts/setup.js';

/** Gives what starts a browser for this test alone. Each start finds what the one before has left on the disk. */
export function ownBrowser(options: BrowserContextOptions = {}): () => Promise<BrowserContext> {
  const folder = mkdtempSync(join(tmpdir(), 'browser-'));
  let context: BrowserContext | undefined;
  onTestFinished(async () => {
    await context?.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });
  return async () => {
    context = await chromium.launchPersistentContext(folder, { ...options, executablePath: findChromium() });
    return context;
  };
}

/** Ends the whole browser as a loss of power does: no part of it has another word. */
export async function killBrowser(context: BrowserContext): Promise<void> {
  const session = await context.browser()!.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const end = new Promise((resolve) => context.once('close', resolve));
  process.kill(processInfo.find(({ type }) => type === 'browser')!.id, 'SIGKILL');
  await end;
}
