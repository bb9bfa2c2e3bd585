import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import type { FieldName, ItemFieldName, ItemFieldPath } from 'Morlan/common/validation/fieldNames';
import { getOpValue } from 'Morlan/mobile/common/config/access';
import type { FilteredField } from 'Morlan/mobile/common/config/ConfigValues';
import type { DataRecord } from 'framework/data/DataRecord';
import { elementsOf } from 'framework/data/fields';

/** A value in the items of a group, or what holds such values. */
type Node = Record<string, any>;

/**
 * The value of one field can choose among the entries that another one offers. These operations empty fields whose
 * chosen entry isn't offered any more, and give their names, those in groups first.
 */
export const FilterBy = {
  clearPicklistsOnFieldChange(name: FieldName, record: DataRecord, formName: string): (FieldName | ItemFieldPath)[] {
    const key = record.get(name);
    const fields = filteredBy(name, key, formName);
    const inGroups = fields.filter((field) => !field.isBaseline && field.elementFieldPath.includes('.'));
    const plain = fields.filter((field) => !inGroups.includes(field) && !fits(record.get(pathOf(field)), field, key));
    const cleared = inGroups.filter((field) => {
      const [group = '', ...path] = pathOf(field).split('.');
      return changeGroup(record, group, (items) => clearUnfit(items, path, field, key));
    });
    record.set(Object.fromEntries(plain.map((field) => [pathOf(field), null])));
    return [...cleared.reverse(), ...plain].map(pathOf);
  },

  /** The same for a field in a group. What its own item holds is looked at, and no other. */
  clearPicklistsOnFieldInRGChange(name: ItemFieldName, record: DataRecord, formName: string): ItemFieldPath[] {
    const key = ModelUtilities.getData(record, name);
    const path = name.replaceAll(/\[\d+\]/g, '');
    const level = path.slice(0, path.lastIndexOf('.') + 1);
    const cleared = filteredBy(path, key, formName).filter((field) => {
      const [group = ''] = path.split('.', 1);
      return changeGroup(record, group, (items) => {
        const item = ModelUtilities.jsonGet({ [group]: items }, name.slice(0, name.lastIndexOf('.')));
        return clearUnfit(item, pathOf(field).slice(level.length).split('.'), field, key);
      });
    });
    return cleared.reverse().map(pathOf);
  },

  /** For a record that was filled in by others than the user. The pick lists of the form have to be loaded. */
  validateFilteredByPL(record: DataRecord, formName: string): void {
    for (const name of Object.keys(getOpValue(formName)?.filterFields ?? {})) {
      FilterBy.clearPicklistsOnFieldChange(name, record, formName);
    }
  },
};

const pathOf = (field: FilteredField) => field.elementFieldPath;

/** A field without a value leaves everything on offer. */
function filteredBy(path: FieldName | ItemFieldPath, key: unknown, formName: string): FilteredField[] {
  return key ? elementsOf(getOpValue(formName)?.filterFields?.[path]) : [];
}

/** As long as the list isn't loaded, nobody knows what it offers. */
function fits(code: string | null, { picklistName }: FilteredField, key: unknown): boolean {
  return (
    !PickListUtil.isLoaded(picklistName) || PickListUtil.getPickListData(picklistName, code, 'FilterKey') === `${key}`
  );
}

/** Works on a copy of the items, which the record gets only if something has changed. */
function changeGroup(record: DataRecord, group: FieldName, change: (items: Node) => boolean): boolean {
  const items = structuredClone(record.get(group));
  const hasChanged = !!items && change(items);
  if (hasChanged) record.set(group, items);
  return hasChanged;
}

/** Follows the path through all items on the way. A server sends a single item without a list around it. */
function clearUnfit(node: Node, path: readonly string[], field: FilteredField, key: unknown): boolean {
  if (Array.isArray(node)) return node.filter((item) => clearUnfit(item, path, field, key)).length > 0;
  const [name = '', ...rest] = path;
  const value = node?.[name];
  if (!value) return false;
  if (rest.length) return clearUnfit(value, rest, field, key);
  if (fits(value, field, key)) return false;
  node[name] = null;
  return true;
}
