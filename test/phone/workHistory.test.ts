/*
 * Checks how the work history of an order is asked for, waited for and shown on the phone.
 * Requests are held back, so a test decides when an answer comes and what the crew does before
 * that. The history is asked for by an event, the mask shows who has to wait, and the answer
 * either opens the history or leads to a message. Two orders are there in each test, so that the
 * crew can move from one to the other.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Features } from 'Morlan/mobile/logic/Features';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { answer, historyOf, holdRequests, masked } from '../history/support';
import { bring, emptyDevice } from '../orders/support';
import { element, row, shown, startPhone } from './support';

let release: Release;

beforeAll(startPhone);
beforeEach(async () => {
  release = await emptyDevice();
  // Held before anything is shown, so that an answer comes only when a test gives it.
  holdRequests();
  for (const orderNumber of ['a', 'b']) bring(orderNumber);
  app.fire('showRegularTaskList');
});
afterEach(() => {
  release();
  vi.restoreAllMocks();
});

async function open(orderNumber: string): Promise<void> {
  await expect.poll(() => row(orderNumber)).toBeTruthy();
  row(orderNumber).click();
}

test('an order that is not acknowledged has its history alone in the menu', async () => {
  Task.getOrderRecord('a')!.set({ MyOrderState: Task.ORDER_STATE.UNACKNOWLEDGED });
  // The features are shared by all tests here, which is why they are switched off again at the
  // end.
  Features.enabled.WorkHistory = true;
  await open('a');
  element('actionMenuButton').click();
  expect(find('#actionlist')!.store!.records.map(({ data }) => data.text)).toEqual(['Work History']);
  find('#actionsmenu')!.hide();
  Features.disableAllFeatures();
});

test('only the details wait for a history, which opens nothing once the crew is elsewhere', async () => {
  await open('a');
  app.fire('getWorkHistory', 'a');
  expect(masked()).toEqual(['taskDetailsCardContainer']);
  // The crew leaves a for b while the request is still open; the mask goes with a and must not
  // cover b.
  element('taskSummary').click();
  await open('b');
  expect(masked()).toEqual([]);
  await answer('a/workhistory', historyOf('a', 'f'));
  // Waiting for the store shows that the late answer has been worked through. Without this, the
  // history could be missing below just because it had not come yet.
  await expect.poll(() => getStore('WorkHistorySummaryStore').count).toBe(1);
  expect([shown('workhistorycontainer'), shown('taskDetailsPane')]).toEqual([undefined, expect.any(String)]);
  app.fire('getWorkHistory', 'a');
  await expect.poll(() => shown('workhistorycontainer')).toContain('Submitted By');
  // A history that is open closes when its order goes away.
  Task.removeTasks(['a'], true);
  expect(shown('workhistorycontainer')).toBeUndefined();
});

// Status 204 is an answer without content, 0 stands for no answer from the server. Both must lift
// the mask, or the details would stay blocked.
test.each([
  { status: 204, message: 'No work histories' },
  { status: 0, message: 'Cannot contact server' },
])('of a history that has not come with $status the crew hears "$message", and the order stays', async (answered) => {
  await open('a');
  app.fire('getWorkHistory', 'a');
  await answer('a/workhistory', undefined, answered.status);
  await expect.poll(() => document.querySelector('dialog')?.textContent).toContain(answered.message);
  document.querySelector<HTMLElement>('dialog button')!.click();
  expect([masked(), shown('workhistorycontainer')]).toEqual([[], undefined]);
});
