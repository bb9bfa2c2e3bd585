import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { type Converter, converterOf, type FieldDefinition } from 'framework/data/fields';

/** The server sends some values as `{ content: value }`. */
export function fieldValueFromObjConvert(value: unknown): unknown {
  return typeof value === 'object' && value !== null && 'content' in value ? value.content : value;
}

export function fieldDateTimeConvert(value: unknown): Date | null {
  return DateTimeUtil.convertToDate(fieldValueFromObjConvert(value));
}

/** Unwraps the value, then converts it as the field does now. */
export function fieldGenericConvert(field: FieldDefinition): Converter {
  const convert = converterOf(field);
  return (value, record) => convert(fieldValueFromObjConvert(value), record);
}

export function setConvertForDateField(field: FieldDefinition): void {
  field.convert = fieldDateTimeConvert;
}

/** Untyped fields keep what the server sent. */
export function setConvertForObjectField(field: FieldDefinition): void {
  const { name, type = 'auto' } = field;
  if (name === '_taskSortField' || type === 'auto') return;
  field.convert = type === 'date' ? fieldDateTimeConvert : fieldGenericConvert(field);
}
