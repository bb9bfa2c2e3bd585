import type { DataRecord } from 'framework/data/DataRecord';
import type { RecordPath } from './fieldNames';
import { Place } from './Place';
import { RuleContext } from './RuleContext';

/** A record where no rules run, and where some do, the name that they know it by. */
export type RecordOrName = DataRecord | string;

/**
 * Knows which item of each repeating group is meant, so that rules can do without indexes: `Parts.Bins.Code` means
 * `Parts[2].Bins[4].Code` there. Where no rules run, it is the item that is open in the form of the record.
 */
export const Navigator = {
  /** Puts these items into a path. A group that nobody is in stays as it is. */
  addIndexToPath(record: RecordOrName, path: RecordPath): string {
    if (typeof record !== 'string') return Place.of(RuleContext.of(record).openItems).addIndexes(path);
    return RuleContext.current?.placeIn(record).addIndexes(path) ?? path;
  },

  /** Has the rules go to the first item of a group. */
  resetPosition(recordName: string, groupPath: RecordPath, lastIndex: number): void {
    RuleContext.current?.placeIn(recordName).at(groupPath).enter(0, lastIndex);
  },

  /** Has them go on to the next item, and from the last one back to the first. */
  incrementCurrentIndex(recordName: string, groupPath: RecordPath): void {
    RuleContext.current?.placeIn(recordName).at(groupPath).next();
  },

  /** Says which items are open in the form of a record: `Parts[2].Bins[4]`, or none. */
  setCurrentPath(record: DataRecord, indexedPath: string): void {
    RuleContext.of(record).openItems = indexedPath;
  },
};
