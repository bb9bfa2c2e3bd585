import { LocalDatabase } from 'Lib/data/proxy/LocalDatabase';
import { getStore } from 'Mobile/store/getStore';
import type { Stores } from 'Mobile/store/stores';
import { Utilities } from 'Morlan/mobile/common/Utilities';
import type { DataRecord } from 'framework/data/DataRecord';
import type { RecordType } from 'framework/data/RecordType';
import type { Store } from 'framework/data/Store';
import { Observable } from 'framework/events/Observable';
import { device } from 'platform/Device';
import { logFailure } from 'platform/log';

/** A record as the table keeps it. */
export interface MirrorRow {
  key: string;
  /** The record's data as JSON. */
  data: string;
}

export interface MirrorOptions {
  sourceStoreId: keyof Stores;
  /** Names the table. */
  persistModel: RecordType<MirrorRow>;
}

interface Change<Data extends object> {
  record: DataRecord<Data>;
  isRemoved: boolean;
}

/** What the table doesn't know yet. */
interface PendingChanges<Data extends object> {
  /** The rows that are there go first. */
  clearsTable: boolean;
  /** The last change of each record. */
  byKey: Map<unknown, Change<Data>>;
}

/** A burst of changes is written together, this many milliseconds after the last one. */
const QUIET_PERIOD = 500;

/** So long a page that goes must live on for Chromium to take its last write. */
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
  #pending: PendingChanges<Data> = { clearsTable: false, byKey: new Map() };
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor({ sourceStoreId, persistModel }: MirrorOptions) {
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
    store.on('add', (_, records) => this.#collect(records, false));
    store.on('update', (_, record) => this.#collect([record], false));
    store.on('remove', (_, records) => this.#collect(records, true));
    store.on('clear', () => this.removeAllRows());
  }

  /** Fills the store from the table. Whatever can't be read, `syncCompleted` ends it. */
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

  /** Writes what waits, in one transaction. What can't be written waits for the next time. Gives whether it worked. */
  async flush(): Promise<boolean> {
    clearTimeout(this.#timer);
    const pending = this.#pending;
    const changes = [...pending.byKey];
    try {
      await this.#database.write((table) => {
        if (pending.clearsTable) table.clear();
        for (const [, change] of changes) this.#write(table, change);
      });
    } catch (failure) {
      logFailure(`${this.className}.flush`, failure);
      return false;
    }
    pending.clearsTable = false;
    for (const [key, change] of changes) {
      if (pending.byKey.get(key) === change) pending.byKey.delete(key);
    }
    return true;
  }

  /** Empties the table and forgets what waits. Gives whether that worked. */
  protected removeAllRows(): Promise<boolean> {
    this.#pending = { clearsTable: true, byKey: new Map() };
    return this.flush();
  }

  get #sourceStore(): Store<Data> {
    return getStore(this.#sourceStoreId) as Store<any>;
  }

  #collect(records: readonly DataRecord<Data>[], isRemoved: boolean): void {
    for (const record of records) this.#pending.byKey.set(record.id, { record, isRemoved });
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), QUIET_PERIOD);
  }

  /** A record that can't be written must not keep the others from it. */
  #write(table: IDBObjectStore, { record, isRemoved }: Change<Data>): void {
    try {
      if (isRemoved) table.delete(record.id);
      else table.put({ key: record.id, data: Utilities.toMessageText(record.data) } satisfies MirrorRow);
    } catch (failure) {
      logFailure(`${this.className}.flush`, failure);
    }
  }

  #restore({ data }: DataRecord<MirrorRow>): DataRecord<Data> | undefined {
    try {
      return this.#sourceStore.type!.restore(JSON.parse(data.data));
    } catch (failure) {
      logFailure(`${this.className}.syncMemoryStore`, failure);
      return undefined;
    }
  }

  /** The page may be gone the next moment: it is hidden, closed or loaded anew. */
  #flushBeforeEnd(): void {
    if (!this.#pending.clearsTable && !this.#pending.byKey.size) return;
    this.flush();
    const end = performance.now() + FAREWELL;
    while (performance.now() < end);
  }
}
