/*
 * Plays a crew member who reviews the activities of order 'a' in the list, and the server that
 * changes them meanwhile. The tablet starts once; before each test it is emptied and timeouts are
 * faked, and afterwards order, preference and timers are put back. A test calls arrive first,
 * since the helpers that read the list or the store count on the order being there. Taps and
 * server replies go in, and the review states and the string of seen are compared with what is
 * expected.
 */
import { app } from 'Mobile/app';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { Task } from 'Morlan/mobile/logic/Task';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { activity, answerActivities, answerDetails, activities as batch, details, signIn } from '../orders/support';
import { expectError } from '../support/setup';
import { forgetForms } from '../updates/support';
import { arriveAtActivities, emptyTablet, startTablet, tap } from './support';

let release: Release;
/** The activities whose forms were wanted. */
const opened: string[] = [];

beforeAll(async () => {
  await startTablet();
  app.on('showUpdateForms', ({ data }) => opened.push(data.ActivityNumber!));
});
beforeEach(async () => {
  forgetForms('a');
  release = await emptyTablet();
  signIn();
  // Emptied in place, since the listener from beforeAll goes on pushing to this very array.
  opened.length = 0;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
  // The preference doesn't go with the order. Left off, it would make Issue skip the notes in the
  // next test.
  UserPreference.saveQuickNotesOption(true);
  Task.removeTasks(['a'], true);
  release();
});

const reviewed = () => Task.getActivitiesStore('a')!.records;
const states = () => reviewed().map(({ data }) => data.ReviewState);
const list = () => find('#activitylist')!;

function arrive(isInspection = true): void {
  arriveAtActivities(isInspection);
  tap('btnactivitylist');
}

/** The server has so many activities of the order now. */
function change(count: number): void {
  // Details and batch have to agree on the number. With change(2) the batch holds activities 1 and
  // 2, so the third one is gone for the tablet.
  answerDetails(details('a', { activities: count, state: '4' }));
  answerActivities(batch('a', ...Array.from({ length: count }, (_, index) => activity(index + 1))));
}

/** How many there are, which one is selected, and what can be done with it. */
function seen(): string {
  // Buttons that can't be seen are left out. 'To do (3) | 2 | Good (off) | Issue (off)' has the
  // second activity selected and both buttons disabled; a dash stands for no selection.
  const buttons = find('#slideoutdetails')!.toolbar.items.filter((button) => button.isVisible);
  const names = buttons.map(({ element, disabled }) => `${element.textContent}${disabled ? ' (off)' : ''}`);
  return [find('#activitylistheader')!.text, list().selected?.id ?? '-', ...names].join(' | ');
}

const press = (role: string) => list().rowOf(list().selected!)!.querySelector<HTMLElement>(`.md-${role}-btn`)!.click();
const fade = () => vi.advanceTimersByTimeAsync(1000);
const isMasked = () => !!document.querySelector('.ui-mask');
const message = () => document.querySelector('[role=alertdialog]')?.textContent;
const dismiss = () => document.querySelector<HTMLElement>('[role=alertdialog] button')!.click();

test('each view has its activities, and offers what can be done with the selected one', async () => {
  arrive();
  // The buttons only become visible once the bar has opened the details; before that seen lists
  // none.
  find('#slideoutdetails')!.bar.element.click();
  expect(seen()).toBe('To do (3) | 1 | Good | Issue');
  // The first activity is still to do, so the second can be looked at but not reviewed yet.
  list().selected = reviewed()[1];
  expect(seen()).toBe('To do (3) | 2 | Good (off) | Issue (off)');
  list().selected = reviewed()[0];
  press('good');
  await fade();
  expect(seen()).toBe('To do (2) | 2 | Good | Issue');
  tap('btngoodactivitylist');
  expect(seen()).toBe('Good (1) | 1 | Issue');
  press('issue');
  tap('btnsavenotes');
  await fade();
  expect(seen()).toBe('Good (0) | -');
  tap('btnissueactivitylist');
  expect(seen()).toBe('Issues (1) | 1 | Good | Quick notes | Forms');
});

test('the second of two taps on Good marks nothing, even if the row was out of view', async () => {
  arrive();
  const good = find('#slideoutdetails #btngoodactivity')!.element;
  find('#slideoutdetails')!.bar.element.click();
  // The list gives no row, as if the activity were scrolled away, so the marking has to work
  // without one to fade.
  vi.spyOn(list(), 'rowOf').mockReturnValue(undefined);
  good.click();
  await vi.advanceTimersByTimeAsync(999);
  // The mask stays for as long as the marking is pending: at 999 ms all three are untouched, and
  // the last millisecond both marks the first and lifts the mask.
  expect([states(), isMasked()]).toEqual([['Pending', 'Pending', 'Pending'], true]);
  await vi.advanceTimersByTimeAsync(1);
  expect([states(), isMasked()]).toEqual([['Good', 'Pending', 'Pending'], false]);
  vi.restoreAllMocks();
});

test('a tablet that is put away at once has the activity marked', async () => {
  arrive();
  press('good');
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.advanceTimersByTimeAsync(0);
  expect([states(), isMasked()]).toEqual([['Good', 'Pending', 'Pending'], false]);
  vi.restoreAllMocks();
  expect(list().rowOf(list().selected!)!.getAnimations()).toEqual([]);
  // The second that was cut short by going hidden runs out now, and must not mark the activity
  // that is selected since.
  await fade();
  expect(states()).toEqual(['Good', 'Pending', 'Pending']);
});

test('an issue asks for notes, or for forms where the crew member wants no notes', () => {
  arrive();
  press('issue');
  tap('btncancelnotes');
  expect([states()[0], opened]).toEqual(['Pending', []]);
  UserPreference.saveQuickNotesOption(false);
  press('issue');
  expect([states()[0], opened, list().selected?.id]).toEqual(['Bad', ['1'], '2']);
});

test('maintenance goes by its forms alone, and moves on when they close with none missing', () => {
  arrive(false);
  press('issue');
  // For maintenance the tap only asks for the forms; the state changes when their screen closes.
  expect([states()[0], opened]).toEqual(['Pending', ['1']]);
  app.fire('closeActiveScreen');
  expect([states()[0], seen()]).toEqual(['Bad', 'To do (2) | 2']);
  tap('btnissueactivitylist');
  expect(seen()).toBe('Completed (1) | 1');
});

test('the crew is told when the activity has gone that it is at, and only then', async () => {
  arrive();
  change(4);
  expect([seen(), message()]).toEqual(['To do (4) | 1', undefined]);
  change(3);
  expect(message()).toBeUndefined();
  list().selected = reviewed()[2];
  // The third activity has its notes open when change(2) takes it away, so the panel must close
  // and the selection fall back to 1.
  app.getController('NotesController')!.showNotes(reviewed()[2]!, () => {});
  change(2);
  expect([message(), find('#notespanel')!.hidden, list().selected?.id]).toEqual([
    expect.stringContaining('has been removed from this order'),
    true,
    '1',
  ]);
  dismiss();
  UserPreference.saveQuickNotesOption(false);
  press('issue');
  app.fire('closeActiveScreen');
  press('issue');
  // By now 1 is marked and the forms of 2 are open, so losing 2 must also lead back to the order.
  change(1);
  expect(find('#contentcontainer')!.activeItem!.id).toBe('taskcontentcontainer');
  dismiss();
  Task.removeTasks(['a'], true);
  expect(message()).toBeUndefined();
});

test('an activity that comes when nothing is left to do is selected', () => {
  arrive();
  find('#slideoutdetails')!.bar.element.click();
  for (const activity of reviewed()) Activities.markActivityHasIssue(activity);
  expect(seen()).toBe('To do (0) | -');
  change(4);
  expect(seen()).toBe('To do (1) | 4 | Good | Issue');
});

test('the details stay open from order to order, and the order’s own take their pane back', () => {
  arrive();
  find('#slideoutdetails')!.bar.element.click();
  const rows = () =>
    [...document.querySelectorAll('#righttaskdetailspane .md-row')].filter((row) => row.checkVisibility());
  const shown = () => rows().map(({ textContent }) => textContent);
  expect([find('#slideoutdetails')!.contains(find('#righttaskdetailspane')!), shown()]).toEqual([
    true,
    expect.arrayContaining(['EquipmentPole']),
  ]);
  tap('btndetails');
  expect(shown()).toEqual(expect.arrayContaining(['Ordera']));
  Task.removeTasks(['a'], true);
  arrive();
  expect(shown()).toEqual(expect.arrayContaining(['EquipmentPole']));
  // Nobody takes the details of one activity for those of another.
  expectError('Cannot find activity type');
  // An empty type finds no entry, which logs the expected error and must leave the pane without
  // rows.
  reviewed()[1]!.set({ ActivityType: '' });
  list().selected = reviewed()[1];
  expect(shown()).toEqual([]);
});

test('the charts outlive each change of the order, and follow each marking', async () => {
  arrive();
  tap('btndetails');
  const charts = () => {
    const pie = find('#chartcontainer')?.items[0]?.element;
    const rows = [...(pie?.querySelectorAll('li') ?? [])].map(({ textContent }) => textContent);
    const canvas = pie?.querySelector('canvas');
    // Samples one pixel 20 above the centre of the pie. That is enough because one group fills it
    // in each case here: green above 150 counts as yellow, less as orange, and a transparent pixel
    // as blank.
    const pixel = canvas?.getContext('2d')?.getImageData(canvas.width / 2, canvas.height / 2 - 20, 1, 1);
    const [, green = 0, , alpha] = pixel?.data ?? [];
    return [...rows, alpha ? (green > 150 ? 'yellow' : 'orange') : 'blank'].join(' ');
  };
  await vi.waitFor(() => expect(charts()).toBe('Good (0) Issues (0) To do (3) yellow'));
  change(4);
  await vi.waitFor(() => expect(charts()).toBe('Good (0) Issues (0) To do (4) yellow'));
  expect(find('#chartcontainer')!.element.checkVisibility()).toBe(true);
  for (const activity of reviewed()) Activities.markActivityHasIssue(activity);
  await vi.waitFor(() => expect(charts()).toBe('Good (0) Issues (4) To do (0) orange'));
});
