import { getStore } from 'Mobile/store/getStore';
import type { DataRecord } from 'framework/data/DataRecord';

/** What the deployment keeps of each crew member, for its rules to read and fill in. */
export const UserRecord = {
  /** The record of the signed-in user. The first call makes it. */
  getUserRecord(): DataRecord {
    const store = getStore('UserRecordStore');
    return store.first ?? store.add({})[0]!;
  },
};
