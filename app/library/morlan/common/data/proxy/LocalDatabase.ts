import { Logger } from 'Morlan/mobile/common/Logger';
import { DB_VERSION, PERSISTENT_TABLES } from 'Morlan/mobile/common/PersistentTables';
import { arrange, type ViewSettings } from 'framework/data/arrange';
import type { DataProxy, RowChange, RowSource } from 'framework/data/DataProxy';
import type { DataRecord } from 'framework/data/DataRecord';
import { KeyValueProxy } from 'framework/data/KeyValueProxy';
import type { RecordType } from 'framework/data/RecordType';
import { type IDBPDatabase, type IDBPTransaction, openDB, unwrap } from 'idb';
import { attempt, logFailure } from 'platform/log';
import { Turns } from './Turns';
import { transact } from './transact';

/** All proxies of a database share one connection. It is opened by the first operation, a promise until it is open. */
const connections = new Map<string, IDBPDatabase | Promise<IDBPDatabase>>();

/** They also share their turns, so that changes in several tables are written whole or not at all. */
const turns = new Map<string, Turns>();

/** Keeps records in a table of the local database, each row a record's data as it is. */
export class LocalDatabase implements DataProxy {
  readonly #database: string;
  readonly #turns: Turns;
  #table: string | undefined;
  #type: RecordType | undefined;

  constructor({ table, database = 'MobileDB' }: { table?: string; database?: string } = {}) {
    this.#table = table;
    this.#database = database;
    this.#turns = turns.get(database) ?? new Turns(() => this.#connect());
    turns.set(database, this.#turns);
  }

  get table(): string | undefined {
    return this.#table;
  }

  /** The first record type names the table, unless the proxy was made for one. */
  updateModel(type: RecordType): void {
    this.#type = type;
    this.#table ??= type.shortName;
  }

  /** Opens the database, after making or upgrading its tables where that is due. It has all that is to be written. */
  async open(): Promise<IDBPDatabase> {
    const connection = this.#connect();
    const database = connection instanceof Promise ? await connection : connection;
    this.#turns.handOver(database);
    return database;
  }

  save(source: RowSource, changes: readonly RowChange[]): void {
    this.#add(source, changes);
  }

  async sync(source: RowSource, changes: readonly RowChange[]): Promise<boolean> {
    return this.#add(source, changes) && this.#turns.sync(source);
  }

  /**
   * To be called when the page may be gone the next moment: hands over what is due, to be written before anything else.
   * Gives whether the database is at work then.
   */
  handOver(): boolean {
    const connection = this.#connect();
    return !(connection instanceof Promise) && this.#turns.handOver(connection, true);
  }

  /** Tries at once what could not be written before, in any table. */
  tryAgain(): void {
    this.#turns.tryAgain();
  }

  /**
   * Gives the records of all rows, or those that pass the filters, in the order of the sorters. A browser can lose its
   * connection to the database meanwhile, so what fails is read once more.
   */
  async read(settings: Partial<ViewSettings> = {}): Promise<readonly DataRecord[]> {
    const readRows = () => this.#useTable((database, table) => database.getAll(table));
    const rows = await readRows().catch(readRows);
    const records = rows.map((row) => this.#type!.restore(row));
    return arrange(records, settings).records;
  }

  async clear(): Promise<boolean> {
    try {
      if (this.#table) this.#turns.forget(this.#table);
      await this.write((table) => table.clear());
      return true;
    } catch (failure) {
      logFailure(`Could not clear the objectStore named - ${this.#table}`, failure);
      return false;
    }
  }

  /**
   * Makes requests in a transaction of their own, after all that was due before. Fulfilled once they are committed;
   * otherwise none takes effect. Where the database is open already, they have been handed over when this returns.
   */
  write(request: (table: IDBObjectStore) => void): Promise<void> {
    return this.#useTable((database, table) =>
      transact(unwrap(database), [table], (transaction) => {
        request(transaction.objectStore(table));
        transaction.commit();
      }),
    );
  }

  /** Another source's changes must not wait for a table that will never be there. */
  #add(source: RowSource, changes: readonly RowChange[]): boolean {
    const table = PERSISTENT_TABLES.find(({ model }) => model === this.#table);
    if (table) this.#turns.add(source, table.model, changes);
    else Logger.error(`Could not find the objectStore named - ${this.#table}`);
    return !!table;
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
    this.#turns.handOver(database);
    return work(database, table);
  }
}

/** Version 8 made every table anew; what came later is added to what is there. */
function upgrade(
  database: IDBPDatabase,
  oldVersion: number,
  newVersion: number | null,
  transaction: IDBPTransaction<unknown, string[], 'versionchange'>,
): void {
  Logger.info(`Upgrading the local database from version ${oldVersion} to ${newVersion}`);
  for (const { model, keyPath } of PERSISTENT_TABLES) {
    if (oldVersion < 8 && database.objectStoreNames.contains(model)) database.deleteObjectStore(model);
    if (!database.objectStoreNames.contains(model)) database.createObjectStore(model, { keyPath });
  }
  if (oldVersion >= 11) return;
  // Until then the local storage alone had these records.
  for (const { model, storageId } of PERSISTENT_TABLES) {
    attempt('LocalDatabase.upgrade', () => {
      const data = storageId && KeyValueProxy.readData(storageId);
      return data && transaction.objectStore(model).put(data);
    });
  }
}
