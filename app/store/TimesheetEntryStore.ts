import { ENTRY_ACTION, type TimesheetEntryData, TimesheetEntryModel } from 'Mobile/model/TimesheetEntryModel';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import type { Sorter } from 'framework/data/StoreBase';
import { PersistBaseStore } from './PersistBaseStore';

export const byTime: readonly Sorter<TimesheetEntryData>[] = [
  { property: 'RoundedStartDateTime' },
  { property: 'RoundedEndDateTime' },
];

/** The entries of the timesheets that came from the server. Those to be deleted there are hidden. */
export class TimesheetEntryStore extends PersistBaseStore<TimesheetEntryData> {
  constructor() {
    super({
      storeId: 'TimesheetEntryStore',
      type: TimesheetEntryModel,
      proxy: new LocalDatabase(),
      autoLoad: true,
      autoSync: true,
      filters: [(entry) => entry.data.TimeEntryAction !== ENTRY_ACTION.DELETE],
      sorters: byTime,
    });
  }

  /** Whether the server has to learn of an entry of the timesheet, or of any timesheet when none is named. */
  storeHasChanges(timesheetId = ''): boolean {
    const entries = timesheetId ? this.findAllRecords('TimesheetId', timesheetId) : this.allRecords;
    return entries.some((entry) => entry.data.TimeEntryAction !== ENTRY_ACTION.NONE);
  }
}
