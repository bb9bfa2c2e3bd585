import { TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import type { RelatedRecords } from 'Morlan/common/validation/RuleContext';
import { findSubmittedUpdateRecords } from 'Morlan/mobile/logic/forms/checklist';
import { getLatestHostResponses, getResponseRecord } from 'Morlan/mobile/logic/host/latestResponses';
import { getRelatedRecords as getRecordsOfOrder } from 'Morlan/mobile/logic/task/activities';
import type { DataRecord } from 'framework/data/DataRecord';
import { getUpdates } from './records';

type Key = string | null;

/**
 * What the rules of an update form may read and fill in: order, activity and the other forms that the activity asks for.
 * Of a form that was sent and is open again they get the sent copy. The newest responses of the host and the open time
 * entry are there, too.
 */
export function getRelatedRecords(OrderNumber: Key, ActivityNumber: Key): RelatedRecords {
  const related = new Map<string, DataRecord | (() => DataRecord) | null>(
    getRecordsOfOrder(OrderNumber ?? undefined, ActivityNumber ?? undefined),
  );
  const responses = getLatestHostResponses(OrderNumber!, ActivityNumber);
  for (const [formName, response] of responses) related.set(formName, () => getResponseRecord(response));
  for (const update of getUpdates(OrderNumber, ActivityNumber)) {
    const { FormName } = update.data;
    const present = responses.get(FormName!) ?? (related.get(FormName!) as DataRecord | undefined);
    if (!present?.data.SubmittedAt) related.set(FormName!, update);
  }
  for (const { data } of findSubmittedUpdateRecords(OrderNumber!, ActivityNumber)) {
    const { FormName } = data;
    if (related.has(FormName)) continue;
    // Each has the fields of every form: to make them all would take longer than the rules.
    related.set(FormName, () => TaskUpdateModel.create({ FormName, ActivityNumber, OrderNumber }));
  }
  return Object.fromEntries(related.set('TimesheetRecord', getStore('CurrentTimesheetEntryStore').first ?? null));
}
