import { logFailure } from 'platform/log';
import type { DataProxy } from './DataProxy';
import { type DataRecord, recordsInEdit } from './DataRecord';
import type { Values } from './fields';
import type { Store } from './Store';
import type { WriteAction } from './StoreBase';

type Records = readonly DataRecord[];

interface Write {
  action: WriteAction;
  records: Records;
  isStored: Promise<boolean>;
}

const OPERATION = { create: 'create', update: 'update', destroy: 'erase' } as const;

/**
 * What a store still has to tell its storage. A record counts as stored once its write is committed. One that changes
 * while its write is under way is written again. What fails is tried once more at once, each record alone, so that a
 * bad one doesn't hold up the others; what fails then too waits for the next write.
 */
export class PendingWrites {
  readonly #store: Store;
  readonly #written: (action: WriteAction, records: Records) => void;
  readonly #changed = new Set<DataRecord>();
  readonly #removed = new Set<DataRecord>();
  readonly #underWay = new Set<Write>();

  constructor(store: Store, written: (action: WriteAction, records: Records) => void) {
    this.#store = store;
    this.#written = written;
  }

  change(record: DataRecord, previousValues: Values = {}): void {
    this.#removed.delete(record);
    this.#changed.add(record);
    const { type } = record;
    // The row under an earlier key would come back as another record.
    if (type.idField in previousValues && this.#mayHaveRow(record)) {
      this.#removed.add(type.restore({ [type.idField]: previousValues[type.idField] }));
    }
  }

  remove(record: DataRecord): void {
    this.#changed.delete(record);
    if (this.#mayHaveRow(record)) this.#removed.add(record);
  }

  /**
   * Starts to write everything. It erases last, so that nothing is lost when it gets no further. Fulfilled once earlier
   * writes have ended too, with whether all of it is stored.
   */
  async write(proxy: DataProxy): Promise<boolean> {
    const earlier = [...this.#underWay].map((write) => write.isStored);
    const created = [...this.#changed].filter((record) => !this.#mayHaveRow(record));
    const updated = [...this.#changed].filter((record) => this.#mayHaveRow(record));
    const removed = [...this.#removed].filter((record) => this.#isDue('destroy', record));
    this.#changed.clear();
    this.#removed.clear();
    const results = await Promise.all([
      ...earlier,
      this.#start('create', created, proxy),
      this.#start('update', updated, proxy),
      this.#start('destroy', removed, proxy),
    ]);
    return results.every(Boolean);
  }

  /** Corrects what was read from the storage by what the storage doesn't know yet. Records that are here stay. */
  reconcile(read: Records): Records {
    const underWay = [...this.#underWay];
    const removed = [...this.#removed, ...underWay.filter(isErasure).flatMap(({ records }) => records)];
    const removedIds = new Set(removed.map((record) => record.id));
    const stored = read
      .map((record) => this.#store.getById(record.id) ?? record)
      .filter((record) => record.isHeldBy(this.#store) || !removedIds.has(record.id));
    const put = [...this.#changed, ...underWay.flatMap(({ records }) => records)];
    const unstored = put.filter((record) => record.isHeldBy(this.#store));
    return [...new Set([...stored, ...unstored])];
  }

  #start(action: WriteAction, records: Records, proxy: DataProxy, isSecondTry = false): Promise<boolean> {
    const write: Write = { action, records, isStored: Promise.resolve(true) };
    if (records.length) {
      this.#underWay.add(write);
      write.isStored = this.#run(write, proxy, isSecondTry);
    }
    return write.isStored;
  }

  async #run(write: Write, proxy: DataProxy, isSecondTry: boolean): Promise<boolean> {
    const { action, records } = write;
    try {
      await proxy[OPERATION[action]](records);
    } catch (failure) {
      this.#underWay.delete(write);
      const due = records.filter((record) => this.#isDue(action, record));
      if (!isSecondTry) {
        const tries = due.map((record) => this.#start(action, [record], proxy, true));
        return (await Promise.all(tries)).every(Boolean);
      }
      logFailure(`${this.#store.className}.sync`, failure);
      for (const record of due) (action === 'destroy' ? this.#removed : this.#changed).add(record);
      return false;
    }
    this.#underWay.delete(write);
    for (const record of records) {
      record.isNew = false;
      const isUnsaved = this.#changed.has(record) || this.#isBeingPut(record) || recordsInEdit.has(record);
      if (!isUnsaved) record.commit();
    }
    this.#written(action, records);
    return true;
  }

  /** Whether the write still suits the store: the record may have come or gone, or another one have taken its key. */
  #isDue(action: WriteAction, record: DataRecord): boolean {
    return action === 'destroy' ? !this.#store.getById(record.id) : record.isHeldBy(this.#store);
  }

  #mayHaveRow(record: DataRecord): boolean {
    return !record.isNew || this.#isBeingPut(record);
  }

  #isBeingPut(record: DataRecord): boolean {
    return [...this.#underWay].some((write) => !isErasure(write) && write.records.includes(record));
  }
}

const isErasure = ({ action }: Write) => action === 'destroy';
