import type { DataRecord } from './DataRecord';
import type { Values } from './fields';
import { Store } from './Store';

/** A store whose rows have rows of their own under the member `items`. It shows the top level. */
export class TreeStore<Data extends object = any> extends Store<Data> {
  readonly #levels = new WeakMap<DataRecord<Data>, TreeStore<Data>>();

  /** The rows under a row, as a store to show in its place. */
  levelBelow(record: DataRecord<Data>): TreeStore<Data> {
    let level = this.#levels.get(record);
    if (!level) {
      level = new TreeStore({ type: this.type });
      level.add((record.data as Values).items ?? []);
      this.#levels.set(record, level);
    }
    return level;
  }
}
