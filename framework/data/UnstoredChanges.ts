import type { RowChange, RowSource } from './DataProxy';
import type { DataRecord } from './DataRecord';
import type { Values } from './fields';
import type { Store } from './Store';
import type { WriteAction } from './StoreBase';

type Records = readonly DataRecord[];

/** Hears what became of records in the storage. */
type WriteListener = (event: 'write' | 'writefailed', action: WriteAction, records: Records) => void;

/** The last change of the record with this key: it was removed, or else it has to be put as it is. */
class RecordChange implements RowChange {
  readonly key: unknown;
  readonly record: DataRecord;
  readonly isRemoval: boolean;
  /** The storage has, or may have got, a row with this key. */
  mayHaveRow: boolean;
  /** The record whose values the storage takes; where there is none, it erases the row. */
  written: DataRecord | undefined;
  readonly #store: Store;

  constructor(store: Store, key: unknown, record: DataRecord, isRemoval: boolean, mayHaveRow: boolean) {
    this.#store = store;
    this.key = key;
    this.record = record;
    this.isRemoval = isRemoval;
    this.mayHaveRow = mayHaveRow;
    this.written = isRemoval ? undefined : record;
  }

  take(): object | undefined {
    // Another record may have taken over the key of the removed one.
    this.written = this.isRemoval ? this.#store.getById(this.key) : this.record;
    if (!this.written) return undefined;
    this.mayHaveRow = true;
    this.written.beginSave(this);
    return this.written.dataToStore;
  }
}

/** What a store has changed and its storage doesn't have yet, one change for a key: the last one counts. */
export class UnstoredChanges implements RowSource {
  readonly #store: Store;
  readonly #tell: WriteListener;
  readonly #changes = new Map<unknown, RecordChange>();
  /** Those of them that the storage hasn't been given. */
  readonly #held = new Set<RecordChange>();
  /** The keys of those that it could not take, for as long as it doesn't have the last change of the record. */
  readonly #failed = new Set<unknown>();

  constructor(store: Store, tell: WriteListener) {
    this.#store = store;
    this.#tell = tell;
  }

  get className(): string {
    return this.#store.className;
  }

  change(record: DataRecord, previousValues: Values = {}): void {
    this.#note(keyOf(record), record);
    const { type } = record;
    if (!(type.idField in previousValues)) return;
    // The row under the earlier key would come back as another record.
    const earlier = type.restore({ [type.idField]: previousValues[type.idField] });
    earlier.isNew = record.isNew;
    this.#note(keyOf(record, previousValues[type.idField]), earlier, true);
  }

  remove(record: DataRecord): void {
    this.#note(keyOf(record), record, true);
  }

  /** Gives what the storage has to be given now: these changes count as handed over. */
  handOver(): RecordChange[] {
    const changes = [...this.#held];
    this.#held.clear();
    return changes;
  }

  /** What the storage has to be given for a record that the store doesn't hold. */
  changeOf(record: DataRecord): RecordChange {
    return new RecordChange(this.#store, keyOf(record), record, false, !record.isNew);
  }

  /** Has the storage been unable to take a change of the record, which it still doesn't have? */
  hasFailed(record: DataRecord): boolean {
    return this.#failed.has(keyOf(record));
  }

  stored(changes: readonly RecordChange[]): void {
    const writes = this.#sort(changes);
    for (const change of changes) {
      const { key, written } = change;
      if ((this.#changes.get(key) ?? change) === change) {
        this.#changes.delete(key);
        this.#failed.delete(key);
      }
      if (!written) continue;
      written.isNew = false;
      written.endSave(change);
    }
    for (const write of writes) this.#tell('write', ...write);
  }

  notStored(changes: readonly RecordChange[]): void {
    for (const { key } of changes) this.#failed.add(key);
    for (const write of this.#sort(changes)) this.#tell('writefailed', ...write);
  }

  /** Corrects what was read from the storage by what the storage doesn't have yet. Records that are here stay. */
  reconcile(read: Records): Records {
    const stored = read
      .map((record) => this.#store.getById(record.id) ?? record)
      .filter((record) => record.isHeldBy(this.#store) || !this.#changes.get(record.id)?.isRemoval);
    const put = [...this.#changes.values()].filter((change) => !change.isRemoval).map(({ record }) => record);
    return [...new Set([...stored, ...put.filter((record) => record.isHeldBy(this.#store))])];
  }

  /** Gives the records by what was to become of their rows, but none that goes before anybody heard of its row. */
  #sort(changes: readonly RecordChange[]): [WriteAction, Records][] {
    const writes: Record<WriteAction, DataRecord[]> = { create: [], update: [], destroy: [] };
    for (const { key, record, written, mayHaveRow } of changes) {
      if (written) writes[written.isNew ? 'create' : 'update'].push(written);
      else if (mayHaveRow || this.#failed.has(key)) writes.destroy.push(record);
    }
    return (Object.entries(writes) as [WriteAction, Records][]).filter(([, records]) => records.length);
  }

  #note(key: unknown, record: DataRecord, isRemoval = false): void {
    const earlier = this.#changes.get(key);
    if (earlier) this.#held.delete(earlier);
    const mayHaveRow = !record.isNew || !!earlier?.mayHaveRow;
    const change = new RecordChange(this.#store, key, record, isRemoval, mayHaveRow);
    this.#changes.set(key, change);
    this.#held.add(change);
  }
}

/** A record without a key is its own. */
export const keyOf = (record: DataRecord, id = record.id) => ((id ?? '') === '' ? record : id);
