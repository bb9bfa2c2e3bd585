import type { FieldName, ItemFieldName, RecordPath, RulePath } from './fieldNames';
import { Navigator, type RecordOrName } from './Navigator';
import { RuleContext } from './RuleContext';

/** Where a field stands in its record. A field of the product's own layout is known by its name there. */
export interface FieldPath {
  path: RulePath;
  isBaseline: boolean;
}

/** Translates between the paths by which rules name values and the field names of forms and records. */
export const FieldMaps = new (class FieldMaps {
  /** The name of each field that the deployment added, by the name of its record and its path there. */
  #pathNameMap: ReadonlyMap<string, string> = new Map();
  /** By field name; a field of the product's own layout also needs the name of its record type and `_` before it. */
  #namePathMap: ReadonlyMap<string, FieldPath> = new Map();

  initialize(pathNameMap: ReadonlyMap<string, string>, namePathMap: ReadonlyMap<string, FieldPath>): void {
    this.#pathNameMap = pathNameMap;
    this.#namePathMap = namePathMap;
  }

  /** A path into a group gives the name of the group's field, then the rest of the path with its indexes. */
  getFieldName(record: RecordOrName, path: RecordPath, isBaseline: boolean): FieldName | ItemFieldName | undefined {
    if (isBaseline) return path.slice(path.lastIndexOf('.') + 1);
    const recordName = typeof record === 'string' ? record : RuleContext.of(record).recordName;
    const name = this.#pathNameMap.get(`${recordName}.${path}`);
    if (name) return name;
    const indexed = Navigator.addIndexToPath(record, path);
    const end = indexed.includes('[') ? indexed.indexOf('[') : indexed.lastIndexOf('.');
    const group = end < 0 ? undefined : this.#pathNameMap.get(`${recordName}.${indexed.slice(0, end)}`);
    return group && group + indexed.slice(end);
  }

  getFieldPath(fieldName: FieldName, modelName?: string): FieldPath | undefined {
    const ofType = modelName && this.#namePathMap.get(`${modelName}_${fieldName}`);
    return ofType || this.#namePathMap.get(fieldName);
  }
})();
