import type { DataRecord } from 'framework/data/DataRecord';
import { followRecords } from 'framework/data/followRecords';
import type { StoreBase } from 'framework/data/StoreBase';
import type { Release } from 'framework/events/Observable';
import type { Component } from './Component';
import { Container, type ContainerConfig } from './Container';
import { create, type ItemConfig } from './factory';
import { showText } from './markup';
import './List.css';

export interface RecordViewConfig extends Omit<ContainerConfig, 'items'> {
  /** What each record is shown by: a component that is given the record. One that is tapped as a whole is a button. */
  item: ItemConfig;
  store?: StoreBase<any>;
  /** What stands in place of the components while there are none. */
  emptyText?: string;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    dataview: typeof RecordView;
  }
}

/** Shows each record of a store or view by a component of its own, in the order of the store. */
export class RecordView extends Container {
  static override readonly xtype: string = 'dataview';

  readonly #item: ItemConfig;
  readonly #empty = document.createElement('div');
  #store: StoreBase<any> | undefined;
  #release: Release | undefined;

  constructor(config: RecordViewConfig) {
    super(config);
    this.#item = config.item;
    this.#empty.className = 'ui-list-empty';
    this.element.append(this.#empty);
    this.emptyText = config.emptyText ?? '';
    this.store = config.store;
  }

  get store(): StoreBase<any> | undefined {
    return this.#store;
  }
  set store(store: StoreBase<any> | undefined) {
    if (this.isDestroyed) return;
    this.#release?.();
    this.#store = store;
    this.#release = store && followRecords(store, () => this.#follow());
    this.#follow();
  }

  set emptyText(text: string) {
    showText(this.#empty, text);
  }

  override destroy(): void {
    this.#release?.();
    super.destroy();
  }

  #follow(): void {
    const records: readonly DataRecord[] = this.#store?.records ?? [];
    const wanted = new Set(records);
    const present = new Map<DataRecord, Component>();
    for (const item of [...this.items]) {
      if (item.record && wanted.has(item.record)) present.set(item.record, item);
      else this.remove(item, { destroy: true });
    }
    for (const [index, record] of records.entries()) {
      const item = present.get(record) ?? create({ ...this.#item, record });
      if (this.items[index] !== item) this.insert(index, item);
    }
    this.#empty.hidden = records.length > 0;
  }
}
