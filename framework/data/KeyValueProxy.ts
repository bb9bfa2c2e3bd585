import type { DataProxy } from './DataProxy';
import type { DataRecord } from './DataRecord';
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

  updateModel(type: RecordType): void {
    this.#type = type;
  }

  read(): DataRecord[] {
    const id = localStorage.getItem(this.#storageId);
    const text = id === null ? null : localStorage.getItem(this.#keyOf(id));
    return text === null ? [] : [this.#type!.restore(JSON.parse(text))];
  }

  create(records: readonly DataRecord[]): void {
    const record = records.at(-1)!;
    const id = String(record.id);
    const earlierId = localStorage.getItem(this.#storageId);
    localStorage.setItem(this.#keyOf(id), JSON.stringify(record.data));
    localStorage.setItem(this.#storageId, id);
    if (earlierId !== null && earlierId !== id) localStorage.removeItem(this.#keyOf(earlierId));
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
    if (id !== null) localStorage.removeItem(this.#keyOf(id));
    return true;
  }

  #keyOf(id: string): string {
    return `${this.#storageId}-${id}`;
  }
}
