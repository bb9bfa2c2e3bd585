import type { FieldName, RulePath } from 'Morlan/common/validation/fieldNames';
import type { GroupField } from 'Morlan/mobile/common/config/ConfigValues';
import { DataRecord } from 'framework/data/DataRecord';
import type { RecordType } from 'framework/data/RecordType';

/** An item is known by its place: a store would keep only one of those that a server gives the same id. */
export const NO_KEY = '';

/** By the type of a group's items: how many the group may have, where that is limited. */
export const maxCounts = new WeakMap<RecordType, number | undefined>();

/** An item of a repeating group in a form. */
export class GroupItem<Data extends object = any> extends DataRecord<Data> {
  get maxCount(): number | undefined {
    return maxCounts.get(this.type);
  }

  /** The name by which rules know a field of the item. */
  pathOf(name: FieldName): RulePath | undefined {
    const field: Partial<GroupField> | undefined = this.type.fields.find((one) => one.name === name);
    return field?.path;
  }
}
