import type { TaskDetailPersistData } from 'Mobile/model/TaskDetailPersistModel';
import { getStore } from 'Mobile/store/getStore';
import type { Stores } from 'Mobile/store/stores';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { DataRecord } from 'framework/data/DataRecord';
import type { RecordType } from 'framework/data/RecordType';
import type { Store } from 'framework/data/Store';
import { Observable } from 'framework/events/Observable';
import { device } from 'platform/Device';
import { logFailure } from 'platform/log';

/** What the table doesn't know yet. */
interface PendingChanges {
  /** The rows that are there go first. */
  clearsTable: boolean;
  /**
   * The keys of records that changed, came or went, each with the number of its last change. What the table gets is
   * what the store holds when they are written.
   */
  changes: Map<unknown, number>;
}

/** A burst of changes is written together, this many milliseconds after the last one. */
const QUIET_PERIOD = 500;

/** Chromium may drop the last write of a page that is gone before so many milliseconds have passed. */
const FAREWELL = 20;

/** Keeps a copy of a memory store in a table of the local database, from which it can be filled after a restart. */
export class MirrorPersistBase<Data extends object = any> extends Observable {
  declare readonly events: {
    /** A record was made from its row. The store doesn't have it yet. */
    syncRecordCreated: [record: DataRecord<Data>];
    /** The store has every record that could be had from the table. */
    syncCompleted: [];
  };

  readonly #database = new LocalDatabase();
  readonly #sourceStoreId: keyof Stores;
  #listenedStore: Store<Data> | undefined;
  #pending: PendingChanges = { clearsTable: false, changes: new Map() };
  #changeCount = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** The record type of the rows names the table. */
  constructor(sourceStoreId: keyof Stores, persistModel: RecordType<TaskDetailPersistData>) {
    super();
    this.#sourceStoreId = sourceStoreId;
    this.#database.updateModel(persistModel);
  }

  start(): void {
    device.onHide(() => this.#flushBeforeEnd());
  }

  /** From now on the table follows the store. */
  listenToStore(): void {
    const store = this.#sourceStore;
    if (store === this.#listenedStore) return;
    this.#listenedStore = store;
    store.on('add', (_, records) => this.#collect(records));
    store.on('update', (_, record) => this.#collect([record]));
    store.on('remove', (_, records) => this.#collect(records));
    store.on('clear', () => this.removeAllRows());
  }

  /** Fills the store from the table. `syncCompleted` ends it even where nothing can be read. */
  async syncMemoryStore(): Promise<void> {
    try {
      const rows = await this.#database.read();
      const records = rows.flatMap((row) => this.#restore(row) ?? []);
      for (const record of records) this.fire('syncRecordCreated', record);
      this.#sourceStore.add(records);
    } catch (failure) {
      logFailure(`${this.className}.syncMemoryStore`, failure);
    }
    this.fire('syncCompleted');
  }

  /** Writes what waits, in one transaction. After a failure it waits for the next time. Gives whether it worked. */
  async flush(): Promise<boolean> {
    clearTimeout(this.#timer);
    const pending = this.#pending;
    const changes = [...pending.changes];
    try {
      await this.#database.write((table) => {
        if (pending.clearsTable) table.clear();
        for (const [key] of changes) this.#write(table, key);
      });
    } catch (failure) {
      logFailure(`${this.className}.flush`, failure);
      return false;
    }
    pending.clearsTable = false;
    for (const [key, change] of changes) {
      if (pending.changes.get(key) === change) pending.changes.delete(key);
    }
    return true;
  }

  /** Empties the table and forgets what waits. Gives whether that worked. */
  protected removeAllRows(): Promise<boolean> {
    this.#pending = { clearsTable: true, changes: new Map() };
    return this.flush();
  }

  get #sourceStore(): Store<Data> {
    return getStore(this.#sourceStoreId) as Store<any>;
  }

  #collect(records: readonly DataRecord<Data>[]): void {
    for (const record of records) this.#pending.changes.set(record.id, ++this.#changeCount);
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), QUIET_PERIOD);
  }

  /** One record that can't be written must not hold up the others. */
  #write(table: IDBObjectStore, key: unknown): void {
    try {
      const record = this.#sourceStore.getById(key);
      if (record) table.put({ key: record.id, data: toMessageText(record.data) } satisfies TaskDetailPersistData);
      else table.delete(key as IDBValidKey);
    } catch (failure) {
      logFailure(`${this.className}.flush`, failure);
    }
  }

  #restore({ data }: DataRecord<TaskDetailPersistData>): DataRecord<Data> | undefined {
    try {
      return this.#sourceStore.type!.restore(JSON.parse(data.data));
    } catch (failure) {
      logFailure(`${this.className}.syncMemoryStore`, failure);
      return undefined;
    }
  }

  /** The page may be gone the next moment: it is hidden, closed or loaded anew. */
  #flushBeforeEnd(): void {
    if (!this.#pending.clearsTable && !this.#pending.changes.size) return;
    this.flush();
    const end = performance.now() + FAREWELL;
    while (performance.now() < end);
  }
}
