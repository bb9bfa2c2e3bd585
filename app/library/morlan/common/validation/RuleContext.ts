import { DataRecord } from 'framework/data/DataRecord';
import type { FieldName, ItemFieldName } from './fieldNames';
import { Place } from './Place';

/**
 * Records by the names that rules know them by. What a function makes is there for one run alone, and only if a rule
 * uses it.
 */
export type RelatedRecords = { readonly [name: string]: DataRecord | (() => DataRecord) | null | undefined };

export const recordsOf = (related: RelatedRecords): DataRecord[] =>
  Object.values(related).filter((record) => record instanceof DataRecord);

/** Messages by field, in the order in which they were raised. A field without one isn't there. */
export type Messages = Map<FieldName | ItemFieldName, string[]>;

/** How rules fail that took too long or filled the memory. */
const STOPPED = /InternalError: (interrupted|out of memory)/;

/** What rules work on for one record, and what they have found. It goes with the record. */
export class RuleContext {
  /** That of the rules that run. */
  static current: RuleContext | undefined;
  static readonly #all = new WeakMap<DataRecord, RuleContext>();

  readonly record: DataRecord;
  /** Rules know the record by it. Until they are to check the record there is none. */
  recordName = '';
  /** The items that are open in the record's form: `Parts[2].Bins[4]`. */
  openItems = '';
  readonly errors: Messages = new Map();
  readonly warnings: Messages = new Map();
  /** The rules had to be stopped, the last time that they ran. */
  wasStopped = false;
  /** The fields that were written in the latest run, in the order in which they were first. */
  readonly written = new Set<FieldName | ItemFieldName>();
  /** The copies of groups that the present run writes into. */
  readonly copies = new Set<unknown>();
  #relatedRecords: RelatedRecords = {};
  /** What was made for the present run. */
  readonly #made = new Map<string, DataRecord>();
  /** Where the present run is in the groups of each record. */
  readonly #places = new Map<string, Place>();

  private constructor(record: DataRecord) {
    this.record = record;
  }

  static of(record: DataRecord): RuleContext {
    const context = RuleContext.#all.get(record) ?? new RuleContext(record);
    RuleContext.#all.set(record, context);
    return context;
  }

  /** All that rules can write into and that outlives their run. */
  get records(): DataRecord[] {
    return [this.record, ...recordsOf(this.#relatedRecords)];
  }

  /** Rules are about to run. They begin at the items that are open, and in all other groups at the first. */
  begin(relatedRecords: RelatedRecords = {}): void {
    this.#relatedRecords = relatedRecords;
    this.#made.clear();
    this.written.clear();
    this.copies.clear();
    this.#places.clear();
    this.#places.set(this.recordName, Place.of(this.openItems));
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

  placeIn(recordName: string): Place {
    const place = this.#places.get(recordName) ?? new Place();
    this.#places.set(recordName, place);
    return place;
  }

  noteFailure(failure: unknown): void {
    this.wasStopped ||= STOPPED.test(String(failure));
  }

  clearMessages(): void {
    this.errors.clear();
    this.warnings.clear();
  }

  #related(name: string): RelatedRecords[string] {
    return Object.hasOwn(this.#relatedRecords, name) ? this.#relatedRecords[name] : undefined;
  }
}
