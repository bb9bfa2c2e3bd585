/*
 * Takes the phone's host screens through requests and responses. Requests are kept while half
 * filled in, belong to an order or to none, and go when their order goes; responses are grouped by
 * order, counted and marked as unread. The helpers click what the crew would click and then poll,
 * because screens and forms come up later than the click. The app, its panes and its stores live
 * on between tests, so they are put back after each one.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Host } from 'Morlan/mobile/logic/Host';
import { HostResponseIOManager } from 'Morlan/mobile/logic/HostResponseIOManager';
import { openRequest } from 'Morlan/mobile/logic/host/requests';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { arrive, responseOf } from '../host/support';
import { bring, emptyDevice } from '../orders/support';
import { element, row, shown, startPhone } from './support';

let release: Release;

/**
 * The exact match keeps a name such as OK from finding a button that merely contains it.
 */
const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }));
const order = () => find('#selectOrderField')!;
/** The headers over the responses, each with its count. */
const groups = () =>
  [...element('hostResponseList').querySelectorAll('.ui-list-header > *')].map(({ childNodes }) =>
    Array.from(childNodes, ({ textContent }) => textContent).join(': '),
  );
const count = () => find('#hostTabPanel')!.tabOf(find('#hostResponseTabPanel')!)!.badgeText;
const hasDot = (button: '#mainMenu' | '#menu #host') => find(button)!.element.matches('.m-main-menu-badge');

/**
 * Goes through the menu as the crew does, since opening the host screen is also what takes the dot
 * off the menu button.
 */
async function openHost(): Promise<void> {
  element('mainMenu').click();
  find('#menu #host')!.element.click();
  await expect.poll(() => shown('hostMainContainer')).toBeTruthy();
}

/**
 * Needs the host screen to be open, as the row is looked for there. Tests go on to read the record
 * and the fields, so it waits until the form is ready.
 */
async function openForm(): Promise<void> {
  await userEvent.click(page.getByRole('gridcell', { name: 'Spare parts' }));
  await expect.poll(() => openRequest.isReady).toBe(true);
}

beforeAll(async () => {
  await startPhone();
  for (const logic of [Host, HostResponseIOManager]) logic.start();
});
beforeEach(async () => {
  release = await emptyDevice();
  app.fire('showRegularTaskList');
});
afterEach(() => {
  vi.restoreAllMocks();
  // Without this the next test would begin on the host screen. Requests and responses left in the
  // stores would likewise turn up in its lists and counts.
  find('#mainpane')!.activeItem = find('#taskPane')!;
  getStore('HostResponseListStore').removeAll();
  getStore('HostRequestStore').removeAll();
  release();
});

test('a request is kept while the crew looks elsewhere, and leads back to its row once it was sent', async () => {
  await openHost();
  // With no order on the device, General is the only choice.
  expect(order().options.map(({ text }) => text)).toEqual(['General']);
  await openForm();
  openRequest.form!.field('PartNumber')!.value = 'F-80';
  await press('Back');
  await openForm();
  // The form was left without being sent, and opening the same row again has to bring back what
  // was typed.
  expect(openRequest.form!.field('PartNumber')!.value).toBe('F-80');
  // A request under General carries null as its order number.
  expect(openRequest.form!.record!.data.OrderNumber).toBe(null);
  await press('Send');
  await expect.poll(() => document.querySelector('.m-highlightlistitem')?.textContent).toBe('Spare parts');
  expect(shown('hostrequestcontainer')).toBeUndefined();
});

test('a request is about the order that is open, until the desk withdraws that', async () => {
  bring('a');
  await expect.poll(() => row('a')).toBeTruthy();
  row('a').click();
  // The order was opened first, which is why the new request is about a and not about General.
  await openHost();
  expect(order().options.map(({ text }) => text)).toEqual(['General', 'a']);
  await openForm();
  expect(openRequest.form!.record!.data.OrderNumber).toBe('a');
  // The picker is open while its order goes, so the choices shrink from two to one, the value
  // falls back and the form closes, all before removeTasks returns.
  order().showPicker();
  Task.removeTasks(['a'], true);
  expect([order().options.length, order().value, shown('hostrequestcontainer')]).toEqual([1, '', undefined]);
  await openForm();
  expect(openRequest.form!.record!.data.OrderNumber).toBe(null);
});

// The count is the number of messages to be confirmed. A text that was typed brings one, an empty
// request none. An active order with a request still brings a single message rather than two, and
// nothing is said when the crew gave the order away itself.
test.each([
  { what: 'a request that the crew has begun', typed: 'F-80', count: 1 },
  { what: 'an empty request', typed: '', count: 0 },
  { what: 'a request about the active order', typed: 'F-80', isActive: true, count: 1 },
  { what: 'a request whose order the crew has given away', typed: 'F-80', isOwnDoing: true, count: 0 },
])('$what goes with its order, of which $count messages tell', async (withdrawn) => {
  const { typed, isActive, isOwnDoing, count: expected } = withdrawn;
  const order = bring('a');
  if (isActive) Task.onsite(order, false);
  await expect.poll(() => row('a')).toBeTruthy();
  row('a').click();
  await openHost();
  await openForm();
  openRequest.form!.field('PartNumber')!.value = typed;
  openRequest.form!.settle();
  Task.removeTasks(['a'], isOwnDoing);
  // Each message is closed before the next is looked for, and the check after the loop shows that
  // no further one is waiting. With a count of 0 the loop is skipped.
  for (let closed = 0; closed < expected; closed++) {
    await expect.element(page.getByRole('alertdialog')).toHaveTextContent('has been removed from your list');
    await press('OK');
  }
  expect([page.getByRole('alertdialog').elements(), shown('hostrequestcontainer')]).toEqual([[], undefined]);
});

test('responses stand under their orders, all of them counted, and one that goes gives way to the others', async () => {
  for (const OrderNumber of ['9', '10']) bring(OrderNumber);
  // The response without an order number goes under General. The four arrivals make 1 for General,
  // 1 for order 10 and 2 for order 9.
  for (const OrderNumber of ['9', undefined, '10', '9']) arrive(responseOf({ OrderNumber }));
  element('mainMenu').click();
  expect([hasDot('#mainMenu'), hasDot('#menu #host')]).toEqual([true, true]);
  await openHost();
  // Opening the host screen is enough to clear this dot, though no response has been read yet.
  expect(hasDot('#mainMenu')).toBe(false);
  await userEvent.click(page.getByRole('tab', { name: 'Responses' }));
  await expect.poll(groups).toEqual(['General: 1', '10: 1', '9: 2']);
  Task.removeTasks(['9'], true);
  await expect.poll(groups).toEqual(['General: 1', '10: 1']);
  await userEvent.click(page.getByRole('row', { name: 'response' }).last());
  await expect.poll(() => shown('hostresponsecontainer')).toContain('response');
  // Two responses remain after those of order 9 went, and opening the last one leaves one unread.
  expect([count(), HostResponseIOManager.unreadHostResponseCount()]).toEqual([2, 1]);
  Task.removeTasks(['10'], true);
  // The response on screen belonged to order 10, so it closes along with its order.
  expect([shown('hostresponsecontainer'), groups()]).toEqual([undefined, ['General: 1']]);
});

test('the button over the lists asks the server for more, and the one beside it leads back to the orders', async () => {
  // Keeps the refresh from reaching a server and records what it was asked with.
  const pull = vi.spyOn(NotificationHandler, 'retrieveNotification').mockResolvedValue();
  await openHost();
  await press('Refresh');
  expect(pull).toHaveBeenCalledWith(true, true);
  await press('Back');
  expect(shown('taskPane')).toBeTruthy();
});
