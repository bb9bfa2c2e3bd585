import type { DataRecord } from 'framework/data/DataRecord';
import type { FieldName, ItemFieldName } from './fieldNames';

/** Records by the names that rules know them by. */
export type RelatedRecords = { readonly [name: string]: DataRecord | null | undefined };

/** Messages by field, in the order in which they were raised. A field without one isn't there. */
export type Messages = Map<FieldName | ItemFieldName, string[]>;

/** What the rules of one record name work on, and what they have found. */
export class RuleContext {
  /** That of the rules that run, or ran last. */
  static current: RuleContext | undefined;

  readonly recordName: string;
  readonly errors: Messages = new Map();
  readonly warnings: Messages = new Map();
  record: DataRecord;
  relatedRecords: RelatedRecords;

  constructor(recordName: string, record: DataRecord, relatedRecords: RelatedRecords) {
    this.recordName = recordName;
    this.record = record;
    this.relatedRecords = relatedRecords;
  }

  /** All that rules can write into. */
  get records(): DataRecord[] {
    return [this.record, ...Object.values(this.relatedRecords)].filter((record) => !!record);
  }

  getRecord(name: string): DataRecord | undefined {
    if (name === this.recordName) return this.record;
    return (Object.hasOwn(this.relatedRecords, name) && this.relatedRecords[name]) || undefined;
  }

  clearMessages(): void {
    this.errors.clear();
    this.warnings.clear();
  }
}
