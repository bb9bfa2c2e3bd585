/*
 * Checks that an order stays in the database when the browser is killed while two later writes are
 * unfinished. Order 4711 is added and flushed to its end, then commits are stalled, and only after
 * that do a message and a second order start to be written. A new start from the same ownBrowser
 * has to find 4711 as its first record.
 */
import type { BrowserContext } from 'playwright';
import { expect, test } from 'vitest';
import { serveSources } from '../../scripts/serve.js';
import { killBrowser, ownBrowser } from './support/ownBrowser.ts';

/** The page has a part of the client for tests. */
declare const window: { client: any };

/** From now on, no write to the database comes to its end. */
function stallWrites(): void {
  // Each read that succeeds starts the next one. A transaction with a request pending can't
  // complete, so this one stays open until the browser dies.
  IDBTransaction.prototype.commit = function () {
    const table = this.objectStore(this.objectStoreNames[0]!);
    const read = () => {
      table.get('').onsuccess = read;
    };
    read();
  };
}

test('a browser that is killed during two writes still has what was stored before', async ({ onTestFinished }) => {
  const sources = await serveSources();
  onTestFinished(sources.close);
  const start = ownBrowser({ baseURL: sources.address });
  const open = async (context: BrowserContext) => {
    const page = await context.newPage();
    await page.goto('/test/orders/page/');
    await page.waitForFunction(() => window.client?.restored);
    return page;
  };

  const context = await start();
  const page = await open(context);
  await page.evaluate(() => {
    window.client.orders.add({ OrderNumber: '4711' });
    return window.client.TaskPersist.flush();
  });
  await page.evaluate(stallWrites);
  // With void, evaluate doesn't wait for a write that can't end.
  await page.evaluate(() => void window.client.messages.add({ url: 'state' }));
  await page.waitForTimeout(20);
  await page.evaluate(() => {
    window.client.orders.add({ OrderNumber: '4712' });
    window.client.TaskPersist.flush();
  });
  await page.waitForTimeout(20);
  await killBrowser(context);

  const next = await open(await start());
  expect(await next.evaluate(() => window.client.orders.records[0]?.id)).toBe('4711');
});
