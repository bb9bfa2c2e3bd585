/*
 * Takes the timesheet screen and the inline timesheet, which is filled by changes of the crew's
 * state, through editing, saving, submitting and sign-off against a sample desk. Each test begins
 * with the outgoing queue held: a save then stays under way until the test calls release() and
 * Comm.restartTimer(), which leaves time to look at the state in between. Entries being saved
 * leave the grid and come back with the server's answer, so the grid, the enabled buttons and the
 * notice about hours under way are checked together. Timesheets can be fetched while the queue is
 * held.
 */
import { app } from 'Mobile/app';
import { ENTRY_ACTION, VAL_RESULT } from 'Mobile/model/TimesheetEntryModel';
import { TIMESHEET_ACTION } from 'Mobile/model/TimesheetModel';
import { getStore } from 'Mobile/store/getStore';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Features } from 'Morlan/mobile/logic/Features';
import { Timesheet } from 'Morlan/mobile/logic/Timesheet';
import { UserBusiness } from 'Morlan/mobile/logic/UserBusiness';
import { DateTimePicker } from 'Morlan/ux/field/DateTimePicker';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { Release } from 'framework/events/Observable';
import { find, findById } from 'framework/ui/registry';
import { device } from 'platform/Device';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { connect, desk } from '../configuration/sample';
import { signIn } from '../orders/support';
import { browser } from '../platform/browser';
import { touch } from '../support/finger';
import { expectError } from '../support/setup';
import { emptyTablet, startTablet, tap } from './support';

const HOUR = 3_600_000;

/**
 * Lets the held queue go. Tests replace it when they hold the queue again, and afterEach calls it
 * once more, so a second call must do no harm.
 */
let release: Release;

const inline = () => getStore('InlineTimesheetEntryStore');
const grid = () => find('#timesheetentrylist')!;
/**
 * The ids come in the order of this array, not in that of the screen, so tests can compare whole
 * lists.
 */
const enabled = () =>
  (['btntimesheetsave', 'btntimesheetsubmit', 'btntimesheetretrieve'] as const).filter(
    (id) => !find(`#${id}`)!.disabled,
  );
const unmasked = () => vi.waitUntil(() => !document.querySelector('.ui-mask'));
const selected = () => grid().selected?.data.TimeEntryType;

/** The form of the selected entry, once it shows. */
const form = (pane: 'timesheetrightpane' | 'inlinetimesheetrightpane') =>
  vi.waitUntil(() => {
    // The pane may show a placeholder text instead of a form. The result is then falsy and
    // waitUntil goes on; once it is a form, that form is what the caller gets.
    const { activeItem } = find(`#${pane}`)!;
    return activeItem?.isType('inputform') && (activeItem as InputForm);
  });

/** Waits for a message with this text, and answers it. */
async function answer(text: string, button: string): Promise<void> {
  const box = await vi.waitUntil(() => document.querySelector('dialog'));
  expect(box.textContent).toContain(text);
  box.querySelector<HTMLElement>(`[value=${button}]`)!.click();
}

/** The crew member is still in the field then. */
async function typeNotes(text: string): Promise<void> {
  const open = await form('timesheetrightpane');
  // The form can still hold the previous entry for a moment after a new selection. Typing before
  // they match would change the wrong entry.
  await vi.waitUntil(() => open.record === grid().selected);
  const { input } = open.field('TimeEntryNotes')!;
  (input as HTMLTextAreaElement).value = text;
  input.dispatchEvent(new InputEvent('input', { bubbles: true }));
}

async function openTimesheet(): Promise<void> {
  app.fire('openTimesheet');
  // The list may not exist yet, and its first entry is selected only once the timesheet is there;
  // both are waited for here.
  await vi.waitUntil(() => find('#timesheetentrylist')?.selected);
}

beforeAll(async () => {
  // A number, a number as text, a text that is no number, and no width at all: the first two give
  // 90 each, the others fall back to 100 each.
  const columns = [90, '90', 'wide', undefined].map((width) => ({ dataIndex: 'TimeEntryType', text: 'Type', width }));
  // The columns are set at the desk before the tablet starts and connects, so that they are in the
  // configuration it gets.
  await desk.configure('timesheetSummary', { columns });
  await startTablet();
  await connect();
  vi.spyOn(device, 'type', 'get').mockReturnValue('Tablet');
  PickListUtil.setEntries('PICKLIST_TIME_ENTRY_TYPE', [{ Code: 'TRV' }, { Code: 'JOB' }, { Code: 'MEETING' }]);
  Features.enableFeature('Timesheet_v2');
  Timesheet.start();
});
beforeEach(async () => {
  release = await emptyTablet();
  await desk.reset();
  signIn({ LoggedOn: true });
  getStore('UserSettingsStore').removeAll();
  // Option 2 is the starting point of each test; the sign-off test changes it to 1 for one of its
  // cases.
  getStore('UserSettingsStore').add({ TimesheetOption: 2 });
  // Entries left from an earlier test would otherwise count in the next one, as several tests
  // compare exact numbers.
  for (const store of ['CurrentTimesheetEntryStore', 'InlineTimesheetEntryStore', 'TimesheetEntryStore'] as const) {
    getStore(store).removeAll();
  }
});
afterEach(() => {
  app.fire('closeActiveScreen');
  release();
});

// The sum is 40 for the marks, 90 and 90 for the readable widths and 100 and 100 for the others:
// 420px.
test('a column is as wide as the configuration says, be it in text', async () => {
  await openTimesheet();
  // Before them stands the column of the marks.
  expect(grid().element.style.getPropertyValue('--columns-width')).toBe(`${40 + 90 + 90 + 100 + 100}px`);
});

test('a timesheet is corrected and saved, another one submitted', async () => {
  await openTimesheet();
  // The first timesheet has notes on its rejection. As nothing has been changed yet, it can be
  // submitted or retrieved but not saved.
  expect([selected(), find('#rejectnotesbtn')!.hidden, enabled()]).toEqual([
    'TRV',
    false,
    ['btntimesheetsubmit', 'btntimesheetretrieve'],
  ]);
  // The second timesheet is also the last, so there is no way on, and it has no rejection notes.
  tap('nextts');
  await form('timesheetrightpane');
  expect([find('#rejectnotesbtn')!.hidden, find('#nextts')!.disabled, enabled().length]).toEqual([true, true, 2]);

  await typeNotes('Road closed');
  tap('btntimesheetretrieve');
  await unmasked();
  // What has been typed must be saved before anything else: submitting and retrieving are off
  // until then.
  expect(enabled()).toEqual(['btntimesheetsave']);
  tap('btntimesheetsave');
  // The overlap keeps the save from going through. The last entry is then deleted, which leaves
  // two, and the next tap on save is accepted.
  await answer('There are overlaps', 'ok');
  await vi.waitFor(() => expect(selected()).toBe('JOB'));

  grid().selected = grid().store!.last;
  await unmasked();
  tap('btntimesheetdelentry');
  await answer('Would you like to delete', 'yes');
  await vi.waitFor(() => expect([selected(), grid().store!.count]).toEqual(['JOB', 2]));
  tap('btntimesheetsave');
  await vi.waitFor(() => expect(Timesheet.isSaving()).toBe(true));
  // No button is enabled while the save is under way, so the crew can't start a second one on top
  // of it.
  expect(enabled()).toEqual([]);

  release();
  Comm.restartTimer();
  await vi.waitFor(() => expect([enabled().length, grid().store!.count]).toEqual([2, 2]));
  expect(grid().store!.first!.data.TimeEntryNotes).toBe('Road closed');
  tap('btntimesheetsubmit');
  await answer('Do you want to submit it?', 'yes');
  // The submitted timesheet leaves the selector, and the one that remains is shown with its three
  // entries.
  await vi.waitFor(() => expect(find('#timesheetselector')!.value).toBe('sample-timesheet-1'));
  expect([grid().store!.count, find('#timesheetselector')!.options.length]).toEqual([3, 1]);
});

test('an entry stays selected and in view when its time changes, and a double tap adds one that needs its type', async () => {
  await openTimesheet();
  const { data } = grid().selected!;
  const edited = await form('timesheetrightpane');
  expect(data.TimeEntryAction).toBe(ENTRY_ACTION.NONE);
  const end = data.RoundedEndDateTime!.getTime();
  // The end is moved before the start. The other way round, the entry would for a moment begin
  // eleven hours after its old end.
  edited.field('RoundedEndDateTime')!.value = new Date(end + 12 * HOUR);
  edited.field('RoundedStartDateTime')!.value = new Date(end + 11 * HOUR);
  const place = () => grid().store!.indexOf(grid().selected!);
  // From end + 11 hours to end + 12 hours makes 60 minutes. The later time moves the entry to the
  // last place, index 2, and it is still the selected one.
  expect([place(), data.TimeEntryAction, data.TimeEntryDuration]).toEqual([2, ENTRY_ACTION.MODIFY, 60]);
  // The same form object must still be shown: a new one would take the crew member out of the
  // field being edited.
  expect(await form('timesheetrightpane')).toBe(edited);

  const add = find('#btntimesheetaddentry')!.element;
  // Two taps in quick succession. The count of four at the end, three entries and a new one,
  // proves that only one was added.
  for (const type of ['Start', 'End', 'Start', 'End'] as const) {
    await touch(add, type, ...(type === 'Start' ? [{ x: 0, y: 0 }] : []));
  }
  await vi.waitFor(() => expect(edited.record!.data.TimeEntryType).toBe(''));
  await vi.waitFor(() => expect(grid().selected!.data.TsValError & 1).toBe(1));
  tap('btntimesheetsave');
  // Watched before the message is answered, because the form leads to its first error only after
  // that.
  const lead = vi.spyOn(edited, 'showFirstError');
  await answer('There are errors', 'ok');
  await vi.waitFor(() => expect(lead).toHaveBeenCalled());
  app.fire('closeActiveScreen');
  await vi.waitFor(() => expect(find('#timesheetentrylist')!.isVisible).toBe(false));
  app.fire('openTimesheet');
  // The selection is not kept over a change of screen, but the unsaved entry is.
  expect([selected(), find('#timesheetrightpane')!.activeItem!.element.textContent, grid().store!.count]).toEqual([
    undefined,
    'Select a Timesheet Entry',
    4,
  ]);
});

test('what is typed before a submit has to be saved, and is there after a look at another screen', async () => {
  await openTimesheet();
  await typeNotes('Road closed');
  // The tap finds unsaved text and so does not submit: the timesheet stays, with only the save
  // enabled.
  tap('btntimesheetsubmit');
  expect(enabled()).toEqual(['btntimesheetsave']);
  tap('btntimesheetsave');
  await vi.waitFor(() => expect(Timesheet.isSaving()).toBe(true));
  // The changed entry is on its way, so two of three are left, and no question has come up.
  expect([grid().store!.count, document.querySelector('dialog')]).toEqual([2, null]);

  // The answer arrives while another screen is open; the entry and its notes must be there on the
  // return.
  app.fire('openScreen', findById('hostcontainer')!);
  release();
  Comm.restartTimer();
  await vi.waitFor(() => expect(Timesheet.isSending()).toBe(false));
  app.fire('closeActiveScreen');
  await vi.waitFor(() => expect([enabled().length, grid().store!.count]).toEqual([2, 3]));
  expect(grid().store!.first!.data.TimeEntryNotes).toBe('Road closed');
});

test('without a timesheet the crew member learns of that', async () => {
  // Status 204 is an answer without content, which the screen reports as having no timesheet. Only
  // retrieving makes sense then.
  await desk.fault({ path: '/ZVWeb/resources/users/crew1/timesheet/', status: 204 });
  app.fire('openTimesheet');
  await answer('No Timesheet', 'ok');
  await vi.waitFor(() => expect(enabled()).toEqual(['btntimesheetretrieve']));
});

test('hours on their way to the server show once it has them, and until then nobody reads that there is no timesheet', async () => {
  // biome-ignore lint/performance/useDomNodeTextContent: what is hidden has a text too
  const shown = () => find('#timesheetcontainer')!.element.innerText;
  // The first request finds no timesheet, so the new entry below is the only reason for the notice
  // to change.
  await desk.fault({ path: '/ZVWeb/resources/users/crew1/timesheet/', status: 204 });
  app.fire('openTimesheet');
  await answer('No Timesheet', 'ok');
  expect(shown()).not.toContain('on their way');
  tap('btntimesheetaddentry');
  (await form('timesheetrightpane')).field('TimeEntryType')!.value = 'MEETING';
  tap('btntimesheetsave');
  await vi.waitFor(() => expect(shown()).toContain('Hours are on their way to the server'));
  expect(shown()).not.toContain('No Timesheet');

  app.fire('closeActiveScreen');
  // Offline, the screen can't learn whether there is a timesheet. It must say that the server
  // can't be reached, and not claim that there is none while hours are waiting.
  Comm.setNetworkConnectivity(false);
  app.fire('openTimesheet');
  await answer('Cannot contact server', 'ok');
  expect(shown()).not.toContain('No Timesheet');
  Comm.setNetworkConnectivity(true);
  release();
  Comm.restartTimer();
  await vi.waitFor(() => expect(shown()).toContain('MEETING'));
  expect(shown()).not.toContain('on their way');

  // This entry comes by way of the inline store, not from the form. The queue is no longer held,
  // so it goes out without another release.
  inline().add({ TimeEntryType: 'TRAINING', TimeEntryAction: ENTRY_ACTION.ADD });
  Timesheet.sendTimesheet(true, TIMESHEET_ACTION.SAVE);
  expect(shown()).toContain('on their way');
  const isThere = () => getStore('TimesheetEntryStore').findAllRecords('TimeEntryType', 'TRAINING').length > 0;
  await vi.waitUntil(isThere);
});

/** Whether the screen says so. */
const areHoursUnderWay = () => find('#timesheetinfo')!.isVisible;
const notes = () => grid().store!.records.map(({ data }) => data.TimeEntryNotes ?? '');

async function save(text: string): Promise<void> {
  await typeNotes(text);
  // The button comes on only after the form has passed on the change, and a tap on a disabled
  // button would do nothing.
  await vi.waitFor(() => expect(enabled()).toContain('btntimesheetsave'));
  tap('btntimesheetsave');
}

test('saved hours come back to their timesheet, whatever else the crew member has changed meanwhile', async () => {
  await openTimesheet();
  tap('nextts');
  // An unsaved change on the second timesheet, which must survive the save and the refresh of the
  // first one.
  await typeNotes('Not saved');
  tap('previousts');
  await save('Saved');
  await vi.waitFor(() => expect([Timesheet.isSaving(), grid().store!.count]).toEqual([true, 2]));
  release();
  Comm.restartTimer();
  await vi.waitFor(() => expect([notes()[0], areHoursUnderWay()]).toEqual(['Saved', false]));
  await unmasked();

  // The queue was let go above, so it has to be held again for the second save to stay under way.
  release = Comm.holdQueue();
  await save('Saved again');
  await vi.waitFor(() => expect(Timesheet.isSaving()).toBe(true));
  // A new entry on the first timesheet while its save is under way, followed by a move to the
  // second: the answer now meets unsaved changes on both.
  tap('btntimesheetaddentry');
  tap('nextts');
  release();
  Comm.restartTimer();
  await vi.waitFor(() => expect(Timesheet.isSending()).toBe(false));
  await vi.waitFor(() => expect([notes().includes('Not saved'), areHoursUnderWay()]).toEqual([true, false]));
  tap('previousts');
  // Sending is over, but the saved entry isn't back: the grid has the two untouched entries and
  // the added one, and the notice stays for as long as that is so.
  expect([grid().store!.count, areHoursUnderWay()]).toEqual([3, true]);
  grid().selected = grid().store!.records.find(({ data }) => data.TimeEntryAction === ENTRY_ACTION.ADD);
  await unmasked();
  // Offline, deleting the added entry can't fetch the saved hours along the way, so it is the tap
  // on retrieve that must bring them.
  Comm.setNetworkConnectivity(false);
  tap('btntimesheetdelentry');
  await answer('Would you like to delete', 'yes');
  await vi.waitFor(() => expect(grid().store!.count).toBe(2));
  Comm.setNetworkConnectivity(true);
  expect([areHoursUnderWay(), enabled().includes('btntimesheetretrieve')]).toEqual([true, true]);
  tap('btntimesheetretrieve');
  await vi.waitFor(() => expect([notes()[0], areHoursUnderWay()]).toEqual(['Saved again', false]));
});

test('what the server refuses to delete or to take is there again, and the crew reads of that last', async () => {
  expectError('Status=500');
  const banners: unknown[] = [];
  const stop = app.on('onReceiveNotification', (...banner) => banners.push(banner));
  // Makes the desk refuse a PUT. It is called before the deletion and again before the submission,
  // one refusal for each.
  const refuse = () => desk.fault({ method: 'PUT', path: '/ZVWeb/resources/users/crew1/timesheet', status: 500 });
  await openTimesheet();
  await refuse();
  tap('btntimesheetdelentry');
  await answer('Would you like to delete', 'yes');
  await vi.waitFor(() => expect(enabled()).toContain('btntimesheetsave'));
  tap('btntimesheetsave');
  // The deletion shows at once, three entries becoming two, and is undone when the desk refuses
  // it.
  await vi.waitFor(() => expect(grid().store!.count).toBe(2));
  release();
  Comm.restartTimer();
  await vi.waitFor(() => expect([grid().store!.count, areHoursUnderWay()]).toEqual([3, false]));
  await unmasked();

  await refuse();
  release = Comm.holdQueue();
  tap('btntimesheetsubmit');
  await answer('Do you want to submit it?', 'yes');
  // The submitted timesheet goes from the selector straight away and returns with the refusal,
  // hence one option and then two.
  await vi.waitFor(() => expect(find('#timesheetselector')!.options.length).toBe(1));
  release();
  Comm.restartTimer();
  await vi.waitFor(() => expect(find('#timesheetselector')!.options.length).toBe(2));
  stop();
  const refusal = ['Not accepted: Timesheet', 'refusal'];
  // The deletion gives the first refusal. For the submission the success comes first and the
  // refusal after it, so the last thing the crew reads is the true outcome.
  expect(banners).toEqual([refusal, ['Timesheet submitted', true], refusal]);
});

describe('in the night in which the clock goes back', () => {
  // In London the clock goes back at 01:00 UTC that night, so 00:15 UTC and 01:15 UTC both read
  // 01:15 on the wheels.
  beforeAll(() => browser('Emulation.setTimezoneOverride', { timezoneId: 'Europe/London' }));
  afterAll(() => browser('Emulation.setTimezoneOverride', { timezoneId: '' }));

  test('an entry keeps its hours when the wheels are left as they were', async () => {
    // Only Date is faked. Timers keep running, as the waits in this test depend on them.
    vi.useFakeTimers({ toFake: ['Date'] });
    for (const [time, state] of [
      ['00:15', '2'],
      ['01:15', '3'],
      ['01:45', '1'],
    ] as const) {
      // State 2 begins the travel entry, state 3 ends it and begins the job, state 1 ends that: 60
      // minutes from 00:15 to 01:15 and 30 minutes up to 01:45.
      vi.setSystemTime(`2026-10-25T${time}:20Z`);
      UserBusiness.changeUserState(state);
    }
    vi.useRealTimers();
    await vi.waitUntil(() => find('#inlinetimesheetentrylist')?.isVisible);
    const done = page.getByRole('button', { name: 'Done' });
    for (const entry of inline().records) {
      find('#inlinetimesheetentrylist')!.selected = entry;
      const { fields } = await form('inlinetimesheetrightpane');
      for (const field of fields) {
        if (!(field instanceof DateTimePicker)) continue;
        // Each picker is opened and confirmed untouched. If the time were rebuilt from the wheels
        // alone, the travel entry could shrink to nothing, as both its ends read 01:15.
        field.showPicker();
        await userEvent.click(done);
        // The picker must be gone before the next one opens, or the click could land on the old
        // button.
        await vi.waitUntil(() => !done.elements().length);
      }
    }
    tap('btninlinetimesheetsave');
    await vi.waitFor(() => expect(Timesheet.isSending()).toBe(true));
    release();
    Comm.restartTimer();
    await vi.waitFor(() => expect(Timesheet.isSending()).toBe(false));
    const { Timesheets } = await desk.member('crew1');
    // The desk's own entries have ids that begin with "sample"; what remains has been sent by this
    // test.
    const own = Timesheets.flatMap(({ TimeEntries }: any) => TimeEntries).filter(
      ({ TimeEntryId }: any) => !TimeEntryId.startsWith('sample'),
    );
    expect(own.map(({ TimeEntryType, TimeEntryDuration }: any) => [TimeEntryType, TimeEntryDuration])).toEqual([
      ['TRV', 60],
      ['JOB', 30],
    ]);
  });
});

// Option 1 offers only saving, option 2 discarding as well. Whichever ends the panel, the sign-off
// must go on exactly once.
test.each([
  { option: 1, buttons: ['Save'], end: 'save' },
  { option: 2, buttons: ['Discard', 'Save'], end: 'discard' },
] as const)('with option $option a sign-off goes on after $end', async ({ option, end, buttons }) => {
  getStore('UserSettingsStore').first!.set({ TimesheetOption: option });
  UserBusiness.changeUserState('2');
  const goOn = vi.fn();
  expect(Timesheet.beginLogOff({ areChangesGivenUp: false })).toBe(true);
  app.fire('openInlineTimesheet', goOn);
  // The server changes the crew's state meanwhile.
  UserBusiness.changeUserState('1');
  const panel = find('#timesheetinlinepanel')!;
  await vi.waitUntil(() => find('#inlinetimesheetentrylist')?.isVisible);
  // Asked to make room, the panel has to stay, since the sign-off still waits for its answer: the
  // buttons are looked at after this call.
  panel.giveWay();
  const shown = [find('#btninlinetimesheetdiscard')!, find('#btninlinetimesheetsave')!].filter((it) => it.isVisible);
  expect([shown.map(({ text }) => text), inline().count]).toEqual([buttons, 2]);
  tap(`btninlinetimesheet${end}`);
  if (end === 'discard') await answer('discard these timesheet entries', 'yes');
  await vi.waitFor(() => expect(goOn).toHaveBeenCalledOnce());
  // Either way the panel closes and the inline store is emptied, but only a save has something to
  // send.
  expect([panel.isVisible, inline().count, Timesheet.isSending()]).toEqual([false, 0, end === 'save']);
});

test('an entry that ends during a question isn’t sent unseen', async () => {
  UserBusiness.changeUserState('2');
  // The crew takes each step in a turn of its own.
  await Promise.resolve();
  UserBusiness.changeUserState('3');
  // A warning doesn't forbid the save but makes it ask first, which gives the test a moment in
  // which the question is open.
  inline().first!.set({ TsValError: VAL_RESULT.WARNING });
  app.fire('openInlineTimesheet');
  await vi.waitUntil(() => find('#inlinetimesheetentrylist')?.isVisible);
  tap('btninlinetimesheetsave');
  await vi.waitUntil(() => document.querySelector('dialog'));
  // The job entry ends while the question about the first entry is open. The "yes" was given for
  // one entry, so nothing is sent and both stay in the panel.
  UserBusiness.changeUserState('1');
  await answer('Save anyways?', 'yes');
  await vi.waitUntil(() => !document.querySelector('dialog'));
  expect([find('#timesheetinlinepanel')!.isVisible, inline().count, Timesheet.isSending()]).toEqual([true, 2, false]);
  // The second question comes with both entries in view, and so this "yes" sends them.
  tap('btninlinetimesheetsave');
  await answer('Save anyways?', 'yes');
  await vi.waitFor(() => expect([inline().count, Timesheet.isSending()]).toEqual([0, true]));
});
