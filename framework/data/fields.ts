import type { DataRecord } from './DataRecord';

/** Members by name, as a record holds them or a server sends them. */
export type Values = Record<string, any>;

export type FieldType = 'string' | 'int' | 'float' | 'boolean' | 'date' | 'auto';

export type Converter = (value: unknown, record: DataRecord) => unknown;

export interface Field {
  name: string;
  /** `auto`, the default, keeps every value as it is. */
  type?: FieldType;
  /** Where the value stands in nested data, such as `Order.Activities.Activity[0].Name`. */
  mapping?: string;
  /** What a record holds that was given no value, never converted. Lists and objects are copied for each record. */
  defaultValue?: unknown;
  /** Keeps an empty value as null, where a text, a number or a boolean would become "", 0 or false. */
  allowNull?: boolean;
  /** False marks a value that belongs to this device only. Storages keep it all the same. */
  persist?: boolean;
  /** How the date is written where a record becomes text. */
  dateFormat?: string;
  /** Takes the place of the conversion to the type. It also gets values that it has converted before. */
  convert?: Converter;
  /** Marks a field of the product's own layout, not one that a deployment added. */
  isBaseline?: boolean;
}

export type DateReader = (value: unknown, format?: string) => Date | null;

/** A text without a time is that day's local midnight, one without a zone is local time. */
let readDate: DateReader = (value) => {
  if (typeof value === 'string' && !/^\d{4}-\d\d-\d\d/.test(value)) return null;
  const date = new Date(typeof value === 'string' && value.length === 10 ? `${value}T00:00` : (value as number));
  return Number.isNaN(date.getTime()) ? null : date;
};

/** Replaces the function that turns the values of date fields, texts above all, into dates. */
export function setDateReader(reader: DateReader): void {
  readDate = reader;
}

const EMPTY: Record<FieldType, unknown> = { string: '', int: 0, float: 0, boolean: false, date: null, auto: null };

const CONVERSIONS: Record<Exclude<FieldType, 'auto'>, (value: unknown, format?: string) => unknown> = {
  string: String,
  int: (value) => Math.trunc(Number.parseFloat(value as string)),
  float: (value) => Number.parseFloat(value as string),
  boolean: (value) => Boolean(value) && value !== 'false' && value !== '0',
  date: (value, format) => (value instanceof Date ? value : readDate(value, format)),
};

/** The conversion that the field's values go through: its own, else that of its type. */
export function converterOf(field: Field): Converter {
  const { type = 'auto', defaultValue, dateFormat } = field;
  if (field.convert) return field.convert;
  if (type === 'auto') return (value) => value;
  const conversion = CONVERSIONS[type];
  const empty = field.allowNull ? null : EMPTY[type];
  return (value) => {
    if (value === defaultValue) return value;
    if (value === null || value === undefined || (value === '' && type !== 'string')) return empty;
    const converted = conversion(value, dateFormat);
    return Number.isNaN(converted) ? empty : converted;
  };
}

/** Gives what a new record holds in the field when it is given no value. */
export function initialValueOf(field: Field): () => unknown {
  const { type = 'auto', allowNull, defaultValue } = field;
  if (typeof defaultValue === 'object' && defaultValue !== null) return () => structuredClone(defaultValue);
  const value = defaultValue === undefined ? (allowNull ? null : EMPTY[type]) : defaultValue;
  return () => value;
}
