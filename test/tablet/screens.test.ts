/*
 * Checks what frames the tablet's screens: title, buttons, menu, dots for news, and the way
 * screens lie over each other and close. Screens are opened through the menu or with the event
 * `openScreen` and closed from the top, and what was below comes back. `framed` and `screen` tell
 * what can be seen, while `closed` records each closing. The tablet and the listener that fills
 * `closed` are set up once, so the record is emptied before each test.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { find, findById } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { bring } from '../orders/support';
import { choose, emptyTablet, screen, startTablet, tap } from './support';

let release: Release;
/** The screens that have closed, those that went together in one text. */
const closed: string[] = [];

beforeAll(async () => {
  await startTablet();
  getStore('UserSettingsStore').add({ TimesheetOption: 3 });
  // One entry per event: two screens that close together give a single text such as `hostcontainer
  // updateformcontainer`, two that close one by one give two entries.
  app.on('activeScreenClosed', (screens) => closed.push(screens.map(({ id }) => id).join(' ')));
});
beforeEach(async () => {
  release = await emptyTablet();
  // Emptied in place, because the listener goes on writing to this same array.
  closed.length = 0;
});
afterEach(() => release());

/** What the bars have, and which screen they frame. */
const framed = () => {
  const buttons = ['btnshowjoblist', 'btnbackcloseform', 'btnrefreshlist', 'mainbottomtoolbar', 'btnnextoperation'];
  // Keeps the order of the list above, whatever the layout, so results can be compared as a whole.
  const shown = buttons.filter((id) => findById(id)!.isVisible);
  return [find('#contentcontainer')!.activeItem!.id, find('#maintoolbartitle')!.text, ...shown];
};

/**
 * Looked up anew each time, since the menu may draw its rows again.
 */
const rows = () => [...document.querySelectorAll<HTMLElement>('#menulist .ui-list-row')];
async function openMenu(button: 'btnmainmenu' | 'btnusermenu') {
  tap(button);
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
}
/**
 * Compares the whole text of a row. One with a number attached, such as `Back office1`, would not
 * be found under `Back office`.
 */
async function chooseRow(text: string) {
  await openMenu('btnmainmenu');
  rows()
    .find(({ textContent }) => textContent.trim() === text)!
    .click();
}

test('the menu leads to other screens, and the work is back as it was left', async () => {
  const order = bring('a');
  choose(order);
  Task.enroute(order);
  app.fire('resumeWorkflow', order);
  const work = framed();
  expect(work).toEqual(['taskcontentcontainer', 'En route', 'btnshowjoblist', 'mainbottomtoolbar', 'btnnextoperation']);
  await chooseRow('Back office');
  // Choosing the open screen again must not lay it over itself: `closed` has `hostcontainer` only
  // once at the end.
  await chooseRow('Back office');
  await expect.poll(framed).toEqual(['hostcontainer', 'Requests: a', 'btnbackcloseform']);
  await chooseRow('Timesheet');
  expect(framed()).toEqual(['timesheetcontainer', 'Timesheet']);
  app.fire('closeActiveScreen');
  tap('btnbackcloseform');
  // One tap more than there are screens to close. It must not take the crew away from its work.
  tap('btnbackcloseform');
  expect([framed(), closed]).toEqual([work, ['timesheetcontainer', 'hostcontainer']]);
  await chooseRow('Timesheet');
  await chooseRow('Jobs');
  // The choice of Jobs closes the other screen and leads to the list, not back to the work, which
  // the button now offers to resume.
  expect(screen()).toBe('- | Resume | taskListContainer | mappane');
  expect(framed()).toContain('btnrefreshlist');
});

test('what only heads the menu can be tapped without effect', async () => {
  await openMenu('btnusermenu');
  // Headings of groups are rows too, but a tap on them must leave the menu open.
  for (const row of rows().filter((row) => row.querySelector('.tov-menu-group'))) row.click();
  expect(findById('menu')!.isVisible).toBe(true);
  findById('menu')!.hide();
});

test('a dot tells of news of the orders until the menu has been opened, its row until the list has been seen', async () => {
  const button = find('#btnmainmenu')!;
  const marks = () => [button.hasCls('m-main-menu-badge'), !!document.querySelector('.m-notification-badge')];
  app.fire('jobListUpdated');
  // The button has its dot at once, while the row is marked only when the menu is opened.
  expect(marks()).toEqual([true, false]);
  await openMenu('btnmainmenu');
  // Opening the menu moves the mark from the button to the row, where it stays until the list has
  // been visited.
  await vi.waitFor(() => expect(marks()).toEqual([false, true]));
  await chooseRow('Jobs');
  await openMenu('btnmainmenu');
  await vi.waitFor(() => expect(marks()).toEqual([false, false]));
  findById('menu')!.hide();
});

test('the dot stays until all that is new has been seen, and answers are counted until they are read', async () => {
  const hasDot = () => find('#btnmainmenu')!.hasCls('m-main-menu-badge');
  // Two responses, one of them read already, so the menu counts 1 and the row reads `Back
  // office1`.
  getStore('HostResponseListStore').add([{ uuid: '1' }, { uuid: '2', MyIsReadFlag: true }]);
  app.fire('hostResponseReceived');
  app.fire('showTimesheetNotification');
  app.fire('clearTimesheetNotification');
  // The timesheet's news is cleared, but that of the response still holds the dot.
  expect(hasDot()).toBe(true);
  app.fire('showTimesheetNotification');
  await openMenu('btnmainmenu');
  const marked = () => rows().filter((row) => row.querySelector('.m-notification-badge, .m-item-extra-info'));
  await vi.waitFor(() => expect(marked().map((row) => row.textContent.trim())).toEqual(['Back office1', 'Timesheet']));
  findById('menu')!.hide();
  app.fire('jobListUpdated');
  app.fire('clearJobListNotification');
  // Clearing the job list is not enough, because the timesheet has not been seen yet. Only the
  // last clearing removes the dot.
  expect(hasDot()).toBe(true);
  app.fire('clearTimesheetNotification');
  expect(hasDot()).toBe(false);
});

test('the button for the next step stays on the screen when a small tablet is turned', async () => {
  choose(bring('a', { isEmergency: true, state: '2' }));
  await page.viewport(600, 1024);
  // Both rectangles are snapshots taken at a width of 600. They keep their numbers after the
  // viewport is set back, which happens ahead of the check so that a failure doesn't leave the
  // page narrow.
  const button = find('#btnnextoperation')!.element.getBoundingClientRect();
  const list = find('#leftpane')!.element.getBoundingClientRect();
  const bar = find('#maintoptoolbarleft')!.element;
  await page.viewport(1180, 820);
  expect([button.right <= 600, list.right <= button.left, bar.scrollWidth - bar.clientWidth]).toEqual([true, true, 0]);
});

test('an order that was changed while it is selected counts as seen once it is tapped', () => {
  const order = bring('a');
  choose(order);
  order.set({ MyIsReadFlag: false });
  // The row is selected already, so the tap changes no selection. It still has to mark the order
  // as read.
  document.querySelector<HTMLElement>('#tasklist [aria-selected=true]')!.click();
  expect(order.data.MyIsReadFlag).toBe(true);
});

/**
 * What follows the id says what the screen is about: the number of the order, then that of the
 * activity.
 */
const open = (id: string, ...of: string[]) => app.fire('openScreen', findById(id)!, ...of);

test('each screen about one order names it below the title', async () => {
  const named = () => find('#maintoolbarorder')!.element.textContent.trim();
  const order = bring('a');
  order.set({ JobDescription: 'Fell the tree' } as object);
  bring('b').set({ JobDescription: 'Read meter' } as object);
  choose(order);
  expect(named()).toBe('');
  Task.enroute(order);
  app.fire('resumeWorkflow', order);
  expect(named()).toMatch(/^Fell the tree/);
  // Names `b`, the order of the screen, although `a` is still the selected one.
  open('updateformcontainer', 'b', '1');
  expect(named()).toMatch(/^Read meter/);
  // The timesheet belongs to no order, so the line is empty until it closes and `b` is named
  // again.
  open('timesheetcontainer');
  expect(named()).toBe('');
  app.fire('closeActiveScreen');
  expect(named()).toMatch(/^Read meter/);
  app.fire('closeActiveScreen');
  // The name follows a change of the record while the screen is open.
  order.set({ JobDescription: 'Plant a tree' } as object);
  expect(named()).toMatch(/^Plant a tree/);
  app.fire('showHomeScreen');
  expect(named()).toBe('');
});

test('a screen about an activity names that as it was to be reviewed, and so do its notes', () => {
  bring('a', { activities: 2 });
  const activity = Task.getActivitiesStore('a')!.getById('2')!;
  activity.set({ PoleNumber: 'LF-112', ReviewState: 'Bad' } as object);
  open('updateformcontainer', 'a', '2');
  app.getController('NotesController')!.showNotes(activity, () => {});
  // biome-ignore lint/performance/useDomNodeTextContent: buttons that don't show have a text too
  const named = ['maintoolbarorder', 'notesactivity'].map((id) => findById(id)!.element.innerText);
  // Closed before the check, so that a failure doesn't leave the panel open for the next test. The
  // texts have been read by then.
  findById('notespanel')!.hide();
  // The label and the number of the pole stand side by side without a blank in the text.
  expect(named).toEqual(['PoleLF-112', 'PoleLF-112']);
});

test('the screens of an order that has gone close as soon as nothing lies over them', () => {
  choose(bring('a'));
  open('updateformcontainer', 'a', '1');
  open('hostcontainer');
  Task.removeTasks(['a'], true);
  // The form for `a` is covered by the back office, so it stays for now and nothing has closed.
  expect([framed()[0], closed]).toEqual(['hostcontainer', []]);
  choose(bring('b'));
  tap('btnbackcloseform');
  // With the screen on top goes the one below, whose order no longer exists. Both are reported in
  // one event, the upper one first.
  expect(closed).toEqual(['hostcontainer updateformcontainer']);
  expect(screen()).toBe('- | - | taskListContainer | mappane');
  choose(bring('c'));
  open('updateformcontainer', 'c', '1');
  open('hostcontainer', 'c', '2');
  // Concerns activity 2 only, so the back office closes and the form for activity 1 remains.
  app.fire('cleanUpActiveScreenHistory', 'c', '2');
  expect(framed()[0]).toBe('updateformcontainer');
  // This time nothing lies over the form, so it closes at once.
  Task.removeTasks(['c'], true);
  expect(screen()).toBe('- | - | taskListContainer | mappane');
});

test('details are built for the selected order, once each time they come into view', () => {
  const built: string[] = [];
  const stop = app.getController('TaskDetailController')!.on('buildTaskDetails', (_, record) => {
    built.push(record!.data.OrderNumber);
  });
  const [first, second] = [bring('a'), bring('b')];
  const row = () => document.querySelector<HTMLElement>('#tasklist [aria-selected=true]')!;
  choose(first);
  row().click();
  // The details are out of sight, so neither choosing nor tapping the order builds them.
  expect(built).toEqual([]);
  tap('btndetails');
  choose(second);
  row().click();
  Task.onsite(second);
  app.fire('resumeWorkflow', second);
  app.fire('showHomeScreen');
  // The first `a` comes from opening the details and the first `b` from choosing the other order.
  // Tapping its row again adds nothing. Going on site and back home adds one more `b`, not one for
  // each step.
  expect(built).toEqual(['a', 'b', 'b']);
  tap('btndetails');
  // A change while the details are open has to reach the pane.
  second.set({ JobDescription: 'Fell the tree' } as object);
  expect(find('#righttaskdetailspane')!.element.textContent).toContain('Fell the tree');
  // The controller outlives the test, so its listener is taken off.
  stop();
});
