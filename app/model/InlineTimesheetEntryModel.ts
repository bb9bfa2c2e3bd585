import { defineEntryModel } from './TimesheetEntryModel';

/** The automatic entries that have ended and are in no timesheet yet. */
export const InlineTimesheetEntryModel = defineEntryModel('Mobile.model.InlineTimesheetEntryModel');
