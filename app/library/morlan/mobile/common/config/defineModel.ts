import type { FieldDefinition } from 'framework/data/fields';
import { RecordType, type RecordTypeOptions } from 'framework/data/RecordType';

/**
 * Defines a record type whose fields all come from the configuration, or replaces its fields if it exists. Of fields
 * with the same name the last one counts.
 */
export function defineModel(options: RecordTypeOptions & { fields: readonly FieldDefinition[] }): RecordType {
  const type = RecordType.find(options.name) ?? RecordType.define(options);
  type.fields = [];
  type.extend(options.fields);
  return type;
}

/** Copies of the fields in which texts and numbers without a default value get null as theirs, not "" or 0. */
export function updateModelFields(fields: readonly FieldDefinition[]): FieldDefinition[] {
  return fields.map((field) => {
    const isTextOrNumber = field.type === 'string' || field.type === 'int' || field.type === 'float';
    const isOpen = isTextOrNumber && field.defaultValue === undefined;
    return isOpen ? { ...field, defaultValue: null, allowNull: true } : { ...field };
  });
}
