/*
 * Walks a name group by group, from each group's model to the next, to index groups that have no
 * item yet; a name without a model stays as it is.
 */
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import type { FieldName, ItemFieldName } from './fieldNames';

/** Outside of a loop rules mean the first item: `G7.Bins.Code` becomes `G7[0].Bins[0].Code`. Other indexes stay. */
export function inFirstItems(fieldName: FieldName | ItemFieldName): FieldName | ItemFieldName {
  const [, group = '', index = '[0]', path = ''] = /^([^.[]+)(\[\d+\])?\.(.+)$/.exec(fieldName) ?? [];
  const fields = ModelUtilities.getModelIfDefined(`Morlan.model.${group}Model`)?.fields;
  if (!fields) return fieldName;
  for (const { name, mapping = name } of fields) {
    const rest = path.slice(mapping.length);
    if (!path.startsWith(mapping) || !/^[.[]/.test(rest)) continue;
    // A nested group's model goes by field name: if G9 maps to Bins, G9.Code yields [0].Code after
    // Bins.
    return `${group}${index}.${mapping}${inFirstItems(name + rest).slice(name.length)}`;
  }
  return `${group}${index}.${path}`;
}
