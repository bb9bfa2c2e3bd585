import { LocalDatabase } from 'Lib/data/proxy/LocalDatabase';
import { type ConfigData, ConfigModel } from 'Mobile/model/ConfigModel';
import { Logger } from 'Morlan/mobile/common/Logger';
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
      Logger.failure(`${this.className}.replaceAll`, failure);
      return false;
    }
    this.removeAllSilently();
    this.withoutStorage(() => this.add(records));
    return true;
  }
}
