import { type TimeEntry, type TimesheetEntryData, VAL_RESULT } from 'Mobile/model/TimesheetEntryModel';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { text } from 'Morlan/mobile/common/Localization';
import type { Finding, Findings, FormEvent } from 'Morlan/ux/InputForm';
import type { Store } from 'framework/data/Store';
import { hasMark, setMark } from './marks';

export type Entries = Store<TimesheetEntryData>;

const TIMES = ['RoundedStartDateTime', 'RoundedEndDateTime'] as const;

const onBothTimes = (key: string): Finding[] => TIMES.map((field) => ({ field, message: text(key) }));

/**
 * Adds to what was found in the form of an entry what is wrong with its times, works out its duration, and marks the entry
 * with all that. One that was only selected shows the overlap that is known.
 */
export function checkEntry(entries: Entries, findings: Findings, entry: TimeEntry, event: FormEvent): void {
  checkTimes(findings, entry);
  if (event !== 'TsSelect' && getConfigValue('features')?.Timesheet?.ValidateOverlap) markOverlaps(entries);
  if (hasMark(entry, VAL_RESULT.OVERLAP)) findings.overlaps.push(...onBothTimes('TimesheetOverlapFields'));
  setMark(entry, VAL_RESULT.ERROR, findings.errors.length > 0);
  setMark(entry, VAL_RESULT.WARNING, findings.warnings.length > 0);
}

/** Marks those of the entries that can be seen, which are in the order of their times, that overlap another one. */
export function markOverlaps(entries: Entries): void {
  const overlapping = new Set<TimeEntry>();
  let latest: TimeEntry | undefined;
  for (const entry of entries.records) {
    if (latest && startOf(entry) < endOf(latest) && startOf(latest) < endOf(entry)) {
      overlapping.add(latest).add(entry);
    }
    if (!latest || endOf(entry) > endOf(latest)) latest = entry;
  }
  entries.batch(() => {
    for (const entry of entries.records) setMark(entry, VAL_RESULT.OVERLAP, overlapping.has(entry));
  });
}

function checkTimes({ errors }: Findings, entry: TimeEntry): void {
  const { RoundedStartDateTime: start, RoundedEndDateTime: end } = entry.data;
  if (!start || !end) return;
  if (start > end) errors.push(...onBothTimes('TimesheetInvalidTime'));
  entry.set({ TimeEntryDuration: Math.max(0, DateTimeUtil.calculateDurationMinutes(start, end)) });
}

/** An empty time is the earliest one. */
const startOf = ({ data }: TimeEntry) => data.RoundedStartDateTime?.getTime() ?? Number.NEGATIVE_INFINITY;
const endOf = ({ data }: TimeEntry) => data.RoundedEndDateTime?.getTime() ?? Number.NEGATIVE_INFINITY;
