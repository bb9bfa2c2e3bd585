/*
 * Runs stores against a real IndexedDB database and against localStorage, and checks what a
 * restart would find. A restart is played by making a second store over the same storage, as
 * start() and open() do, and reading its records. Several cases change or remove records between
 * the call of sync() and its end, where a write could store stale values or leave rows behind. The
 * order of calls and the places of the awaits are therefore part of what is tested.
 */
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { DB_VERSION, PERSISTENT_TABLES } from 'Morlan/mobile/common/PersistentTables';
import type { DataRecord } from 'framework/data/DataRecord';
import { KeyValueProxy } from 'framework/data/KeyValueProxy';
import { RecordType } from 'framework/data/RecordType';
import { Store, type StoreOptions } from 'framework/data/Store';
import { deleteDB, type IDBPDatabase, openDB } from 'idb';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';

const type = new RecordType({
  name: 'Mobile.model.ActivityStateModel',
  identifier: 'uuid',
  fields: [
    { name: 'Notes', type: 'string' },
    { name: 'ReviewedAt', type: 'date' },
  ],
});

// Rows outlive a test, so the database goes before each one. The deletion can finish only once the
// connections of the previous test give way.
beforeEach(() => deleteDB('MobileDB'));

/** A store as a start of the application makes it. */
async function start(options: StoreOptions = {}): Promise<Store> {
  // The options come last, so a test can replace the proxy as well as add settings such as
  // autoSync.
  const store = new Store({ type, proxy: new LocalDatabase(), ...options });
  await store.load();
  return store;
}

/**
 * Sorted, because the generated UUID keys make the order in which rows come back unpredictable.
 */
const notes = (store: Store) => store.records.map((record) => record.get('Notes')).sort();

/**
 * The returned array goes on growing as writes finish. Notes are read when the event fires, not
 * when the write began, so an entry shows the value of that later moment.
 */
function listen(store: Store): [action: string, ...notes: string[]][] {
  const writes: [string, ...string[]][] = [];
  store.on('write', (_, { action, records }) => writes.push([action, ...records.map((record) => record.get('Notes'))]));
  return writes;
}

describe('the local database', () => {
  const tablesOf = (database: IDBPDatabase) =>
    Object.fromEntries(
      [...database.objectStoreNames].map((name) => [name, database.transaction(name).store.keyPath as string]),
    );
  const ALL_TABLES = Object.fromEntries(PERSISTENT_TABLES.map(({ model, keyPath }) => [model, keyPath]));

  test('has all tables after its first opening', async () => {
    const database = await new LocalDatabase().open();
    expect(database.version).toBe(13);
    // The version and the number of tables are written out here, so a change to the table list
    // fails this test until both are looked at again.
    expect(Object.keys(ALL_TABLES)).toHaveLength(22);
    expect(tablesOf(database)).toEqual(ALL_TABLES);
    expect(ALL_TABLES).toMatchObject({ ConfigModel: 'obj', TaskDetailPersistModel: 'key', TaskUpdateModel: 'FormId' });
  });

  // The row put into ConfigModel tells whether the upgrade kept the existing tables or made them
  // anew: from version 7 it is gone, from version 8 on it survives.
  test.each([
    [7, 0],
    [8, 1],
    [DB_VERSION - 1, 1],
  ])('is upgraded from version %i, which leaves %i of its rows', async (version, rowsLeft) => {
    const old = await openDB('MobileDB', version, {
      upgrade(database) {
        for (const { model, keyPath } of PERSISTENT_TABLES) {
          // Leaving out these tables gives the upgrade something to create; the others exist
          // already, and creating one a second time would throw.
          if (!model.startsWith('WorkHistory')) database.createObjectStore(model, { keyPath });
        }
      },
    });
    await old.put('ConfigModel', { obj: 'features' });
    // An open connection with the old version would block the upgrade, and the next open() would
    // wait for it.
    old.close();
    const database = await new LocalDatabase().open();
    expect(tablesOf(database)).toEqual(ALL_TABLES);
    expect(await database.count('ConfigModel')).toBe(rowsLeft);
  });

  test('makes way for a newer client, and opens again after it was deleted', async () => {
    const store = await start();
    store.add({ Notes: 'a' });
    await store.sync();
    // IndexedDB deletes a database only after its connections are closed. This await ends because
    // the store's connection gives way; otherwise the test would hang here.
    await deleteDB('MobileDB');
    // The record still lives in memory although its row is gone, so the next write has to open a
    // new database and store it there.
    store.first!.set('Notes', 'b');
    expect(await store.sync()).toBe(true);
    expect(notes(await start())).toEqual(['b']);
  });

  test('reads only what passes the filters, in the order of the sorters', async () => {
    const store = await start();
    store.add(['b', 'd', 'a', 'c'].map((Notes) => ({ Notes })));
    await store.sync();
    // A record must pass both filters: of b, d, a and c the first drops c and the second b, and
    // the descending order gives d, a.
    const read = await (store.proxy as LocalDatabase).read({
      filters: [({ data }) => data.Notes !== 'c', ({ data }) => data.Notes !== 'b'],
      sorters: [{ property: 'Notes', direction: 'DESC' }],
    });
    expect(read.map(({ data }) => data.Notes)).toEqual(['d', 'a']);
  });

  test('fails operations on a table that it does not have, and says which', async () => {
    expectError('Could not find the objectStore named - Unknown');
    const store = new Store({ type: new RecordType({ name: 'Mobile.model.Unknown' }), proxy: new LocalDatabase() });
    const loads: boolean[] = [];
    store.on('load', (_store, _records, successful) => loads.push(successful));
    expect(await store.load()).toBe(false);
    // A failed load still counts as loaded. Its outcome shows only in the result of load() and in
    // the flag of the event, which fires once.
    expect([loads, store.isLoaded]).toEqual([[false], true]);
  });
});

describe('a store in the local database', () => {
  test('has its records again after a restart, with dates and members that the type does not declare', async () => {
    const store = await start();
    // The odd milliseconds would reveal a date that was rounded to seconds on its way through the
    // database.
    const ReviewedAt = new Date(1_700_000_000_123);
    const [record] = store.add({ Notes: 'a', ReviewedAt, Extra: { list: [1, null] } });
    expect(record!.isNew).toBe(true);
    expect(await record!.save()).toBe(true);
    expect([record!.isNew, record!.isDirty]).toEqual([false, false]);

    const { first } = await start();
    expect(first!.data).toEqual({ id: record!.id, Notes: 'a', ReviewedAt, Extra: { list: [1, null] } });
    expect(first!.isNew).toBe(false);
  });

  test('writes again what changes while its write is under way, and creates it once', async () => {
    const store = await start();
    const writes = listen(store);
    const [record] = store.add({ Notes: 'a' });
    const first = store.sync();
    // Yielding once lets the write get under way with the value a, so that the next change falls
    // into it.
    await null;
    record!.set('Notes', 'b');
    const second = store.sync();
    await first;
    // The first write stored a, so the record is no longer new but still differs from its row, and
    // a is now the value to go back to.
    expect([record!.isNew, ...record!.changes()]).toEqual([false, ['Notes', 'a']]);
    expect(await second).toBe(true);
    // The create entry shows b although a was written, because listen() reads the record when the
    // event fires. What matters is one create followed by one update.
    expect(writes).toEqual([
      ['create', 'b'],
      ['update', 'b'],
    ]);
    expect(record!.isDirty).toBe(false);
    expect(notes(await start())).toEqual(['b']);
  });

  test('erases a record that is removed while its first write is under way', async () => {
    const store = await start();
    const [record] = store.add({ Notes: 'a' });
    // Not awaited on purpose: the removal must arrive before the row is known to exist, and the
    // next sync must still erase it.
    store.sync();
    await null;
    store.remove(record!);
    await store.sync();
    expect(notes(await start())).toEqual([]);
  });

  test('has one row for a record, also after another one took its place or its key changed', async () => {
    const store = await start();
    store.add({ id: 1, Notes: 'old' });
    await store.sync();
    const [record] = store.add({ id: 1, Notes: 'new' });
    await store.sync();
    expect(notes(await start())).toEqual(['new']);
    // A new key means a new row, so the one under 1 has to be erased as well.
    record!.set('id', 2);
    await store.sync();
    expect((await start()).records.map(({ id }) => id)).toEqual([2]);
    const [first, second] = [record!, ...store.add({ id: 3, Notes: 'other' })];
    await store.sync();
    // The two records swap keys, and for a moment both have 2. If the rows under the old keys were
    // erased after the new ones were written, the swap would delete live rows.
    second!.set('id', 2);
    first.set('id', 3);
    await store.sync();
    expect((await start()).records.map(({ data }) => [data.id, data.Notes])).toEqual([
      [2, 'other'],
      [3, 'new'],
    ]);
  });

  test('keeps no row of a record that is removed by whoever hears of its change', async () => {
    const store = await start();
    const record = type.create({ Notes: 'a' });
    // The holder joins before the store does and removes the record from within the notice. The
    // store thus loses it in the middle of the very change that it would otherwise write.
    record.join({ recordChanged: () => store.remove(record), recordReleased() {} });
    store.add(record);
    await store.sync();
    record.set('Notes', 'b');
    await store.sync();
    expect(notes(await start())).toEqual([]);
  });

  test('keeps no row of a record that left another table before', async () => {
    const startOther = () => start({ proxy: new LocalDatabase({ table: 'SubmittedUpdateModel' }) });
    const stores = [await start(), await startOther()];
    const record = type.create({ Notes: 'a' });
    // One record has a row in two tables. Being erased from the first must not make it pass for
    // unstored in the second, whose row would then stay.
    for (const store of stores) {
      store.add(record);
      await store.sync();
    }
    for (const store of stores) {
      store.remove(record);
      await store.sync();
    }
    expect(notes(await startOther())).toEqual([]);
  });

  test('accepts the values that were written, whatever has changed since', async () => {
    const store = await start();
    const [record] = store.add({ Notes: 'a', Extra: 1, List: [] });
    const written = store.sync();
    await null;
    record!.set({ Notes: 'b', Extra: 2 });
    // Extra is back at 1, the value being written, so it is no change once the write ends.
    record!.set('Extra', 1);
    // The array is altered in place, which the record cannot notice by itself; touch() reports it.
    // The old content is lost, so changes() gives the same array, already holding 1.
    record!.get('List').push(1);
    record!.touch('List');
    await written;
    expect([...record!.changes()]).toEqual([
      ['Notes', 'a'],
      ['List', [1]],
    ]);
    record!.reject();
    expect(record!.get('Notes')).toBe('a');
  });

  test('hears of a stored removal before its listeners do', async () => {
    class Disposing extends Store {
      protected override onDestroyRecords(records: readonly DataRecord[]): void {
        // Destroying the record also takes it out of the other store, hence the count of 0 below.
        // The write listener must find it destroyed already.
        for (const record of records) record.destroy();
      }
    }
    const store = new Disposing({ type, proxy: new LocalDatabase() });
    const [record] = store.add({ Notes: 'a' });
    const other = new Store({ type });
    other.add(record!);
    await store.sync();
    const disposed: boolean[] = [];
    store.on('write', (_, write) => disposed.push(write.records[0]!.isDestroyed));
    store.removeAll();
    await store.sync();
    expect([disposed, other.count]).toEqual([[true], 0]);
  });

  test('writes changes through, those made at a stretch together, unless that is held', async () => {
    const store = await start({ autoSync: true });
    const writes = listen(store);
    const written = (count: number) => vi.waitFor(() => expect(writes).toHaveLength(count));
    store.add({ Notes: 'a' });
    store.add({ Notes: 'b' });
    await written(1);
    expect(writes).toEqual([['create', 'a', 'b']]);

    const end = store.beginBatch();
    store.first!.set('Notes', 'c');
    // Without the batch this pause would split the two changes into two writes.
    await null;
    store.last!.set('Notes', 'd');
    end();
    await written(2);
    expect(writes[1]).toEqual(['update', 'c', 'd']);

    // With autoSync off the removal stays in memory, and a restart still finds both rows. Turning
    // it on again writes what was held back, without a call of sync().
    store.autoSync = false;
    store.removeAll();
    expect(notes(await start())).toEqual(['c', 'd']);
    store.autoSync = true;
    await written(3);
    expect(notes(await start())).toEqual([]);
  });

  test('keeps what the store lets go of without it, and still hears what changed before', async () => {
    const store = await start();
    const [record] = store.add([{ Notes: 'a' }, { Notes: 'b' }]);
    await store.sync();
    record!.set('Notes', 'c');
    // The removal is not to reach the database, but the change to c came before it and is still
    // owed. The row of a therefore ends as c.
    store.withoutStorage(() => store.removeAll());
    await store.sync();
    expect([notes(store), notes(await start())]).toEqual([[], ['b', 'c']]);
  });

  test('loses nothing that changes while it loads, and keeps the records that others hold', async () => {
    const store = await start();
    const [kept, removed] = store.add([{ Notes: 'a' }, { Notes: 'b' }]);
    await store.sync();
    // The rows being read still include b and lack c. Taking them over as they are would bring
    // back the removed record and drop the added one.
    const loading = store.load();
    store.add({ Notes: 'c' });
    store.sync();
    store.remove(removed!);
    await loading;
    expect(notes(store)).toEqual(['a', 'c']);
    // The same object must stay, or whoever holds it would go on with a record that the store no
    // longer knows.
    expect(store.getById(kept!.id)).toBe(kept);
    await store.sync();
    expect(notes(await start())).toEqual(['a', 'c']);
  });
});

describe('a store in the local storage', () => {
  const session = new RecordType({
    name: 'Mobile.model.UserSessionModel',
    identifier: 'uuid',
    fields: [
      { name: 'LoginID', type: 'string' },
      { name: 'LoggedOn', type: 'boolean' },
      { name: 'At', type: 'date' },
    ],
  });
  const open = () => new Store({ type: session, proxy: new KeyValueProxy('usersessionstorage'), autoLoad: true });
  // Sorting fixes the order of the keys, which the comparison of Object.keys below depends on.
  const stored = () => Object.fromEntries(Object.entries({ ...localStorage }).sort());

  beforeEach(() => localStorage.clear());

  test('keeps one record where the start of the application finds it', async () => {
    const store = open();
    const At = new Date(1_700_000_000_123);
    store.add({ id: 'x', LoginID: 'crew1', LoggedOn: true, At });
    // Not awaited, because local storage is synchronous: the text must be there right after the
    // call. Likewise open() has its record at once.
    store.sync();
    const text = `{"id":"x","LoginID":"crew1","LoggedOn":true,"At":"${At.toISOString()}"}`;
    // The plain name holds the key of the record, and the name joined with that key holds the
    // record itself, with dates as ISO text.
    expect(stored()).toEqual({ usersessionstorage: 'x', 'usersessionstorage-x': text });
    expect(open().first!.data).toEqual({ id: 'x', LoginID: 'crew1', LoggedOn: true, At });

    store.removeAll();
    store.add({ id: 'y' });
    await store.sync();
    expect(Object.keys(stored())).toEqual(['usersessionstorage', 'usersessionstorage-y']);
    store.removeAll();
    await store.sync();
    // With no record left, the entry that lists the keys goes too.
    expect(stored()).toEqual({});
  });

  // Local storage keeps strings only, so the key is listed as text, yet the record must come back
  // with the number 5 and be found again for the update and the removal.
  test('writes and erases a record whose key is a number', async () => {
    const store = open();
    const [record] = store.add({ id: 5 });
    await store.sync();
    record!.set('LoginID', 'crew1');
    await store.sync();
    expect(open().first!.data).toMatchObject({ id: 5, LoginID: 'crew1' });
    store.removeAll();
    await store.sync();
    expect(stored()).toEqual({});
  });
});
