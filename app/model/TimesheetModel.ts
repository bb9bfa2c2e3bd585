import { RecordType } from 'framework/data/RecordType';

/** Saving keeps a timesheet open, submitting hands it in. */
export const TIMESHEET_ACTION = { SAVE: 0, SUBMIT: 1 } as const;

export interface TimesheetData {
  id: string;
  TimesheetAction: (typeof TIMESHEET_ACTION)[keyof typeof TIMESHEET_ACTION];
  Latitude: string;
  Longitude: string;
  /** The server's key of the timesheet. */
  TimesheetId: string;
  SubmittedAt: Date | null;
  CreatedAt: Date | null;
  /** Why a supervisor rejected the timesheet. */
  RejectedComment: string;
  /** The entries as the server sent them. */
  TimeEntries: any;
}

export const TimesheetModel = RecordType.define<TimesheetData>({
  name: 'Mobile.model.TimesheetModel',
  identifier: 'uuid',
  fields: [
    { name: 'TimesheetAction', type: 'int', mapping: 'Timesheet.TimesheetAction', isBaseline: true },
    { name: 'Latitude', type: 'string', mapping: 'Timesheet.Latitude', isBaseline: true },
    { name: 'Longitude', type: 'string', mapping: 'Timesheet.Longitude', isBaseline: true },
    { name: 'TimesheetId', type: 'string', mapping: 'Timesheet.TimesheetId', isBaseline: true },
    { name: 'SubmittedAt', type: 'date', mapping: 'Timesheet.SubmittedAt', isBaseline: true },
    { name: 'CreatedAt', type: 'date', mapping: 'Timesheet.CreatedAt', isBaseline: true },
    { name: 'RejectedComment', type: 'string', mapping: 'Timesheet.RejectedComment', isBaseline: true },
    { name: 'TimeEntries', mapping: 'Timesheet.TimeEntries' },
  ],
});
