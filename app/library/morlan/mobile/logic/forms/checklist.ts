import type { SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';
import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { getOpValue } from 'Morlan/mobile/common/config/access';
import type { DataRecord } from 'framework/data/DataRecord';
import { formsOf, getCompletionModel, isMandatory } from './models';

export type ChecklistRow = DataRecord<SubmittedUpdateData>;

/** An order with a single activity, or an activity of another one. */
export interface FormOwner {
  data: Pick<TaskDetailData, 'OrderNumber' | 'ActivityNumber' | 'CompletionModel' | 'CompletionModelVersion'>;
}

/** The forms that an activity asks for, in the order in which the crew is led through them. */
export function findSubmittedUpdateRecords(orderNumber: string, activityNumber: string | null): ChecklistRow[] {
  return getStore('SubmittedUpdateStore')
    .findAllRecords('OrderNumber', orderNumber)
    .filter(({ data }) => data.ActivityNumber === activityNumber)
    .sort((a, b) => a.data.Position - b.data.Position);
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
