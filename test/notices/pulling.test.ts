/*
 * Lets a client in a page of its own pull lists of notices from a test server, and checks the
 * sequence of requests. The usual path is a GET of the list, a change of the orders in memory,
 * their storing, a DELETE as acknowledgement, the fetching of orders, and another GET that finds
 * the list empty. Faults set on the desk delay, refuse or replace single answers, and restarts end
 * the client between two of these steps. Each test begins with orders 1 and 2 stored.
 */
import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { Desk } from '../backoffice/Desk';
import { openClient } from '../support/openClient';

const LIST = '/ZVWeb/resources/users/crew1/notification';
const ORDERS = '/ZVWeb/resources/orders/';

const desk = new Desk(location.origin);
let page: Awaited<ReturnType<typeof openClient<'notices'>>>;

/**
 * Read anew at each use, because a restart puts another client into the page's window.
 */
const client = () => page.window.client;
const held = () => client().orders.allRecords.map(({ data }) => data.OrderNumber);
const pull = (isRefresh = false) => client().NotificationHandler.retrieveNotification(true, isRefresh);

/** What the server was asked for: "GET" and "DELETE" of the list, and the numbers of orders. */
async function asked(): Promise<string[]> {
  const requests = await desk.requests();
  // The path `/ZVWeb/resources/orders/3` splits into an empty part, `ZVWeb`, `resources`, `orders`
  // and `3`, so index 4 is the number. Requests for steps or host responses have other paths and
  // show up as plain "GET".
  return requests.map(({ method, path }) => (path.startsWith(ORDERS) ? path.split('/')[4]! : method));
}

/**
 * Gives one array of entries for each DELETE, so a repeated acknowledgement appears as a second
 * array.
 */
const acknowledged = async () => {
  const requests = await desk.requests();
  return requests.filter(({ method }) => method === 'DELETE').map(({ body }) => body.Notifications.Notification);
};

/** Notifies of orders, "ADD 1", or of something else, "FORCELOGOFF crew1". */
async function notify(...entries: string[]): Promise<void> {
  for (const entry of entries) {
    const [what, key] = entry.split(' ') as [string, string];
    // Three letters mean an action on an order, as in "REM 1". Longer words are types of their own
    // and have no action.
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

// The database has to go before the page opens it. A connection that is still open would hold up
// the deletion, which is why each test closes its page.
beforeEach(async () => {
  await new Promise((done) => {
    const request = indexedDB.deleteDatabase('MobileDB');
    request.onsuccess = request.onerror = done;
  });
  await desk.reset();
  // Orders are answered with an empty object, so a fetch is recorded but adds nothing: after ADD 3
  // the client still holds only order 2.
  await desk.fault({ path: ORDERS, status: 200, body: {}, times: 1000 });
  page = await openClient('notices');
  await client().restored;
  client().orders.add([{ OrderNumber: '1' }, { OrderNumber: '2' }]);
  // A test that restarts the client relies on both orders being in the database by now.
  await client().TaskPersist.flush();
});

afterEach(() => {
  vi.restoreAllMocks();
  page.close();
});

test('a list is acted on, then acknowledged as it came, then the orders are fetched', async () => {
  await notify('REM 1', 'MOD 2', 'ADD 3');
  pull();
  // The last GET is the pull that follows each acknowledged list; it finds nothing, and the
  // sequence ends.
  await expect.poll(asked).toEqual(['GET', 'DELETE', '2', '3', 'GET']);
  const entries = ['REM', 'MOD', 'ADD'].map((Action, index) => ({
    NotificationID: expect.any(String),
    Type: 'ORDER',
    Action,
    CorrelationKey: String(index + 1),
  }));
  expect(await acknowledged()).toEqual([entries]);
  expect(held()).toEqual(['2']);
  expect(client().heard).toEqual(['banner', 'list', 'banner', 'list', 'banner', 'list']);
});

test('a step is fetched once, and only by a device that has a switching order on its list', async () => {
  const steps = async () =>
    (await desk.requests()).flatMap(({ path }) => /switchingorders\/(.*)\/stepdetails/.exec(path)?.[1] ?? []);
  const [a, b] = ['SWITCHING SO-2417-01', 'SWITCHING SO-2417-02'];
  await notify(a);
  pull();
  // Without a switching order on the device the notice is acknowledged, but no step is requested.
  await expect.poll(asked).toEqual(['GET', 'DELETE', 'GET']);
  client().orders.add({ OrderNumber: 'SO-2417-03', OrderClass: '3', WorkOrderNumber: 'SO-2417' });
  // Step `a` is named twice in one list and must lead to a single request.
  await notify(a, b, a);
  pull();
  await expect.poll(steps).toEqual(['SO-2417-01', 'SO-2417-02']);
});

test('what the host says is fetched behind its order, and each response brings a banner', async () => {
  const { heard } = client();
  await notify('MOD 2');
  for (const OrderNumber of ['2', undefined]) await desk.respond('crew1', { OrderNumber });
  pull();
  const fetched = async () =>
    (await desk.requests()).map(({ path }) => /(?:orders|host)\/(\w+)/.exec(path)?.[1]).filter(Boolean);
  await expect.poll(fetched).toEqual(['2', 'response', 'response']);
  // The first two entries are the banner and the list update for MOD 2; what follows comes from
  // the two host responses.
  await expect.poll(() => heard.slice(2)).toEqual(['banner', 'banner']);
});

test('of an order that was taken and given back at once, the server learns again how far the crew is', async () => {
  const { Comm, orders } = client();
  const { DISPATCHED, ENROUTE, ONSITE } = ORDER_STATE;
  const states = { 3: DISPATCHED, 4: ENROUTE, 5: ONSITE, 6: ONSITE };
  for (const [OrderNumber, MyOrderState] of Object.entries(states)) orders.add({ OrderNumber, MyOrderState });
  // The queue is held so that the Onsite message of order 6 still waits when the notices are
  // handled. The pull gets its list all the same, as the leading GET shows.
  const sendAgain = Comm.holdQueue();
  Comm.queuePutRequest(`${location.origin}${ORDERS}6/state`, '{"Onsite":{}}');
  await notify(...Object.keys(states).flatMap((order) => [`REM ${order}`, `ADD ${order}`]));
  await pull(true);
  sendAgain();
  Comm.restartTimer();
  const told = async () =>
    (await desk.requests()).map(({ method, path, body }) =>
      method === 'PUT' ? `${path.split('/')[4]} ${Object.keys(body)[0]}` : method,
    );
  await expect
    .poll(told)
    .toEqual(['GET', '6 Onsite', 'DELETE', '4 Enroute', '5 Onsite', 'GET', 'GET', 'GET', 'GET', 'GET']);
});

test('what comes while a list is handled is pulled after it', async () => {
  // The delay keeps the first list in progress. The second call falls into it and sends no GET of
  // its own until the DELETE is answered, by which time REM 2 is on the server.
  await desk.fault({ method: 'DELETE', path: LIST, delay: 2000 });
  await notify('REM 1');
  pull(true);
  await expect.poll(asked).toEqual(['GET', 'DELETE']);
  pull(true);
  await notify('REM 2');
  await expect.poll(asked).toEqual(['GET', 'DELETE', 'GET', 'DELETE', 'GET']);
  expect(held()).toEqual([]);
});

test('a call that comes while an acknowledgement is being refused is not lost', async () => {
  // The refused DELETE leaves the list on the server. The plain call made meanwhile has to lead to
  // another GET, which brings REM 1 again, and this time the acknowledgement is taken.
  await desk.fault({ method: 'DELETE', path: LIST, status: 500, delay: 2000 });
  await notify('REM 1');
  pull(true);
  await expect.poll(asked).toEqual(['GET', 'DELETE']);
  pull();
  await expect.poll(asked).toEqual(['GET', 'DELETE', 'GET', 'DELETE', 'GET']);
});

test('an acknowledgement that something in front of the server accepts is repeated once, and then with the next call', async () => {
  // The status 200 comes from the fault and not from the list itself, so MOD 2 stays on the server
  // twice. Without a limit the client would pull, acknowledge and fetch the same order forever.
  await desk.fault({ method: 'DELETE', path: LIST, status: 200, times: 2 });
  await notify('MOD 2');
  pull();
  const once = ['GET', 'DELETE', '2'];
  await expect.poll(asked).toEqual([...once, ...once]);
  // Another pull would follow at once.
  await new Promise((done) => setTimeout(done, 500));
  expect(await asked()).toEqual([...once, ...once]);
  pull();
  // The third DELETE reaches the server, so this round ends with a GET of an empty list.
  await expect.poll(asked).toEqual([...once, ...once, ...once, 'GET']);
});

test('a call that comes while an empty list is on its way is not lost', async () => {
  // The answer is made before the delay, so it is still the empty list although REM 1 arrives
  // while it is on its way.
  await desk.fault({ method: 'GET', path: LIST, after: true, delay: 2000 });
  pull(true);
  await expect.poll(asked).toEqual(['GET']);
  await notify('REM 1');
  pull();
  await expect.poll(asked).toEqual(['GET', 'GET', 'DELETE', 'GET']);
  expect(held()).toEqual(['2']);
});

describe('a client that ends', () => {
  test('before the orders are stored gets the same list again', async () => {
    // Storing never ends, so no acknowledgement goes out although order 1 is already gone from
    // memory. The restarted page has its own `TaskPersist` without this spy, so the second attempt
    // gets through.
    vi.spyOn(client().TaskPersist, 'flush').mockReturnValue(new Promise(() => {}));
    await notify('REM 1', 'MOD 2');
    pull();
    await expect.poll(held).toEqual(['2']);
    await restart();
    await pull(true);
    await expect.poll(asked).toEqual(['GET', 'GET', 'DELETE', '2', 'GET']);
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
    // The acknowledgement was stored with the queue. After the restart it goes first, then the
    // fetch of order 2, and only then a new GET, so the list is not handled twice.
    await expect.poll(asked).toEqual(['GET', 'DELETE', 'DELETE', '2', 'GET']);
    expect(held()).toEqual(['2']);
  });

  test('while a pull waits for the network adds no second one', async () => {
    await notify('REM 1');
    // Without a network the pull stays in the queue and survives the restart. The second call
    // finds it there, so a single GET goes out before the DELETE.
    client().Comm.setNetworkConnectivity(false);
    pull();
    await restart();
    pull();
    client().Comm.restartTimer();
    await expect.poll(asked).toEqual(['GET', 'DELETE', 'GET']);
    expect(held()).toEqual(['2']);
  });
});

describe('a full device', () => {
  let makeRoom: () => void;
  /** A write that is under way when there is room still fails. */
  const askedSince = () => {
    client().database.tryAgain();
    return asked();
  };

  // Runs after the outer setup, so orders 1 and 2 are stored before writing begins to fail.
  beforeEach(() => {
    // The page has its own `IDBTransaction`, so a spy on that of the test's window would not touch
    // the client.
    const { prototype } = page.window.IDBTransaction;
    const commit = vi.spyOn(prototype, 'commit').mockImplementation(function (this: IDBTransaction) {
      this.abort();
    });
    makeRoom = () => commit.mockRestore();
  });

  test('acts on each notice once, and acknowledges all when there is room again', async () => {
    await notify('REM 1', 'MOD 2');
    await pull(true);
    // The second GET brings the same two notices, since nothing was acknowledged, but order 2 is
    // not fetched again.
    await expect.poll(asked).toEqual(['GET', '2', 'GET']);
    expect(held()).toEqual(['2']);
    await notify('ADD 3');
    await pull(true);
    await expect.poll(asked).toEqual(['GET', '2', 'GET', 'GET', '3', 'GET']);
    makeRoom();
    await expect.poll(askedSince).toEqual(['GET', '2', 'GET', 'GET', '3', 'GET', 'GET', 'DELETE', 'GET']);
    // REM 1, MOD 2 and ADD 3 are acknowledged together, though they came in different pulls.
    expect((await acknowledged())[0]).toHaveLength(3);
  });

  test('does not send its user away once more at the next sign-in', async () => {
    await notify('REM 1', 'FORCELOGOFF crew1');
    await pull(true);
    // The DELETE goes out even though nothing can be stored; otherwise the same notice would be
    // waiting at the next sign-in.
    await expect.poll(asked).toEqual(['GET', 'DELETE', 'GET']);
  });
});

test('a list that comes while orders are downloaded is pulled again after that', async () => {
  await desk.fault({ method: 'GET', path: LIST, after: true, delay: 2000 });
  await notify('REM 1');
  pull(true);
  await expect.poll(asked).toEqual(['GET']);
  // The held queue keeps the download of order 3 unfinished until the delayed list has arrived.
  const sendAgain = client().Comm.holdQueue();
  client().TaskRefresh.fetch(['3']);
  await expect.poll(() => client().NotificationHandler.retrieveNotificationInProgress).toBe(false);
  // The list was dropped without effect: order 1 is still there, and no DELETE was sent.
  expect(held()).toEqual(['1', '2']);
  sendAgain();
  client().Comm.restartTimer();
  await expect.poll(asked).toEqual(['GET', '3', 'GET', 'DELETE', 'GET']);
  expect(held()).toEqual(['2']);
});

test('an order that a list names is asked for again, though an answer about it waits already', async () => {
  // The slow answer for order 1 is set up ahead of the general one, whose path covers order 1 as
  // well.
  await desk.liftFaults();
  await desk.fault({ path: `${ORDERS}1`, status: 200, body: {}, delay: 500 });
  await desk.fault({ path: ORDERS, status: 200, body: {}, times: 1000 });
  // Stands in for the storing between handling the list and acknowledging it. Both orders are
  // requested in this gap, yet order 2 must be asked for once more after the DELETE, because the
  // earlier answer may be older than the notice.
  vi.spyOn(client().TaskPersist, 'flush').mockImplementationOnce(async () => {
    client().TaskRefresh.fetch(['1', '2']);
    await expect.poll(asked).toEqual(['GET', '1', '2']);
    return true;
  });
  await notify('MOD 2');
  pull(true);
  await expect.poll(asked).toEqual(['GET', '1', '2', 'DELETE', '2', 'GET']);
});

test('only the user who is named has to go, and what follows is acknowledged unread', async () => {
  await notify('FORCELOGOFF crew2', 'REM 1', 'HOSTRESPONSE 5', 'FORCELOGOFF CREW1', 'REM 2');
  pull();
  await expect.poll(asked).toEqual(['GET', 'DELETE', 'GET', 'GET']);
  // The name is matched regardless of case, so `CREW1` ends the session while `crew2` does not.
  // REM 1 came before that and takes effect; REM 2 came after it, so order 2 stays.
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
  // No DELETE follows an answer that can't be read, and the second GET shows that the failed pull
  // did not stay marked as in progress.
  expect(await asked()).toEqual(['GET', 'GET']);
});
