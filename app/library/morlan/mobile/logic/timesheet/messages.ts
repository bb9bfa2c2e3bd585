import { ENTRY_ACTION, type TimeEntry, type TimesheetEntryData } from 'Mobile/model/TimesheetEntryModel';
import { TIMESHEET_ACTION } from 'Mobile/model/TimesheetModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Comm, type QueueOptions } from 'Morlan/mobile/comm/Comm';
import type { QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { addNamespace } from 'Morlan/mobile/common/config/access';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { currentUser } from 'Morlan/mobile/logic/login/session';
import type { Values } from 'framework/data/fields';
import type { RecordType } from 'framework/data/RecordType';
import { RECORD_NAME, runRules } from './entries';

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    /** Of what the crew member saves on the timesheet screen. */
    sendTimesheetResponse: AttemptOutcome;
    /** Of entries that were in no timesheet yet. */
    sendTimeEntriesResponse: AttemptOutcome;
    /** Of one that the server had refused before. */
    resendTimeEntryResponse: AttemptOutcome;
  }
}

type Answer = NonNullable<QueueOptions['callbackEvent']>;

/** The answers to entries that were in no timesheet yet. */
export const ENTRY_ANSWERS = ['sendTimeEntriesResponse', 'resendTimeEntryResponse'] as const;

/** What belongs to the device alone. */
const OWN_FIELDS = ['id', 'TsValError', 'TimesheetId', 'WasRefused', 'IsContinued'];

export const isTimesheetMessage = ({ data: { method, url } }: QueuedMessage): boolean =>
  method === 'PUT' && /\/users\/[^/]+\/timesheet$/.test(url);

export const timesheetMessages = (): QueuedMessage[] =>
  getStore('MessageLoStore').allRecords.filter(isTimesheetMessage);

/** Queues what has changed of these entries, which leave their store with that. Unchanged ones stay. */
export function saveEntries(TimesheetId: string, entries: readonly TimeEntry[], callbackEvent: Answer): void {
  const changed = entries.filter(({ data }) => data.TimeEntryAction !== ENTRY_ACTION.NONE);
  queue({ TimesheetAction: TIMESHEET_ACTION.SAVE, TimesheetId, TimeEntries: changed.map(elementOf) }, callbackEvent);
  for (const store of [getStore('InlineTimesheetEntryStore'), getStore('TimesheetEntryStore')]) store.remove(changed);
}

export function submit(TimesheetId: string): void {
  queue({ TimesheetAction: TIMESHEET_ACTION.SUBMIT, TimesheetId });
}

/** The entries of a timesheet as they come from the server, or back from a message. */
export function readEntries(
  type: RecordType<TimesheetEntryData>,
  elements: readonly Values[],
  values: Partial<TimesheetEntryData>,
): TimeEntry[] {
  return elements.map((element) => {
    const entry = type.read(element);
    entry.set(values);
    runRules(entry);
    return entry;
  });
}

/**
 * The server has refused a message for good: its entries go back to where they came from, with what is to be done with
 * them. Deletions don't: hidden, they would keep timesheets from being read. What is refused a second time is given up.
 */
export function takeBack(message: QueuedMessage): void {
  const { callbackEvent, params } = message.data;
  if (callbackEvent !== 'sendTimesheetResponse' && callbackEvent !== 'sendTimeEntriesResponse') return;
  const { TimesheetId, TimeEntries } = JSON.parse(String(params)).Timesheet;
  const isInline = callbackEvent === 'sendTimeEntriesResponse';
  const store = getStore(isInline ? 'InlineTimesheetEntryStore' : 'TimesheetEntryStore');
  const elements = TimeEntries.filter(
    ({ TimeEntryData }: Values) => TimeEntryData.TimeEntryAction !== ENTRY_ACTION.DELETE,
  );
  store.add(readEntries(store.type!, elements, { TimesheetId, WasRefused: true }));
}

function elementOf(entry: TimeEntry): Values {
  const { TimeEntryId, TimeEntryAction } = entry.data;
  if (TimeEntryAction === ENTRY_ACTION.DELETE) return { TimeEntryData: { TimeEntryId, TimeEntryAction } };
  runRules(entry, 'Submit');
  const element = ModelUtilities.modelToJsonObject(entry, OWN_FIELDS);
  addNamespace(element.TimeEntryData[RECORD_NAME], RECORD_NAME);
  return element;
}

function queue(timesheet: Values, callbackEvent?: Answer): void {
  const url = resource`users/${currentUser()}/timesheet`;
  const Timesheet = { ...sentFrom.textsOrEmpty(), SubmittedAt: getCurrentTimestamp(), ...timesheet };
  Comm.queuePutRequest(url, toMessageText({ Timesheet }), { callbackEvent });
}
