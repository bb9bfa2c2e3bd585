import { PickListUtil } from 'Morlan/common/PickListUtil';
import type { NestedSelect } from 'Morlan/ux/NestedSelect';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Field } from 'framework/ui/Field';

const PICK_LIST = /^(NM_)?PICKLIST_/;

/** Requests for work by others, which forms can contain. */
export const WorkRequest = {
  /** The resource that is asked for decides of what type the request is. */
  handleWorkRequestFieldChange(record: DataRecord, field: Field): void {
    const { name, value, picklist = '' } = field as Field & Partial<NestedSelect>;
    if (name !== 'ResourceCode' || !PICK_LIST.test(picklist)) return;
    const type = PickListUtil.getPickListData(picklist, value, 'Aux1');
    if (type) record.set('WorkRequestType', type);
  },
};
