/*
 * Checks that a record can save itself without being in a store, depending on its type, and that a
 * destroyed record can't. The stores are made once for all cases.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { expect, test } from 'vitest';

createStores();

test.each([
  { storeId: 'FeatureListStore', isSaved: true },
  { storeId: 'WorkHistoryDetailStore', isSaved: true },
  { storeId: 'SubmittedUpdateStore', isSaved: true },
  { storeId: 'UserRecordStore', isSaved: true },
  { storeId: 'ActivityStateStore', isSaved: false },
] as const)('a record in no store that $storeId could hold is saved: $isSaved', async ({ storeId, isSaved }) => {
  const { type } = getStore(storeId);
  const record = type!.create({ Note: 'a' });
  expect(await record.save()).toBe(isSaved);
  expect([record.isNew, record.stores]).toEqual([!isSaved, []]);
  record.destroy();
  expect(await record.save()).toBe(false);
  // Destroying the record does not take back its stored row: the count stays 1.
  expect(await (await new LocalDatabase().open()).count(type!.shortName)).toBe(isSaved ? 1 : 0);
});
