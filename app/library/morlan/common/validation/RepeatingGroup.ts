import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { elementsOf, unwrap } from 'framework/data/fields';
import { logFailure } from 'platform/log';
import { FieldMaps } from './FieldMaps';
import type { RecordPath } from './fieldNames';
import { itemFieldOf } from './itemFieldOf';
import { Navigator } from './Navigator';
import { RuleContext } from './RuleContext';
import type { FieldAccessor } from './Types';

/** What rules do with whole groups. The path is that of a group without indexes. A failure is logged, not thrown. */
export const RepeatingGroup = {
  /** The items of the group, inside the current items of the groups around it. */
  getRepeatingGroup(recordName: string, path: RecordPath): unknown {
    return orLog(`Error getting repeating group. recName: ${recordName} path: ${path} ex`, undefined, () =>
      ModelUtilities.getData(RuleContext.current?.getRecord(recordName), groupNameOf(recordName, path)),
    );
  },

  getCount(recordName: string, path: RecordPath): number {
    return elementsOf(RepeatingGroup.getRepeatingGroup(recordName, path)).length;
  },

  clearRepeatingGroup(recordName: string, path: RecordPath): void {
    orLog(`Error clearing repeating group. recName: ${recordName} path: ${path} ex`, undefined, () => {
      const { current } = RuleContext;
      ModelUtilities.setData(current?.getRecord(recordName), groupNameOf(recordName, path), null, current?.copies);
    });
  },

  /** Empties the target, then has each item copied while both groups are at it. */
  clone(sourceName: string, sourcePath: string, targetName: string, targetPath: string, copyItem: () => void): void {
    const places = `srcRecName: ${sourceName} srcPath: ${sourcePath} destRecName: ${targetName} destPath: ${targetPath}`;
    orLog(`Error cloning repeating group. ${places} ex`, undefined, () => {
      const count = RepeatingGroup.getCount(sourceName, sourcePath);
      const groups = [
        [sourceName, sourcePath],
        [targetName, targetPath],
      ] as const;
      if (count) for (const [name, path] of groups) Navigator.resetPosition(name, path, count - 1);
      RepeatingGroup.clearRepeatingGroup(targetName, targetPath);
      for (let item = 0; item < count; item++) {
        copyItem();
        for (const [name, path] of groups) Navigator.incrementCurrentIndex(name, path);
      }
    });
  },

  /** Adds up a field over all items. What is no number doesn't count. */
  sum({ record, fieldName }: FieldAccessor): number {
    return orLog(`Error calculating sum for: ${fieldName} ex`, 0, () => {
      if (!fieldName) return 0;
      // A field can stand deeper in its item: `G7[2].Size.Count`.
      const parts = itemFieldOf(fieldName) ? /^(.*)\[\d+\]\.(.*)$/ : /^(.*?)(?:\[\d+\])?\.([^.]*)$/;
      const [, group, name] = parts.exec(fieldName) ?? [];
      return elementsOf(ModelUtilities.getData(record, group)).reduce<number>(
        (sum, item) => sum + numberIn(unwrap(ModelUtilities.jsonGet(item, name!))),
        0,
      );
    });
  },
};

/** The field name without the index of the group's own current item. */
function groupNameOf(recordName: string, path: string): string | undefined {
  return FieldMaps.getFieldName(recordName, path, false)?.replace(/\[\d+\]$/, '');
}

function numberIn(value: unknown): number {
  const isText = typeof value === 'string' && value.trim() !== '';
  const number = isText || typeof value === 'number' ? Number(value) : 0;
  return Number.isFinite(number) ? number : 0;
}

function orLog<T>(text: string, neutral: T, work: () => T): T {
  try {
    return work();
  } catch (failure) {
    logFailure(text, failure);
    RuleContext.current?.noteFailure(failure);
    return neutral;
  }
}
