/*
 * Works through the forms of single activities, as opposed to those of a whole order. send
 * supplies the completion model, arrive puts order 'a' on site with two activities that ask for
 * it, and the showUpdateForms event opens the forms of one of them. What is then submitted or
 * closed decides the review state of that activity, which the tests read back from its record.
 * Since forms open asynchronously, forms() is polled until it shows the expected title, list and
 * open form.
 */
import { app } from 'Mobile/app';
import type { Activity } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import { openForm } from 'Morlan/mobile/logic/update/openForm';
import type { Release } from 'framework/events/Observable';
import { find, findById } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { activities, activity, answerActivities, answerDetails, details, queued } from '../orders/support';
import { bring, forgetForms, send } from '../updates/support';
import { emptyTablet, screen, startTablet, tap } from './support';

let release: Release;

beforeAll(async () => {
  await startTablet();
  TaskUpdate.start();
});
beforeEach(async () => {
  forgetForms('a', 'b');
  release = await emptyTablet();
});
afterEach(() => {
  Task.removeTasks(['a', 'b'], true);
  release();
});

/** Puts an order on site whose two activities ask for the forms of this model. */
function arrive({ model = 'A', isInspection = false } = {}): readonly Activity[] {
  answerDetails(details('a', { activities: 2 }));
  // The flag is set before the activities come, and decides whether closing the forms may mark
  // one: it does for maintenance, not for an inspection.
  Task.getOrderRecord('a')!.set({ SimpleWorkflow: isInspection });
  const BusinessRuleData = { CompletionModel: model, CompletionModelVersion: 1 };
  const both = [1, 2].map((number) => ({ ...activity(number), ActivityData: { BusinessRuleData } }));
  answerActivities(activities('a', ...both));
  // Drops what was queued so far, so that queued() starts from nothing when a test counts
  // messages.
  getStore('MessageLoStore').removeAll();
  app.fire('orderStateUpdated', [{ orderNumber: 'a', state: 'ONS' }]);
  return Task.getActivitiesStore('a')!.records;
}

const open = (record: Activity) => app.fire('showUpdateForms', record);

const row = (name: string) => page.getByRole('button', { name, exact: true });

/** What the crew member has before it: the title, the forms that are listed, and the one that is open. */
function forms() {
  const { element } = find('#updateformcontainer')!;
  const listed = [...element.querySelectorAll('.m-submitted-update-form-btn')].map(({ textContent }) => textContent);
  // contains(null) is false, so no open form gives 'blank', as does a form that is open elsewhere
  // on the page.
  const isOpen = element.contains(openForm.form?.element ?? null);
  return [find('#maintoolbartitle')!.text, listed.join(' '), isOpen ? openForm.form!.formName : 'blank'];
}

test('the forms of each activity come over its order, and list and pane go back to orders with one activity', async () => {
  // The exclamation mark makes a form mandatory; MeterReading is optional.
  send('A', 'SiteSafety! MeterReading');
  const [first, second] = arrive();
  const listed = 'Safety on site Meter reading';
  open(first!);
  await expect.poll(forms).toEqual(['Repair, Safety on site', listed, 'SiteSafety']);
  // Releasing the held button submits the open form, and the next one in the list opens.
  find('#btnsubmit')!.fire('tapholdend', find('#btnsubmit')!);
  await expect.poll(forms).toEqual(['Repair, Meter reading', listed, 'MeterReading']);
  tap('btnbackcloseform');
  open(second!);
  // The progress belongs to the activity: the second starts at SiteSafety, while the first, opened
  // again below, goes on with MeterReading.
  await expect.poll(forms).toEqual(['Repair, Safety on site', listed, 'SiteSafety']);
  tap('btnbackcloseform');
  open(first!);
  await expect.poll(forms).toEqual(['Repair, Meter reading', listed, 'MeterReading']);
  await userEvent.click(row('Safety on site'));
  await expect.poll(forms).toEqual(['Repair, Safety on site', listed, 'SiteSafety']);
  tap('btnbackcloseform');
  expect([find('#maintoolbartitle')!.text, openForm.subject]).toEqual(['On site', undefined]);

  // Order 'b' uses the same list and pane for its own forms, so they must have left the activity's
  // screen for that of the order.
  bring('b', { model: 'A', data: { OrderCode: 'SCADA' } });
  app.fire('orderStateUpdated', [{ orderNumber: 'b', state: 'ONS' }]);
  expect(screen()).toBe('On site | Complete (off) | wfsubmittedupdates | wftaskupdatepane');
  await expect.poll(() => openForm.form?.isVisible && openForm.subject?.owner.data.OrderNumber).toBe('b');
});

test('forms whose model is missing are asked for, and come while the crew waits, also under another screen', async () => {
  const [first] = arrive({ model: 'B' });
  open(first!);
  expect([forms(), queued()]).toEqual([['Repair', '', 'blank'], ['GET orders/completionmodels/B']]);
  expect(find('#wfsubmittedupdates')!.element.textContent).toBe('There is nothing to show here yet.');
  app.fire('openScreen', findById('hostcontainer')!);
  // A title of its own shows whether the forms that arrive underneath overwrite the toolbar of the
  // screen on top.
  find('#maintoolbartitle')!.text = 'Back office';
  send('B', 'SiteSafety!');
  expect(find('#maintoolbartitle')!.text).toBe('Back office');
  tap('btnbackcloseform');
  await expect.poll(forms).toEqual(['Repair, Safety on site', 'Safety on site', 'SiteSafety']);
});

test.each([
  { title: 'maintenance that lacks a form', forms: 'SiteSafety!', state: 'Pending' },
  { title: 'maintenance with optional forms alone', forms: 'SiteSafety', state: 'Bad' },
  { title: 'maintenance that was reviewed', forms: 'SiteSafety', before: 'Good', state: 'Good' },
  { title: 'an inspection', forms: 'SiteSafety', isInspection: true, state: 'Pending' },
] as const)('closing the forms of $title leaves it $state', ({ forms, state, ...settings }) => {
  const { isInspection, before = 'Pending' } = { isInspection: false, ...settings };
  send('A', forms);
  const [first, second] = arrive({ isInspection });
  first!.set({ ReviewState: before });
  open(first!);
  // Closing marks maintenance as Bad if no mandatory form is missing and the activity is still
  // Pending, so an unsent 'SiteSafety!' leaves it Pending and a Good one stays Good.
  tap('btnbackcloseform');
  expect([first!.data.ReviewState, second!.data.ReviewState]).toEqual([state, 'Pending']);
});

test.each(['resumeWorkflow', 'nextOperation', 'formsChanged'] as const)(
  'maintenance whose forms were sent, but not closed before the client ended, is done with %s',
  async (event) => {
    send('A', 'SiteSafety');
    const both = arrive();
    const states = () => both.map(({ data }) => data.ReviewState);
    open(both[0]!);
    await expect.poll(() => forms()[2]).toBe('SiteSafety');
    find('#btnsubmit')!.fire('tapholdend', find('#btnsubmit')!);
    await expect.poll(queued).toHaveLength(1);
    // Without its record the container can't mark anything on closing, which leaves the state of a
    // client that ended before the close.
    find('#updateformcontainer')!.record = undefined;
    tap('btnbackcloseform');
    expect(states()).toEqual(['Pending', 'Pending']);
    app.fire(event, Task.getOrderRecord('a')!);
    // Neither activity lacks a mandatory form, yet only the first is marked, because a form of it
    // was sent.
    expect(states()).toEqual(['Bad', 'Pending']);
  },
);

test('maintenance is to do again when the server refuses a form that it needs, but for the other one', async () => {
  send('A', 'SiteSafety! MeterReading');
  const [first] = arrive();
  const review = () => getStore('ActivityStateStore').getActivityStateRecord('a', '1')!.data;
  open(first!);
  for (const formName of ['SiteSafety', 'MeterReading']) {
    await expect.poll(() => forms()[2]).toBe(formName);
    find('#btnsubmit')!.fire('tapholdend', find('#btnsubmit')!);
  }
  await expect.poll(queued).toHaveLength(2);
  tap('btnbackcloseform');
  // Refuses the newest message first. Losing the optional MeterReading changes nothing; losing the
  // mandatory SiteSafety sets both the record and the stored state to Pending and clears
  // ReviewedAt. The copy keeps reverse from turning round the store's own array.
  const found = [...getStore('MessageLoStore').allRecords].reverse().map((message) => {
    Comm.fire('messageRefused', message);
    return [first!.data.ReviewState, review().ReviewState, !!review().ReviewedAt];
  });
  expect(found).toEqual([
    ['Bad', 'Bad', true],
    ['Pending', 'Pending', false],
  ]);
});

test('an activity whose forms close because it has gone, or its order, isn’t marked', () => {
  // The form is optional, so an ordinary close would mark the activity Bad. Here it closes because
  // the activity or the order has gone, and both must stay Pending.
  send('A', 'SiteSafety');
  const [first, second] = arrive();
  open(second!);
  answerDetails(details('a', { activities: 1, data: { IsSingleActivity: false } }));
  answerActivities(activities('a', activity(1)));
  expect(Task.getActivitiesStore('a')!.records).toEqual([first]);
  app.fire('cleanUpActiveScreenHistory', 'a', '2');
  open(first!);
  Task.removeTasks(['a'], true);
  expect([first!.data.ReviewState, second!.data.ReviewState]).toEqual(['Pending', 'Pending']);
  expect([getStore('ActivityStateStore').allRecords, screen()]).toEqual([[], '- | - | taskListContainer | mappane']);
});

test('the notes of an inspection can be read beside its forms, where the crew takes any', async () => {
  send('A', 'SiteSafety');
  const [first] = arrive({ isInspection: true });
  Activities.saveNotes(first, 'Leans');
  const tab = page.getByRole('tab', { name: 'Quick notes' });
  open(first!);
  await userEvent.click(tab);
  const notes = page.getByRole('textbox', { name: 'Notes' });
  await expect.element(notes).toHaveValue('Leans');
  await expect.element(notes).toHaveAttribute('readonly');
  tap('btnbackcloseform');
  UserPreference.saveQuickNotesOption(false);
  open(first!);
  // Put back at once, as afterEach doesn't do it; the choice only matters at the moment of
  // opening.
  UserPreference.saveQuickNotesOption(true);
  // Waits for the list first, or the missing tab would prove nothing but that the screen isn't
  // drawn yet.
  await expect.element(row('Safety on site')).toBeVisible();
  expect(tab.query()).toBe(null);
});
