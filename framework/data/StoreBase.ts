import { Observable } from 'framework/events/Observable';
import type { Arrangement, Grouper, RecordFilter, RecordGroup, Sorter, ViewSettings } from './arrange';
import type { DataRecord } from './DataRecord';
import { Derived } from './Derived';
import type { Values } from './fields';

export type { Direction, Grouper, RecordFilter, RecordGroup, Sorter } from './arrange';

/**
 * Positions count the records that can be seen. Hidden records have the position -1, and in a batch all have. After an
 * `add` with -1, and after a batch, comes `refresh`.
 */
export type StoreEvents<Data extends object = any> = {
  add: [store: StoreBase<Data>, records: readonly DataRecord<Data>[], index: number];
  remove: [store: StoreBase<Data>, records: readonly DataRecord<Data>[], indices: readonly number[]];
  update: [store: StoreBase<Data>, record: DataRecord<Data>, changedNames: readonly string[], previousValues: Values];
  clear: [store: StoreBase<Data>, records: readonly DataRecord<Data>[]];
  /** Which records can be seen, or their order, is new. */
  refresh: [store: StoreBase<Data>];
  beforeload: [store: StoreBase<Data>];
  load: [store: StoreBase<Data>, records: readonly DataRecord<Data>[], successful: boolean];
  /** Comes once the storage has committed the write. */
  write: [store: StoreBase<Data>, write: Write<Data>];
  /** The storage could not take the change. It tries that again by itself, after which `write` comes. */
  writefailed: [store: StoreBase<Data>, write: Write<Data>];
};

export type WriteAction = 'create' | 'update' | 'destroy';

export interface Write<Data extends object = any> {
  action: WriteAction;
  records: readonly DataRecord<Data>[];
}

export interface StoreBaseOptions<Data extends object = any> extends Partial<ViewSettings<Data>> {
  storeId?: string;
}

const stores = new Map<string, StoreBase>();

/** What a store and a view have in common: a list of records that can be seen, filtered, sorted and in groups. */
export abstract class StoreBase<Data extends object = any> extends Observable {
  declare readonly events: StoreEvents<Data>;
  readonly storeId: string | undefined;
  protected settings: ViewSettings<Data>;
  readonly #arrangement = new Derived<{ revision: number }, Arrangement<Data>>(() => this.arrange());
  #revision = 0;

  constructor({ storeId, filters = [], sorters = [], grouper }: StoreBaseOptions<Data>) {
    super();
    this.storeId = storeId;
    this.settings = { filters, sorters, grouper };
    if (storeId) stores.set(storeId, this);
  }

  /** The store or view with this id; of several the one made last. */
  static find<S extends StoreBase>(storeId: string): S | undefined {
    return stores.get(storeId) as S | undefined;
  }

  /** Many stores are of one class; log lines tell them apart by their ids. */
  override get className(): string {
    return this.storeId ?? super.className;
  }

  abstract get isLoading(): boolean;

  /** Several changes are being made: `refresh` comes after the last one. */
  abstract get isBatching(): boolean;

  protected abstract arrange(): Arrangement<Data>;

  /** The records that can be seen. The list is never changed: after a change there is another one. */
  get records(): readonly DataRecord<Data>[] {
    return this.arrangement.records;
  }

  get groups(): readonly RecordGroup<Data>[] {
    return this.arrangement.groups;
  }

  get count(): number {
    return this.records.length;
  }

  get first(): DataRecord<Data> | undefined {
    return this.records[0];
  }

  get last(): DataRecord<Data> | undefined {
    return this.records.at(-1);
  }

  getAt(index: number): DataRecord<Data> | undefined {
    return this.records[index];
  }

  indexOf(record: DataRecord<Data>): number {
    return this.records.indexOf(record);
  }

  [Symbol.iterator](): IterableIterator<DataRecord<Data>> {
    return this.records[Symbol.iterator]();
  }

  get filters(): readonly RecordFilter<Data>[] {
    return this.settings.filters;
  }

  set filters(filters: readonly RecordFilter<Data>[]) {
    this.#set({ filters });
  }

  get sorters(): readonly Sorter<Data>[] {
    return this.settings.sorters;
  }

  set sorters(sorters: readonly Sorter<Data>[]) {
    this.#set({ sorters });
  }

  get grouper(): Grouper<Data> | undefined {
    return this.settings.grouper;
  }

  set grouper(grouper: Grouper<Data> | undefined) {
    this.#set({ grouper });
  }

  /** Filters and sorts anew, after a change outside the records that filters or sorters look at. */
  refresh(): void {
    this.#set({});
  }

  /** Lets go of everything it holds or listens to. What is stored stays. */
  destroy(): void {
    if (this.storeId && stores.get(this.storeId) === this) stores.delete(this.storeId);
    this.clearListeners();
  }

  /** Grows with every change, also while events are held back. Whoever caches something compares it. */
  get revision(): number {
    return this.#revision;
  }

  protected changed(): void {
    this.#revision++;
  }

  protected get arrangement(): Arrangement<Data> {
    return this.#arrangement.of(this);
  }

  /** The arrangement as somebody saw it last. */
  protected get lastArrangement(): Arrangement<Data> | undefined {
    return this.#arrangement.last;
  }

  protected refreshed(): void {
    this.fire('refresh', this);
  }

  #set(settings: Partial<ViewSettings<Data>>): void {
    this.settings = { ...this.settings, ...settings };
    this.changed();
    this.refreshed();
  }
}
