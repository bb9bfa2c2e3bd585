import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { Desk } from '../backoffice/Desk';
import { openClient } from '../support/openClient';

const LIST = '/ZVWeb/resources/users/crew1/notification';
const ORDERS = '/ZVWeb/resources/orders/';

const desk = new Desk(location.origin);
let page: Awaited<ReturnType<typeof openClient<'notices'>>>;

const client = () => page.window.client;
const held = () => client().orders.allRecords.map(({ data }) => data.OrderNumber);
const pull = (isRefresh = false) => client().NotificationHandler.retrieveNotification(true, isRefresh);

/** What the server was asked for: "GET" and "DELETE" of the list, and the numbers of orders. */
async function asked(): Promise<string[]> {
  const requests = await desk.requests();
  return requests.map(({ method, path }) => (path.startsWith(ORDERS) ? path.split('/')[4]! : method));
}

const acknowledged = async () => {
  const requests = await desk.requests();
  return requests.filter(({ method }) => method === 'DELETE').map(({ body }) => body.Notifications.Notification);
};

/** Notifies of orders, "ADD 1", or of something else, "FORCELOGOFF crew1". */
async function notify(...entries: string[]): Promise<void> {
  for (const entry of entries) {
    const [what, key] = entry.split(' ') as [string, string];
    if (what.length === 3) await desk.notify('crew1', 'ORDER', key, what);
    else await desk.notify('crew1', what, key);
  }
}

/** The next requests of this kind are answered so. */
const answer = (method: string, status: number, body?: unknown) => desk.fault({ method, path: LIST, status, body });

async function restart(): Promise<void> {
  await page.restart();
  await client().restored;
}

beforeEach(async () => {
  await new Promise((done) => {
    const request = indexedDB.deleteDatabase('MobileDB');
    request.onsuccess = request.onerror = done;
  });
  await desk.reset();
  await desk.fault({ path: ORDERS, status: 200, body: {}, times: 1000 });
  page = await openClient('notices');
  await client().restored;
  client().orders.add([{ OrderNumber: '1' }, { OrderNumber: '2' }]);
  await client().TaskPersist.flush();
});

afterEach(() => {
  vi.restoreAllMocks();
  page.close();
});

test('a list is acted on, then acknowledged as it came, then the orders are fetched', async () => {
  await notify('REM 1', 'MOD 2', 'ADD 3');
  pull();
  await expect.poll(asked).toEqual(['GET', 'DELETE', '2', '3']);
  const entries = ['REM', 'MOD', 'ADD'].map((Action, index) => ({
    NotificationID: expect.any(String),
    Type: 'ORDER',
    Action,
    CorrelationKey: String(index + 1),
  }));
  expect(await acknowledged()).toEqual([entries]);
  expect(held()).toEqual(['2']);
  expect(client().Task.orderDetailRequestCount).toBe(2);
  expect(client().NotificationHandler.retrieveNotificationInProgress).toBe(false);
  expect(client().heard).toEqual(['banner', 'list', 'banner', 'list', 'banner', 'list']);
});

test('what comes while a list is handled is pulled after it', async () => {
  await desk.fault({ method: 'DELETE', path: LIST, delay: 300 });
  await notify('REM 1');
  pull(true);
  await expect.poll(asked).toEqual(['GET', 'DELETE']);
  pull(true);
  await notify('REM 2');
  await expect.poll(asked).toEqual(['GET', 'DELETE', 'GET', 'DELETE', 'GET']);
  expect(held()).toEqual([]);
});

test('a call that comes while an empty list is on its way is not lost', async () => {
  await desk.fault({ method: 'GET', path: LIST, after: true, delay: 300 });
  pull(true);
  await expect.poll(asked).toEqual(['GET']);
  await notify('REM 1');
  pull();
  await expect.poll(asked).toEqual(['GET', 'GET', 'DELETE', 'GET']);
  expect(held()).toEqual(['2']);
});

test.for([
  { entries: ['MOD 1', 'MOD 1'], fetched: [['1', true]], left: ['1', '2'] },
  { entries: ['MOD 1', 'ADD 1', 'MOD 1'], fetched: [['1', false]], left: ['1', '2'] },
  { entries: ['MOD 1', 'REM 1', 'MOD 2'], fetched: [['2', true]], left: ['2'] },
  { entries: ['REM 1', 'ADD 1'], fetched: [['1', false]], left: ['2'] },
])('$entries fetch each order once, and none that was withdrawn', async ({ entries, fetched, left }) => {
  const loadTaskDetails = vi.spyOn(client().Task, 'loadTaskDetails');
  await notify(...entries);
  await pull(true);
  expect([loadTaskDetails.mock.calls, held()]).toEqual([fetched, left]);
});

describe('a client that ends', () => {
  test('before the orders are stored gets the same list again', async () => {
    vi.spyOn(client().TaskPersist, 'flush').mockReturnValue(new Promise(() => {}));
    await notify('REM 1', 'MOD 2');
    pull();
    await expect.poll(held).toEqual(['2']);
    await restart();
    await pull(true);
    await expect.poll(asked).toEqual(['GET', 'GET', 'DELETE', '2']);
    expect(held()).toEqual(['2']);
  });

  test('before the acknowledgement has arrived sends it, and fetches the orders, before it pulls again', async () => {
    await answer('DELETE', 503);
    await notify('REM 1', 'MOD 2');
    pull();
    await expect.poll(asked).toEqual(['GET', 'DELETE']);
    await restart();
    await pull(true);
    client().Comm.restartTimer();
    await expect.poll(asked).toEqual(['GET', 'DELETE', 'DELETE', '2', 'GET']);
    expect(held()).toEqual(['2']);
  });

  test('while a pull waits for the network adds no second one', async () => {
    await notify('REM 1');
    client().Comm.setNetworkConnectivity(false);
    pull();
    await restart();
    pull();
    client().Comm.restartTimer();
    await expect.poll(asked).toEqual(['GET', 'DELETE', 'GET']);
    expect(held()).toEqual(['2']);
  });
});

test("when the device can't store the orders, nothing is acknowledged or fetched until the next pull", async () => {
  const flush = vi.spyOn(client().TaskPersist, 'flush').mockResolvedValue(false);
  await notify('REM 1', 'MOD 2');
  await pull(true);
  expect(client().Task.orderDetailRequestCount).toBe(0);
  flush.mockRestore();
  await pull(true);
  await expect.poll(asked).toEqual(['GET', 'GET', 'DELETE', '2']);
});

test('a list that comes while orders are downloaded waits until that is done', async () => {
  await notify('REM 1');
  pull();
  client().Task.activityDetailRequestCount = 1;
  await expect.poll(asked).toEqual(['GET']);
  pull();
  client().Task.activityDetailRequestCount = 0;
  await expect.poll(() => client().NotificationHandler.retrieveNotificationInProgress).toBe(false);
  expect(held()).toEqual(['1', '2']);
  pull();
  await expect.poll(asked).toEqual(['GET', 'GET', 'DELETE', 'GET']);
  expect(held()).toEqual(['2']);
});

test('an acknowledgement that the server refuses ends the pull, and the repeated list spares what orders hold', async () => {
  const { Task } = client();
  const loadTaskDetails = vi.spyOn(Task, 'loadTaskDetails');
  await answer('DELETE', 500);
  await notify('ADD 1');
  pull();
  await expect.poll(asked).toEqual(['GET', 'DELETE', '1']);
  Task.orderDetailRequestCount = 0;
  await pull(true);
  expect(loadTaskDetails.mock.calls).toEqual([
    ['1', false],
    ['1', true],
  ]);
});

test('only the user who is named has to go, and what follows is acknowledged unread', async () => {
  await notify('FORCELOGOFF crew2', 'REM 1', 'HOSTRESPONSE 5', 'FORCELOGOFF CREW1', 'REM 2');
  pull();
  await expect.poll(asked).toEqual(['GET', 'DELETE', 'GET']);
  expect([client().heard, held()]).toEqual([['banner', 'list', 'log-off'], ['2']]);
  expect((await acknowledged())[0]).toHaveLength(5);
});

test.for([
  { title: 'no JSON', body: 'none' },
  { title: 'no list', body: {} },
  { title: 'a single entry', body: { Notifications: { Notification: { Type: 'ORDER' } } } },
])('an answer with $title ends the pull, and the next one works', async ({ body }) => {
  await answer('GET', 200, body);
  await pull(true);
  await pull(true);
  expect(await asked()).toEqual(['GET', 'GET']);
});
