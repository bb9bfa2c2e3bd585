/*
 * Opens the phone's main menu and taps its items to check signing out, the marks on changed lists
 * and the link to the help. The app is started once and given a session, while each test gets an
 * emptied device and a stubbed retrieveNotification, so that no refresh reaches a server. The
 * helpers find menu items by their item id and dialog buttons by their value.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { localValues } from 'Morlan/mobile/common/localValues';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import type { Release } from 'framework/events/Observable';
import { otherApps } from 'platform/Apps';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { bring, emptyDevice } from '../orders/support';
import { element, list, shown, startPhone } from './support';

let release: Release;

beforeAll(async () => {
  await startPhone();
  getStore('UserSessionStore').add({ LoginID: 'crew1' });
  // As whoever types a server's address leaves it.
  localValues.set('servername', '');
});

beforeEach(async () => {
  vi.spyOn(NotificationHandler, 'retrieveNotification').mockResolvedValue();
  release = await emptyDevice();
});

afterEach(() => {
  release();
  vi.restoreAllMocks();
});

const open = () => element('mainMenu').click();
const tap = (itemId: string) => document.querySelector<HTMLElement>(`#menu [data-item-id=${itemId}]`)!.click();
const answer = (button: string) => document.querySelector<HTMLElement>(`dialog [value=${button}]`)!.click();

test('signs out once the server has all that was done, and the crew member means it', async () => {
  const performLogout = vi.fn();
  const stop = app.on('performLogout', performLogout);
  // A request still waiting to be sent holds back signing out: the tap below brings up no question
  // at all.
  Comm.queuePutRequest('http://server:80/ZVWeb/resources/orders/1/state', '{"Enroute":{}}');
  open();
  expect(shown('menu')).toContain('crew1');
  expect(shown('menu')).toContain('Server: not named');
  tap('signOut');
  expect(document.querySelector('dialog')).toBeNull();
  tap('closebtn');
  // Emptying the queue stands for the server having received everything.
  getStore('MessageLoStore').removeAll();
  // The menu closes after either answer. One call over both rounds shows that only yes signs out.
  for (const button of ['no', 'yes']) {
    open();
    tap('signOut');
    answer(button);
    await expect.poll(() => shown('menu')).toBeUndefined();
  }
  expect(performLogout).toHaveBeenCalledTimes(1);
  stop();
});

test('marks the lists that a refresh has changed until they are opened', () => {
  // The menu button is known by its id, the entries inside the menu by their item id.
  const marked = () =>
    [...document.querySelectorAll('.m-main-menu-badge')].map((one) => one.id || (one as HTMLElement).dataset.itemId);
  const orders = [bring('a', { isEmergency: true }), bring('b')];
  // Visits both lists first, so that marks from the orders just brought do not blur the result.
  for (const jobs of ['emergencyJobs', 'regularJobs']) {
    open();
    tap(jobs);
  }
  // The same orders are reported twice. With true the menu button stays unmarked, with false both
  // lists and the button get their marks.
  app.fire('taskRefreshComplete', true, orders);
  expect(marked()).not.toContain('mainMenu');
  app.fire('taskRefreshComplete', false, orders);
  open();
  expect(marked().toSorted()).toEqual(['emergencyJobs', 'mainMenu', 'regularJobs']);
  tap('regularJobs');
  expect([shown('menu'), list()]).toEqual([undefined, 'regularTabPanel']);
  open();
  // Opening one list clears its own mark, while the menu button keeps its mark until the last list
  // has been seen.
  expect(marked().toSorted()).toEqual(['emergencyJobs', 'mainMenu']);
  tap('emergencyJobs');
  expect([marked().includes('mainMenu'), list()]).toEqual([false, 'emergencyTabPanel']);
});

test('opens the help of the server', () => {
  const openLink = vi.spyOn(otherApps, 'openLink').mockResolvedValue(true);
  open();
  tap('help');
  expect(openLink).toHaveBeenCalledWith(`${location.origin}/ZVWeb/Help/Phone/ZVHE_Phone.htm`);
  expect(shown('menu')).toBeUndefined();
});
