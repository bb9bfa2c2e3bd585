import type { Order } from 'Mobile/model/TaskDetailModel';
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
import { UserBusiness } from 'Morlan/mobile/logic/UserBusiness';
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

/** Has the rules fill an entry in and check it. They find the active order, unless another one or none is given. */
export function runRules(entry: TimeEntry, event?: 'Open' | 'Submit', order?: Order | null): void {
  Engine.validateRecord(entry, RECORD_NAME, event, event && relatedRecords(order));
  const { errors, warnings } = Engine.getValidationErrors(entry);
  setMark(entry, VAL_RESULT.ERROR, errors.size > 0);
  setMark(entry, VAL_RESULT.WARNING, warnings.size > 0);
}

/** Ends the open entry and puts it among those that are in no timesheet yet. */
export function closeEntry(time: string): TimeEntry | undefined {
  const current = getStore('CurrentTimesheetEntryStore');
  const open = current.first;
  if (!open) return undefined;
  const { id, ...values }: TimesheetEntryData & Values = open.data;
  const now = rounded(time);
  const isAhead = (date?: Date) => !!date && date > now;
  const { RoundedStartDateTime, ActualStartDateTime } = values;
  // If the clock has been set back since this entry began, nobody knows how long it took.
  const latestStart = ActualStartDateTime < time ? ActualStartDateTime : time;
  const start = isAhead(RoundedStartDateTime) ? rounded(latestStart) : RoundedStartDateTime;
  // Some steps of rounding lead back behind the full hour.
  const end = isAhead(start) ? start : now;
  const [closed] = getStore('InlineTimesheetEntryStore').add({
    ...values,
    RoundedStartDateTime: start,
    ActualEndDateTime: time,
    RoundedEndDateTime: end,
    TimeEntryDuration: DateTimeUtil.calculateDurationMinutes(start, end),
  });
  current.remove(open);
  return closed;
}

/** Begins what the crew member does from now on. */
export function openEntry(state: UserState | '' | undefined, time: string, start = rounded(time)): void {
  const type = typeFor(state);
  if (type === undefined) {
    Logger.warn(`Timesheet.startTimeEntry - invalid state: ${state}`);
    return;
  }
  // Whoever becomes unavailable has left the order, which is still the active one.
  const order = state === USER_STATE.UNAVAILABLE ? null : getActiveOrderRecord();
  const store = getStore('CurrentTimesheetEntryStore');
  const entry = store.type!.create({
    ...newEntry(type),
    ...(order && valuesOf(order)),
    ActualStartDateTime: time,
    RoundedStartDateTime: start,
  });
  runRules(entry, 'Open', order);
  store.add(entry);
}

/** Goes on with what has just ended. */
export function continueEntry({ data }: TimeEntry, time: string): void {
  const { id, RoundedEndDateTime, ActualEndDateTime, TimeEntryDuration, ...values }: TimesheetEntryData & Values = data;
  getStore('CurrentTimesheetEntryStore').add({
    ...values,
    IsContinued: true,
    ActualStartDateTime: time,
    RoundedStartDateTime: RoundedEndDateTime,
  });
}

/** The open entry begins at this time instead. Whoever is free for work, as in a new session, has nothing to go on with. */
export function beginAgain(time: string): void {
  const current = getStore('CurrentTimesheetEntryStore');
  if (UserBusiness.getCurrentUserState() === USER_STATE.AVAILABLE) current.removeAll();
  else current.first?.set({ ActualStartDateTime: time, RoundedStartDateTime: rounded(time) } as Values);
}

/** Has no time passed since a sign-off ended what the open entry goes on with? */
export function isJustContinued(time: string): boolean {
  const { IsContinued, RoundedStartDateTime: start } = getStore('CurrentTimesheetEntryStore').first?.data ?? {};
  return !!IsContinued && !!start && rounded(time) <= start;
}

function typeFor(state: UserState | '' | undefined): string | undefined {
  if (state === USER_STATE.ENROUTE) return ENTRY_TYPE.TravelEntryTypeCode;
  if (state === USER_STATE.ONSITE) return ENTRY_TYPE.JobEntryTypeCode;
  if (state === USER_STATE.UNAVAILABLE) return CrewAvailability.reason?.data.UnavailableReasonCode ?? '';
  return undefined;
}

function valuesOf({ data }: Order): Values {
  const { OrderNumber, EarliestOnSiteAt, LatestOnSiteAt, AddressLine1, AddressLine2, ...others }: Values = data;
  const JobCode = others.IsSingleActivity ? others.JobCode : undefined;
  return { OrderNumber, JobCode, EarliestOnSiteAt, LatestOnSiteAt, AddressLine1, AddressLine2 };
}

export const relatedRecords = (order = getActiveOrderRecord()): RelatedRecords => ({
  OrderRecord: order,
  UserRecord: UserRecord.getUserRecord(),
});
