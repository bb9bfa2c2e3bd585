/*
 * Checks that a configuration is replaced as a whole or not at all. `tryOut` puts new elements
 * into the store and returns a function that undoes this; `save` then writes them and tells by its
 * result whether that worked.
 */
import { ConfigStore } from 'Mobile/store/ConfigStore';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';

const element = (obj: string, value: unknown) => ({ obj, op: null, value });

const read = (store: ConfigStore) => store.records.map((record) => [record.data.obj, record.data.value]);

async function start(): Promise<ConfigStore> {
  const store = new ConfigStore();
  await store.load();
  return store;
}

describe('a new configuration', () => {
  let store: ConfigStore;

  beforeEach(async () => {
    store = await start();
    store.tryOut([element('DeployID', '1'), element('OldForm', {})]);
    await store.save();
  });

  test('takes the place of the whole old one, here and in the database', async () => {
    store.tryOut([element('DeployID', '2'), element('ConfigVersion', '7')]);
    expect(await store.save()).toBe(true);
    expect(read(store)).toEqual([
      ['DeployID', '2'],
      ['ConfigVersion', '7'],
    ]);
    // A fresh store shows what the database holds. Both sides are sorted, as the rows need not
    // come back in the order they were given.
    expect(read(await start()).sort()).toEqual([
      ['ConfigVersion', '7'],
      ['DeployID', '2'],
    ]);
  });

  // The first list could be stored and fails only through the aborted commit; the second holds a
  // function, which IndexedDB cannot clone.
  test.each([
    ['is cut off', [element('DeployID', '2')]],
    ['cannot be stored', [element('DeployID', '2'), element('Form', () => {})]],
  ])('leaves the old one when it %s', async (_, elements) => {
    expectError('ConfigStore.save');
    vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementationOnce(function (this: IDBTransaction) {
      this.abort();
    });
    const goBack = store.tryOut(elements);
    expect(await store.save()).toBe(false);
    // Comes before the next read, so that a stub that was not used up cannot abort a later
    // transaction.
    vi.restoreAllMocks();
    goBack();
    expect(read(store)).toEqual([
      ['DeployID', '1'],
      ['OldForm', {}],
    ]);
    expect(read(await start())).toEqual(read(store));
  });
});
