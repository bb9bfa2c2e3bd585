import type { DataRecord } from 'framework/data/DataRecord';
import type { RecordType } from 'framework/data/RecordType';

/** By the type of a group's items: what one holds before anybody has filled it in. Rules put values into new ones. */
const contents = new WeakMap<RecordType, Set<string>>();

/** The item has just been added, and the rules have seen it. */
export function rememberNew(item: DataRecord): void {
  contentsOf(item.type).add(contentOf(item));
}

export const isStillNew = (item: DataRecord) => contentsOf(item.type).has(contentOf(item));

function contentsOf(type: RecordType): Set<string> {
  const known = contents.get(type) ?? new Set([contentOf(type.create())]);
  contents.set(type, known);
  return known;
}

const contentOf = ({ data, type }: DataRecord) => JSON.stringify(type.fields.map(({ name }) => data[name]));
