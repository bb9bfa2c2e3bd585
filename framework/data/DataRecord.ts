import type { Release } from 'framework/events/Observable';
import { attempt } from 'platform/log';
import type { Values } from './fields';
import type { RecordType } from './RecordType';
import type { Store } from './Store';

/** Who holds a record and follows it: a store, a form, a template. */
export interface RecordHolder {
  /** Names the holder in log lines. */
  readonly className?: string;
  readonly isStore?: true;
  /** Comes once for an edit, with the values that the changed fields had before it. */
  recordChanged(record: DataRecord, changedNames: readonly string[], previousValues: Values): void;
  /** The holder must let go of the record. */
  recordReleased(record: DataRecord): void;
}

/** The fields that changed since some moment, each with the value it had then. */
type Changes = Map<string, unknown>;

interface Edit {
  depth: number;
  /** What the fields held before the edit. */
  previous: Values;
}

/** Records in the middle of an edit: nobody has been told yet of what changed in them. */
export const recordsInEdit = new Set<DataRecord>();

/** One row of data with the fields of its type and any other members it was given. Everybody shares the one object. */
export class DataRecord<Data extends object = any> {
  readonly type: RecordType<Data>;
  /** No storage has had it yet. */
  isNew = true;
  isDestroyed = false;
  #data: Data;
  #layout: object;
  /** Since the last commit. */
  #changes: Changes | undefined;
  /** Since each save began that is under way or has failed, the earliest first. */
  #saves: Map<object, Changes> | undefined;
  #edit: Edit | undefined;
  /** What storages keep to, whatever changes meanwhile. */
  #frozen: { data: Data; count: number } | undefined;
  #holders: readonly RecordHolder[] = [];

  /** Keeps `data` itself, not a copy. `RecordType` has the functions that make records. */
  constructor(type: RecordType<Data>, data: Data) {
    this.type = type;
    this.#data = data;
    this.#layout = type.layout;
    type.complete(data);
  }

  /** All values by field name. Code that changes one in place calls `touch` afterwards. */
  get data(): Data {
    if (this.#layout !== this.type.layout) {
      this.#layout = this.type.layout;
      this.type.complete(this.#data);
    }
    return this.#data;
  }

  /** The values that a storage has to take. */
  get dataToStore(): Data {
    return this.#frozen?.data ?? this.data;
  }

  get id(): any {
    return (this.data as Values)[this.type.idField];
  }

  get<K extends keyof Data>(name: K): Data[K] {
    return this.data[name];
  }

  set(values: Partial<Data>): void;
  set<K extends keyof Data>(name: K, value: Data[K]): void;
  set(nameOrValues: keyof Data | Partial<Data>, value?: unknown): void {
    const values = (typeof nameOrValues === 'object' ? nameOrValues : { [nameOrValues]: value }) as Values;
    const data: Values = this.data;
    const previous: Values = {};
    for (const name of Object.keys(values)) {
      const before = data[name];
      const next = this.type.convert(name, values[name]);
      if (isSame(before, next)) continue;
      data[name] = next;
      previous[name] = before;
      this.#mark(name, before);
      this.#unmark(name, next);
    }
    this.#changed(previous);
  }

  /** Marks fields as changed whose values were changed in place, and tells listeners. */
  touch(...names: (keyof Data & string)[]): void {
    for (const name of names) this.#mark(name, this.data[name]);
    this.#changed(Object.fromEntries(names.map((name) => [name, this.data[name]])));
  }

  /** Has everybody who shows the record look again, after a change outside its values. */
  refresh(): void {
    this.#callHolders('recordChanged', (holder) => holder.recordChanged(this, [], {}));
  }

  /** Until the edit ends, holders hear nothing. Edits nest: the outermost one counts. */
  beginEdit(): void {
    if (this.#edit) {
      this.#edit.depth++;
      return;
    }
    this.#edit = { depth: 1, previous: {} };
    recordsInEdit.add(this);
  }

  endEdit(): void {
    if (!this.#edit || --this.#edit.depth > 0) return;
    const { previous } = this.#edit;
    this.#edit = undefined;
    recordsInEdit.delete(this);
    this.#tell(previous);
  }

  /** Makes changes in an edit, which ends even if one of them fails. */
  edit<T>(change: () => T): T {
    this.beginEdit();
    try {
      return change();
    } finally {
      this.endEdit();
    }
  }

  get isDirty(): boolean {
    return !!this.#changes?.size;
  }

  /** The fields that changed since the last commit, each with the value it had then. */
  changes(): Map<string, any> {
    return new Map(this.#changes);
  }

  /** Accepts the present values: nothing counts as changed. */
  commit(): void {
    if (this.#frozen) return;
    this.#changes = undefined;
    this.#saves = undefined;
  }

  /**
   * Until the release, storages keep to the present values, and nobody accepts others: it isn't settled yet whether
   * what changes meanwhile stays.
   */
  freeze(): Release {
    this.#frozen ??= { data: { ...this.data }, count: 0 };
    this.#frozen.count++;
    let isFrozen = true;
    return () => {
      if (!isFrozen) return;
      isFrozen = false;
      if (--this.#frozen!.count > 0) return;
      this.#frozen = undefined;
      this.touch(...([...this.changes().keys()] as (keyof Data & string)[]));
    };
  }

  /** A storage takes the values to store. `save` stands for this one time. */
  beginSave(save: object): void {
    if (this.#frozen) return;
    this.#saves ??= new Map();
    this.#saves.delete(save);
    this.#saves.set(save, new Map());
  }

  /** Accepts the values that the storage took then. What changed since still counts as changed. */
  endSave(save: object): void {
    const changes = this.#saves?.get(save);
    if (!changes) return;
    this.#changes = changes;
    for (const earlier of this.#saves!.keys()) {
      this.#saves!.delete(earlier);
      if (earlier === save) break;
    }
  }

  /**
   * Accepts the present values once every storage that keeps the record has them. Gives whether that worked. A record
   * in no store is kept only where its type has a store for such records.
   */
  async save(): Promise<boolean> {
    const { stores, type } = this;
    if (!stores.length) return !this.isDestroyed && !!(await type.store?.saveAlone(this));
    const writes = stores.filter((store) => store.proxy).map((store) => store.sync());
    if (!writes.length) this.commit();
    return (await Promise.all(writes)).every(Boolean);
  }

  /** Puts back the values of the last commit. */
  reject(): void {
    this.set(Object.fromEntries(this.changes()) as Partial<Data>);
    this.commit();
  }

  get stores(): Store<Data>[] {
    return this.#holders.filter((holder) => holder.isStore) as unknown as Store<Data>[];
  }

  isHeldBy(holder: RecordHolder): boolean {
    return this.#holders.includes(holder);
  }

  join(holder: RecordHolder): void {
    if (!this.isHeldBy(holder)) this.#holders = [...this.#holders, holder];
  }

  leave(holder: RecordHolder): void {
    this.#holders = this.#holders.filter((other) => other !== holder);
  }

  /** Every store, view and component that holds the record lets go of it. It stays usable. */
  release(): void {
    this.#callHolders('recordReleased', (holder) => holder.recordReleased(this));
    this.#holders = [];
  }

  /** Releases the record for good. */
  destroy(): void {
    this.isDestroyed = true;
    this.release();
  }

  #mark(name: string, before: unknown): void {
    for (const changes of this.#histories) if (!changes.has(name)) changes.set(name, before);
  }

  /** A field that has the value of that moment again hasn't changed since. */
  #unmark(name: string, value: unknown): void {
    for (const changes of this.#histories) if (isSame(changes.get(name), value)) changes.delete(name);
  }

  get #histories(): Changes[] {
    this.#changes ??= new Map();
    return this.#saves ? [this.#changes, ...this.#saves.values()] : [this.#changes];
  }

  #changed(previous: Values): void {
    if (this.#edit) this.#edit.previous = { ...previous, ...this.#edit.previous };
    else this.#tell(previous);
  }

  #tell(previous: Values): void {
    const names = Object.keys(previous);
    if (names.length) this.#callHolders('recordChanged', (holder) => holder.recordChanged(this, names, previous));
  }

  #callHolders(operation: keyof RecordHolder, call: (holder: RecordHolder) => void): void {
    for (const holder of this.#holders) {
      // One that was called before may have taken the record away from this one.
      if (!this.isHeldBy(holder)) continue;
      attempt(`${holder.className ?? holder.constructor.name}.${operation}`, () => call(holder));
    }
  }
}

const isSame = (a: unknown, b: unknown) =>
  a === b || (a instanceof Date && b instanceof Date && a.getTime() === b.getTime());
