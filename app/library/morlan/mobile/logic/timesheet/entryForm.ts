import { ENTRY_ACTION, type TimeEntry } from 'Mobile/model/TimesheetEntryModel';
import type { SessionSubject } from 'Morlan/mobile/logic/FormSession';
import { generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import { checkEntry, type Entries } from './checks';
import { RECORD_NAME, relatedRecords } from './entries';

/** The form in which the crew member sees to one of these entries. */
export const entryForm = (entries: Entries, entry: TimeEntry): SessionSubject<TimeEntry> => ({
  formName: RECORD_NAME,
  configName: 'Timesheet',
  mandatoryFields: ['TimeEntryType', 'RoundedStartDateTime', 'RoundedEndDateTime'],
  panelOf: generateUpdateFormPanelConfig,
  begin: () => ({ record: entry, event: 'TsSelect' }),
  relatedRecords: () => relatedRecords(),
  isWanted: () => entries.records.includes(entry),
  check: (findings, _, event) => checkEntry(entries, findings, entry, event),
  // What rules fill in when an entry is only selected changes nothing on the server.
  edited() {
    if (entry.data.TimeEntryId) entry.set({ TimeEntryAction: ENTRY_ACTION.MODIFY });
  },
});
