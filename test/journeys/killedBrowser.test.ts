/*
 * Kills or leaves a browser at awkward moments and checks what its next start still knows. Two
 * tests use the stores alone, through storesAlone, and hold a write back with stallWrite; the
 * others run the whole client on a phone and hold back answers of the server, or cut the network.
 * A device from ownBrowser can be started repeatedly, and what one start stored is what the next
 * one is checked for. The desk tells which requests came in and which orders the crew should have.
 */
import type { Page } from 'playwright';
import { expect, onTestFinished } from 'vitest';
import { DEVICES, openOrder, signIn, signInAgain, work } from '../../scripts/browser.js';
import { serve, serveSources } from '../../scripts/serve.js';
import { Desk } from '../backoffice/Desk.ts';
import { allSent } from './support/begin.ts';
import { test } from './support/client.ts';
import { keysIn } from './support/keysIn.ts';
import { ownBrowser } from './support/ownBrowser.ts';
import { answer } from './support/panels.ts';
import { stallWrite } from './support/stallWrite.ts';
import { stepsSent } from './support/stepsSent.ts';

/** The page has a part of the client for tests. */
declare const window: { client: any; isStalled?: boolean };

/** Gives what starts a browser with the crew's orders and messages, and without the rest of the client. */
async function storesAlone() {
  const sources = await serveSources();
  onTestFinished(sources.close);
  const device = ownBrowser({ baseURL: sources.address });
  const start = async () => {
    const page = await device.start();
    await page.goto('/test/orders/page/');
    // The stores are ready only once restored is set; orders added or read before that would prove
    // nothing about the database.
    await page.waitForFunction(() => window.client?.restored);
    return page;
  };
  return { start, kill: device.kill };
}

const firstOrder = (page: Page) => page.evaluate(() => window.client.orders.records[0]?.id);

const phoneOf = ({ address }: { address: string }) => ownBrowser({ ...DEVICES.phone, baseURL: address });
const deskOf = ({ address }: { address: string }) => new Desk(new URL(address).origin);

test('a browser that is killed during two writes still has what was stored before', async () => {
  const { start, kill } = await storesAlone();
  const page = await start();
  await page.evaluate(() => {
    window.client.orders.add({ OrderNumber: '4711' });
    // The promise is returned, so evaluate waits for it: 4711 is stored before any write is
    // stalled.
    return window.client.TaskPersist.flush();
  });
  await page.evaluate(stallWrite);
  await page.evaluate(() => void window.client.messages.add({ url: 'state' }));
  // The order of steps counts: the message's write has to hang before stallWrite runs again and
  // the order's write begins.
  await page.waitForFunction(() => window.isStalled);
  await page.evaluate(stallWrite);
  await page.evaluate(() => {
    window.client.orders.add({ OrderNumber: '4712' });
    window.client.TaskPersist.flush();
  });
  // A write that doesn't wait for the other one has begun by then.
  await page.waitForTimeout(20);
  await kill();
  expect(await firstOrder(await start())).toBe('4711');
});

test('a page that is left during a long write keeps what changed last', async () => {
  const { start } = await storesAlone();
  const page = await start();
  await page.evaluate(stallWrite);
  await page.evaluate(() => {
    window.client.TaskPersist.start();
    window.client.messages.add({ url: 'state' });
  });
  await page.waitForFunction(() => window.isStalled);
  // Nothing here calls flush. The order is added in the same step that leaves the page, while the
  // message's write still hangs, so the client itself has to get it stored.
  await page.evaluate(() => {
    window.client.orders.add({ OrderNumber: '4711' });
    location.href = 'about:blank';
  });
  await page.waitForURL('about:blank');
  expect(await firstOrder(await start())).toBe('4711');
});

test.for([
  { moment: 'the device learns which orders there are', late: 'users/crew1/currentorders', answered: 0 },
  { moment: 'answers wait for that about the first order', late: 'orders/', answered: 4 },
])(
  'a browser that is killed while $moment has every order after its next start',
  async ({ late, answered }, { server }) => {
    const device = phoneOf(server);
    const desk = deskOf(server);
    await desk.reset(10);
    await desk.fault({ path: `/ZVWeb/resources/${late}`, delay: 60_000 });
    // Nobody waits for this sign-in. The held answer keeps it from ending and the kill breaks it
    // off, hence the empty catch.
    signIn(await device.start(), server.address).catch(() => {});
    const statuses = async (path: string) =>
      (await desk.requests()).filter((request) => request.path.includes(path)).map(({ status }) => status);
    // A whole sign-in comes before that.
    const patience = { timeout: 60_000 };
    // A request that has no answer yet has the status undefined. With 'orders/' and 4, the list
    // has to be undefined, 200, 200, 200, 200: the first request hangs while the four after it are
    // done.
    await expect.poll(() => statuses(late), patience).toEqual([undefined, ...Array(answered).fill(200)]);
    await device.kill();
    const page = await device.start();
    await page.goto('/');
    await signInAgain(page);
    const numbers = (await desk.orders('crew1')).map(({ Order }) => Order.OrderNumber);
    // The desk's numbers are sorted as text, because the comparison with the stored keys depends
    // on order.
    await expect.poll(() => keysIn(page, 'TaskDetailPersistModel')).toEqual(numbers.sort());
    await openOrder(page, 'Check low voltage');
  },
);

test('a browser that is killed after a change of server knows the new one', async ({ server }) => {
  const device = phoneOf(server);
  const other = await serve();
  onTestFinished(other.close);
  await signIn(await device.start(), server.address);
  const page = await device.start();
  // Only the query of the other server's link is used, on the base address of the first. The page
  // still comes from the first server, while the query names the second.
  await page.goto(`/${new URL(other.link).search}`);
  await answer(page, 'will delete all Oxvale Trekwell data', 'Yes');
  await signInAgain(page);
  await allSent(page);
  // The step is worked offline, so at the kill it exists only on the device.
  await page.context().setOffline(true);
  await openOrder(page, 'Check low voltage');
  await work(page, 'En route');
  await device.kill();
  // The reset comes after the kill and before the next start, so that the last check sees only
  // what the restarted client asks of the first server.
  await deskOf(server).reset();
  const next = await device.start();
  await next.goto('/');
  await signInAgain(next);
  // Exactly one step may arrive at the new server, such as "204 4170002 Enroute": status, order
  // number, step.
  await expect.poll(() => stepsSent(deskOf(other))).toEqual([expect.stringMatching(/^204 \d+ Enroute$/)]);
  // It still serves the client, and plays the map provider.
  const requests = await deskOf(server).requests();
  expect(requests.filter(({ path }) => !path.startsWith('/map/'))).toEqual([]);
});
