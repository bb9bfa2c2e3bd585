import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { beforeEach, expect, test } from 'vitest';
import { expectError } from '../support/setup';

beforeEach(createStores);

test('a timesheet has changes while an entry waits for the server, a hidden deletion included', () => {
  const entries = getStore('TimesheetEntryStore');
  entries.add([
    { TimesheetId: 'a', TimeEntryAction: -1 },
    { TimesheetId: 'b', TimeEntryAction: 2 },
  ]);
  expect(entries.count).toBe(1);
  expect(['a', 'b', ''].map((id) => entries.storeHasChanges(id))).toEqual([false, true, true]);
});

test('an order takes its work history along, what the forms say included', () => {
  const [summaries, details] = [getStore('WorkHistorySummaryStore'), getStore('WorkHistoryDetailStore')];
  for (const store of [summaries, details]) store.add([{ OrderNumber: '1001' }, { OrderNumber: '1002' }]);
  summaries.removeAllRecords(['1001']);
  expect([summaries.count, details.count]).toEqual([1, 1]);
});

test('a page of orders to take that could not be searched for is asked for again', async () => {
  const orders = getStore('MapSelfDispatchTaskViewStore');
  const asked: number[] = [];
  orders.setSelfDispatchSearchByPageFn(async (page) => {
    asked.push(page);
    if (asked.length === 1) app.fire('failedToClearRecords', orders);
    if (asked.length === 2) throw new Error('no answer');
    return [{ OrderNumber: '1001' }];
  }, 'failedToClearRecords');
  expect(orders.hasNextPage).toBe(false);
  orders.totalCount = 60;
  orders.currentPage = 2;
  expectError('MapSelfDispatchTaskViewStore.load');
  for (let i = 0; i < 3; i++) await orders.loadNextPage();
  expect([asked, orders.currentPage]).toEqual([[3, 3, 3], 3]);
  orders.remove(orders.first!);
  expect(orders.hasNextPage).toBe(false);
});
