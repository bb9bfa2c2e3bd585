import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { ModelUtilities, writtenValue } from 'Morlan/common/ModelUtilities';
import type { DataRecord } from 'framework/data/DataRecord';
import { ActiveRecordTracker } from './ActiveRecordTracker';
import { itemFieldOf } from './itemFieldOf';
import { RepeatingGroup } from './RepeatingGroup';

export type MoTypeName = 'MoString' | 'MoInteger' | 'MoFloat' | 'MoBoolean' | 'MoDate' | 'MoTime' | 'MoDateTime';

/** A field as rules have it. It has no name where the path that a rule gave leads nowhere. */
export interface FieldAccessor {
  type: MoTypeName;
  record: DataRecord | undefined;
  fieldName: string | null | undefined;
}

const NUMBERS: readonly MoTypeName[] = ['MoInteger', 'MoFloat'];
const DATES: readonly MoTypeName[] = ['MoDate', 'MoTime', 'MoDateTime'];

const isDate = (value: unknown): value is Date => value instanceof Date && !Number.isNaN(value.getTime());

/** How a value is written into a field of these types. What is no date empties the field. */
const WRITTEN: { [Type in MoTypeName]?: (value: unknown) => Date | null } = {
  MoDate: (value) => (isDate(value) ? new Date(new Date(value).setHours(0, 0, 0, 0)) : null),
  MoTime: (value) =>
    isDate(value)
      ? new Date(new Date().setHours(value.getHours(), value.getMinutes(), value.getSeconds(), value.getMilliseconds()))
      : null,
};

/** What the fields that rules hold can do. */
export const Types = {
  value(field: FieldAccessor): unknown {
    const value = stored(field);
    return DATES.includes(field.type) ? DateTimeUtil.convertToDate(value) : value;
  },

  setValue(field: FieldAccessor, value: unknown): void {
    const convert = WRITTEN[field.type];
    write(field, convert ? convert(value) : value);
  },

  /** False and a text of blanks are data. */
  hasData(field: FieldAccessor): boolean {
    const value = stored(field);
    if (NUMBERS.includes(field.type) && Number.isNaN(Number(value))) return false;
    return value !== undefined && value !== null && value !== '';
  },

  copyFrom(field: FieldAccessor, source: FieldAccessor): void {
    write(field, structuredClone(stored(source)));
  },

  /** Of a number in a repeating group, that of all items. */
  sum(field: FieldAccessor): number {
    return NUMBERS.includes(field.type) ? RepeatingGroup.sum(field) : 0;
  },
};

function stored({ record, fieldName }: FieldAccessor): unknown {
  return ModelUtilities.getData(record, fieldName);
}

function write({ record, fieldName }: FieldAccessor, value: unknown): void {
  if (!record || !fieldName) return;
  // Groups hold what messages carry. As plain JSON, a day would become the one before it east of Greenwich.
  const field = value instanceof Date && itemFieldOf(fieldName);
  ModelUtilities.setData(record, fieldName, field ? writtenValue(field, value) : value);
  ActiveRecordTracker.addField(fieldName);
}
