import type { SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';
import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { getOpValue } from 'Morlan/mobile/common/config/access';
import type { DataRecord } from 'framework/data/DataRecord';
import { Derived } from 'framework/data/Derived';
import type { Store } from 'framework/data/Store';
import { formsOf, getCompletionModel, isMandatory } from './models';

export type ChecklistRow = DataRecord<SubmittedUpdateData>;

/** An order with a single activity, or an activity of another one. */
export interface FormOwner {
  data: Pick<TaskDetailData, 'OrderNumber' | 'ActivityNumber' | 'CompletionModel' | 'CompletionModelVersion'>;
}

const keyOf = (orderNumber: string, activityNumber: string | null) => `${orderNumber}\n${activityNumber}`;

/** The rows of each activity. Cached, since an order can have many activities, and all are asked for at once. */
const checklists = new Derived(({ allRecords }: Store<SubmittedUpdateData>) => {
  const lists = new Map<string, ChecklistRow[]>();
  for (const row of allRecords.toSorted((a, b) => a.data.Position - b.data.Position)) {
    const key = keyOf(row.data.OrderNumber, row.data.ActivityNumber);
    const list = lists.get(key);
    if (list) list.push(row);
    else lists.set(key, [row]);
  }
  return lists;
});

/** The forms that an activity asks for, in the order in which the crew is led through them. */
export function findSubmittedUpdateRecords(
  orderNumber: string,
  activityNumber: string | null,
): readonly ChecklistRow[] {
  return checklists.of(getStore('SubmittedUpdateStore')).get(keyOf(orderNumber, activityNumber)) ?? [];
}

export const wasSent = ({ data }: ChecklistRow) => data.SubmittedData.length > 0;

/** Lists the forms of an activity, once and for good. Gives whether they are listed, which takes the model. */
export function listForms({ data }: FormOwner): boolean {
  const { OrderNumber, ActivityNumber, CompletionModel, CompletionModelVersion } = data;
  if (findSubmittedUpdateRecords(OrderNumber, ActivityNumber).length) return true;
  const model = getCompletionModel(CompletionModel, CompletionModelVersion);
  if (!model || !ActivityNumber) return false;
  const forms = new Map(formsOf(model).map((form) => [form.Name, form]));
  const rows = Array.from(forms.values(), (form, Position) => ({
    OrderNumber,
    ActivityNumber,
    FormName: form.Name,
    FormTitle: getOpValue(form.Name)?.title ?? form.Name,
    IsMandatory: isMandatory(form),
    Ordinal: form.Ordinal,
    Position,
  }));
  getStore('SubmittedUpdateStore').add(rows);
  return rows.length > 0;
}
