/*
 * Checks that orders in memory and their rows in the browser's IndexedDB stay in step through
 * changes, restarts, failures and purges. A test changes the order store, has TaskPersist write
 * with flush, and then reads the table through a LocalDatabase of its own, so that the mirror does
 * not vouch for itself. Failures are set off by spies on the IndexedDB prototypes, which are
 * shared by everything on the page and so must be restored after each test. TaskPersist is started
 * once, while the stores are made anew for each test and again by a restart within one.
 */
import { app } from 'Mobile/app';
import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { openClient } from '../support/openClient';
import { expectError } from '../support/setup';
import { startOrders } from './orders';

/**
 * Besides opening the table, this name lets a broken operation tell the orders' table from others.
 */
const TABLE = 'TaskDetailPersistModel';
const { DISPATCHED, ENROUTE, ONSITE } = ORDER_STATE;

let orders: ReturnType<typeof startOrders>;

beforeAll(() => TaskPersist.start());

// The table is emptied before the new stores begin to be mirrored, so each test starts with no
// order on either side.
beforeEach(async () => {
  await TaskPersist.purgeAllPersistData();
  orders = startOrders();
});

// A spy left in place would also break the purge that prepares the next test.
afterEach(() => vi.restoreAllMocks());

async function keptRows(): Promise<{ key: string; data: string }[]> {
  return (await new LocalDatabase().open()).getAll(TABLE);
}

/** The kept orders with their job codes, "a1 b2". */
async function kept(): Promise<string> {
  // IndexedDB gives rows in the order of their keys, so the result does not depend on the order of
  // writing. An order with no job code, or null, gives its bare key: a with "3" and b without one
  // become "a3 b", and an empty table gives an empty string. A row that is not valid JSON makes
  // this throw.
  const rows = await keptRows();
  return rows.map(({ key, data }) => key + (JSON.parse(data).JobCode ?? '')).join(' ');
}

/** Puts rows into the table behind the mirror's back. */
async function keep(...rows: { key: string; data: string }[]): Promise<void> {
  await new LocalDatabase({ table: TABLE }).write((table) => {
    for (const row of rows) table.put(row);
  });
}

/** Makes the next calls of a database operation on the orders fail. */
function breakNext(operation: 'getAll' | 'getAllKeys' | 'clear', times = 1): void {
  const work: () => any = IDBObjectStore.prototype[operation];
  vi.spyOn(IDBObjectStore.prototype, operation).mockImplementation(function (this: IDBObjectStore) {
    // The count goes down only for the orders' table, because the name is compared first. With
    // times at 1, the first call finds 1 and throws, the second finds 0 and does the real work.
    if (this.name === TABLE && times-- > 0) throw new Error('broken');
    return work.call(this);
  });
}

/** Cuts the next write off when everything was handed to the database and nothing is committed. */
function cutNextWrite(): void {
  // Aborting in place of the commit rolls back everything in the transaction, not just the last
  // request. Only one commit is caught; the one after it is real again.
  vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementationOnce(function (this: IDBTransaction) {
    this.abort();
  });
}

describe('an order that changes', () => {
  test('is kept once it has been quiet for half a second, with all others in one write', async () => {
    // Only the two functions that the waiting needs are faked, the rest of the clock stays real.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const commit = vi.spyOn(IDBTransaction.prototype, 'commit');
    orders.add([{ OrderNumber: 'a' }, { OrderNumber: 'b' }]);
    // The changes come at 400, 800 and 1200 ms, each before half a second of quiet is over, so
    // each starts the wait afresh. Nothing may be written by 1699 ms, and the one commit is due at
    // 1700 ms.
    for (const JobCode of ['1', '2', '3']) {
      vi.advanceTimersByTime(400);
      orders.getById('a')!.set({ JobCode });
    }
    vi.advanceTimersByTime(499);
    expect(commit).not.toHaveBeenCalled();
    // The asynchronous form also lets promises run on, which the write may need before it gets to
    // its commit.
    await vi.advanceTimersByTimeAsync(1);
    expect(commit).toHaveBeenCalledOnce();
    vi.useRealTimers();
    expect(await kept()).toBe('a3 b');
  });

  // Both give a function instead of acting at once, because the table of cases is built before any
  // test has its order store.
  const put = (OrderNumber: string, JobCode: string) => () => orders.add({ OrderNumber, JobCode });
  const remove = (orderNumber: string) => () => orders.removeAllRecords([orderNumber]);

  // In each case "a1" is already in the table. The steps then run without a pause between them, so
  // a single flush has to settle them all: b put and removed leaves "a1", and a removed and put
  // back with "2" leaves "a2".
  test.each([
    { does: 'comes and goes', steps: [put('b', '1'), remove('b')], is: 'a1' },
    { does: 'goes and comes back', steps: [remove('a'), put('a', '2')], is: 'a2' },
    { does: 'is replaced', steps: [put('a', '2')], is: 'a2' },
    { does: 'is replaced and goes', steps: [put('a', '2'), remove('a')], is: '' },
  ])('ends up as the store has it when it $does at a stretch', async ({ steps, is }) => {
    orders.add({ OrderNumber: 'a', JobCode: '1' });
    await TaskPersist.flush();
    for (const step of steps) step();
    await TaskPersist.flush();
    expect(await kept()).toBe(is);
  });

  test('is written again when it changes while its write is under way', async () => {
    orders.add({ OrderNumber: 'a', JobCode: '1' });
    const first = TaskPersist.flush();
    // This single turn lets the flush take up the value "1" before the order changes. The change
    // to "2" must then neither slip into the running write nor be lost when that write succeeds:
    // it stays pending for the second flush.
    await null;
    orders.first!.set({ JobCode: '2' });
    await first;
    expect(await kept()).toBe('a1');
    await TaskPersist.flush();
    expect(await kept()).toBe('a2');
  });

  test('waits for the next write when one fails', async () => {
    expectError('Not stored yet: changes of TaskPersist');
    orders.add({ OrderNumber: 'a' });
    cutNextWrite();
    // A failed write resolves to false instead of rejecting. Its changes stay pending, so the next
    // flush writes a along with b.
    expect(await TaskPersist.flush()).toBe(false);
    orders.add({ OrderNumber: 'b' });
    expect(await TaskPersist.flush()).toBe(true);
    expect(await kept()).toBe('a b');
  });

  test('is kept beside one that has no number', async () => {
    expectError('Error Adding: DataError');
    // Without a number there is no valid key, and IndexedDB refuses that row with a DataError. The
    // refusal must not take b down with it, although both wait for the same flush.
    orders.add([{ JobCode: '1' }, { OrderNumber: 'b' }]);
    await TaskPersist.flush();
    expect(await kept()).toBe('b');
  });

  test('is kept when the page is loaded anew at that moment', async () => {
    const { window, restart, close } = await openClient('mirror');
    // The client is looked up on the window at each call, since a page that is loaded anew puts
    // another one there.
    const restored = async () => {
      await window.client.restored;
      return window.client.orders;
    };
    (await restored()).add([{ OrderNumber: 'a' }, { OrderNumber: 'b' }]);
    await restart();
    const theirs = await restored();
    // Neither change is flushed or given its half second, so both are still pending when the page
    // goes.
    theirs.getById('a')!.set({ JobCode: '2' });
    theirs.removeAllRecords(['b']);
    // Whoever hears of the end last can still change something.
    const { forms } = window.client;
    window.document.addEventListener('visibilitychange', () => {
      theirs.add({ OrderNumber: 'c' });
      forms.add({ OrderNumber: 'c', FormName: 'PoleCheck', IsDraft: true });
    });
    // On a busy machine the next page can read before the last one's changes have reached the database.
    await vi.waitFor(async () => {
      // Each attempt loads the page once more and reads again what the first one left behind. The
      // later pages change nothing, so repeating this cannot produce the expected rows by itself.
      await restart();
      await window.client.forms.load();
      expect(window.client.forms.records.map(({ data }) => data)).toMatchObject([{ OrderNumber: 'c', IsDraft: true }]);
      expect((await restored()).records.map(({ data }) => data)).toMatchObject([
        { OrderNumber: 'a', JobCode: '2' },
        { OrderNumber: 'c' },
      ]);
    }, 60_000);
    close();
  });
});

test('an order goes together with the message about it, or not at all', async () => {
  expectError('Not stored yet: changes of TaskPersist, SubmittedUpdateStore');
  orders.add({ OrderNumber: 'a' });
  await TaskPersist.flush();
  cutNextWrite();
  orders.removeAllRecords(['a']);
  // The flush is not awaited yet: the message is added while it is under way, and the cut then
  // hits both. The order therefore stays in the table, as its message was not stored either.
  const flushed = TaskPersist.flush();
  const messages = getStore('SubmittedUpdateStore');
  messages.add({ OrderNumber: 'a' });
  expect(await flushed).toBe(false);
  expect(await kept()).toBe('a');
  // Storing the message also carries out the pending removal of the order, without another flush
  // of TaskPersist.
  expect(await messages.sync()).toBe(true);
  expect(await kept()).toBe('');
});

describe('emptying the order store', () => {
  // Leaves a in the table and b still waiting to be written, so emptying has to deal with both
  // kinds.
  beforeEach(async () => {
    orders.add({ OrderNumber: 'a' });
    await TaskPersist.flush();
    orders.add({ OrderNumber: 'b' });
  });

  test('empties the table at once, and what waited is forgotten', async () => {
    // No flush follows before the table is read. The later flush for c would bring b back if its
    // pending change had survived.
    orders.removeAll();
    expect(await kept()).toBe('');
    orders.add({ OrderNumber: 'c' });
    await TaskPersist.flush();
    expect(await kept()).toBe('c');
  });

  test('is made up for when the table could not be emptied', async () => {
    expectError('Could not clear the objectStore named - TaskDetailPersistModel');
    // The cut keeps a in the table, so the next write has to remove it as well as add c.
    cutNextWrite();
    orders.removeAll();
    orders.add({ OrderNumber: 'c' });
    await TaskPersist.flush();
    expect(await kept()).toBe('c');
  });
});

/** A restart, after which the session goes on. Gives whether all orders could be read. */
async function restart(): Promise<boolean> {
  // The flush comes first, because the new store starts empty and can get back only what is in the
  // table.
  await TaskPersist.flush();
  orders = startOrders();
  return TaskPersist.syncMemoryStore();
}

describe('a resumed session', () => {
  test('has the orders as they were', async () => {
    // These values are easily altered on the way through JSON and the field types: a date has to
    // come back as a Date, null must stay null, and the empty string must survive in an integer
    // field. The last two are not among the fields of the record type and must come back all the
    // same.
    const data = {
      OrderNumber: 'a',
      JobCode: null,
      EarliestOnSiteAt: new Date(2026, 4, 14, 8, 10),
      numberOfStepsBeforeActive: '' as const,
      MyOrderState: DISPATCHED,
      WasSuspended: true,
    };
    orders.add(data);
    await restart();
    expect(orders.first!.data).toEqual(data);
  });

  test('has newer orders than the table, and writes none of those that it got from there', async () => {
    await keep(
      { key: 'a', data: '{"OrderNumber":"a","JobCode":"1"}' },
      { key: 'b', data: '{"OrderNumber":"b","JobCode":"1"}' },
      { key: 'c', data: '{"OrderNumber":"c","JobCode":"1"}' },
      { key: 'd', data: '{"OrderNumber":"d","JobCode":"1"}' },
    );
    // Changes c at the moment it is restored. Such a change is newer than the row and must be
    // written, unlike the restoring itself.
    const release = TaskPersist.on('syncRecordCreated', (order) => {
      if (order.id === 'c') order.set({ JobCode: '2' });
    });
    orders.add([{ OrderNumber: 'a', JobCode: '2' }, { OrderNumber: 'd' }]);
    const restored = TaskPersist.syncMemoryStore();
    // Lets the reading begin, so that d is removed while its row is on the way. It must not
    // reappear from the table.
    await null;
    orders.removeAllRecords(['d']);
    await restored;
    release();
    expect(orders.records.map(({ data }) => data.OrderNumber! + data.JobCode)).toEqual(['a2', 'b1', 'c2']);
    // Counted only from here: a2 is in the table by now and b1 came from it unchanged, which
    // leaves c as the one row to write.
    const put = vi.spyOn(IDBObjectStore.prototype, 'put');
    await TaskPersist.flush();
    expect(put.mock.calls).toMatchObject([[{ key: 'c' }]]);
    expect(await kept()).toBe('a2 b1 c2');
  });

  test.each([
    { table: 'an empty table', is: '', isRead: true },
    {
      table: 'a broken row',
      prepare: () => keep({ key: 'a', data: '{"Order' }, { key: 'b', data: '{"OrderNumber":"b"}' }),
      is: 'b',
      isRead: false,
      error: 'SyntaxError',
    },
    {
      table: 'a table that can only be read again',
      prepare: async () => {
        await keep({ key: 'a', data: '{"OrderNumber":"a"}' });
        // One failure is made good by a second read. In the next case both reads fail, and the
        // session goes on without orders.
        breakNext('getAll');
      },
      is: 'a',
      isRead: true,
    },
    {
      table: 'a table that cannot be read',
      prepare: () => breakNext('getAll', 2),
      is: '',
      isRead: false,
      error: 'Error: broken',
    },
  ])('gets over $table and says once that it has what there is', async ({ prepare, is, isRead, error }) => {
    if (error) expectError(error);
    await prepare?.();
    const found: string[] = [];
    // The event must come exactly once, even after a failed read. The orders are noted when it
    // fires, so they have to be in the store by then.
    const release = TaskPersist.on('syncCompleted', () => found.push(orders.records.map(({ id }) => id).join(' ')));
    expect(await restart()).toBe(isRead);
    release();
    expect(found).toEqual([is]);
  });

  test('has its active order, the later one of two, before it has any other', async () => {
    // Looks the store up at each call, because a restart replaces it.
    const active = () => getStore('CurrentOrderStateStore').getActiveOrder()?.data;
    const workflows: unknown[] = [];
    // Notes the state at the moment of the call. A count of 0 shows that the active order was set,
    // and its workflow made, before the store received any order.
    vi.spyOn(CompletionModel, 'createCompletionModelWorkflow').mockImplementation((order) => {
      workflows.push({ of: order.data.OrderNumber, active: active()?.OrderNumber, orders: orders.getAllCount() });
    });
    orders.add([
      { OrderNumber: 'a', MyOrderState: ENROUTE },
      { OrderNumber: 'b', MyOrderState: ONSITE },
      { OrderNumber: 'c', MyOrderState: DISPATCHED },
    ]);
    await restart();
    expect(workflows).toEqual([{ of: 'b', active: 'b', orders: 0 }]);
    expect(active()).toMatchObject({ OrderNumber: 'b', State: ONSITE });
  });
});

describe('a purge', () => {
  const heard: string[] = [];
  // These listeners are added once and stay, so they also hear the purge that runs before each
  // test. That is why the list is emptied after the rows are in place.
  app.on('allRecordsCleared', (store) => heard.push(`cleared ${store.type!.name}`));
  app.on('failedToClearRecords', (store) => heard.push(`failed ${store.storeId}`));
  const CLEARED = 'cleared Mobile.model.TaskDetailPersistModel';

  beforeEach(async () => {
    // The second row is not valid JSON: a purge has to manage with the keys alone.
    await keep({ key: 'a', data: '{}' }, { key: 'b', data: '{' });
    heard.length = 0;
  });

  test('removes the orders and remembers their numbers', async () => {
    expect(await TaskPersist.purgeAllPersistData()).toBe(true);
    // Earlier purges have left their numbers in the same list, so only its end is compared.
    expect(TaskPersist.getPreviousPersistedTasks().slice(-2)).toEqual(['a', 'b']);
    expect([await kept(), heard]).toEqual(['', [CLEARED]]);
  });

  test('empties a table that it cannot read', async () => {
    expectError('TaskPersist.purgeAllPersistData');
    // The numbers cannot be learned now, but the table still has to be emptied.
    breakNext('getAllKeys');
    expect(await TaskPersist.purgeAllPersistData()).toBe(true);
    expect([await kept(), heard]).toEqual(['', [CLEARED]]);
  });

  test('says so when rows are left', async () => {
    expectError('Could not clear the objectStore named - TaskDetailPersistModel');
    breakNext('clear');
    expect(await TaskPersist.purgeAllPersistData()).toBe(false);
    // The rows are counted, not parsed, since the broken one would throw.
    expect([(await keptRows()).length, heard]).toEqual([2, ['failed TaskDetailPersistStore']]);
  });
});
