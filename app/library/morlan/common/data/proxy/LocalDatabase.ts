import { Logger } from 'Morlan/mobile/common/Logger';
import { DB_VERSION, PERSISTENT_TABLES } from 'Morlan/mobile/common/PersistentTables';
import { arrange, type ViewSettings } from 'framework/data/arrange';
import type { DataProxy } from 'framework/data/DataProxy';
import type { DataRecord } from 'framework/data/DataRecord';
import type { RecordType } from 'framework/data/RecordType';
import { type IDBPDatabase, openDB, unwrap } from 'idb';
import { logFailure } from 'platform/log';

/** All proxies of a database share one connection. It is opened by the first operation, a promise until it is open. */
const connections = new Map<string, IDBPDatabase | Promise<IDBPDatabase>>();

/** Keeps records in a table of the local database, each row a record's data as it is. */
export class LocalDatabase implements DataProxy {
  readonly #database: string;
  #table: string | undefined;
  #type: RecordType | undefined;

  constructor({ table, database = 'MobileDB' }: { table?: string; database?: string } = {}) {
    this.#table = table;
    this.#database = database;
  }

  get table(): string | undefined {
    return this.#table;
  }

  /** The first record type names the table, unless the proxy was made for one. */
  updateModel(type: RecordType): void {
    this.#type = type;
    this.#table ??= type.shortName;
  }

  /** Opens the database, after making or upgrading its tables where that is due. */
  async open(): Promise<IDBPDatabase> {
    return this.#connect();
  }

  async create(records: readonly DataRecord[]): Promise<void> {
    try {
      await this.update(records);
    } catch (failure) {
      Logger.warn(`Error Adding: ${failure}`);
      throw failure;
    }
  }

  /** Gives the records of all rows, or those that pass the filters, in the order of the sorters. */
  async read(settings: Partial<ViewSettings> = {}): Promise<readonly DataRecord[]> {
    const rows = await this.#useTable((database, table) => database.getAll(table));
    const records = rows.map((row) => this.#type!.restore(row));
    return arrange(records, settings).records;
  }

  update(records: readonly DataRecord[]): Promise<void> {
    return this.write((table) => {
      for (const record of records) table.put(record.data);
    });
  }

  erase(records: readonly DataRecord[]): Promise<void> {
    return this.write((table) => {
      for (const record of records) table.delete(record.id);
    });
  }

  async clear(): Promise<boolean> {
    try {
      await this.write((table) => table.clear());
      return true;
    } catch (failure) {
      logFailure(`Could not clear the objectStore named - ${this.#table}`, failure);
      return false;
    }
  }

  /**
   * Makes requests in one transaction. Fulfilled once all of them are committed; otherwise none takes effect. Where the
   * database is open already, they have been handed over when this returns.
   */
  write(request: (table: IDBObjectStore) => void): Promise<void> {
    return this.#useTable(
      (database, table) =>
        new Promise((resolve, reject) => {
          const transaction = unwrap(database).transaction(table, 'readwrite');
          transaction.oncomplete = () => resolve();
          transaction.onabort = () => reject(transaction.error ?? new Error('The transaction was cut off'));
          try {
            request(transaction.objectStore(table));
            transaction.commit();
          } catch (failure) {
            reject(failure);
            transaction.abort();
          }
        }),
    );
  }

  #connect(): IDBPDatabase | Promise<IDBPDatabase> {
    const present = connections.get(this.#database);
    if (present) return present;
    const forget = () => connections.delete(this.#database);
    const opening = openDB(this.#database, DB_VERSION, {
      upgrade,
      blocking(_current, _wanted, event) {
        forget();
        (event.target as IDBDatabase).close();
      },
      terminated: forget,
    });
    connections.set(this.#database, opening);
    opening.then((database) => connections.set(this.#database, database), forget);
    return opening;
  }

  /** Works begin in the order of the calls, also of those that come before the database is open. */
  async #useTable<T>(work: (database: IDBPDatabase, table: string) => Promise<T>): Promise<T> {
    const connection = this.#connect();
    const database = connection instanceof Promise ? await connection : connection;
    const table = this.#table ?? '';
    if (!database.objectStoreNames.contains(table)) throw new Error(`Could not find the objectStore named - ${table}`);
    return work(database, table);
  }
}

/** Version 8 made every table anew; what came later is added to what is there. */
function upgrade(database: IDBPDatabase, oldVersion: number, newVersion: number | null): void {
  Logger.info(`Upgrading the local database from version ${oldVersion} to ${newVersion}`);
  for (const { model, keyPath, since = 8 } of PERSISTENT_TABLES) {
    if (oldVersion < 8 && database.objectStoreNames.contains(model)) database.deleteObjectStore(model);
    if (oldVersion < since && !database.objectStoreNames.contains(model))
      database.createObjectStore(model, { keyPath });
  }
}
