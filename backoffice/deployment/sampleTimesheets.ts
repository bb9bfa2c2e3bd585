import type { Calendar } from './Calendar.ts';
import type { Timesheet } from './Timesheets.ts';

/** Two timesheets of `crew1`: in the open one two entries overlap, and the other one was rejected. */
export function sampleTimesheets(calendar: Calendar): Timesheet[] {
  /** From so many minutes after the begin of a day to so many. */
  const entry = (TimeEntryId: string, TimeEntryType: string, day: number, start: number, end: number) => ({
    TimeEntryId,
    TimeEntryType,
    RoundedStartDateTime: calendar.on(day, start),
    RoundedEndDateTime: calendar.on(day, end),
    TimeEntryDuration: end - start,
  });
  return [
    {
      TimesheetId: 'sample-timesheet-2',
      CreatedAt: calendar.on(-1),
      State: 'open',
      TimeEntries: [
        entry('sample-entry-4', 'TRV', -1, 0, 30),
        entry('sample-entry-5', 'JOB', -1, 30, 120),
        entry('sample-entry-6', 'MEETING', -1, 105, 150),
      ],
    },
    {
      TimesheetId: 'sample-timesheet-1',
      CreatedAt: calendar.on(-8),
      State: 'rejected',
      RejectedComment: 'The meeting on that day took one hour.',
      TimeEntries: [
        entry('sample-entry-1', 'TRV', -8, 0, 45),
        entry('sample-entry-2', 'JOB', -8, 45, 180),
        entry('sample-entry-3', 'MEETING', -8, 180, 300),
      ],
    },
  ];
}
