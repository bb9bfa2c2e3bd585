import { restoreLocalValues } from 'Morlan/mobile/common/localValues';
import { PERSISTENT_TABLES, type PersistentTable } from 'Morlan/mobile/common/PersistentTables';
import type { RowChange, RowSource } from 'framework/data/DataProxy';
import { KeyValueProxy } from 'framework/data/KeyValueProxy';
import type { RecordType } from 'framework/data/RecordType';
import { logFailure } from 'platform/log';
import { LocalDatabase } from './LocalDatabase';

/**
 * Keeps one record twice: in the local storage, where it is read before the application runs, and in a table of the
 * local database. A browser writes its local storage late, so it is the table that counts, unless the database can't be
 * opened.
 */
export class DurableKeyValueProxy extends KeyValueProxy {
  readonly #database = new LocalDatabase();

  /** Puts the local storage right from the tables, before the stores read it. */
  static async restore(): Promise<void> {
    const database = await new LocalDatabase().open();
    const restoreRecord = async ({ storageId, model, keyPath }: PersistentTable) => {
      if (!storageId) return;
      try {
        const row = (await database.getAll(model)).at(-1);
        KeyValueProxy.writeData(storageId, row, row?.[keyPath]);
      } catch (failure) {
        logFailure(`DurableKeyValueProxy.restore ${storageId}`, failure);
      }
    };
    await Promise.all([restoreLocalValues(), ...PERSISTENT_TABLES.map(restoreRecord)]);
  }

  override updateModel(type: RecordType): void {
    super.updateModel(type);
    this.#database.updateModel(type);
  }

  override async sync(source: RowSource, changes: readonly RowChange[]): Promise<boolean> {
    // The source hears of the table alone that it has the record.
    const isInLocalStorage = super.sync({ className: source.className }, changes);
    return (await this.#database.sync(source, changes)) || (!(await this.#canOpen()) && isInLocalStorage);
  }

  override async clear(): Promise<boolean> {
    super.clear();
    return (await this.#database.clear()) || !(await this.#canOpen());
  }

  #canOpen(): Promise<boolean> {
    return this.#database.open().then(
      () => true,
      () => false,
    );
  }
}
