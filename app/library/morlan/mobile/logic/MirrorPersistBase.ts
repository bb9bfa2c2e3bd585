import type { TaskDetailPersistData } from 'Mobile/model/TaskDetailPersistModel';
import { getStore } from 'Mobile/store/getStore';
import type { Stores } from 'Mobile/store/stores';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { RowSource } from 'framework/data/DataProxy';
import type { DataRecord } from 'framework/data/DataRecord';
import type { RecordType } from 'framework/data/RecordType';
import type { Store } from 'framework/data/Store';
import { Observable } from 'framework/events/Observable';
import { device } from 'platform/Device';
import { logFailure } from 'platform/log';

/** A burst of changes is written together, this many milliseconds after the last one. */
const QUIET_PERIOD = 500;

/** Chromium may drop the last write of a page that is gone before so many milliseconds have passed. */
const FAREWELL = 20;

/** Keeps a copy of a memory store in a table of the local database, from which it can be filled after a restart. */
export class MirrorPersistBase<Data extends object = any> extends Observable implements RowSource {
  declare readonly events: {
    /** A record was made from its row. The store doesn't have it yet. */
    syncRecordCreated: [record: DataRecord<Data>];
    /** The store has every record that could be had from the table. */
    syncCompleted: [];
  };

  readonly #database = new LocalDatabase();
  readonly #sourceStoreId: keyof Stores;
  #listenedStore: Store<Data> | undefined;
  /** The keys of records that changed, came or went since the last flush. */
  readonly #changed = new Set<unknown>();
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** The record type of the rows names the table. */
  constructor(sourceStoreId: keyof Stores, persistModel: RecordType<TaskDetailPersistData>) {
    super();
    this.#sourceStoreId = sourceStoreId;
    this.#database.updateModel(persistModel);
  }

  start(): void {
    device.onHidden(() => this.#flushBeforeEnd());
    // To make room on a full device, the crew has to leave the client.
    device.onResume(() => this.#database.tryAgain());
  }

  /** From now on the table follows the store. */
  listenToStore(): void {
    const store = this.#sourceStore;
    if (store === this.#listenedStore) return;
    this.#listenedStore = store;
    store.on('add', (_, records) => this.#collect(records));
    store.on('update', (_, record) => this.#collect([record]));
    store.on('remove', (_, records) => this.#collect(records));
    store.on('clear', (_, records) => {
      this.removeAllRows();
      // Where that fails, these go with the next flush.
      this.#collect(records);
    });
  }

  /**
   * Adds the records that only the table has to the store. `syncCompleted` ends it even where nothing can be read. Gives
   * whether every row could be.
   */
  async syncMemoryStore(): Promise<boolean> {
    const store = this.#sourceStore;
    let isRead = false;
    try {
      this.flush();
      const rows = await this.#database.read();
      // What the store has, or had a moment ago, is newer.
      const missing = rows.filter(({ id }) => !store.getById(id) && !this.#changed.has(id));
      const records = missing.flatMap((row) => this.#restore(row) ?? []);
      isRead = records.length === missing.length;
      for (const record of records) this.fire('syncRecordCreated', record);
      store.add(records);
      // The table has them as they are, unless a listener changed one.
      for (const record of records) if (record.isHeldBy(store) && !record.isDirty) this.#changed.delete(record.id);
    } catch (failure) {
      logFailure(`${this.className}.syncMemoryStore`, failure);
    }
    this.fire('syncCompleted');
    return isRead;
  }

  /**
   * Lets the changes join those that are due now, to be written together with them. Gives whether the table has
   * everything then.
   */
  flush(): Promise<boolean> {
    clearTimeout(this.#timer);
    const changes = Array.from(this.#changed, (key) => ({ key, take: () => this.#rowOf(key) }));
    this.#changed.clear();
    return this.#database.sync(this, changes);
  }

  /** Empties the table and forgets what waits. Gives whether that worked. */
  protected removeAllRows(): Promise<boolean> {
    this.#changed.clear();
    return this.#database.clear();
  }

  get #sourceStore(): Store<Data> {
    return getStore(this.#sourceStoreId) as Store<any>;
  }

  #collect(records: readonly DataRecord<Data>[]): void {
    if (!records.length) return;
    for (const record of records) this.#changed.add(record.id);
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), QUIET_PERIOD);
  }

  /** What the table gets is what the store holds when it is written. */
  #rowOf(key: unknown): TaskDetailPersistData | undefined {
    const record = this.#sourceStore.getById(key);
    return record && { key: record.id, data: toMessageText(record.dataToStore) };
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
    if (this.#changed.size) this.flush();
    if (!this.#database.handOver()) return;
    const end = performance.now() + FAREWELL;
    while (performance.now() < end);
  }
}
