/*
 * Checks how the list page shows whether the server can be reached: by the cloud button, and by
 * the icon of Refresh that turns while a refresh is under way. Outages come in two ways, as
 * browser events through hears and as faulty answers through desk. Every test starts with one
 * completed sign-in, so that requests left over from it don't use up a fault or change the cloud.
 * Refresh first compares all orders and pulls notices from the second tap on, which is why several
 * tests tap twice.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Desk } from '../backoffice/Desk';
import { openClient } from '../support/openClient';
import { emptyBrowserStorage } from '../support/setup';

const LIST = '/ZVWeb/resources/users/crew1/notification';
const PATIENCE = { timeout: 10_000 };

const desk = new Desk(location.origin);
let page: Awaited<ReturnType<typeof openClient<'list'>>>;
const client = () => page.window.client;
/**
 * Asserts that the element exists without checking it. Where the page may not be drawn yet,
 * callers test the result first.
 */
const element = (selector: string) => page.window.document.querySelector<HTMLElement>(selector)!;

const hears = (event: string) => page.window.dispatchEvent(new Event(event));
const refresh = () => element('#btnrefreshlist').click();

/** What the cloud says, and whether it is crossed out. */
const cloud = () => [
  element('#btnpendingqueuemessage').querySelector('.ui-unseen')!.textContent,
  !!element('#btnpendingqueuemessage .m-icon-off-line'),
];
const ON_LINE = ['Waiting messages', false];
const OFF_LINE = ['Off line. Waiting messages', true];

/** Is the refresh button at work, and does its icon turn? */
const turns = () => [
  element('#btnrefreshlist').ariaBusy === 'true',
  element('#btnrefreshlist .ui-icon').getAnimations().length > 0,
];

const lists = async () => (await desk.requests()).filter(({ method, path }) => method === 'GET' && path === LIST);

/** Waits until nothing is on its way that a sign-in brings. */
async function signIn(): Promise<void> {
  // The sign-in resolves before its downloads are done. The first pull has to be seen before the
  // flags are read, as both could still be false before it begins.
  await client().signIn();
  const { NotificationHandler, TaskRefresh } = client();
  await expect.poll(async () => (await lists()).length, PATIENCE).toBeGreaterThan(0);
  await expect
    .poll(() => TaskRefresh.isRunning || NotificationHandler.retrieveNotificationInProgress, PATIENCE)
    .toBe(false);
}

beforeEach(async () => {
  await emptyBrowserStorage();
  await desk.reset(1);
  page = await openClient('list');
  await signIn();
});
afterEach(() => page.close());

test('the cloud says that the client is off line: without a network, and while the server is away', async () => {
  expect(cloud()).toEqual(ON_LINE);
  hears('offline');
  expect(cloud()).toEqual(OFF_LINE);
  hears('online');
  expect(cloud()).toEqual(ON_LINE);

  // The count is far higher than the test can use up, so the outage lasts until liftFaults.
  await desk.fault({ path: '/ZVWeb/resources/', status: 503, times: 1000 });
  client().NotificationHandler.retrieveNotification(true, false);
  await expect.poll(cloud).toEqual(OFF_LINE);
  // Any answer of the server ends that, whoever has asked.
  const ask = () => client().Comm.sendGetRequest(`${location.origin}/ZVWeb/resources/users/crew1/currentorders`);
  // An answer with status 503 doesn't count as the server being back, so the cloud stays crossed
  // out.
  await ask();
  expect(cloud()).toEqual(OFF_LINE);
  await desk.liftFaults();
  await ask();
  expect(cloud()).toEqual(ON_LINE);
});

test('a session that goes on without the server finds out by itself when that is back', async () => {
  await page.restart();
  await desk.fault({ path: '/ZVWeb/resources/', status: 503, times: 1000 });
  await client().signIn();
  // Right after the sign-in the button may not exist, and cloud would throw. The check before it
  // makes the poll go on instead.
  await expect.poll(() => element('#btnpendingqueuemessage') && cloud(), PATIENCE).toEqual(OFF_LINE);
  const waiting = () =>
    client()
      .getStore('MessageLoStore')
      .allRecords.map(({ data }) => new URL(data.url).pathname);
  // The pull must be waiting in the queue before the server comes back, otherwise there would be
  // nothing for the timer to try again.
  await expect.poll(waiting, PATIENCE).toContain(LIST);
  await desk.liftFaults();
  // A try that is on its way still meets the outage.
  const tryAgain = () => {
    // Starts the queue's timer anew at each poll, every 200 ms, so the test doesn't sit through
    // the client's own waiting time.
    client().Comm.restartTimer();
    return cloud();
  };
  await expect.poll(tryAgain, { ...PATIENCE, interval: 200 }).toEqual(ON_LINE);
});

test.for([
  { title: 'the answer of a slow line', end: () => {} },
  { title: 'the network has gone', end: () => hears('offline') },
])('the icon of Refresh turns until $title', async ({ end }) => {
  // The first time all orders are compared, then notices are pulled.
  for (const path of ['/ZVWeb/resources/users/crew1/currentorders', LIST]) {
    await desk.fault({ method: 'GET', path, delay: 2000 });
    refresh();
    expect(turns()).toEqual([true, true]);
    // At 1200 ms the answer, delayed by 2000 ms, is still out, so the icon has to keep turning
    // well after the tap.
    await new Promise((resolve) => setTimeout(resolve, 1200));
    expect(turns()).toEqual([true, true]);
    end();
    await expect.poll(turns, PATIENCE).toEqual([false, false]);
    // Ends the outage of the second case before the next round. The refresh this may start has to
    // finish too, or it would overlap with the next tap.
    hears('online');
    await expect.poll(() => client().TaskRefresh.isRunning, PATIENCE).toBe(false);
    await desk.liftFaults();
  }
});

test('a tap on Refresh has a pull that waits for its next try tried at once, and ends with that', async () => {
  // Two failures cover the pull below and the first tap. The second tap is the first to get a
  // proper answer, so the cloud shows off line after one tap and on line after the next.
  await desk.fault({ method: 'GET', path: LIST, status: 503, times: 2 });
  client().NotificationHandler.retrieveNotification(true, false);
  await expect.poll(cloud).toEqual(OFF_LINE);
  for (const state of [OFF_LINE, ON_LINE]) {
    refresh();
    await expect.poll(turns, PATIENCE).toEqual([false, false]);
    expect(cloud()).toEqual(state);
  }
});

test.for([
  { status: 503, isTold: () => String(cloud()) === String(OFF_LINE) },
  { status: 401, isTold: () => !!element('dialog')?.textContent.includes('has ended your session') },
])('a tap on Refresh that is answered with $status says what is the matter', async ({ status, isTold }) => {
  // The first time all orders are compared, then notices are pulled.
  refresh();
  await expect.poll(turns, PATIENCE).toEqual([false, false]);
  // A pull that is still running could otherwise meet the fault in place of the tap.
  await expect.poll(() => client().NotificationHandler.retrieveNotificationInProgress, PATIENCE).toBe(false);
  await desk.fault({ method: 'GET', path: LIST, status, times: 2 });
  refresh();
  await expect.poll(isTold, PATIENCE).toBe(true);
  await expect.poll(turns, PATIENCE).toEqual([false, false]);
});
