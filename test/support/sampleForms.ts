/** The forms that the sample deployment has crews fill in, and the type of each one's record. */
export const SAMPLE_FORMS: [formName: string, typeName: string][] = [
  ['JobReport', 'TaskUpdateModel'],
  ['PoleCheck', 'TaskUpdateModel'],
  ['SubstationCheck', 'TaskUpdateModel'],
  ['SiteSafety', 'TaskUpdateModel'],
  ['MeterReading', 'TaskUpdateModel'],
  ['FollowUp', 'TaskUpdateModel'],
  ['HeatPump', 'TaskUpdateModel'],
  ['Connection', 'TaskUpdateModel'],
  ['Refer', 'ReferModel'],
  ['Suspend', 'SuspendModel'],
  ['Unavailable', 'UnavailableModel'],
  ['LogOn', 'LogOnModel'],
  ['LogOff', 'LogOffModel'],
  ['WorkRequest', 'HostRequestModel'],
  ['PartRequest', 'HostRequestModel'],
  ['Timesheet', 'TimesheetEntryModel'],
];
