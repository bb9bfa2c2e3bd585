import {
  ENTRY_ACTION,
  type TimeEntry,
  type TimesheetEntryData,
  TimesheetEntryModel,
} from 'Mobile/model/TimesheetEntryModel';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { localValues } from 'Morlan/mobile/common/localValues';
import type { Sorter } from 'framework/data/StoreBase';
import { PersistBaseStore } from './PersistBaseStore';

export const byTime: readonly Sorter<TimesheetEntryData>[] = [
  { property: 'RoundedStartDateTime' },
  { property: 'RoundedEndDateTime' },
];

/** The server is still to delete it. */
const isDeleted = ({ data }: TimeEntry) => data.TimeEntryAction === ENTRY_ACTION.DELETE;

function isOfWorkingTimesheet({ data }: TimeEntry): boolean {
  const timesheetId = localValues.get('workingTsId');
  return !timesheetId || data.TimesheetId === timesheetId;
}

/**
 * The entries of the timesheets that came from the server. Those to be deleted there are hidden, and those of timesheets
 * other than the one that the crew member works on.
 */
export class TimesheetEntryStore extends PersistBaseStore<TimesheetEntryData> {
  constructor() {
    super({
      storeId: 'TimesheetEntryStore',
      type: TimesheetEntryModel,
      proxy: new LocalDatabase(),
      autoLoad: true,
      autoSync: true,
      filters: [(entry) => !isDeleted(entry), isOfWorkingTimesheet],
      sorters: byTime,
    });
  }

  /** Whether the server has to learn of an entry of the timesheet, or of any timesheet when none is named. */
  storeHasChanges(timesheetId = ''): boolean {
    const entries = timesheetId ? this.findAllRecords('TimesheetId', timesheetId) : this.allRecords;
    return entries.some((entry) => entry.data.TimeEntryAction !== ENTRY_ACTION.NONE);
  }
}
