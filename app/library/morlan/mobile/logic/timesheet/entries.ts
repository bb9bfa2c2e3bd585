import {
  ENTRY_ACTION,
  ENTRY_TYPE,
  type TimeEntry,
  type TimesheetEntryData,
  VAL_RESULT,
} from 'Mobile/model/TimesheetEntryModel';
import { USER_STATE, type UserState } from 'Mobile/model/UserSessionModel';
import { getStore } from 'Mobile/store/getStore';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { Engine } from 'Morlan/common/validation/Engine';
import type { RelatedRecords } from 'Morlan/common/validation/RuleContext';
import { Logger } from 'Morlan/mobile/common/Logger';
import { roundDateTime } from 'Morlan/mobile/common/utilities/roundDateTime';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { getActiveOrderRecord } from 'Morlan/mobile/logic/task/transitions';
import { UserRecord } from 'Morlan/mobile/logic/UserRecord';
import type { Values } from 'framework/data/fields';
import { setMark } from './marks';

/** What rules call an entry. */
export const RECORD_NAME = 'TimesheetRecord';

/** An entry that the server doesn't know yet. */
export const newEntry = (TimeEntryType: string, TimesheetId = '') => ({
  TimesheetId,
  TimeEntryId: '',
  TimeEntryAction: ENTRY_ACTION.ADD,
  TimeEntryType,
});

export const rounded = (time: string): Date => new Date(roundDateTime(time));

/** Has the rules fill an entry in and check it. */
export function runRules(entry: TimeEntry, event?: 'Open' | 'Submit'): void {
  Engine.validateRecord(entry, RECORD_NAME, event, event && relatedRecords());
  const { errors, warnings } = Engine.getValidationErrors(entry);
  setMark(entry, VAL_RESULT.ERROR, errors.size > 0);
  setMark(entry, VAL_RESULT.WARNING, warnings.size > 0);
}

/** Ends the open entry and puts it among those that are in no timesheet yet. */
export function closeEntry(time: string): TimeEntry | undefined {
  const current = getStore('CurrentTimesheetEntryStore');
  const open = current.first;
  if (!open) return undefined;
  const { id, ...values } = open.data;
  const start = values.RoundedStartDateTime!;
  // The clock may have been set back, and some steps of rounding lead back behind the full hour.
  const end = new Date(Math.max(rounded(time).getTime(), start.getTime()));
  const [closed] = getStore('InlineTimesheetEntryStore').add({
    ...values,
    ActualEndDateTime: time,
    RoundedEndDateTime: end,
    TimeEntryDuration: DateTimeUtil.calculateDurationMinutes(start, end),
  });
  current.remove(open);
  return closed;
}

/** Begins what the crew member does from now on, without a gap after the entry that has just ended. */
export function openEntry(state: UserState | '' | undefined, time: string, last?: TimeEntry): void {
  const type = typeFor(state);
  if (type === undefined) {
    Logger.warn(`Timesheet.startTimeEntry - invalid state: ${state}`);
    return;
  }
  const store = getStore('CurrentTimesheetEntryStore');
  const entry = store.type!.create({
    ...newEntry(type),
    ...(state !== USER_STATE.UNAVAILABLE && valuesOfOrder()),
    ActualStartDateTime: time,
    RoundedStartDateTime: last?.data.RoundedEndDateTime ?? rounded(time),
  });
  runRules(entry, 'Open');
  store.add(entry);
}

/** Goes on with what has just ended. */
export function continueEntry({ data }: TimeEntry, time: string): void {
  const { id, RoundedEndDateTime, ActualEndDateTime, TimeEntryDuration, ...values }: TimesheetEntryData & Values = data;
  getStore('CurrentTimesheetEntryStore').add({
    ...values,
    ActualStartDateTime: time,
    RoundedStartDateTime: RoundedEndDateTime,
  });
}

function typeFor(state: UserState | '' | undefined): string | undefined {
  if (state === USER_STATE.ENROUTE) return ENTRY_TYPE.TravelEntryTypeCode;
  if (state === USER_STATE.ONSITE) return ENTRY_TYPE.JobEntryTypeCode;
  if (state === USER_STATE.UNAVAILABLE) return CrewAvailability.reason?.data.UnavailableReasonCode ?? '';
  return undefined;
}

function valuesOfOrder(): Values {
  const order: Values | undefined = getActiveOrderRecord()?.data;
  if (!order) return {};
  const { OrderNumber, IsSingleActivity, EarliestOnSiteAt, LatestOnSiteAt, AddressLine1, AddressLine2 } = order;
  const JobCode = IsSingleActivity ? order.JobCode : undefined;
  return { OrderNumber, JobCode, EarliestOnSiteAt, LatestOnSiteAt, AddressLine1, AddressLine2 };
}

const relatedRecords = (): RelatedRecords => ({
  OrderRecord: getActiveOrderRecord(),
  UserRecord: UserRecord.getUserRecord(),
});
