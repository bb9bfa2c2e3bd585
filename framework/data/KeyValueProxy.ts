import { logFailure } from 'platform/log';
import type { DataProxy, Outcome, RowChange, RowSource } from './DataProxy';
import type { DataRecord } from './DataRecord';
import type { Values } from './fields';
import type { RecordType } from './RecordType';

/**
 * Keeps one record as JSON in the local storage, where it is read before the application runs: the storage id is the
 * key of the record's id, and the storage id, "-" and that id are the key of the record.
 */
export class KeyValueProxy implements DataProxy {
  readonly #storageId: string;
  #type: RecordType | undefined;
  /** What couldn't be written, by the keys of the rows. */
  readonly #failed = new Map<unknown, RowChange>();

  constructor(storageId: string) {
    this.#storageId = storageId;
  }

  /** What is stored of the record, for those who need it before its store exists. */
  static readData(storageId: string): Values | undefined {
    const id = localStorage.getItem(storageId);
    const text = id === null ? null : localStorage.getItem(keyOf(storageId, id));
    return text === null ? undefined : JSON.parse(text);
  }

  /** Replaces what is stored, by nothing where there is no data. */
  static writeData(storageId: string, data: object | undefined, key?: unknown): void {
    const earlierId = localStorage.getItem(storageId);
    const id = data ? String(key) : null;
    if (id === null) localStorage.removeItem(storageId);
    else {
      localStorage.setItem(keyOf(storageId, id), JSON.stringify(data));
      localStorage.setItem(storageId, id);
    }
    if (earlierId !== null && earlierId !== id) localStorage.removeItem(keyOf(storageId, earlierId));
  }

  updateModel(type: RecordType): void {
    this.#type = type;
  }

  read(): DataRecord[] {
    const data = KeyValueProxy.readData(this.#storageId);
    return data ? [this.#type!.restore(data)] : [];
  }

  save(source: RowSource, changes: readonly RowChange[]): void {
    this.sync(source, changes);
  }

  sync(source: RowSource, changes: readonly RowChange[]): Promise<boolean> {
    for (const change of changes) this.#failed.set(change.key, change);
    const due = [...this.#failed.values()];
    try {
      for (const change of due) this.#write(change);
      this.#failed.clear();
      source.stored?.(due);
    } catch (failure) {
      logFailure(`${source.className}.sync`, failure);
    }
    return Promise.resolve(!this.#failed.size);
  }

  clear(): Outcome<boolean> {
    KeyValueProxy.writeData(this.#storageId, undefined);
    return true;
  }

  #write(change: RowChange): void {
    const data = change.take();
    const isStored = String(change.key) === localStorage.getItem(this.#storageId);
    if (data || isStored) KeyValueProxy.writeData(this.#storageId, data, change.key);
  }
}

function keyOf(storageId: string, id: string): string {
  return `${storageId}-${id}`;
}
