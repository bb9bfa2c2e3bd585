import { app } from 'Mobile/app';
import { PERSISTENT_TABLES } from 'Morlan/mobile/common/PersistentTables';
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { logFailure } from 'platform/log';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The store holds no record any more; its storage may still be at work. */
    allRecordsCleared: [store: ClearedStore];
    /** Records or rows were left. It can follow `allRecordsCleared`, when the storage fails later. */
    failedToClearRecords: [store: ClearedStore];
  }
}

/** What tells a store that was to be cleared from the others. The order mirror says the same of its table. */
export type ClearedStore = Pick<PersistBaseStore, 'storeId' | 'type'>;

/** A store whose records outlive the application. It can be emptied together with its storage. */
export class PersistBaseStore<Data extends object = any> extends Store<Data> {
  /**
   * Removes all records and rows. A store that loads automatically is empty, and has said so, when this returns; any
   * other one is read first. Fulfilled once the storage is empty or has failed, with whether all went well.
   */
  async clearAllData(modelName: string): Promise<boolean> {
    try {
      if (!this.type) this.insertStoreModel(modelName);
      if (!this.autoLoad || this.isLoading) await this.load();
      const storage = this.removePersistStoreData();
      const isEmpty = this.verifyStoreIsEmpty();
      if (await storage) return isEmpty;
    } catch (failure) {
      logFailure(`${this.className}.clearAllData`, failure);
    }
    app.fire('failedToClearRecords', this);
    return false;
  }

  /** Gives the store a type without fields, which is enough to read the rows of its table. */
  insertStoreModel(modelName: string): void {
    const table = PERSISTENT_TABLES.find(({ model }) => model === modelName.split('.').at(-1));
    this.type = new RecordType<any>({ name: modelName, idField: table?.keyPath });
  }

  /** Gives whether the storage is empty then. */
  async removePersistStoreData(): Promise<boolean> {
    this.removeAll();
    const isCleared = this.proxy?.clear() ?? true;
    if (!this.autoSync) this.sync();
    return isCleared;
  }

  /** Tells the application whether the store holds no record, hidden ones included. */
  verifyStoreIsEmpty(): boolean {
    const isEmpty = this.getAllCount() === 0;
    if (isEmpty) app.fire('allRecordsCleared', this);
    else app.fire('failedToClearRecords', this);
    return isEmpty;
  }

  /** Lets go of all records without a notice. What is stored stays. */
  removeAllSilently(): void {
    this.silently(() => this.withoutStorage(() => this.removeAll()));
  }

  /** A record whose row is gone leaves every other store and every screen, unless it was added again meanwhile. */
  protected override onDestroyRecords(records: readonly DataRecord<Data>[]): void {
    for (const record of records) {
      if (!record.isHeldBy(this)) record.destroy();
    }
  }
}
