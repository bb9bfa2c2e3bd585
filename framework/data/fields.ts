import { language } from 'framework/language';

/** Members by name, as a record holds them or a server sends them. */
export type Values = Record<string, any>;

export type FieldType = 'string' | 'int' | 'float' | 'boolean' | 'date' | 'auto';

export type Converter = (value: unknown) => unknown;

export interface FieldDefinition<Name extends string = string> {
  name: Name;
  /** `auto`, the default, keeps every value as it is. */
  type?: FieldType;
  /** Where the value stands in nested data, such as `Order.Activities.Activity[0].Name`. */
  mapping?: string;
  /** What a record holds that was given no value, never converted. Lists and objects are copied for each record. */
  defaultValue?: unknown;
  /** Keeps an empty value as null, where a text, a number or a boolean would become "", 0 or false. */
  allowNull?: boolean;
  /** How the date is written where a record becomes text. */
  dateFormat?: string;
  /** Marks a field of the product's own layout, not one that a deployment added. */
  isBaseline?: boolean;
}

const EMPTY: Record<FieldType, unknown> = { string: '', int: 0, float: 0, boolean: false, date: null, auto: null };

const CONVERSIONS: Record<Exclude<FieldType, 'auto'>, (value: unknown) => unknown> = {
  string: String,
  int: (value) => (value === true ? 1 : Math.trunc(Number.parseFloat(value as string))),
  float: (value) => Number.parseFloat(value as string),
  boolean: (value) => Boolean(value) && value !== 'false' && value !== '0',
  date: (value) => (value instanceof Date ? value : language.readDate(value)),
};

const isObject = (value: unknown): value is Values =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/** Servers send some values as `{ content: value }`, and an element without a value as `{}`. */
export function unwrap(value: unknown): unknown {
  if (!isObject(value)) return value;
  if ('content' in value) return value.content;
  return Object.keys(value).length ? value : null;
}

/** The elements of what a server lists. A lone one comes without a list, and none at all as an empty element. */
export function elementsOf(list: unknown): any[] {
  if (Array.isArray(list)) return list;
  return unwrap(list) ? [list] : [];
}

/** What a server calls something by. It may write a number as one, and nothing as an empty element. */
export function textOf(value: unknown): string {
  const unwrapped = unwrap(value) ?? '';
  return isObject(unwrapped) ? '' : String(unwrapped);
}

/** The conversion that the field's values go through. */
export function converterOf(field: FieldDefinition): Converter {
  const { type = 'auto', defaultValue } = field;
  if (type === 'auto') return (value) => value;
  const conversion = CONVERSIONS[type];
  const empty = field.allowNull ? null : EMPTY[type];
  return (given) => {
    const unwrapped = unwrap(given);
    const value = isObject(unwrapped) ? null : unwrapped;
    if (value === defaultValue) return value;
    if (value === null || value === undefined || (value === '' && type !== 'string')) return empty;
    const converted = conversion(value);
    return Number.isNaN(converted) ? empty : converted;
  };
}

/** Gives what a new record holds in the field when it is given no value. */
export function initialValueOf(field: FieldDefinition): () => unknown {
  const { type = 'auto', allowNull, defaultValue } = field;
  if (typeof defaultValue === 'object' && defaultValue !== null) return () => structuredClone(defaultValue);
  const value = defaultValue === undefined ? (allowNull ? null : EMPTY[type]) : defaultValue;
  return () => value;
}
