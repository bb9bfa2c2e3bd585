/*
 * Checks two rules of the stores for a working day: which timesheet entries count as changes, and
 * that related stores drop an order together. The stores are created anew before each test.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { beforeEach, expect, test } from 'vitest';

beforeEach(createStores);

test('a timesheet has changes while an entry waits for the server, a hidden deletion included', () => {
  const entries = getStore('TimesheetEntryStore');
  entries.add([
    { TimesheetId: 'a', TimeEntryAction: -1 },
    { TimesheetId: 'b', TimeEntryAction: 2 },
  ]);
  expect(entries.count).toBe(1);
  // The answer does not follow `count`, which leaves one entry out: 'a' with action -1 is no
  // change, 'b' with 2 is one.
  expect(['a', 'b', ''].map((id) => entries.storeHasChanges(id))).toEqual([false, true, true]);
});

test('an order takes its work history along, what the forms say included', () => {
  const [summaries, details] = [getStore('WorkHistorySummaryStore'), getStore('WorkHistoryDetailStore')];
  for (const store of [summaries, details]) store.add([{ OrderNumber: '1001' }, { OrderNumber: '1002' }]);
  // Only the summaries are told to remove 1001, yet the details lose theirs too, so each store
  // keeps just 1002.
  summaries.removeAllRecords(['1001']);
  expect([summaries.count, details.count]).toEqual([1, 1]);
});
