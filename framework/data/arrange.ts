import type { DataRecord } from './DataRecord';

export type RecordFilter<Data extends object = any> = (record: DataRecord<Data>) => boolean;

export type Direction = 'ASC' | 'DESC';

export type Sorter<Data extends object = any> =
  { property: keyof Data & string; direction?: Direction } | ((a: DataRecord<Data>, b: DataRecord<Data>) => number);

export interface Grouper<Data extends object = any> {
  /** The label of the record's group. */
  group(record: DataRecord<Data>): string;
  /** Orders two groups by the first record of each. Left out, they are ordered by their labels. */
  compare?(a: DataRecord<Data>, b: DataRecord<Data>): number;
}

export interface RecordGroup<Data extends object = any> {
  key: string;
  records: readonly DataRecord<Data>[];
}

/** What decides which records are seen, and in which order. */
export interface ViewSettings<Data extends object = any> {
  filters: readonly RecordFilter<Data>[];
  /** The first one decides, each later one breaks the ties of those before it. */
  sorters: readonly Sorter<Data>[];
  /** Puts records with the same label together; sorters then order them inside their group. */
  grouper: Grouper<Data> | undefined;
}

export interface Arrangement<Data extends object = any> {
  records: readonly DataRecord<Data>[];
  /** Empty without a grouper. */
  groups: readonly RecordGroup<Data>[];
}

/** Records that no sorter tells apart keep the order they come in. */
export function arrange<Data extends object>(
  records: readonly DataRecord<Data>[],
  { filters = [], sorters = [], grouper }: Partial<ViewSettings<Data>>,
): Arrangement<Data> {
  const passing = filters.length ? records.filter((record) => filters.every((passes) => passes(record))) : records;
  if (!grouper) return { records: sort(passing, sorters), groups: [] };

  const members = new Map<string, DataRecord<Data>[]>();
  for (const record of passing) {
    const key = grouper.group(record);
    const group = members.get(key);
    if (group) group.push(record);
    else members.set(key, [record]);
  }
  const groups = [...members].map(([key, group]) => ({ key, records: sort(group, sorters) }));
  groups.sort((a, b) =>
    grouper.compare ? grouper.compare(a.records[0]!, b.records[0]!) : compareValues(a.key, b.key),
  );
  return { records: groups.flatMap((group) => group.records), groups };
}

/** Whether both show the same records in the same places, under the same headers. */
export function isSameArrangement(a: Arrangement, b: Arrangement): boolean {
  return (
    isSameList(a.records, b.records) &&
    a.groups.length === b.groups.length &&
    a.groups.every(({ key, records }, i) => key === b.groups[i]!.key && records.length === b.groups[i]!.records.length)
  );
}

export const isSameList = (a: readonly unknown[], b: readonly unknown[]) =>
  a === b || (a.length === b.length && a.every((value, i) => value === b[i]));

function sort<Data extends object>(
  records: readonly DataRecord<Data>[],
  sorters: readonly Sorter<Data>[],
): readonly DataRecord<Data>[] {
  if (!sorters.length) return records;
  const comparers = sorters.map(comparerOf);
  return records.toSorted((a, b) => {
    for (const compare of comparers) {
      const order = compare(a, b);
      if (order) return order;
    }
    return 0;
  });
}

function comparerOf<Data extends object>(sorter: Sorter<Data>) {
  if (typeof sorter === 'function') return sorter;
  const { property, direction } = sorter;
  const sign = direction === 'DESC' ? -1 : 1;
  return (a: DataRecord<Data>, b: DataRecord<Data>) => sign * compareValues(a.data[property], b.data[property]);
}

/** No value comes before any value. */
function compareValues(a: any, b: any): number {
  if (a === b) return 0;
  if (a === null || a === undefined) return b === null || b === undefined ? 0 : -1;
  if (b === null || b === undefined) return 1;
  // Compared as they are, dates take many times as long.
  if (a instanceof Date && b instanceof Date) return a.getTime() - b.getTime();
  return a < b ? -1 : a > b ? 1 : 0;
}
