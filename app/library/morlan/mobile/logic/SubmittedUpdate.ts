import type { FormSend, SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { DataRecord } from 'framework/data/DataRecord';
import { type ChecklistRow, type FormOwner, findSubmittedUpdateRecords, listForms, wasSent } from './forms/checklist';
import { checkRequestCompletionModel } from './forms/models';

/** The checklist of the forms that an activity asks for: which of them were sent, and which have changed since. */
export const SubmittedUpdate = new (class SubmittedUpdate {
  /** Has the screens show the forms of this activity, which are listed the first time. A missing model is asked for. */
  buildSubmittedUpdates(record: FormOwner): void {
    const { OrderNumber, ActivityNumber, CompletionModel, CompletionModelVersion } = record.data;
    getStore('SubmittedUpdateViewStore').filters = [this.getFilterFn(OrderNumber, ActivityNumber)];
    if (listForms(record) || !CompletionModel) return;
    if (checkRequestCompletionModel(CompletionModel, CompletionModelVersion)) return;
    Logger.error(`Completion Model is unavailable. Model name: ${CompletionModel}`);
  }

  isSubmittedUpdatesBuilt(orderNumber: string, activityNumber: string | null): boolean {
    return findSubmittedUpdateRecords(orderNumber, activityNumber).length > 0;
  }

  /** The form was sent just now. */
  addSubmittedTimestamp(orderNumber: string, activityNumber: string, formName: string, FormId: string): void {
    const TimeStamp = new Date();
    const row = find(orderNumber, activityNumber, formName);
    if (!row) {
      Logger.error(missing(orderNumber, activityNumber, formName));
      return;
    }
    row.set({ SubmittedData: [{ TimeStamp, FormId }, ...(row.data.SubmittedData || [])] });
    const reviews = getStore('ActivityStateStore');
    reviews.getActivityStateRecord(orderNumber, activityNumber, true)!.set({ LastFormSent: TimeStamp });
  }

  /** The server has refused this record of a form. For the checklist it was never sent. Gives the row of the form. */
  removeSubmittedTimestamp(orderNumber: string, formId: string): ChecklistRow | undefined {
    const rows = getStore('SubmittedUpdateStore').findAllRecords('OrderNumber', orderNumber);
    const row = rows.find((one) => sendsOf(one).some(({ FormId }) => FormId === formId));
    if (!row) return undefined;
    const left = sendsOf(row).filter(({ FormId }) => FormId !== formId);
    row.set({ SubmittedData: left.length ? left : '' });
    const { ActivityNumber } = row.data;
    const times = findSubmittedUpdateRecords(orderNumber, ActivityNumber)
      .flatMap(sendsOf)
      .map(({ TimeStamp }) => TimeStamp);
    const LastFormSent = times.length ? new Date(Math.max(...times.map(Number))) : null;
    getStore('ActivityStateStore').getActivityStateRecord(orderNumber, ActivityNumber)?.set({ LastFormSent });
    return row;
  }

  updateSubmittedUpdateRecord<Name extends keyof SubmittedUpdateData>(
    name: Name,
    value: SubmittedUpdateData[Name],
    orderNumber: string,
    activityNumber: string,
    formName: string,
  ): void {
    const row = find(orderNumber, activityNumber, formName);
    if (row) row.set(name, value);
    else Logger.warn(missing(orderNumber, activityNumber, formName));
  }

  /** Has the rows of these forms shown anew: whether the device has stored them may be different now. */
  refreshRows(forms: readonly DataRecord[]): void {
    for (const { data } of forms) find(data.OrderNumber, data.ActivityNumber, data.FormName)?.refresh();
  }

  /** Has a form of the activity changed since it was sent last? */
  hasUnsubmittedDraftRecord(orderNumber: string, activityNumber: string | null): boolean {
    return findSubmittedUpdateRecords(orderNumber, activityNumber).some(({ data }) => data.IsDraft);
  }

  hasUnsubmittedMandatoryRecord(orderNumber: string, activityNumber: string | null): boolean {
    return findSubmittedUpdateRecords(orderNumber, activityNumber).some((row) => row.data.IsMandatory && !wasSent(row));
  }

  getFilterFn(orderNumber: string, activityNumber: string | null): (row: ChecklistRow) => boolean {
    return ({ data }) => data.OrderNumber === orderNumber && data.ActivityNumber === activityNumber;
  }
})();

function find(orderNumber: string, activityNumber: string, formName: string): ChecklistRow | undefined {
  return findSubmittedUpdateRecords(orderNumber, activityNumber).find(({ data }) => data.FormName === formName);
}

const sendsOf = ({ data }: ChecklistRow): FormSend[] => data.SubmittedData || [];

const missing = (orderNumber: string, activityNumber: string, formName: string) =>
  `Cannot find the SubmittedUpdate record for Order ${orderNumber} Activity ${activityNumber} FormName ${formName}`;
