/*
 * Opens the work history of an order on a started tablet and checks what shows while answers are
 * still awaited. Before a test, orders a and b are brought in, a is chosen and its history is
 * opened with requests held; the test then lets answers in one at a time, so that the moments
 * between them can be looked at. The tablet is started once and shared, which is why the store and
 * the mocks are cleared afterwards.
 */
import { getStore } from 'Mobile/store/getStore';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { Features } from 'Morlan/mobile/logic/Features';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { answer, historyOf, holdRequests, masked } from '../history/support';
import { bring } from '../orders/support';
import { choose, emptyTablet, screen, startTablet, tap } from './support';

let release: Release;

beforeAll(async () => {
  await startTablet();
  for (const name of ['WORK_DONE', 'MATERIAL']) PickListUtil.setEntries(`PICKLIST_${name}`, []);
  Features.enabled.WorkHistory = true;
});
beforeEach(async () => {
  release = await emptyTablet();
  holdRequests();
  const orders = [bring('a'), bring('b')];
  choose(orders[0]!);
  tap('btndetails');
  tap('workhistorybtn');
});
afterEach(() => {
  release();
  getStore('WorkHistorySummaryStore').removeAllRecords(['a']);
  vi.restoreAllMocks();
});

/**
 * The selection is set before the tap is fired, so a listener finds the entry already selected. An
 * empty object takes the place of the event.
 */
const read = (index: number) => {
  const list = find('#workhistorylist')!;
  list.selected = list.store!.records[index];
  list.fire('itemtap', list, index, list.element, list.selected!, {} as never);
};
const detail = (FormId: string) => ({
  WorkHistoryDetails: {
    FormId,
    FormName: 'JobReport',
    UpdateData: { JobReport: { WorkDoneNotes: `Notes of ${FormId}` } },
  },
});
// biome-ignore lint/performance/useDomNodeTextContent: cards that wait have a text too
const shown = () => find('#workhistorydetailcontainer')!.element.innerText;

test('the details of another order don’t wait for the history', async () => {
  expect(masked()).toEqual(['righttaskdetailspane']);
  // The mask belongs to the details of a, so choosing b has to lift it although the history of a
  // hasn't come yet.
  choose(Task.getOrderRecord('b')!);
  expect(masked()).toEqual([]);
  await answer('a/workhistory', historyOf('a', 'f'));
  await expect.poll(() => find('#btnworkhistoryrefresh')!.hidden).toBe(true);
  expect(screen()).toContain('taskListContainer | righttaskdetailspane');
});

test('the form that was chosen last shows, and the screen goes with its order', async () => {
  await answer('a/workhistory', historyOf('a', 'f', 'g'));
  await expect.poll(() => find('#maintoolbartitle')!.text).toBe('Work History');
  expect([shown(), find('#btnworkhistoryrefresh')!.isVisible]).toEqual(['Select a work history', true]);
  read(0);
  // Both forms are chosen before either is answered. The answer for f is stored with its entry,
  // but the pane keeps its mask and its prompt until g arrives, because g was chosen last.
  read(1);
  expect(masked()).toEqual(['workhistorydetailcontainer']);
  await answer('f/workhistorydetails', detail('f'));
  await expect.poll(() => find('#workhistorylist')!.store!.first!.data.DetailsReceived).toBe(true);
  expect([shown(), masked().length]).toEqual(['Select a work history', 1]);
  await answer('g/workhistorydetails', detail('g'));
  await expect.poll(shown).toContain('Notes of g');
  Task.removeTasks(['a'], true);
  expect(screen()).toBe('- | - | taskListContainer | mappane');
});
