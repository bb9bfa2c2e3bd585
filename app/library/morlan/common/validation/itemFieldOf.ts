import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import type { FieldDefinition } from 'framework/data/fields';
import type { ItemFieldName } from './fieldNames';

/**
 * The field of an item as it is configured. Items have the record type that is named after the field of their group, in
 * the form or in another item.
 */
export function itemFieldOf(fieldName: ItemFieldName): FieldDefinition | undefined {
  const [name = '', ...paths] = fieldName.split(/\[\d+\]\./);
  if (!paths.length) return undefined;
  return paths.reduce<FieldDefinition | undefined>(
    (group, path) =>
      ModelUtilities.getModelIfDefined(`Morlan.model.${group?.name}Model`)?.fields.find(
        (field) => (field.mapping ?? field.name) === path,
      ),
    { name },
  );
}
