import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { ModelUtilities, writtenValue } from 'Morlan/common/ModelUtilities';
import type { DataRecord } from 'framework/data/DataRecord';
import { unwrap } from 'framework/data/fields';
import { ActiveRecordTracker } from './ActiveRecordTracker';
import { itemFieldOf } from './itemFieldOf';
import { RepeatingGroup } from './RepeatingGroup';
import { RuleContext } from './RuleContext';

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

/** How a date is written into a field of these types, which take nothing else. */
const WRITTEN: { [Type in MoTypeName]?: (date: Date) => Date } = {
  MoDate: (date) => new Date(new Date(date).setHours(0, 0, 0, 0)),
  MoTime: (date) =>
    new Date(new Date().setHours(date.getHours(), date.getMinutes(), date.getSeconds(), date.getMilliseconds())),
};

/** What the fields that rules hold can do. */
export const Types = {
  value(field: FieldAccessor): unknown {
    const value = stored(field);
    return DATES.includes(field.type) ? DateTimeUtil.convertToDate(value) : value;
  },

  /** An invalid date empties the field. */
  setValue(field: FieldAccessor, value: unknown): void {
    const convert = WRITTEN[field.type];
    if (isDate(value)) write(field, convert ? convert(value) : value);
    else write(field, convert || value instanceof Date ? null : value);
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

/** The items of groups hold what the server sent. */
function stored({ record, fieldName }: FieldAccessor): unknown {
  return unwrap(ModelUtilities.getData(record, fieldName));
}

function write({ record, fieldName }: FieldAccessor, value: unknown): void {
  if (!record || !fieldName) return;
  // Groups hold what messages carry. As plain JSON, a day would become the one before it east of Greenwich.
  const field = value instanceof Date && itemFieldOf(fieldName);
  ModelUtilities.setData(record, fieldName, field ? writtenValue(field, value) : value, RuleContext.current?.copies);
  ActiveRecordTracker.addField(fieldName);
}
