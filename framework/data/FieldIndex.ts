import { type DataRecord, recordsInEdit } from './DataRecord';

/** Finds the records whose field holds a value, without walking through all of them. */
export class FieldIndex {
  readonly #name: string;
  readonly #values = new Map<DataRecord, unknown>();
  readonly #records = new Map<unknown, DataRecord[]>();
  /** Whether records with the same value are in the order of their store. */
  isOrdered = true;

  constructor(name: string, records: readonly DataRecord[]) {
    this.#name = name;
    for (const record of records) this.add(record);
  }

  find(value: unknown): readonly DataRecord[] {
    for (const record of recordsInEdit) {
      if (this.#values.has(record)) this.update(record);
    }
    return this.#records.get(value) ?? [];
  }

  add(record: DataRecord): void {
    const value = record.data[this.#name];
    this.#values.set(record, value);
    const sameValue = this.#records.get(value);
    if (sameValue) sameValue.push(record);
    else this.#records.set(value, [record]);
  }

  remove(record: DataRecord): void {
    const value = this.#values.get(record);
    this.#values.delete(record);
    const rest = this.#records.get(value)!.filter((other) => other !== record);
    if (rest.length) this.#records.set(value, rest);
    else this.#records.delete(value);
  }

  update(record: DataRecord): void {
    if (this.#values.get(record) === record.data[this.#name]) return;
    this.remove(record);
    this.add(record);
    this.isOrdered = false;
  }
}
