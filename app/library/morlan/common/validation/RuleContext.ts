import { DataRecord } from 'framework/data/DataRecord';
import type { FieldName, ItemFieldName } from './fieldNames';

/**
 * Records by the names that rules know them by. What a function makes is there for one run alone, and only if a rule
 * uses it.
 */
export type RelatedRecords = { readonly [name: string]: DataRecord | (() => DataRecord) | null | undefined };

export const recordsOf = (related: RelatedRecords): DataRecord[] =>
  Object.values(related).filter((record) => record instanceof DataRecord);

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
  /** What was made for the present run. */
  readonly #made = new Map<string, DataRecord>();

  constructor(recordName: string, record: DataRecord, relatedRecords: RelatedRecords) {
    this.recordName = recordName;
    this.record = record;
    this.relatedRecords = relatedRecords;
  }

  /** All that rules can write into and that outlives their run. */
  get records(): DataRecord[] {
    return [this.record, ...recordsOf(this.relatedRecords)];
  }

  /** Rules are about to run. */
  begin(): void {
    this.#made.clear();
  }

  hasRecord(name: string): boolean {
    return name === this.recordName || !!this.#related(name);
  }

  getRecord(name: string): DataRecord | undefined {
    if (name === this.recordName) return this.record;
    const related = this.#made.get(name) ?? this.#related(name);
    if (typeof related !== 'function') return related || undefined;
    const made = related();
    this.#made.set(name, made);
    return made;
  }

  clearMessages(): void {
    this.errors.clear();
    this.warnings.clear();
  }

  #related(name: string): RelatedRecords[string] {
    return Object.hasOwn(this.relatedRecords, name) ? this.relatedRecords[name] : undefined;
  }
}
