import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, expect } from 'vitest';
import { serve } from '../../scripts/serve.js';
import { buildClient } from './support/build.ts';
import { test as base } from './support/client.ts';

const folder = mkdtempSync(join(tmpdir(), 'client-'));
afterAll(() => rmSync(folder, { recursive: true }));

const test = base.override('server', { scope: 'file' }, async ({}, { onCleanup }) => {
  cpSync('dist', folder, { recursive: true });
  const server = await serve({ folder });
  onCleanup(server.close);
  return server;
});

/** Replaces the client on the server by one whose parts all have other names. */
async function publish(version: string): Promise<void> {
  const output = { chunkFileNames: `assets/[name]-${version}-[hash].js` };
  await buildClient({ outDir: folder, emptyOutDir: true, rolldownOptions: { output } });
}

/** Has the download of the published version end before its last file, the start page, which isn't the expected one. */
function breakOff(): void {
  const worker = join(folder, 'serviceworker.js');
  writeFileSync(worker, readFileSync(worker, 'utf8').replace(/("\/":.sha256-)..../, '$1AAAA'));
}

/** Has the client look for another version, and waits until that is on the device or has failed to come. */
const update = (window: Page) =>
  window.evaluate(async () => {
    const registration = await navigator.serviceWorker.getRegistration();
    await registration!.update();
    while (registration!.installing) await new Promise((resolve) => setTimeout(resolve, 20));
  });

/** Waits until the client runs, and gives the address of the part that holds the application. */
async function runningPart(window: Page): Promise<string> {
  await window.locator('#tovFrame').waitFor({ state: 'hidden' });
  const parts = await window.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  return parts.find((part) => /application-.*js$/.test(part))!;
}

const canLoad = (window: Page, part: string) => window.evaluate(async (path) => (await fetch(path)).ok, part);

test('a new version takes over at a start, and never while a window runs the one before', async ({ phone }) => {
  await phone.goto('/');
  const present = await runningPart(phone);
  await phone.evaluate(() => navigator.serviceWorker.ready);
  await publish('next');
  await update(phone);

  // Another window that is opened meanwhile doesn't bring the change about.
  const second = await phone.context().newPage();
  await second.goto('/');
  await second.getByText('already open in another window').waitFor();
  expect(await canLoad(phone, present)).toBe(true);

  await phone.close();
  const next = await runningPart(second);
  expect(next).toContain('-next-');
  expect(await canLoad(second, next)).toBe(true);
});

test('a client whose update broke off takes the next one whole', async ({ phone }) => {
  await phone.goto('/');
  const present = await runningPart(phone);
  await phone.evaluate(() => navigator.serviceWorker.ready);
  await publish('broken');
  breakOff();
  await update(phone);
  await phone.reload();
  expect(await runningPart(phone)).toBe(present);

  await publish('whole');
  await update(phone);
  expect(await canLoad(phone, present)).toBe(true);
  await phone.reload();
  expect(await runningPart(phone)).toContain('-whole-');
  // Other applications open the client here.
  await phone.goto('/hostrequest');
  expect(await runningPart(phone)).toContain('-whole-');
  expect(await phone.evaluate(() => caches.keys())).toHaveLength(1);
});
