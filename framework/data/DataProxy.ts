import type { DataRecord } from './DataRecord';
import type { RecordType } from './RecordType';

/** A storage that answers at once gives its result as it is, any other one a promise. */
export type Outcome<T> = T | Promise<T>;

/** A row that a storage has to put or to erase. */
export interface RowChange {
  /** Tells the row from the others of its source. */
  readonly key: unknown;
  /** Gives the row as it is at the moment when it is written. Where there is none, the storage erases it. */
  take(): object | undefined;
}

/** Whose rows a storage keeps: a store's, for instance. */
export interface RowSource {
  /** Names the source in log lines. */
  readonly className: string;
  /** The storage has these as they were taken last. */
  stored?(changes: readonly RowChange[]): void;
  /** The storage could not take these. It comes once for each; `stored` may follow. */
  notStored?(changes: readonly RowChange[]): void;
}

/** Where a store keeps its records. */
export interface DataProxy {
  /** Tells the type of the records. */
  updateModel(type: RecordType): void;
  read(): Outcome<readonly DataRecord[]>;
  /** Writes changes. Those that fail wait in the storage, which tries them again by itself. */
  save(source: RowSource, changes: readonly RowChange[]): void;
  /** Does so together with all that failed before. Gives whether the storage then has everything from this source. */
  sync(source: RowSource, changes: readonly RowChange[]): Promise<boolean>;
  /** Removes everything that is stored. Gives whether that worked: it never throws. */
  clear(): Outcome<boolean>;
}
