import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';

/** What an automatic entry was for. While the user is unavailable, the type is the reason's code instead. */
export const ENTRY_TYPE = { TravelEntryTypeCode: 'TRV', JobEntryTypeCode: 'JOB' } as const;

/** What the server is asked to do with an entry. */
export const ENTRY_ACTION = { NONE: -1, ADD: 0, MODIFY: 1, DELETE: 2 } as const;

/** What is wrong with an entry. These are bits: an entry can have several. */
export const VAL_RESULT = { NONE: 0, ERROR: 1, WARNING: 2, OVERLAP: 4 } as const;

/** One entry of a timesheet. The configuration adds fields. */
export interface TimesheetEntryData {
  id: string;
  /** The server's key of the timesheet. */
  TimesheetId: string;
  /** Bits of `VAL_RESULT`. */
  TsValError: number;
  TimeEntryAction: (typeof ENTRY_ACTION)[keyof typeof ENTRY_ACTION];
  /** The server's key of the entry. */
  TimeEntryId: string;
  /** The server has refused it, together with whatever was in its message. */
  WasRefused: boolean;
  /** It goes on with what a sign-off has ended, in case that fails. */
  IsContinued: boolean;
  /** One of `ENTRY_TYPE`, or any other code that the deployment has. */
  TimeEntryType?: string | null;
  RoundedStartDateTime?: Date;
  RoundedEndDateTime?: Date;
  /** In whole minutes. */
  TimeEntryDuration?: number;
}

export type TimeEntry = DataRecord<TimesheetEntryData>;

/** Entries of all kinds look alike; each kind has a type, and with it a table, of its own. */
export const defineEntryModel = (name: string) =>
  RecordType.define<TimesheetEntryData>({
    name,
    identifier: 'uuid',
    fields: [
      { name: 'TimesheetId', type: 'string' },
      { name: 'TsValError', type: 'int' },
      { name: 'WasRefused', type: 'boolean' },
      { name: 'IsContinued', type: 'boolean' },
      { name: 'TimeEntryAction', type: 'int', mapping: 'TimeEntryData.TimeEntryAction', isBaseline: true },
      { name: 'TimeEntryId', type: 'string', mapping: 'TimeEntryData.TimeEntryId', isBaseline: true },
    ],
  });

/** The entries of the timesheets that came from the server. */
export const TimesheetEntryModel = defineEntryModel('Mobile.model.TimesheetEntryModel');
