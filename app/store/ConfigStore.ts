import { type ConfigData, ConfigModel } from 'Mobile/model/ConfigModel';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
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
      await new LocalDatabase({ table: ConfigModel.shortName }).write((table) => {
        table.clear();
        for (const record of records) table.put(record.data);
      });
    } catch (failure) {
      logFailure(`${this.className}.replaceAll`, failure);
      return false;
    }
    this.removeAllSilently();
    this.withoutStorage(() => this.add(records));
    return true;
  }
}
