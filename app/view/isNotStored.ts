import type { SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import type { DataRecord } from 'framework/data/DataRecord';

/** Whether only memory has what was done with this form of the list: what was filled in, or that it was sent. */
export function isNotStored(row: DataRecord<SubmittedUpdateData>): boolean {
  const { OrderNumber, ActivityNumber, FormName, IsDraft, SubmittedData } = row.data;
  if (!IsDraft && !SubmittedData.length) return false;
  if (getStore('SubmittedUpdateStore').hasFailed(row)) return true;
  const store = getStore('TaskUpdateStore');
  const updates = store.findAllRecords('OrderNumber', OrderNumber).filter((update) => store.hasFailed(update));
  return updates.some(({ data }) => data.ActivityNumber === ActivityNumber && data.FormName === FormName);
}
