import type { DataRecord } from './DataRecord';
import type { RecordType } from './RecordType';

/** A storage that answers at once gives its result as it is, any other one a promise. */
export type Outcome<T> = T | Promise<T>;

/** Where a store keeps its records. An operation that fails throws or rejects, and then none of it is stored. */
export interface DataProxy {
  /** Tells the type of the records. */
  updateModel(type: RecordType): void;
  create(records: readonly DataRecord[]): Outcome<void>;
  read(): Outcome<readonly DataRecord[]>;
  update(records: readonly DataRecord[]): Outcome<void>;
  erase(records: readonly DataRecord[]): Outcome<void>;
  /** Removes everything that is stored. Gives whether that worked: it never throws. */
  clear(): Outcome<boolean>;
}
