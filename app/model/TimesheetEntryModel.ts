import { RecordType } from 'framework/data/RecordType';
import { FormBaseModel } from './FormBaseModel';

/** One entry of a timesheet. The configuration adds fields. */
export interface TimesheetEntryData {
  id: string;
  /** The server's key of the timesheet. */
  TimesheetId: string;
  /** What is wrong with the entry, as bits: 1 error, 2 warning, 4 overlap. */
  TsValError: number;
  /** What the server is asked for: -1 nothing, 0 add, 1 modify, 2 delete. */
  TimeEntryAction: number;
  /** The server's key of the entry. */
  TimeEntryId: string;
  RoundedStartDateTime?: Date;
  RoundedEndDateTime?: Date;
}

/** Entries of all kinds look alike; each kind has a type, and with it a table, of its own. */
export const defineEntryModel = (name: string) =>
  RecordType.define<TimesheetEntryData>({
    name,
    identifier: 'uuid',
    recordClass: FormBaseModel,
    fields: [
      { name: 'TimesheetId', type: 'string' },
      { name: 'TsValError', type: 'int' },
      { name: 'TimeEntryAction', type: 'int', mapping: 'TimeEntryData.TimeEntryAction', isBaseline: true },
      { name: 'TimeEntryId', type: 'string', mapping: 'TimeEntryData.TimeEntryId', isBaseline: true },
    ],
  });

/** The entries of the timesheets that came from the server. */
export const TimesheetEntryModel = defineEntryModel('Mobile.model.TimesheetEntryModel');
