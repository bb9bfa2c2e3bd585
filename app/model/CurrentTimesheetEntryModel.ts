import { defineEntryModel } from './TimesheetEntryModel';

/** The automatic entry that has started and not ended yet. */
export const CurrentTimesheetEntryModel = defineEntryModel('Mobile.model.CurrentTimesheetEntryModel');
