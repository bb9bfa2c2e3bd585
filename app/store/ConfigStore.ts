import { LocalDatabase } from 'Lib/data/proxy/LocalDatabase';
import { type ConfigData, ConfigModel } from 'Mobile/model/ConfigModel';
import type { DataRecord } from 'framework/data/DataRecord';
import { unwrap } from 'idb';
import { logFailure } from 'platform/log';
import { PersistBaseStore } from './PersistBaseStore';

/** The deployment's configuration, one record an object. */
export class ConfigStore extends PersistBaseStore<ConfigData> {
  constructor() {
    super({ storeId: 'ConfigStore', type: ConfigModel, proxy: new LocalDatabase(), autoLoad: true, autoSync: true });
  }

  /** Replaces the configuration, first the stored one, then this one, or neither. Gives whether that worked. */
  async replaceAll(elements: readonly ConfigData[]): Promise<boolean> {
    const records = elements.map((element) => ConfigModel.restore(element));
    try {
      await replaceRows(records);
    } catch (failure) {
      logFailure(`${this.className}.replaceAll`, failure);
      return false;
    }
    this.removeAllSilently();
    this.withoutStorage(() => this.add(records));
    return true;
  }
}

/** Makes these the only rows of the table, in one transaction. */
async function replaceRows(records: readonly DataRecord<ConfigData>[]): Promise<void> {
  const database = unwrap(await new LocalDatabase().open());
  await new Promise<void>((resolve, reject) => {
    const transaction = database.transaction(ConfigModel.shortName, 'readwrite');
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error ?? new Error('The transaction was cut off'));
    try {
      const table = transaction.objectStore(ConfigModel.shortName);
      table.clear();
      for (const record of records) table.put(record.data);
      transaction.commit();
    } catch (failure) {
      reject(failure);
      transaction.abort();
    }
  });
}
