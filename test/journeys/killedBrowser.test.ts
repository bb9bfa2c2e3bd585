import { cpSync, existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from 'playwright';
import { expect } from 'vitest';
import { DEVICES, openOrder, signIn, unmasked, work } from '../../scripts/browser.js';
import { serve } from '../../scripts/serve.js';
import { findChromium } from '../../scripts/setup.js';
import { Desk } from '../backoffice/Desk.ts';
import { allSent } from './support/begin.ts';
import { test as base } from './support/client.ts';
import { killBrowser } from './support/kill.ts';
import { answer } from './support/panels.ts';
import { stepsSent } from './support/stepsSent.ts';

const test = base.extend('device', async ({ server }, { onCleanup }) => {
  const folder = mkdtempSync(join(tmpdir(), 'killed-'));
  const localStorage = join(folder, 'Default/Local Storage');
  const earlier = join(folder, 'earlier');
  const settings = { ...DEVICES.phone, baseURL: server.address, executablePath: findChromium() };
  let context: BrowserContext | undefined;
  onCleanup(async () => {
    await context?.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });
  return {
    /** Starts the browser, or ends it properly and starts it anew. */
    async start(): Promise<Page> {
      await context?.close();
      replace(earlier, localStorage);
      context = await chromium.launchPersistentContext(folder, settings);
      return context.newPage();
    },
    /** What went into the local storage since the start isn't on the disk then: that can take a browser a minute. */
    async kill(): Promise<void> {
      await killBrowser(context!);
      replace(localStorage, earlier);
    },
  };
});

function replace(folder: string, by: string): void {
  rmSync(folder, { recursive: true, force: true });
  if (existsSync(by)) cpSync(by, folder, { recursive: true });
}

/** Signs in to the server that the device knows. */
async function goOn(page: Page): Promise<void> {
  await page.getByPlaceholder('Username').fill('crew1');
  await page.getByPlaceholder('Password', { exact: true }).fill('crew1');
  await page.getByRole('button', { name: 'Sign in' }).tap();
  await page.getByPlaceholder('Username').waitFor({ state: 'hidden' });
  await unmasked(page);
}

const deskOf = ({ address }: { address: string }) => new Desk(new URL(address).origin);

test('a browser that is killed in the first download fetches the orders at its next start', async ({
  device,
  server,
}) => {
  const desk = deskOf(server);
  await desk.fault({ path: '/ZVWeb/resources/users/crew1/currentorders', delay: 60_000 });
  signIn(await device.start(), server.address).catch(() => {});
  await expect.poll(async () => (await desk.requests()).at(-1)?.path).toMatch(/currentorders$/);
  await device.kill();
  const page = await device.start();
  await page.goto('/');
  await goOn(page);
  await openOrder(page, 'Check low voltage');
});

test('a browser that is killed after a change of server knows the new one', async ({
  device,
  server,
  onTestFinished,
}) => {
  const other = await serve();
  onTestFinished(other.close);
  await signIn(await device.start(), server.address);
  const page = await device.start();
  await page.goto(`/${new URL(other.link).search}`);
  await answer(page, 'will delete all Oxvale Trekwell data', 'Yes');
  await goOn(page);
  await allSent(page);
  await page.context().setOffline(true);
  await openOrder(page, 'Check low voltage');
  await work(page, 'En route');
  await device.kill();
  await deskOf(server).reset();
  const next = await device.start();
  await next.goto('/');
  await goOn(next);
  await expect.poll(() => stepsSent(deskOf(other))).toEqual([expect.stringMatching(/^204 \d+ Enroute$/)]);
  expect(await deskOf(server).requests()).toEqual([]);
});
