import type { FieldDefinition } from 'framework/data/fields';
import { RecordType, type RecordTypeOptions } from 'framework/data/RecordType';

/**
 * Makes a record type of which the configuration alone says what it holds, or gives it the fields of a newer one. Of
 * fields with the same name the last one counts.
 */
export function defineModel(options: RecordTypeOptions & { fields: readonly FieldDefinition[] }): RecordType {
  const type = RecordType.find(options.name) ?? RecordType.define(options);
  type.fields = [];
  type.extend(options.fields);
  return type;
}

/** A configured text or number without a default value is null while it has none, not "" or 0. Gives copies. */
export function updateModelFields(fields: readonly FieldDefinition[]): FieldDefinition[] {
  return fields.map((field) => {
    const isTextOrNumber = field.type === 'string' || field.type === 'int' || field.type === 'float';
    const isOpen = isTextOrNumber && field.defaultValue === undefined;
    return isOpen ? { ...field, defaultValue: null, allowNull: true } : { ...field };
  });
}

/** Copies of the fields, each with the converter that the function sets. */
export function withConverters(
  fields: readonly FieldDefinition[],
  setConverter: (field: FieldDefinition) => void,
): FieldDefinition[] {
  const copies = fields.map((field) => ({ ...field }));
  for (const field of copies) setConverter(field);
  return copies;
}
