import { logFailure } from 'platform/log';
import type { DataProxy } from './DataProxy';
import type { DataRecord } from './DataRecord';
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
 * while its write is under way is written again, and so is everything of a write that failed.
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

  change(record: DataRecord): void {
    this.#removed.delete(record);
    this.#changed.add(record);
  }

  remove(record: DataRecord): void {
    this.#changed.delete(record);
    if (!record.isNew || this.#isBeingPut(record)) this.#removed.add(record);
  }

  /** Starts to write everything. Fulfilled once earlier writes have ended too, with whether all of it is stored. */
  async write(proxy: DataProxy): Promise<boolean> {
    const earlier = [...this.#underWay].map((write) => write.isStored);
    const isCreated = (record: DataRecord) => record.isNew && !this.#isBeingPut(record);
    const created = [...this.#changed].filter(isCreated);
    const updated = [...this.#changed].filter((record) => !isCreated(record));
    // Where another record has the key of a removed one, the row is the other one's.
    const removed = [...this.#removed].filter((record) => !this.#store.getById(record.id));
    this.#changed.clear();
    this.#removed.clear();
    const results = await Promise.all([
      ...earlier,
      this.#start('destroy', removed, proxy),
      this.#start('create', created, proxy),
      this.#start('update', updated, proxy),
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

  #start(action: WriteAction, records: Records, proxy: DataProxy): Promise<boolean> {
    const write: Write = { action, records, isStored: Promise.resolve(true) };
    if (records.length) {
      this.#underWay.add(write);
      write.isStored = this.#run(write, proxy);
    }
    return write.isStored;
  }

  async #run(write: Write, proxy: DataProxy): Promise<boolean> {
    const { action, records } = write;
    try {
      await proxy[OPERATION[action]](records);
    } catch (failure) {
      logFailure(`${this.#store.className}.sync`, failure);
      this.#underWay.delete(write);
      for (const record of records) {
        if (record.isHeldBy(this.#store)) this.#changed.add(record);
        else if (action === 'destroy') this.#removed.add(record);
      }
      return false;
    }
    this.#underWay.delete(write);
    for (const record of records) {
      record.isNew = action === 'destroy' && !record.isHeldBy(this.#store);
      if (!this.#changed.has(record) && !this.#isBeingPut(record)) record.commit();
    }
    this.#written(action, records);
    return true;
  }

  #isBeingPut(record: DataRecord): boolean {
    return [...this.#underWay].some((write) => !isErasure(write) && write.records.includes(record));
  }
}

const isErasure = ({ action }: Write) => action === 'destroy';
