import { Logger } from 'Morlan/mobile/common/Logger';
import type { DataRecord } from 'framework/data/DataRecord';
import { elementsOf, type FieldDefinition } from 'framework/data/fields';
import { elementOf, type Step, stepsOf } from 'framework/data/paths';
import { RecordType } from 'framework/data/RecordType';
import { logFailure } from 'platform/log';
import { formatDate } from './formatDate';

type Json = Record<string, any>;

const REFUSED = ['__proto__', 'prototype', 'constructor'];
const LAST_INDEX = 9999;

/** Paths come from outside: some lead nowhere. */
function safeStepsOf(path: string): Step[] | undefined {
  const steps = stepsOf(path);
  if (!steps.some(({ name, index = 0 }) => REFUSED.includes(name) || index > LAST_INDEX)) return steps;
  Logger.error(`The path ${path} is refused`);
  return undefined;
}

function isObject(value: unknown): value is Json {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function memberOf(value: unknown, name: string): any {
  return isObject(value) && Object.hasOwn(value, name) ? value[name] : undefined;
}

/** The list that the member is, made where it is none yet. As in JSON, elements without a value are null. */
function listIn(holder: Json, name: string, index: number): any[] {
  const list = elementsOf(memberOf(holder, name));
  holder[name] = list;
  while (list.length < index) list.push(null);
  return list;
}

const firstOf = (value: any) => (Array.isArray(value) ? value[0] : value);

/**
 * Follows the path to the object that its last step belongs to, and creates missing objects and lists on the way.
 * Undefined where a text, a number or a list stands in the way. `enter` maps the value of each step without an index.
 */
function makeWay(root: Json, steps: readonly Step[], enter = (member: any) => member): Json | undefined {
  let holder = root;
  for (const { name, index } of steps.slice(0, -1)) {
    if (index === undefined) {
      if (!memberOf(holder, name)) holder[name] = {};
      holder = enter(holder[name]);
    } else {
      const list = listIn(holder, name, index);
      list[index] ||= {};
      holder = list[index];
    }
    if (!isObject(holder)) return undefined;
  }
  return holder;
}

function put(holder: Json, { name, index }: Step, value: unknown): void {
  if (index === undefined) holder[name] = value;
  else listIn(holder, name, index)[index] = value;
}

function write(object: Json, path: string, value: unknown, isWritten = true): void {
  const steps = safeStepsOf(path);
  if (!steps) return;
  const holder = makeWay(object, steps);
  if (!holder) Logger.error(`Nothing can be written at ${path}: something else is in the way`);
  else if (isWritten) put(holder, steps.at(-1)!, value);
}

/**
 * The field's value as messages carry it: dates in the field's own format, and always true or false for a boolean. A
 * list or an object is a copy: other fields may be written into it.
 */
export function writtenValue({ type, dateFormat }: FieldDefinition, value: unknown): unknown {
  if (type === 'boolean') return !!value;
  if (type === 'date' && dateFormat && value instanceof Date) return formatDate(value, dateFormat);
  return structuredClone(value);
}

/** A copy as JSON has it: dates are texts, and list elements without a value are null. */
function copyAsJson(value: Json): Json {
  return JSON.parse(JSON.stringify(value));
}

/** For operations that must not throw: a failure is logged after the text, and the result is undefined. */
function orLog<T>(text: string, operation: () => T): T | undefined {
  try {
    return operation();
  } catch (failure) {
    logFailure(text, failure);
    return undefined;
  }
}

/** Takes values out of records and nested JSON, and puts them in, along paths. */
export const ModelUtilities = {
  getModelIfDefined(modelName: string): RecordType | undefined {
    return RecordType.find(modelName);
  },

  /** The record as messages carry it, each value where the mapping of its field leads. */
  modelToJsonObject(record: DataRecord | null | undefined, excludedNames?: readonly string[] | null): Json {
    const object: Json = {};
    // What lists sort by is a copy of another field's value.
    const excluded = ['_taskSortField', ...(Array.isArray(excludedNames) ? excludedNames : [])];
    for (const field of record?.type.fields ?? []) {
      if (excluded.includes(field.name)) continue;
      ModelUtilities.setFieldWriteData(object, field, record!.data[field.name]);
    }
    return object;
  },

  /** An empty field is left out, but not the objects around it: every form has its section, if only an empty one. */
  setFieldWriteData(object: Json, field: FieldDefinition, value: unknown): void {
    const written = writtenValue(field, value);
    write(object, field.mapping || field.name, written, written !== null && written !== undefined);
  },

  jsonSet(object: Json, path: string, value: unknown): void {
    write(object, path, value);
  },

  /** Only the last step can lead to a value that is empty or false, and only if it has no index. */
  jsonGet(object: Json, path: string): any {
    const steps = safeStepsOf(path);
    if (!steps) return undefined;
    let value: unknown = object;
    for (const { name, index } of steps) {
      if (!value) return undefined;
      value = memberOf(value, name);
      if (index !== undefined) value = elementOf(value, index) || undefined;
    }
    return value;
  },

  /** Like `jsonGet`, from a field of the record on; but a list without an index leads to its first element. */
  getData(record: DataRecord | null | undefined, path: string | null | undefined): any {
    return orLog(`Error getting data. path: ${path} ex`, () => {
      const steps = record && path && safeStepsOf(path);
      if (!steps) return undefined;
      let value = record.data;
      for (const { name, index } of steps) {
        value = memberOf(firstOf(value), name);
        if (index !== undefined) value = elementOf(value, index);
        if (!value) break;
      }
      return value;
    });
  },

  /**
   * Where only something inside a field changes, the field gets a changed copy, so that listeners hear of it. Many
   * writes of which they hear at once share `copies`: what one of them has copied the next ones change.
   */
  setData(
    record: DataRecord | null | undefined,
    path: string | null | undefined,
    value: unknown,
    copies?: Set<unknown>,
  ): void {
    orLog(`Error setting data. path: ${path} value: ${value} ex`, () => {
      const steps = record && path && safeStepsOf(path);
      if (!steps) return;
      const { name, index } = steps[0]!;
      if (steps.length === 1 && index === undefined) {
        record.set(name, value);
        return;
      }
      const present = { [name]: record.data[name] };
      const object = copies?.has(present[name]) ? present : copyAsJson(present);
      const holder = makeWay(object, steps, firstOf);
      if (!holder) throw new Error('something else is in the way');
      put(holder, steps.at(-1)!, copyAsJson({ value }).value);
      record.set(name, object[name]);
      copies?.add(object[name]);
    });
  },

  /** A message has a section for every form: removes all but the one of this form. */
  trimUpdateData(object: Json | null | undefined, formName: string): void {
    orLog('Fail in trimActivityUpdateData. Exception', () => {
      for (const name of Object.keys(object ?? {})) {
        if (name !== formName) delete object![name];
      }
    });
  },

  /** Copies references to the values of all fields, or of those whose mapping begins so, without an event. */
  copyRecordData(source: DataRecord, target: DataRecord, mappingPrefix = ''): void {
    orLog('Error copying record data. ex', () => {
      for (const { name, mapping = '' } of source.type.fields) {
        if (mapping.startsWith(mappingPrefix)) target.data[name] = source.data[name];
      }
    });
  },
};
