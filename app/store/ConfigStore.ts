import { type ConfigData, ConfigModel } from 'Mobile/model/ConfigModel';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Release } from 'framework/events/Observable';
import { logFailure } from 'platform/log';
import { PersistBaseStore } from './PersistBaseStore';

/** The deployment's configuration, one record an object. */
export class ConfigStore extends PersistBaseStore<ConfigData> {
  constructor() {
    super({ storeId: 'ConfigStore', type: ConfigModel, proxy: new LocalDatabase(), autoLoad: true, autoSync: true });
  }

  /** Takes another configuration, here alone until it is saved. The release brings back the one before. */
  tryOut(elements: readonly ConfigData[]): Release {
    const before = this.allRecords;
    this.#hold(elements.map((element) => ConfigModel.restore(element)));
    return () => this.#hold(before);
  }

  /** Stores this configuration in place of the one before. Gives whether that worked. */
  async save(): Promise<boolean> {
    try {
      await new LocalDatabase({ table: ConfigModel.shortName }).write((table) => {
        table.clear();
        for (const { data } of this.allRecords) table.put(data);
      });
      return true;
    } catch (failure) {
      logFailure(`${this.className}.save`, failure);
      return false;
    }
  }

  #hold(records: readonly DataRecord<ConfigData>[]): void {
    this.removeAllSilently();
    this.withoutStorage(() => this.add(records));
  }
}
