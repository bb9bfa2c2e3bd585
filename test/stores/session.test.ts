/*
 * Checks how the user session is kept in two places, the local storage and the database, and which
 * one counts. The local storage makes the session available as soon as the stores are made; the
 * database has the last word when `restore` runs before that. `signIn` stores a session and
 * returns a copy of the local storage, which `restart` can put back later to imitate a browser
 * that kept an older state.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { DurableKeyValueProxy } from 'Morlan/common/data/proxy/DurableKeyValueProxy';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { deleteDB, openDB } from 'idb';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';

beforeEach(async () => {
  localStorage.clear();
  await deleteDB('MobileDB');
  createStores();
});

describe('the session', () => {
  test('is there as soon as the stores are made, and gone when it was cleared', async () => {
    const sessions = getStore('UserSessionStore');
    sessions.add({ LoginID: 'crew1', LoggedOn: true, GpsTimeInterval: 60 });
    await sessions.sync();
    // No restore comes before this, so the new store can have the session from the local storage
    // alone.
    createStores();
    expect(getStore('UserSessionStore').first?.data).toMatchObject({ LoggedOn: true, GpsTimeInterval: 60 });
    await getStore('UserSessionStore').clearAllData('UserSessionModel');
    expect(localStorage).toHaveLength(0);
  });

  /** Signs in, and gives what the local storage has then. */
  async function signIn(LoginID: string): Promise<Record<string, string>> {
    const sessions = getStore('UserSessionStore');
    // The session of an earlier sign-in goes first, so that `first` is the new one.
    sessions.removeAll();
    sessions.add({ LoginID });
    expect(await sessions.sync()).toBe(true);
    return { ...localStorage };
  }

  /** A start that finds this in the local storage. Gives who is signed in. */
  async function restart(found: Record<string, string>): Promise<string | undefined> {
    localStorage.clear();
    Object.assign(localStorage, found);
    await DurableKeyValueProxy.restore().catch(() => {});
    // Must follow the restore: the stores read the session while they are made.
    createStores();
    return getStore('UserSessionStore').first?.data.LoginID;
  }

  test('is the one that was stored last, whatever the browser had written of the local storage', async () => {
    const earlier = await signIn('crew1');
    const later = await signIn('crew2');
    expect(await restart(earlier)).toBe('crew2');
    expect({ ...localStorage }).toEqual(later);
    await getStore('UserSessionStore').clearAllData('UserSessionModel');
    // The local storage found here still has crew2, but the database was cleared, so nobody is
    // signed in and the storage is emptied too.
    expect(await restart(later)).toBeUndefined();
    expect(localStorage).toHaveLength(0);
  });

  test('counts as stored once the database has it', async () => {
    expectError('Not stored yet: changes of UserSessionStore');
    // Aborts the first commit and lets later ones through.
    vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementationOnce(function (this: IDBTransaction) {
      this.abort();
    });
    const sessions = getStore('UserSessionStore');
    const [session] = sessions.add({ LoginID: 'crew1' });
    expect([await sessions.sync(), session!.isNew]).toEqual([false, true]);
    // The failed record stayed new, so a second sync sends it again and this time it is stored.
    expect([await sessions.sync(), session!.isNew]).toEqual([true, false]);
  });

  test('is taken from the local storage by a database that has no session yet', async () => {
    const kept = await signIn('crew1');
    await deleteDB('MobileDB');
    // A database that exists but has an empty session table, unlike one in which a session was
    // cleared: here the local storage is taken over.
    const old = await openDB('MobileDB', 10, {
      upgrade: (database) => void database.createObjectStore('UserSessionModel', { keyPath: 'id' }),
    });
    // An open connection would hold up any later upgrade or deletion of the database.
    old.close();
    expect(await restart(kept)).toBe('crew1');
    expect(await (await new LocalDatabase().open()).count('UserSessionModel')).toBe(1);
  });

  test('is in the local storage alone where the database cannot be opened', async () => {
    expectError('Error: no database');
    await deleteDB('MobileDB');
    const open = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
      throw new Error('no database');
    });
    // `signIn` expects its sync to give true, so without a database the local storage is enough to
    // count as stored.
    const kept = await signIn('crew1');
    expect(await restart(kept)).toBe('crew1');
    open.mockRestore();
  });
});
