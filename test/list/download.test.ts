/*
 * Drives a client page through sign-ins, restarts and outages, and checks which order requests it
 * sends, in what sequence, and what the device holds afterwards. The page's fetch is replaced by
 * serve, which answers order requests from onServer and states, notes them in asked, and passes
 * the rest to the back office that desk steers. Tests bend the answers through refusedAt,
 * silentAt, cutAt and isOutOfReach, then wait with settled for the last request they expect. Since
 * asked keeps growing, a test that expects the same last request a second time has to empty it
 * first.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { Desk } from '../backoffice/Desk';
import { answerTo } from '../orders/support';
import { openClient } from '../support/openClient';
import { emptyBrowserStorage } from '../support/setup';

const desk = new Desk(location.origin);
let page: Awaited<ReturnType<typeof openClient<'list'>>>;
const client = () => page.window.client;

/** The orders that the server has for the crew, each with the number of its activities. */
let onServer: Record<string, number>;
/** The states that the server has for orders, unless they are dispatched. */
let states: Record<string, string>;
/** What the server was asked about orders: "a/detailsonly". */
let asked: string[];
/** The server refuses what begins so. */
let refusedAt: string | undefined;
/** The server doesn't answer what begins so. */
let silentAt: string | undefined;
let isOutOfReach: boolean;
/** The network goes with the request that begins so. The device may not notice. */
let cutAt: string | undefined;
let isCutNoticed: boolean;

/** Answers about orders; the rest is left to the back office. */
function serve(window: Window & typeof globalThis): void {
  // The page's own fetch is kept before it is replaced, because requests that aren't about orders
  // still go through it.
  const { fetch } = window;
  window.fetch = async (url, options) => {
    // This comes before the path is looked at, so an outage also hits requests to the back office,
    // and nothing sent during it appears in asked.
    if (isOutOfReach) throw new TypeError('Failed to fetch');
    const [, path = ''] = String(url).split('/resources/');
    // A path is answered here if it begins with "orders" or ends with "currentorders". The
    // notification list of a user does neither, so it reaches the back office and is counted there
    // instead.
    if (!/^orders|currentorders$/.test(path)) return fetch(url, options);
    // "orders/a/detailsonly" becomes "a/detailsonly", and "users/crew1/currentorders" becomes
    // "crew1/currentorders". The entry is made before the request is held, cut or refused, so
    // tests see those attempts too.
    asked.push(path.replace(/^(users|orders)\//, ''));
    // The promise never settles, so the client keeps waiting as it would on a dead line.
    if (silentAt && asked.at(-1)!.startsWith(silentAt)) return new Promise(() => {});
    if (cutAt && asked.at(-1)!.startsWith(cutAt)) {
      // Cleared so that the cut happens once. The outage it starts lasts until a test sets
      // isOutOfReach back.
      cutAt = undefined;
      isOutOfReach = true;
      // The event is dispatched while the request is still pending, so the client hears of the
      // lost network before the request fails.
      if (isCutNoticed) hears('offline');
      throw new TypeError('Failed to fetch');
    }
    if (refusedAt && asked.at(-1)!.startsWith(refusedAt)) return new Response('', { status: 500 });
    return Response.json(answerTo(path, onServer, states));
  };
}

/**
 * Maps each order number on the device to its number of activities, the same shape as onServer, so
 * that the two can be compared directly.
 */
const onDevice = () =>
  Object.fromEntries(
    client()
      .getStore('TaskDetailStore')
      .allRecords.map(({ data }) => [data.OrderNumber, data.Activities?.length]),
  );

/** Fulfilled when the server was asked for this last, and the screen is free. Without an answer more is still to come. */
const settled = (last: string, isAnswered = true) =>
  expect
    .poll(() => [asked.at(-1), client().masks.at(-1), client().TaskRefresh.isRunning], { timeout: 10_000 })
    .toEqual([last, '', !isAnswered]);

const hears = (event: string) => page.window.dispatchEvent(new Event(event));
const isDue = () => localStorage.getItem('orderDownloadDue') === 'true';

/** Downloads until the server stops answering, and starts the client anew. */
async function cutShortAt(request: string): Promise<void> {
  // A request that gets no answer stops the download at a known place. With "b/detailsonly", the
  // details of a have arrived by then and those of b have not.
  silentAt = request;
  await client().signIn();
  const messages = client().getStore('MessageLoStore');
  // Looks at the first message in the queue, or at the last request to serve if the queue is
  // empty, so the restart can't come before the download has got this far.
  await expect.poll(() => messages.first?.data.url ?? asked.at(-1)).toContain(request);
  // Awaited before the restart, so that the page isn't reloaded in the middle of the store's sync.
  await messages.sync();
  await page.restart();
  await client().started;
  // Lifted once the new client has started. Emptying asked then leaves the tests with just the
  // requests made after the restart.
  silentAt = undefined;
  asked.length = 0;
}

beforeEach(async () => {
  await emptyBrowserStorage();
  await desk.reset();
  // Activities are fetched in pages of 30, so 31 is the smallest number that needs a second page:
  // b takes "0/29" and "30/30", while a takes the single "0/0".
  onServer = { a: 1, b: 31 };
  states = {};
  asked = [];
  refusedAt = undefined;
  silentAt = undefined;
  isOutOfReach = false;
  cutAt = undefined;
  // The page opens last, on empty storage and a reset desk, with serve already in place for its
  // first request.
  page = await openClient('list', { prepare: serve });
});

afterEach(() => {
  vi.restoreAllMocks();
  page.close();
});

describe('a new session', () => {
  test('downloads every order and counts what is left, then follows the server', async () => {
    await client().signIn();
    await settled('b/activities/30/30');
    // Taking the texts out with splice leaves the array empty for the check further down. Two
    // orders give two steps of details, and three pages of activities (one for a, two for b) give
    // the countdown from 3.
    expect(client().masks.splice(0)).toEqual([
      '',
      'Updating your orders...',
      'Loading orders...',
      'Loading order details (2 left)...',
      'Loading order details (1 left)...',
      'Loading activities (3 left)...',
      'Loading activities (2 left)...',
      'Loading activities (1 left)...',
      '',
    ]);
    expect(onDevice()).toEqual(onServer);
    await expect.poll(isDue).toBe(false);

    // Each new order is waited for before the next is announced, so that every notice leads to a
    // download of its own.
    for (const order of ['c', 'd']) {
      onServer[order] = 1;
      await desk.notify('crew1', 'ORDER', order, 'ADD');
      await settled(`${order}/activities/0/0`);
    }
    // After the splice there is no last entry, so the next change to the page adds one empty text.
    // Nothing but that entry means that no mask was shown for these orders.
    expect(client().masks).toEqual(['']);
    expect(onDevice()).toEqual(onServer);
  });

  test('after one that was ended in its download asks for every order once', async () => {
    await cutShortAt('b/detailsonly');
    // With the stored session marked as logged off, the sign-in begins a new one. It therefore
    // starts from the list of orders instead of taking up the download at b.
    client().getStore('UserSessionStore').first!.set({ LoggedOn: false });
    await client().signIn();
    await settled('b/activities/30/30');
    expect(asked.slice(0, 4)).toEqual(['crew1/currentorders', 'a/detailsonly', 'b/detailsonly', 'a/activities/0/0']);
    // Six requests are the list, two details and three pages of activities. A seventh would mean
    // that something was fetched twice.
    expect([asked.length, onDevice()]).toEqual([6, onServer]);
  });

  test('without orders leaves the screen free', async () => {
    onServer = {};
    await client().signIn();
    // With an empty list there are no details to ask for, so the list stays the last request.
    await settled('crew1/currentorders');
    await expect.poll(isDue).toBe(false);
  });

  test.each([
    // What was read ahead is forgotten then.
    { title: 'loses the network', isNoticed: true, left: {} },
    { title: 'gets no answer any more', isNoticed: false, left: { a: 1, b: 30 } },
  ])('that $title leaves the crew with what it has, and goes on later', async ({ isNoticed, left }) => {
    // Matches the second page of b, "b/activities/30/30", but not the first, "b/activities/0/29".
    // If the client doesn't notice the loss, b is therefore left with 30 of its 31 activities.
    cutAt = 'b/activities/30';
    isCutNoticed = isNoticed;
    await client().signIn();
    // The refresh is expected to be still running here, although the screen is already free.
    await settled('b/activities/30/30', false);
    expect(onDevice()).toEqual(left);
    // The server has to be within reach before the event, as the client may send at once when it
    // hears it.
    isOutOfReach = false;
    hears('online');
    await expect.poll(onDevice).toEqual(onServer);
    await expect.poll(isDue).toBe(false);
  });
});

describe('a session that goes on', () => {
  test('takes up a download that was cut short, then asks what else there is', async () => {
    await cutShortAt('b/detailsonly');
    // The order is added during the break, so it can be found only through the list that is asked
    // for after the old download is done.
    onServer.c = 1;
    await client().signIn();
    await settled('c/activities/0/0');
    // The details of a had arrived before the restart, so they aren't asked for again. The rest of
    // the old download comes first, then the list, then the one order it adds.
    expect(asked).toEqual([
      'b/detailsonly',
      'a/activities/0/0',
      'b/activities/0/29',
      'b/activities/30/30',
      'crew1/currentorders',
      'c/detailsonly',
      'c/activities/0/0',
    ]);
    expect(client().masks).toEqual(['', 'Updating your orders...', '']);
    expect([onDevice(), client().TaskRefresh.isIncomplete]).toEqual([onServer, false]);
    await expect.poll(isDue).toBe(false);
  });

  // If the list itself was missing, everything is still to be fetched and the last page of b ends
  // it. If just that page was missing, it comes first and the list is asked for last.
  test.each([
    { missing: 'crew1/currentorders', last: 'b/activities/30/30' },
    { missing: 'b/activities/30', last: 'crew1/currentorders' },
  ])('covers nothing without the server, and fetches what is missing from $missing on afterwards', async (download) => {
    await cutShortAt(download.missing);
    isOutOfReach = true;
    await client().signIn();
    // The mask goes away although no request succeeded, so the crew can work with what is stored.
    await expect.poll(() => client().masks).toEqual(['', 'Updating your orders...', '']);
    // Both the running client and the mark in localStorage have to remember that the download
    // isn't finished, otherwise nothing would take it up later.
    expect([client().TaskRefresh.isIncomplete, isDue()]).toEqual([true, true]);
    isOutOfReach = false;
    hears('online');
    await settled(download.last);
    expect([onDevice(), client().TaskRefresh.isIncomplete]).toEqual([onServer, false]);
    await expect.poll(isDue).toBe(false);
  });

  test('sends nothing before its orders are back', async () => {
    await cutShortAt('b/activities/30');
    let restore = () => {};
    const { TaskPersist } = client();
    // Bound before the spy replaces the method, so that the mock can call the real one without
    // calling itself.
    const syncMemoryStore = TaskPersist.syncMemoryStore.bind(TaskPersist);
    const slow = vi.spyOn(TaskPersist, 'syncMemoryStore').mockImplementation(async () => {
      await new Promise<void>((resolve) => {
        // This is set synchronously within the call, so once the call has been counted, restore
        // really lets it go on.
        restore = resolve;
      });
      return syncMemoryStore();
    });
    await client().signIn();
    await expect.poll(() => slow.mock.calls.length).toBe(1);
    hears('online');
    // Gives a request that is sent too early time to show up. Without the pause the empty list
    // would prove nothing.
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(asked).toEqual([]);
    restore();
    await settled('crew1/currentorders');
    expect(onDevice()).toEqual(onServer);
  });
});

describe('a crew at work', () => {
  const LIST = '/ZVWeb/resources/users/crew1/notification';
  const activeOrder = () => client().getStore('CurrentOrderStateStore').getActiveOrderNumber();
  // Counts pulls of notices through the record of the back office, as asked doesn't contain them.
  const lists = async () => (await desk.requests()).filter(({ method, path }) => method === 'GET' && path === LIST);

  const notify = async (...news: string[]) => {
    // Sent one after the other, so that "a REM" is at the desk before "a ADD". An entry such as "a
    // ADD" splits into the order and the kind of notice.
    for (const entry of news) await desk.notify('crew1', 'ORDER', ...(entry.split(' ') as [string, string]));
  };

  test.each([{ news: ['a ADD'] }, { news: ['a REM', 'a ADD'] }])(
    'keeps what it has begun when $news from before the sign-in come late',
    async ({ news }) => {
      await notify(...news);
      // Holds the list of notices back, so that the crew can begin the order before the old news
      // about it arrives.
      await desk.fault({ method: 'GET', path: LIST, after: true, delay: 1500 });
      await client().signIn();
      await settled('b/activities/30/30');
      const { getStore, Task } = client();
      const order = Task.getOrderRecord('a')!;
      Task.onsite(order, false);
      getStore('TaskUpdateStore').add({ OrderNumber: 'a', ActivityNumber: '1', FormName: 'JobReport' });
      // The sign-in has already asked for the activities of a. Emptying the list makes the wait
      // below depend on the request that the late notices cause.
      asked.length = 0;
      await settled('a/activities/0/0');
      // Compares the record by identity: the order has to be updated in place, since replacing it
      // would lose the state onsite.
      expect([Task.getOrderRecord('a') === order, activeOrder(), order.data.MyOrderState!.name]).toEqual([
        true,
        'a',
        'onsite',
      ]);
      expect(getStore('TaskUpdateStore').count).toBe(1);
    },
  );

  test('gets a completed order that the desk gives to it again as a new one, without its forms', async () => {
    await client().signIn();
    await settled('b/activities/30/30');
    // Waits for the pull that belongs to the sign-in, so that it can't pick up the notices sent
    // later.
    await expect.poll(async () => (await lists()).length).toBe(1);
    const { getStore, Task } = client();
    const order = Task.getOrderRecord('a')!;
    const form = { OrderNumber: 'a', ActivityNumber: '1', FormName: 'JobReport' };
    const forms = [getStore('TaskUpdateStore'), getStore('SubmittedUpdateStore')];
    for (const store of forms) store.add(form);
    order.set({ MyOrderState: Task.ORDER_STATE.COMPLETED });
    // Both notices are sent while the client believes it is off line, so that it finds the removal
    // and the new order waiting together.
    hears('offline');
    await notify('a REM', 'a ADD');
    hears('online');
    client().NotificationHandler.retrieveNotification(true, false);
    await settled('a/activities/0/0');
    expect(forms.map((store) => store.getAllCount())).toEqual([0, 0]);
    // Here the record must be another object, in the state of a new order. That is the opposite of
    // the test above, where the order was begun but not completed.
    expect([Task.getOrderRecord('a') === order, Task.getOrderRecordState('a')!.name]).toEqual([false, 'dispatched']);
  });

  // Both cases have the same notice for b and the same local step for a. What the server says
  // about b when it is fetched again decides which of the two is active.
  test.each([
    { server: '1', active: 'a' },
    { server: '3', active: 'b' },
  ])('is on its way to $active after an outage where the server has the other order in state $server', async (now) => {
    await client().signIn();
    await settled('b/activities/30/30');
    await expect.poll(async () => (await lists()).length).toBe(1);
    // Setting the variable makes requests fail, and the event tells the client. Both are needed
    // for an outage that it knows of.
    isOutOfReach = true;
    hears('offline');
    await notify('b ENR');
    client().Task.enroute(client().Task.getOrderRecord('a')!);
    states.b = now.server;
    // The download at sign-in ended with the same request that is awaited below, so the old entry
    // would end that wait too early.
    asked.length = 0;
    isOutOfReach = false;
    hears('online');
    client().NotificationHandler.retrieveNotification(true, false);
    await settled('b/activities/30/30');
    expect(activeOrder()).toBe(now.active);
  });

  test('is not kept from it by an order that can not be had, whenever the network returns', async () => {
    refusedAt = 'b/detailsonly';
    await client().signIn();
    await settled('a/activities/0/0');
    const { masks } = client();
    const { length } = masks;
    // Runs twice, to show that a failed attempt doesn't use up the next one. Only the list and b
    // are asked for, as a is already on the device.
    for (let count = 0; count < 2; count++) {
      asked.length = 0;
      hears('offline');
      hears('online');
      await expect.poll(() => asked).toEqual(['crew1/currentorders', 'b/detailsonly']);
      // The next outage must not begin while this refresh is still running.
      await expect.poll(() => client().TaskRefresh.isRunning).toBe(false);
    }
    refusedAt = undefined;
    hears('offline');
    hears('online');
    await expect.poll(onDevice).toEqual(onServer);
    // Downloads that start when the network returns leave the screen free, whether they fail or
    // succeed.
    expect(masks.slice(length)).toEqual([]);
  });

  test('asks by hand for all orders the first time, then for notices', async () => {
    await client().signIn();
    await settled('b/activities/30/30');
    await expect.poll(async () => (await lists()).length).toBe(1);
    const { app, masks } = client();
    const { length } = masks;
    // The sign-in has made the first pull, so two taps bring the count to 2 and then 3.
    for (const count of [2, 3]) {
      app.getController('TaskController')!.onRefreshJobList();
      await expect.poll(async () => (await lists()).length).toBe(count);
    }
    expect(masks).toHaveLength(length);
    // One list of orders comes from the sign-in and one from the first tap. The second tap adds
    // none, as it pulls notices only.
    expect(asked.filter((path) => path.startsWith('crew1'))).toHaveLength(2);
  });

  test('gets one list for each call from a server that refuses every acknowledgement', async () => {
    // Notices are acknowledged with DELETE. As that fails throughout the test, old notices stay on
    // the server and could tempt the client to pull again and again.
    await desk.fault({ method: 'DELETE', path: LIST, status: 500, times: 100 });
    await client().signIn();
    await settled('b/activities/30/30');
    await expect.poll(async () => (await lists()).length).toBe(1);
    for (const count of [2, 3]) {
      asked.length = 0;
      await notify('a MOD');
      await settled('a/activities/0/0');
      // Leaves time for a surplus pull to reach the server before the pulls are counted.
      await new Promise((resolve) => setTimeout(resolve, 300));
      expect([(await lists()).length, client().masks.at(-1)]).toEqual([count, '']);
    }
  });
});
