import type { Release } from 'framework/events/Observable';
import { logFailure } from 'platform/log';
import { type Arrangement, arrange, isSameArrangement, isSameList } from './arrange';
import type { DataProxy, Outcome } from './DataProxy';
import { DataRecord, type RecordHolder } from './DataRecord';
import { FieldIndex } from './FieldIndex';
import type { Values } from './fields';
import type { RecordType } from './RecordType';
import { StoreBase, type StoreBaseOptions, type Write } from './StoreBase';
import { keyOf, UnstoredChanges } from './UnstoredChanges';

/** A record, or the values of one that the store makes. */
export type RecordInput<Data extends object = any> = DataRecord<Data> | (Partial<Data> & Values);

export interface StoreOptions<Data extends object = any> extends StoreBaseOptions<Data> {
  type?: RecordType<Data>;
  /** Where the records are kept; without one they live in memory only. */
  proxy?: DataProxy;
  /** Loads the store when it is made. */
  autoLoad?: boolean;
  /** Writes every change through. */
  autoSync?: boolean;
}

interface Load {
  isPage: boolean;
}

type Read<T> = () => Outcome<T> | undefined;

/** Holds records, one for a key. Filters hide some from view; `getById` and whatever is named `All` finds them too. */
export class Store<Data extends object = any> extends StoreBase<Data> implements RecordHolder {
  readonly isStore = true;
  readonly autoLoad: boolean;
  /** Gives the records of a page, or rejects. The first page is 1. */
  pageLoader: ((page: number) => Promise<readonly RecordInput<Data>[]>) | undefined;
  /** The page loaded last. */
  currentPage = 0;
  /** How many records all pages have, where that is known. */
  totalCount: number | undefined;
  /** How many one page has, where that is fixed. Records that left the store don't make another page then. */
  pageSize: number | undefined;

  #type: RecordType<Data> | undefined;
  #proxy: DataProxy | undefined;
  #unstored: UnstoredChanges | undefined;
  #autoSync: boolean;
  /** All records. They are brought into the order of the sorters when somebody looks. */
  #held: readonly DataRecord<Data>[] = [];
  readonly #indexes = new Map<string, FieldIndex>();
  #indexedLayout: object | undefined;
  /** The load that runs. */
  #loading: Load | undefined;
  #isLoaded = false;
  #lastLoad = Promise.resolve(false);
  #batches = 0;
  #isRefreshDue = false;

  constructor(options: StoreOptions<Data> = {}) {
    super(options);
    this.#type = options.type;
    this.#autoSync = !!options.autoSync;
    this.proxy = options.proxy;
    this.autoLoad = !!options.autoLoad;
    if (this.autoLoad) this.load();
  }

  get type(): RecordType<Data> | undefined {
    return this.#type;
  }

  set type(type: RecordType<Data>) {
    this.#type = type;
    this.#proxy?.updateModel(type);
  }

  get proxy(): DataProxy | undefined {
    return this.#proxy;
  }

  set proxy(proxy: DataProxy | undefined) {
    this.#proxy = proxy;
    this.#unstored =
      proxy && new UnstoredChanges(this, (event, action, records) => this.#tellWrite(event, { action, records }));
    if (this.#type) proxy?.updateModel(this.#type);
  }

  get isLoading(): boolean {
    return !!this.#loading;
  }

  /** Whether a load has ended, successful or not. */
  get isLoaded(): boolean {
    return this.#isLoaded;
  }

  get isBatching(): boolean {
    return this.#batches > 0;
  }

  get autoSync(): boolean {
    return this.#autoSync;
  }

  /** False holds changes back, true writes those that wait. */
  set autoSync(autoSync: boolean) {
    this.#autoSync = autoSync;
    this.#writeThrough();
  }

  /** Adds records at the end. Gives those that were not here before. */
  add(items: RecordInput<Data> | readonly RecordInput<Data>[]): DataRecord<Data>[] {
    return this.#insert(items);
  }

  /** Adds records before the one at that position; sorters still put them where they belong. */
  insert(index: number, items: RecordInput<Data> | readonly RecordInput<Data>[]): DataRecord<Data>[] {
    return this.#insert(items, this.getAt(index));
  }

  remove(records: DataRecord<Data> | readonly DataRecord<Data>[]): void {
    const removed = new Set([records].flat().filter((record) => record.isHeldBy(this)));
    if (!removed.size) return;
    const places = this.isBatching ? [] : this.records;
    this.#held = this.#held.filter((record) => !removed.has(record));
    this.#letGo(removed);
    const indices = Array.from(removed, (record) => places.indexOf(record));
    this.fire('remove', this, [...removed], indices);
    if (this.isBatching) this.refreshed();
  }

  /** Removes every record, hidden ones too. Pages begin anew; one that is on its way comes too late. */
  removeAll(): void {
    this.currentPage = 0;
    if (this.#loading?.isPage) this.#loading = undefined;
    const removed = this.#held;
    if (!removed.length) return;
    this.#held = [];
    this.#letGo(new Set(removed));
    this.fire('clear', this, removed);
    if (this.isBatching) this.refreshed();
  }

  getById(id: unknown): DataRecord<Data> | undefined {
    return this.#find(this.#type?.idField ?? 'id', id)[0];
  }

  /** The first record whose field holds exactly this value. */
  findAllExact(name: keyof Data & string, value: unknown): DataRecord<Data> | null {
    return this.#find(name, value)[0] ?? null;
  }

  /** Every record whose field holds exactly this value. */
  findAllRecords(name: keyof Data & string, value: unknown): DataRecord<Data>[] {
    return [...this.#find(name, value)];
  }

  /** The position of the first record that passes the test, for `getAllAt`; -1 when there is none. */
  findAllBy(test: (record: DataRecord<Data>) => boolean): number {
    return this.allRecords.findIndex((record) => test(record));
  }

  getAllAt(index: number): DataRecord<Data> | undefined {
    return this.allRecords[index];
  }

  getAllCount(): number {
    return this.#held.length;
  }

  /** Every record, hidden ones too. Without filters these are the ones that can be seen. */
  get allRecords(): readonly DataRecord<Data>[] {
    const { records } = this;
    return this.filters.length ? this.#held : records;
  }

  /** Makes several changes of which lists hear once, at the end, and which are written together. */
  batch<T>(change: () => T): T {
    const end = this.beginBatch();
    try {
      return change();
    } finally {
      end();
    }
  }

  /** Begins a batch that lasts until the release. Batches nest. */
  beginBatch(): Release {
    this.#batches++;
    let isOpen = true;
    return () => {
      if (!isOpen) return;
      isOpen = false;
      this.#batches--;
      if (this.isBatching) return;
      if (this.#isRefreshDue) this.refreshed();
      this.#writeThrough();
    };
  }

  /**
   * Replaces the records by those in the storage, where there is one. A record that is here already stays as it is.
   * Gives whether that worked.
   */
  load(): Promise<boolean> {
    return this.#load(
      () => this.#proxy?.read(),
      (records) => this.#replace(records),
    );
  }

  get hasNextPage(): boolean {
    const loaded = this.pageSize ? this.currentPage * this.pageSize : this.#held.length;
    return !!this.pageLoader && (this.totalCount === undefined || loaded < this.totalCount);
  }

  /** Loads the page after `currentPage`. A page that fails is asked for again the next time. */
  loadNextPage(): Promise<boolean> {
    const page = this.currentPage + 1;
    const take = (items: readonly RecordInput<Data>[]) => {
      this.add(items);
      this.currentPage = page;
    };
    return this.#load(() => this.pageLoader?.(page), take, { isPage: true });
  }

  /** Writes what changed since the last time. Gives whether all of it is stored. */
  sync(): Promise<boolean> {
    if (this.#unstored) return this.#proxy!.sync(this.#unstored, this.#unstored.handOver());
    for (const record of this.#held) record.commit();
    return Promise.resolve(true);
  }

  /** Writes a record that the store doesn't hold. Gives whether it is stored. */
  async saveAlone(record: DataRecord<Data>): Promise<boolean> {
    return !!this.#unstored && this.#proxy!.sync(this.#unstored, [this.#unstored.changeOf(record)]);
  }

  /** Whether the record has a change that the storage could not take, and still doesn't have. */
  hasFailed(record: DataRecord<Data>): boolean {
    return !!this.#unstored?.hasFailed(record);
  }

  /** Makes a change that the storage must not follow. What it was still to be told before, it is told all the same. */
  withoutStorage(change: () => void): void {
    const unstored = this.#unstored;
    this.#unstored = undefined;
    try {
      change();
    } finally {
      this.#unstored = unstored;
    }
  }

  override destroy(): void {
    super.destroy();
    for (const record of this.#held) record.leave(this);
    this.#held = [];
  }

  recordChanged(record: DataRecord<Data>, changedNames: readonly string[], previousValues: Values): void {
    for (const name of changedNames) this.#indexes.get(name)?.update(record);
    if (changedNames.length) this.#unstored?.change(record, previousValues);
    const before = this.lastArrangement;
    this.changed();
    this.fire('update', this, record, changedNames, previousValues);
    if (this.isBatching || !before || !isSameArrangement(before, this.arrangement)) this.refreshed();
  }

  recordReleased(record: DataRecord<Data>): void {
    this.remove(record);
  }

  /** Hears of records whose removal is stored, before anybody else does. */
  protected onDestroyRecords(_records: readonly DataRecord<Data>[]): void {}

  protected override changed(): void {
    super.changed();
    this.#writeThrough();
  }

  protected override refreshed(): void {
    this.#isRefreshDue = this.isBatching;
    if (!this.isBatching) super.refreshed();
  }

  protected override arrange(): Arrangement<Data> {
    const all = arrange(this.#held, { ...this.settings, filters: [] });
    if (!isSameList(all.records, this.#held)) this.#loseOrder();
    this.#held = all.records;
    return this.filters.length ? arrange(all.records, this.settings) : all;
  }

  #insert(items: RecordInput<Data> | readonly RecordInput<Data>[], next?: DataRecord<Data>): DataRecord<Data>[] {
    const made = ([items].flat() as RecordInput<Data>[]).map((item) =>
      item instanceof DataRecord ? item : this.#make(item),
    );
    const newcomers = new Map(made.filter((record) => !record.isHeldBy(this)).map((record) => [keyOf(record), record]));
    const records = [...newcomers.values()];
    if (this.#held.length) this.remove(records.flatMap((record) => this.getById(keyOf(record)) ?? []));
    if (!records.length) return records;
    const at = next?.isHeldBy(this) ? this.#held.indexOf(next) : this.#held.length;
    if (next) this.#loseOrder();
    this.#held = [...this.#held.slice(0, at), ...records, ...this.#held.slice(at)];
    for (const record of records) {
      record.join(this);
      this.#unstored?.change(record);
      for (const index of this.#indexes.values()) index.add(record);
    }
    this.changed();
    const index = this.isBatching ? -1 : placeOf(records, this.records);
    this.fire('add', this, records, index);
    if (index < 0) this.refreshed();
    return records;
  }

  #make(values: Partial<Data> & Values): DataRecord<Data> {
    if (!this.#type) throw new Error(`${this.className} has no record type yet`);
    return this.#type.create(values);
  }

  #letGo(records: ReadonlySet<DataRecord<Data>>): void {
    // Making an index anew is less work than taking many records out of it.
    if (records.size > 1) this.#indexes.clear();
    for (const record of records) {
      record.leave(this);
      this.#unstored?.remove(record);
      for (const index of this.#indexes.values()) index.remove(record);
    }
    this.changed();
  }

  #find(name: string, value: unknown): readonly DataRecord<Data>[] {
    if (this.#indexedLayout !== this.#type?.layout) this.#indexes.clear();
    this.#indexedLayout = this.#type?.layout;
    const present = this.#indexes.get(name);
    const found = present?.find(value);
    if (found && found.length < 2) return found;
    // Bringing the records into order may show that the index is not.
    const all = this.allRecords;
    if (found && present!.isOrdered) return found;
    const index = new FieldIndex(name, all);
    this.#indexes.set(name, index);
    return index.find(value);
  }

  #loseOrder(): void {
    for (const index of this.#indexes.values()) index.isOrdered = false;
  }

  /** One load at a time: whoever asks for another one gets the one that runs. */
  #load<T>(read: Read<T>, take: (result: T) => void, load: Load = { isPage: false }): Promise<boolean> {
    if (!this.isLoading) this.#lastLoad = this.#runLoad(read, take, load);
    return this.#lastLoad;
  }

  async #runLoad<T>(read: Read<T>, take: (result: T) => void, load: Load): Promise<boolean> {
    let isSuccessful = true;
    this.#loading = load;
    this.fire('beforeload', this);
    try {
      const outcome = read();
      // A storage that answers at once fills the store at once.
      const result = outcome instanceof Promise ? await outcome : outcome;
      if (result && this.#loading === load) take(result);
    } catch (failure) {
      isSuccessful = false;
      logFailure(`${this.className}.load`, failure);
    }
    if (this.#loading !== load) return false;
    this.#loading = undefined;
    this.#isLoaded = true;
    this.fire('load', this, this.records, isSuccessful);
    return isSuccessful;
  }

  #replace(read: readonly DataRecord<Data>[]): void {
    const before = this.#held;
    this.#held = this.#unstored!.reconcile(read);
    const kept = new Set(this.#held);
    for (const record of before) {
      if (!kept.has(record)) record.leave(this);
    }
    for (const record of this.#held) record.join(this);
    this.#indexes.clear();
    this.changed();
    this.refreshed();
  }

  #writeThrough(): void {
    if (!this.#autoSync || !this.#unstored || this.isBatching) return;
    const changes = this.#unstored.handOver();
    if (changes.length) this.#proxy!.save(this.#unstored, changes);
  }

  #tellWrite(event: 'write' | 'writefailed', write: Write<Data>): void {
    if (event === 'write' && write.action === 'destroy') this.onDestroyRecords(write.records);
    this.fire(event, this, write);
  }
}

/** Where the records stand in the list, one after the other; -1 when they don't. */
function placeOf(records: readonly unknown[], list: readonly unknown[]): number {
  const start = list.lastIndexOf(records[0]);
  return records.every((record, i) => record === list[start + i]) ? start : -1;
}
