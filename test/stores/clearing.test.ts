/*
 * Checks how task stores and their tables in the local database are emptied together. Each test
 * starts from three rows written by an earlier store, then makes its own store over the same
 * table. The results are read from three sides: the records in memory, the events on `app`, and
 * the rows in the database.
 */
import { app } from 'Mobile/app';
import { ActivityStateModel } from 'Mobile/model/ActivityStateModel';
import { PersistBaseStore } from 'Mobile/store/PersistBaseStore';
import { TaskStoreBase } from 'Mobile/store/TaskStoreBase';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { deleteDB } from 'idb';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';

const make = (options: { autoLoad?: boolean; autoSync?: boolean } = {}) =>
  new TaskStoreBase({
    storeId: 'ActivityStateStore',
    type: ActivityStateModel,
    proxy: new LocalDatabase(),
    ...options,
  });

/**
 * Reads through a `LocalDatabase` of its own, so the result shows what was really written,
 * whatever the store holds in memory.
 */
const rowsOf = async (table: string) => (await new LocalDatabase().open()).getAll(table);

beforeEach(async () => {
  // The database outlives a test, so it is deleted before the three rows are written; otherwise
  // rows would pile up or be missing.
  await deleteDB('MobileDB');
  const earlier = make();
  earlier.add([
    { OrderNumber: '1001', ActivityNumber: '1' },
    { OrderNumber: '1001', ActivityNumber: '2' },
    { OrderNumber: '1002', ActivityNumber: '1' },
  ]);
  await earlier.sync();
});

describe('clearAllData', () => {
  const heard: string[] = [];
  // Registered once for the whole group, as `app` is shared; only the list is emptied between
  // tests.
  app.on('allRecordsCleared', (store) => heard.push(`cleared ${store.storeId}`));
  app.on('failedToClearRecords', (store) => heard.push(`failed ${store.storeId}`));

  beforeEach(() => {
    heard.length = 0;
  });

  test('has emptied a store that loads automatically when it returns, hidden records included', async () => {
    const store = make({ autoLoad: true, autoSync: true });
    await store.load();
    // This filter hides every record, so `getAllCount` is used below: a plain `count` would be 0
    // even if nothing had been cleared.
    store.filters = [() => false];
    const cleared = store.clearAllData('ActivityStateModel');
    // Checked before the promise is awaited: memory is empty and the event sent by the time the
    // call returns, while the promise covers the table.
    expect([store.getAllCount(), heard]).toEqual([0, ['cleared ActivityStateStore']]);
    expect(await cleared).toBe(true);
    expect(await rowsOf('ActivityStateModel')).toEqual([]);
  });

  test.each([{ autoLoad: true }, {}])('waits for the rows of a store that is not loaded yet: %o', async (options) => {
    const store = make(options);
    const cleared = store.clearAllData('ActivityStateModel');
    // Unlike with a loaded store, nothing is reported yet, because the rows have to be read first.
    expect(heard).toEqual([]);
    await cleared;
    expect([store.getAllCount(), heard]).toEqual([0, ['cleared ActivityStateStore']]);
    expect(await rowsOf('ActivityStateModel')).toEqual([]);
  });

  test('reads and empties the table of a store without a type', async () => {
    await (await new LocalDatabase().open()).put('HostRequestModel', { FormId: 'a' });
    const store = new PersistBaseStore({ storeId: 'HostRequestStore', proxy: new LocalDatabase() });
    expect(await store.clearAllData('HostRequestModel')).toBe(true);
    expect(await rowsOf('HostRequestModel')).toEqual([]);
  });

  test('empties a table that could not be read', async () => {
    expectError('ActivityStateStore.load');
    // Only the first read fails. Clearing goes on regardless, so the table ends up empty and the
    // result is true.
    vi.spyOn(LocalDatabase.prototype, 'read').mockRejectedValueOnce(new Error('broken'));
    expect(await make().clearAllData('ActivityStateModel')).toBe(true);
    expect(heard).toEqual(['cleared ActivityStateStore']);
    expect(await rowsOf('ActivityStateModel')).toEqual([]);
  });

  test('reports a storage that fails after the store itself was reported empty', async () => {
    expectError('Could not clear the objectStore named - ActivityStateModel');
    const store = make({ autoLoad: true });
    await store.load();
    // Memory is cleared before the table is touched, so this failure comes too late to hold back
    // the first event. Both events are heard, and only the result of false tells the caller that
    // rows may remain.
    vi.spyOn(IDBObjectStore.prototype, 'clear').mockImplementationOnce(() => {
      throw new Error('full');
    });
    expect(await store.clearAllData('ActivityStateModel')).toBe(false);
    expect(heard).toEqual(['cleared ActivityStateStore', 'failed ActivityStateStore']);
  });
});

describe('the records of an order', () => {
  test('go from the store and the storage, hidden ones too', async () => {
    const store = make({ autoLoad: true });
    await store.load();
    store.filters = [() => false];
    // Both records of 1001 go although the filter hides them, and 9999, which matches nothing,
    // does no harm: three rows become one. This store does not sync by itself, so the rows go with
    // the `sync` below.
    store.removeAllRecords(['1001', '9999']);
    await store.sync();
    expect(await rowsOf('ActivityStateModel')).toMatchObject([{ OrderNumber: '1002' }]);
  });

  test('stay when a lone number comes in place of a list', async () => {
    expectError('Array type is expected as a parameter. Instead got: 1001');
    const store = make({ autoLoad: true });
    await store.load();
    store.removeAllRecords('1001' as any);
    expect(store.count).toBe(3);
  });
});

test('a record leaves every store once its row is gone, unless it is back by then', async () => {
  const store = make({ autoLoad: true, autoSync: true });
  await store.load();
  const [gone, back] = store.records;
  // Holds the same record objects as `store` but has no proxy, so its records can only leave
  // through what happens in `store`.
  const other = new TaskStoreBase({ type: ActivityStateModel });
  other.add([gone!, back!]);
  store.remove([gone!, back!]);
  const written = store.sync();
  // Must come after `sync` has started and before it is awaited: the removal is under way when
  // `back` returns. When it ends, only `gone` may be taken out of `other`.
  store.add(back!);
  await written;
  expect(other.records).toEqual([back]);
  expect(store.records).toContain(back);
});

test('a store emptied silently leaves its rows', async () => {
  const store = make({ autoLoad: true, autoSync: true });
  await store.load();
  // Neither `autoSync` nor the `sync` below deletes a row, so records removed this way are not
  // taken for deletions to be written.
  store.removeAllSilently();
  await store.sync();
  expect(store.count).toBe(0);
  expect(await rowsOf('ActivityStateModel')).toHaveLength(3);
});
