import type { DataRecord } from './DataRecord';
import type { Values } from './fields';
import { Store } from './Store';

/** A store whose rows have rows of their own under the member `items`. It shows the top level. */
export class TreeStore<Data extends object = any> extends Store<Data> {
  /** The rows that a row has now, as a store to show in its place. Changes of their values reach the row's `items`. */
  levelBelow(record: DataRecord<Data>): TreeStore<Data> {
    const level = new TreeStore({ type: this.type });
    level.add(((record.data as Values).items ?? []).map((row: Data) => record.type.restore(row)));
    return level;
  }
}
