/*
 * Checks that values set through `localValues` last in the database as well as in the local
 * storage, and which of the two wins at a start. Both are emptied and the stores made anew before
 * each test. `restart` imitates a start by swapping what the local storage holds and then
 * restoring, while `writes` watches which tables the work's transactions name.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { DurableKeyValueProxy } from 'Morlan/common/data/proxy/DurableKeyValueProxy';
import { localValues } from 'Morlan/mobile/common/localValues';
import { Login } from 'Morlan/mobile/logic/Login';
import { deleteDB } from 'idb';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { expectError } from '../support/setup';

beforeEach(async () => {
  localStorage.clear();
  await deleteDB('MobileDB');
  createStores();
});

/** What the client has after a start that finds this in the local storage. */
async function restart(found: Record<string, string>): Promise<Record<string, string>> {
  localStorage.clear();
  Object.assign(localStorage, found);
  // A failed restore is let pass, because the tests compare what the storage holds afterwards.
  await DurableKeyValueProxy.restore().catch(() => {});
  return { ...localStorage };
}

/** The tables of each write while this is done. */
async function writes(work: () => unknown): Promise<unknown[]> {
  // Writes still pending from before are finished first, or they would count as those of `work`.
  await getStore('UserSessionStore').sync();
  const transaction = vi.spyOn(IDBDatabase.prototype, 'transaction');
  await work();
  await getStore('UserSessionStore').sync();
  // The first argument of a transaction is its tables, so each entry stands for one write and
  // shows what is stored together.
  const scopes = transaction.mock.calls.filter(([, mode]) => mode === 'readwrite').map(([tables]) => tables);
  transaction.mockRestore();
  return scopes;
}

test('values are those of the last change, whatever the browser had written of the local storage', async () => {
  localValues.set('serverhost', 'a.example');
  localValues.set('refusedMessage', '1');
  const earlier = { ...localStorage };
  localValues.set('serverhost', 'b.example');
  localValues.remove('refusedMessage');
  localValues.set('newUrl', 'true');
  // `earlier` still has a.example and `refusedMessage`, and no `newUrl`, so all three differences
  // must come from the database.
  expect(await restart(earlier)).toEqual({ serverhost: 'b.example', newUrl: 'true' });
});

test('the first start takes over what the local storage has, and no later one', async () => {
  await restart({ serverhost: 'a.example', commQueueSequence: '7' });
  // `serverport` is dropped and `serverhost` comes back, but `commQueueSequence` keeps the 8 that
  // was found, not the earlier 7.
  expect(await restart({ serverport: '1', commQueueSequence: '8' })).toEqual({
    serverhost: 'a.example',
    commQueueSequence: '8',
  });
});

test('the local storage alone serves where the database cannot be opened', async () => {
  expectError('Not stored yet: changes of localValues');
  await deleteDB('MobileDB');
  const open = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new Error('no database');
  });
  onTestFinished(() => open.mockRestore());
  localValues.set('serverhost', 'a.example');
  expect(await restart({ ...localStorage })).toEqual({ serverhost: 'a.example' });
});

test('a value is written with the session that it belongs to, and only when it changes', async () => {
  // Exactly one write that names both tables, so neither can be stored without the other.
  const together = [expect.arrayContaining(['LocalValue', 'UserSessionModel'])];
  const reply = { status: 200, statusText: '', responseText: '{}' };
  const withSettings = expect.arrayContaining(['LocalValue', 'UserSessionModel', 'UserSettingsModel']);
  expect(await writes(() => Login.onLoginResponse(reply))).toContainEqual(withSettings);
  expect(localValues.get('orderDownloadDue')).toBe('true');
  localValues.set('supervisorStarted', 'true');
  expect(await writes(() => Login.logOff())).toEqual(together);
  expect(localValues.get('supervisorStarted')).toBe('false');
  // Logging off has made it 'false' already, so setting the same value opens no transaction.
  expect(await writes(() => localValues.set('supervisorStarted', 'false'))).toEqual([]);
});
