import type { DataProxy } from './DataProxy';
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

  constructor(storageId: string) {
    this.#storageId = storageId;
  }

  /** What is stored of the record, for those who need it before its store exists. */
  static readData(storageId: string): Values | undefined {
    const id = localStorage.getItem(storageId);
    const text = id === null ? null : localStorage.getItem(keyOf(storageId, id));
    return text === null ? undefined : JSON.parse(text);
  }

  updateModel(type: RecordType): void {
    this.#type = type;
  }

  read(): DataRecord[] {
    const data = KeyValueProxy.readData(this.#storageId);
    return data ? [this.#type!.restore(data)] : [];
  }

  create(records: readonly DataRecord[]): void {
    const record = records.at(-1)!;
    const id = String(record.id);
    const earlierId = localStorage.getItem(this.#storageId);
    localStorage.setItem(keyOf(this.#storageId, id), JSON.stringify(record.data));
    localStorage.setItem(this.#storageId, id);
    if (earlierId !== null && earlierId !== id) localStorage.removeItem(keyOf(this.#storageId, earlierId));
  }

  update(records: readonly DataRecord[]): void {
    this.create(records);
  }

  erase(records: readonly DataRecord[]): void {
    const id = localStorage.getItem(this.#storageId);
    if (records.some((record) => String(record.id) === id)) this.clear();
  }

  clear(): boolean {
    const id = localStorage.getItem(this.#storageId);
    localStorage.removeItem(this.#storageId);
    if (id !== null) localStorage.removeItem(keyOf(this.#storageId, id));
    return true;
  }
}

function keyOf(storageId: string, id: string): string {
  return `${storageId}-${id}`;
}
