/*
 * Keeps findings on a time entry as bits of one number, `TsValError`.
 */
import type { TimeEntry, VAL_RESULT } from 'Mobile/model/TimesheetEntryModel';

type Mark = (typeof VAL_RESULT)[keyof typeof VAL_RESULT];

export const hasMark = ({ data }: TimeEntry, mark: Mark): boolean => (data.TsValError & mark) !== 0;

export function setMark(entry: TimeEntry, mark: Mark, isSet: boolean): void {
  // `^` flips the bit, so setting a mark twice would clear it without this check.
  if (hasMark(entry, mark) !== isSet) entry.set({ TsValError: entry.data.TsValError ^ mark });
}
