import type { DataRecord } from 'framework/data/DataRecord';
import type { FieldName, ItemFieldName } from './fieldNames';
import { RuleContext } from './RuleContext';

type Name = FieldName | ItemFieldName;

/** Notes the fields that rules write, for the form of the record that they run for. */
export const ActiveRecordTracker = {
  addField(name: Name): void {
    RuleContext.current?.written.add(name);
  },

  /** Those of the latest run, in the order in which they were written first. */
  getChangedRecordFields(record: DataRecord): Name[] {
    return [...RuleContext.of(record).written];
  },
};
