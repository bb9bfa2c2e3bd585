import { DataRecord } from './DataRecord';
import { converterOf, type FieldDefinition, initialValueOf, type Values } from './fields';
import { pathReader, stepsOf } from './paths';
import type { Store } from './Store';

export type { FieldDefinition, FieldType } from './fields';

interface FieldReader {
  name: string;
  /** Takes the value out of nested data, for a field that has a mapping. */
  find: ((source: unknown) => unknown) | undefined;
  initial(): unknown;
  convert(value: unknown): unknown;
}

export interface RecordTypeOptions<Data extends object = any> {
  /** The full name; the part after its last point is the short name. */
  name: string;
  fields?: readonly FieldDefinition<keyof NoInfer<Data> & string>[];
  /** The field that holds the key: `id` when left out. */
  idField?: keyof NoInfer<Data> & string;
  /** `uuid` gives a new record without a key a random one. */
  identifier?: 'uuid';
  /** The class of the records, for types whose records carry settings of their own. */
  recordClass?: new (
    type: RecordType,
    values: any,
  ) => DataRecord;
}

const types = new Map<string, RecordType>();

/**
 * What records of one kind have in common: their fields, in order. A type is defined once and found by its full name;
 * it can get other fields at any time, and records that exist then have them too.
 */
export class RecordType<Data extends object = any> {
  readonly name: string;
  readonly shortName: string;
  readonly idField: string;
  readonly identifier: 'uuid' | undefined;
  /** Saves the records that are in no store. */
  store: Pick<Store<Data>, 'saveAlone'> | undefined;
  readonly #recordClass: NonNullable<RecordTypeOptions['recordClass']>;
  #fields: readonly FieldDefinition[] = [];
  #readers = new Map<string, FieldReader>();
  /** Members of nested data that are read through mappings only. */
  #roots = new Set<string>();

  constructor(options: RecordTypeOptions<Data>) {
    this.name = options.name;
    this.shortName = options.name.slice(options.name.lastIndexOf('.') + 1);
    this.idField = options.idField ?? 'id';
    this.identifier = options.identifier;
    this.#recordClass = options.recordClass ?? DataRecord;
    this.fields = options.fields ?? [];
  }

  /** Makes a type that `find` gives by its name. */
  static define<Data extends object = any>(options: RecordTypeOptions<Data>): RecordType<Data> {
    if (types.has(options.name)) throw new Error(`The record type ${options.name} is defined already`);
    const type = new RecordType<Data>(options);
    types.set(type.name, type);
    return type;
  }

  static find<Data extends object = any>(name: string): RecordType<Data> | undefined {
    return types.get(name);
  }

  get fields(): readonly FieldDefinition[] {
    return this.#fields;
  }

  /** Replaces all fields. The field of a generated key is added where it is missing. */
  set fields(fields: readonly FieldDefinition[]) {
    const lacksKey = this.identifier && !fields.some((field) => field.name === this.idField);
    this.#fields = lacksKey ? [{ name: this.idField }, ...fields] : [...fields];
    this.#roots = new Set(this.#fields.flatMap(({ mapping }) => (mapping ? stepsOf(mapping)[0]!.name : [])));
    for (const { name, mapping } of this.#fields) if (!mapping) this.#roots.delete(name);
    this.#readers = new Map(
      this.#fields.map((field) => [
        field.name,
        {
          name: field.name,
          find: field.mapping ? pathReader(field.mapping) : undefined,
          initial: initialValueOf(field),
          convert: converterOf(field),
        },
      ]),
    );
  }

  /** Each field takes the place of the one of the same name, or comes last. */
  extend(fields: readonly FieldDefinition[]): void {
    const merged = new Map(this.#fields.map((field) => [field.name, field]));
    for (const field of fields) merged.set(field.name, field);
    this.fields = [...merged.values()];
  }

  /** A new record with these values by field name. */
  create(values: Partial<Data> & Values = {}): DataRecord<Data> {
    return new this.#recordClass(this, { ...values });
  }

  /** A new record from data as a server sends it, each value taken from where the field's mapping leads. */
  read(source: Values): DataRecord<Data> {
    const values: Values = {};
    for (const name of Object.keys(source)) {
      if (!this.#roots.has(name)) values[name] = source[name];
    }
    for (const { name, find } of this.#readers.values()) {
      if (find) values[name] = find(source);
    }
    return new this.#recordClass(this, values);
  }

  /** The record that a storage kept as this row. The row becomes the record's own data. */
  restore(row: Data): DataRecord<Data> {
    const record = new this.#recordClass(this, row);
    record.isNew = false;
    return record;
  }

  /** Another object after each change of the fields. A record that has seen an older one still lacks the new fields. */
  get layout(): object {
    return this.#readers;
  }

  /** Converts the values of all fields in place and gives those without a value their initial one. */
  complete(values: Values): void {
    for (const { name, initial, convert } of this.#readers.values()) {
      const value = values[name];
      values[name] = value === undefined ? initial() : convert(value);
    }
    if (this.identifier && (values[this.idField] ?? '') === '') values[this.idField] = crypto.randomUUID();
  }

  /** The value that the field holds when it is given this one. */
  convert(name: string, value: unknown): unknown {
    const reader = this.#readers.get(name);
    if (!reader) return value;
    return value === undefined ? reader.initial() : reader.convert(value);
  }
}
