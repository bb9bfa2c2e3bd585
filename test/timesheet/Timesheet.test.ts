/*
 * Drives the time recording of a crew member through the same calls and events as the app, and
 * reads the result from the stores. Steps of the work, breaks and sign-offs end one entry and
 * begin the next. An ended entry goes into the message queue, or into the inline store if the
 * option keeps it back. Later tests read, save and submit whole timesheets against a sample
 * server, or have their messages refused. The stores, the queue and the clock are shared, so
 * beforeEach empties the stores and sets up the device anew, and a test sets the time before each
 * step whose time matters.
 */
import { app } from 'Mobile/app';
import { AuthController } from 'Mobile/controller/AuthController';
import { UserBusinessController } from 'Mobile/controller/UserBusinessController';
import { ENTRY_ACTION, type TimeEntry, VAL_RESULT } from 'Mobile/model/TimesheetEntryModel';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { Engine } from 'Morlan/common/validation/Engine';
import type { FieldName } from 'Morlan/common/validation/fieldNames';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { ExtendedLogOnOff } from 'Morlan/mobile/logic/ExtendedLogOnOff';
import { Features } from 'Morlan/mobile/logic/Features';
import { Login } from 'Morlan/mobile/logic/Login';
import { changeSession, getSession } from 'Morlan/mobile/logic/login/session';
import { Task } from 'Morlan/mobile/logic/Task';
import { Timesheet } from 'Morlan/mobile/logic/Timesheet';
import { checkEntry } from 'Morlan/mobile/logic/timesheet/checks';
import { UserBusiness } from 'Morlan/mobile/logic/UserBusiness';
import { RecordType } from 'framework/data/RecordType';
import type { Release } from 'framework/events/Observable';
import { hideAllBusyMask } from 'framework/ui/masks';
import { device } from 'platform/Device';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { connect, desk } from '../configuration/sample';
import { bring, emptyDevice, signIn, startOrders } from '../orders/support';

const [SAVE, SUBMIT] = [0, 1] as const;
const DAY = '2026-03-10T';

/**
 * Lets go of what emptyDevice holds back. The test that needs its messages to reach the server
 * calls it early, and afterEach then calls it a second time.
 */
let release: Release;

const inline = () => getStore('InlineTimesheetEntryStore');
const entries = () => getStore('TimesheetEntryStore');
/**
 * DAY names no time zone, so its times are read as local time, just as timeOf writes them, and the
 * expected texts hold in any zone. The 20 seconds make sure that no step falls on a full minute.
 */
const at = (time: string) => vi.setSystemTime(`${DAY}${time}:20`);
/**
 * A missing date becomes an empty text, so an open entry reads "JOB 10:15-" and one without times
 * reads "TRV -".
 */
const timeOf = (date: unknown) => (date ? new Date(date as string).toTimeString().slice(0, 5) : '');

/** "TRV 10:00-10:15 a": an entry with its order, as it is on the device or in a message. */
const describe = ({ TimeEntryType, RoundedStartDateTime, RoundedEndDateTime, OrderNumber }: any) =>
  `${TimeEntryType} ${timeOf(RoundedStartDateTime)}-${timeOf(RoundedEndDateTime)} ${OrderNumber ?? ''}`.trim();
const open = () => getStore('CurrentTimesheetEntryStore').allRecords.map(({ data }) => describe(data));

const timesheetMessages = () =>
  getStore('MessageLoStore').allRecords.filter(({ data }) => data.url.endsWith('/timesheet'));
/** The entries that wait to be sent, message by message. */
const waiting = () =>
  timesheetMessages().map(({ data }) =>
    JSON.parse(String(data.params)).Timesheet.TimeEntries.map(({ TimeEntryData }: any) => describe(TimeEntryData)),
  );

/** The server refuses the oldest of these messages for good. */
function refuse(): void {
  // At least one timesheet message has to be waiting. The event comes first, while the message is
  // still in the queue, and only then is the message taken out.
  const [message] = timesheetMessages();
  Comm.fire('messageRefused', message!);
  Queue.dequeueMessage(message!);
}

const setOption = (TimesheetOption: 0 | 1 | 2 | 3) => getStore('UserSettingsStore').first!.set({ TimesheetOption });

beforeAll(async () => {
  await startOrders();
  await connect();
  app.start({ controllers: [AuthController, UserBusinessController] });
  Timesheet.start();
});
// Timesheet and the stores outlive a test, so whatever a test may leave behind is put back here:
// the open entry, both lists of entries, the timesheets and the id of the one being worked on.
// Option 3 is the one with which entries are sent by themselves, so tests of the other options
// change it after this.
beforeEach(async () => {
  release = await emptyDevice();
  await desk.reset();
  signIn({ LoggedOn: true });
  getStore('UserSettingsStore').removeAll();
  getStore('UserSettingsStore').add({ TimesheetOption: 3 });
  for (const store of [getStore('CurrentTimesheetEntryStore'), inline(), entries(), getStore('TimesheetStore')]) {
    store.removeAll();
  }
  Timesheet.workingTsId = '';
  Features.enableFeature('Timesheet_v2');
  // With nothing but Date faked, the clock stands still until a test moves it, while timeouts and
  // requests run on as usual.
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  release();
});

test('each step of the work ends an entry, which is sent, and begins the next one without a gap', () => {
  const order = bring('a', { data: { JobCode: 'METER' } });
  // Each run of the rules takes ten minutes here. If the clock were read again for the next entry,
  // 10:22 would have become 10:32 and the job would begin at 10:30, leaving a gap after 10:15. So
  // one reading has to serve both entries.
  vi.spyOn(Engine, 'validateRecord').mockImplementation(() => vi.advanceTimersByTime(600_000));
  at('10:01');
  Task.enroute(order);
  expect([open(), waiting()]).toEqual([['TRV 10:00- a'], []]);
  // Times go to the nearest quarter of an hour: 10:01 became 10:00, 10:22 becomes 10:15, and 11:40
  // below becomes 11:45.
  at('10:22');
  Task.onsite(order);
  expect([open(), waiting()]).toEqual([['JOB 10:15- a'], [['TRV 10:00-10:15 a']]]);
  at('11:40');
  vi.spyOn(CrewAvailability, 'reason', 'get').mockReturnValue(
    RecordType.find('Mobile.model.UnavailableModel')!.create({ UnavailableReasonCode: 'LUNCH' }),
  );
  // State '4' begins a break. The reason code becomes the type of its entry, which has no order,
  // so nothing follows the times. State '1' further down ends the break and opens no new entry.
  UserBusiness.changeUserState('4');
  expect([open(), waiting().at(-1)]).toEqual([['LUNCH 11:45-'], ['JOB 10:15-11:45 a']]);
  at('12:30');
  UserBusiness.changeUserState('1');
  expect([open(), waiting().at(-1), inline().count]).toEqual([[], ['LUNCH 11:45-12:30'], 0]);
});

test.each([
  { who: 'the client follows the server on site', isFollowing: true, sent: [] },
  { who: 'the crew takes both steps itself', isFollowing: false, sent: [['TRV 10:00-10:00 a']] },
])('when $who within a minute, it has travelled: $sent', async ({ isFollowing, sent }) => {
  const order = bring('a');
  at('10:00');
  // The second argument tells whether the crew took the step itself. If it did, a travel entry of
  // no length is still sent, as proof of the trip. If the client just catches up with the server,
  // both steps come in one go and the travel entry is dropped.
  Task.enroute(order, !isFollowing);
  if (!isFollowing) await Promise.resolve();
  Task.onsite(order, !isFollowing);
  expect([waiting(), open()]).toEqual([sent, ['JOB 10:00- a']]);
});

test('what rules fill in from the order follows its changes while its entry is open', () => {
  const [order, other] = [bring('a'), bring('b')];
  at('10:00');
  Task.enroute(order);
  // The spy comes after the step to the order, because opening an entry runs the rules too and
  // would be counted. A refresh of another order must not run them. A refresh of the entry's own
  // order runs them as if the entry had just been opened.
  const run = vi.spyOn(Engine, 'validateRecord');
  app.fire('taskRefreshComplete', false, [other]);
  expect(run).not.toHaveBeenCalled();
  app.fire('taskRefreshComplete', false, [order]);
  expect(run.mock.calls.map(([entry, , event]) => [entry, event])).toEqual([[Timesheet.getCurrentTimeEntry(), 'Open']]);
});

test('an entry never ends before it starts, and the next one goes on from there', () => {
  // The minutes of the hour are rounded, and 50 is more than half of 90, so 10:50 becomes 10:00
  // plus 90 minutes, which is 11:30. The end at 11:05 rounds to 11:00, before that start, so it is
  // moved up to 11:30 and the job begins there as well.
  vi.spyOn(getConfigValue('features')!.Timesheet!, 'RoundingTime', 'get').mockReturnValue(90);
  const order = bring('a');
  at('10:50');
  Task.enroute(order);
  at('11:05');
  Task.onsite(order);
  expect([waiting(), open()]).toEqual([[['TRV 11:30-11:30 a']], ['JOB 11:30- a']]);
});

test('a clock that was fast costs the time of one entry only', () => {
  const order = bring('a');
  at('15:00');
  Task.enroute(order);
  // In the test above just the rounded start lay ahead of the clock, and it was kept. Here the
  // step itself was taken at 15:00, five hours after the end. The start is pulled back to 10:00,
  // so the travel has no length, and the job counts from the corrected clock.
  at('10:00');
  Task.onsite(order);
  at('17:00');
  UserBusiness.changeUserState('1');
  expect(waiting()).toEqual([['TRV 10:00-10:00 a'], ['JOB 10:00-17:00 a']]);
});

test.each([
  { change: 'empty its start', event: 'Open', values: { RoundedStartDateTime: null }, sent: 'TRV -11:00 a' },
  {
    change: 'shorten it',
    event: 'Submit',
    values: { RoundedEndDateTime: new Date(`${DAY}10:30`) },
    sent: 'TRV 10:00-10:30 a',
  },
  {
    change: 'end it early',
    event: undefined,
    values: { RoundedEndDateTime: new Date(`${DAY}10:30`) },
    sent: 'TRV 10:00-10:30 a',
  },
])('rules that $change don’t touch what comes after an entry', ({ event, values, sent }) => {
  // The mocked rules change the travel entry alone, on the run whose event the case names;
  // undefined stands for a run without an event, as when an entry ends. Whatever they do to its
  // times, the job has to begin at 11:00, the time of the step, and not at the 10:30 that the
  // rules wrote.
  vi.spyOn(Engine, 'validateRecord').mockImplementation((entry, _, present) => {
    if (present === event && entry.data.TimeEntryType === 'TRV') entry.set(values);
  });
  const order = bring('a');
  at('10:00');
  Task.enroute(order);
  at('11:00');
  Task.onsite(order);
  expect([waiting(), open()]).toEqual([[[sent]], ['JOB 11:00- a']]);
});

test('rules check an entry once more when it ends', () => {
  vi.spyOn(device, 'type', 'get').mockReturnValue('Tablet');
  setOption(1);
  vi.spyOn(Engine, 'validateRecord').mockImplementation((entry) => {
    const { errors } = Engine.getValidationErrors(entry);
    // The errors belong to the entry and stay from one run to the next, so they are cleared before
    // the rule decides again. Otherwise the mark set while the entry was open would outlast its
    // end.
    errors.clear();
    if (!entry.data.RoundedEndDateTime) errors.set('RoundedEndDateTime' as FieldName, ['When did it end?']);
  });
  const marksOf = (entry: TimeEntry | null | undefined) => entry?.data.TsValError;
  Task.enroute(bring('a'));
  expect(marksOf(Timesheet.getCurrentTimeEntry())).toBe(VAL_RESULT.ERROR);
  // Beginning a sign-off ends the open entry and opens another, which state '1' then ends. That
  // makes two entries in the inline store, and neither may still carry the error from the time
  // when it had no end.
  Timesheet.beginLogOff({ areChangesGivenUp: false });
  UserBusiness.changeUserState('1');
  expect(inline().records.map(marksOf)).toEqual([VAL_RESULT.NONE, VAL_RESULT.NONE]);
});

test('rules don’t find the order that the crew leaves in the entry of a break', () => {
  const run = vi.spyOn(Engine, 'validateRecord');
  Task.onsite(bring('a'));
  UserBusiness.changeUserState('4');
  // Runs with other events give an empty list and vanish from the result. An opening without an
  // order gives a list holding undefined, which stays, so the break shows up as the second item.
  const orders = run.mock.calls.flatMap(([, , event, related]) =>
    event === 'Open' ? [(related!.OrderRecord as any)?.data.OrderNumber] : [],
  );
  expect(orders).toEqual(['a', undefined]);
});

test.each([
  { option: 0, left: [], isAsked: 0 },
  { option: 1, left: ['TRV 10:00-10:30 a', 'JOB 10:30-11:00 a'], isAsked: 1 },
] as const)('with option $option nothing is sent by itself', ({ option, left, isAsked }) => {
  vi.spyOn(device, 'type', 'get').mockReturnValue('Tablet');
  setOption(option);
  const asked = vi.fn();
  const stop = app.on('openInlineTimesheet', asked);
  const order = bring('a');
  at('10:00');
  Task.enroute(order);
  at('10:30');
  Task.onsite(order);
  // Ending the travel entry does not yet ask for the inline timesheet. The question comes once,
  // when state '1' ends the work, and with option 1 only; option 0 keeps no entries at all.
  expect(asked).not.toHaveBeenCalled();
  at('11:00');
  UserBusiness.changeUserState('1');
  stop();
  expect([waiting(), inline().records.map(({ data }) => describe(data))]).toEqual([[], left]);
  expect(asked).toHaveBeenCalledTimes(isAsked);
});

test('what the server refuses is sent once more, each entry by itself', () => {
  at('10:00');
  inline().add([
    { TimeEntryType: 'TRV', TimeEntryAction: ENTRY_ACTION.ADD },
    { TimeEntryType: 'JOB', TimeEntryAction: ENTRY_ACTION.ADD },
  ]);
  Timesheet.sendTimesheet(true, SAVE);
  expect(waiting()).toEqual([['TRV -', 'JOB -']]);
  // The first refusal brings both entries back into the inline store. The next change of state
  // sends them again in a message each, so that one bad entry can't hold up the other.
  refuse();
  expect([waiting(), inline().count]).toEqual([[], 2]);
  UserBusiness.changeUserState('2');
  expect(waiting()).toEqual([['TRV -'], ['JOB -']]);
  // A second refusal is final: the travel entry does not come back, while the job entry still
  // waits in its own message.
  refuse();
  expect([waiting(), inline().count]).toEqual([[['JOB -']], 0]);
});

test('time goes on after a sign-off that fails, and ends with one that succeeds', async () => {
  at('10:00');
  Task.enroute(bring('a'));
  at('11:00');
  Timesheet.beginLogOff({ areChangesGivenUp: false });
  // A repeated begin at the same moment must not end the entry again, so there is still one
  // message and one open entry.
  Timesheet.beginLogOff({ areChangesGivenUp: false });
  expect([waiting(), open()]).toEqual([[['TRV 10:00-11:00 a']], ['TRV 11:00- a']]);
  // After a failure the time counts from that moment. 11:04 rounds to 11:00, so a quick failure
  // leaves no gap and the next message covers 11:00 to 11:30.
  at('11:04');
  Login.fire('logOffFailed');
  at('11:30');
  Timesheet.beginLogOff({ areChangesGivenUp: false });
  expect(waiting()).toEqual([['TRV 10:00-11:00 a'], ['TRV 11:00-11:30 a']]);
  Timesheet.addTimeEntry(false);
  // The entry opened at 11:30 goes without being sent, as there are still two messages. The entry
  // added by hand stays, because the sign-off began without giving up changes. The second sign-off
  // gives them up and the store is emptied.
  await Login.logOff();
  expect([open(), entries().count, waiting().length]).toEqual([[], 1, 2]);
  Timesheet.beginLogOff({ areChangesGivenUp: true });
  await Login.logOff();
  expect(entries().count).toBe(0);
});

test.each([
  {
    end: 'the crew member has read that it failed',
    async act() {
      // The server's answer makes the sign-off fail, which opens a dialog. Time runs again after
      // the click on its button, and the dialog has to be there by then or the click throws.
      await desk.fault({ method: 'PUT', path: '/ZVWeb/resources/users/', status: 503 });
      await Login.submitLogOff();
      document.querySelector<HTMLElement>('dialog [value=ok]')!.click();
    },
    goesOn: true,
  },
  { end: 'they sign in again', act: () => Login.fire('loggedOn'), goesOn: true },
  {
    end: 'a new session begins',
    // The state is '1' before the sign-on is announced and the settings arrive, so there is no
    // work left to go on with.
    act() {
      UserBusiness.updateUserState('1');
      Login.fire('loggedOn');
      app.fire('userSettingsLoaded');
    },
    goesOn: false,
  },
  { end: 'the order is withdrawn', act: () => UserBusiness.changeUserState('1'), goesOn: false },
  {
    end: 'the server has ended the session',
    // No failure was reported since the first begin, so this one sends nothing for the hours from
    // 10:00 to 18:00 and just moves the start of the open entry to 18:00.
    act: () => Timesheet.beginLogOff({ areChangesGivenUp: false }),
    goesOn: true,
  },
])('nobody has worked from a sign-off that was cut until $end', async ({ act, goesOn }) => {
  // The controller's own answer to a sign-on is silenced, since these cases fire that event
  // without a real sign-on.
  vi.spyOn(app.getController('AuthController') as any, 'onLogOn').mockImplementation(() => {});
  at('07:00');
  Task.onsite(bring('a'));
  at('10:00');
  Timesheet.beginLogOff({ areChangesGivenUp: false });
  at('18:00');
  await act();
  await expect.poll(() => [waiting(), open()]).toEqual([[['JOB 07:00-10:00 a']], goesOn ? ['JOB 18:00- a'] : []]);
});

test('an entry that a new session finds open ends with it', () => {
  at('10:00');
  Task.enroute(bring('a'));
  at('11:00');
  UserBusiness.updateUserState('1');
  app.fire('userSettingsLoaded');
  expect([waiting(), open()]).toEqual([[['TRV 10:00-11:00 a']], []]);
});

test('timesheets are read, corrected, saved and submitted', async () => {
  const readable = vi.fn();
  const stop = Timesheet.on('readable', readable);
  expect(await Timesheet.retrieveTimesheet()).toEqual({ isRead: true });
  expect([getStore('TimesheetStore').count, Timesheet.workingTsId, entries().count]).toEqual([
    2,
    'sample-timesheet-1',
    3,
  ]);
  // The other timesheet is chosen so that the save can be seen to keep the choice; reading alone
  // had picked the first one.
  Timesheet.workingTsId = 'sample-timesheet-2';
  const [travel, work] = entries().records as [TimeEntry, TimeEntry];
  travel.set({ TimeEntryType: 'TRAINING', TimeEntryAction: ENTRY_ACTION.MODIFY });
  work.set({ TimeEntryAction: ENTRY_ACTION.DELETE });
  // Unsaved changes block a new reading, which would overwrite them.
  expect([Timesheet.promptUnsavedTimesheet(), await Timesheet.retrieveTimesheet()]).toEqual([true, { isRead: false }]);
  Timesheet.sendTimesheet(false, SAVE);
  // Both changed entries leave the store with the message, the one to delete as well, so one of
  // three is left. Until the server has answered, the list is incomplete and reading is turned
  // down.
  expect([entries().count, Timesheet.isSaving(), Timesheet.workingTsId]).toEqual([1, true, 'sample-timesheet-2']);
  expect(await Timesheet.retrieveTimesheet()).toEqual({ isRead: false });

  // From here on messages really go out, and restarting the timer gets the queue moving. The event
  // 'readable' then tells that the save is through, and reading brings back the corrected entry
  // without the deleted one.
  release();
  Comm.restartTimer();
  await expect.poll(() => readable.mock.calls.length).toBe(1);
  stop();
  await Timesheet.retrieveTimesheet();
  expect(entries().records.map(({ data }) => data.TimeEntryType)).toEqual(['TRAINING', 'MEETING']);

  Timesheet.sendTimesheet(false, SUBMIT);
  // A submitted timesheet leaves the list at once, before any answer, and the remaining one
  // becomes the one being worked on.
  expect([getStore('TimesheetStore').count, Timesheet.workingTsId]).toEqual([1, 'sample-timesheet-1']);
  // The server's copy is looked at below, so the message has to have arrived first.
  await expect.poll(() => Timesheet.isSending()).toBe(false);
  const { Timesheets } = await desk.member('crew1');
  expect(Timesheets.map(({ State }: any) => State)).toEqual(['submitted', 'rejected']);
});

test('timesheets stay when they can’t be read, and when one is changed meanwhile', async () => {
  await Timesheet.retrieveTimesheet();
  const path = '/ZVWeb/resources/users/crew1/timesheet/';
  await desk.fault({ path, status: 503 });
  expect(await Timesheet.retrieveTimesheet()).toMatchObject({ isRead: false, message: expect.any(String) });
  expect([getStore('TimesheetStore').count, entries().count]).toEqual([2, 3]);

  // The reading is started but not awaited, so the change falls between request and answer. The
  // answer is then dropped in favour of the change, and without a message, because nothing has
  // failed.
  const reading = Timesheet.retrieveTimesheet();
  entries().first!.set({ TimeEntryType: 'TRAINING', TimeEntryAction: ENTRY_ACTION.MODIFY });
  expect(await reading).toEqual({ isRead: false });
  expect([getStore('TimesheetStore').count, entries().first!.data.TimeEntryType]).toEqual([2, 'TRAINING']);
});

test('a refused save comes back to its timesheet, but for its deletions', async () => {
  await Timesheet.retrieveTimesheet();
  const [first, second] = entries().records as [TimeEntry, TimeEntry];
  first.set({ TimeEntryType: 'TRAINING', TimeEntryAction: ENTRY_ACTION.MODIFY });
  second.set({ TimeEntryAction: ENTRY_ACTION.DELETE });
  Timesheet.sendTimesheet(false, SAVE);
  refuse();
  const left = entries().records.map(({ data }) => [data.TimeEntryId, data.TimeEntryType, data.TimeEntryAction]);
  // The first entry still carries MODIFY, so the correction can be saved again. The entry to
  // delete stays away, and the third was not part of the message.
  expect(left).toEqual([
    ['sample-entry-1', 'TRAINING', ENTRY_ACTION.MODIFY],
    ['sample-entry-3', 'MEETING', ENTRY_ACTION.NONE],
  ]);
});

test('a save that is refused while the crew member signs off is there the next day', async () => {
  // Timeouts are faked too, so the test decides how far the sign-off gets before and after the
  // refusal. The real ones have to be back before the polling below.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  // Signs off on the device alone, without asking the server. The returned promise is awaited at
  // the end, so the session is closed before it is checked.
  const submitLogOff = vi.spyOn(Login, 'submitLogOff').mockImplementation(async () => {
    await Login.logOff();
    return true;
  });
  Timesheet.addTimeEntry(false);
  Timesheet.sendTimesheet(false, SAVE);
  ExtendedLogOnOff.performLogOff();
  document.querySelector<HTMLElement>('dialog [value=yes]')!.click();
  await vi.advanceTimersByTimeAsync(500);
  refuse();
  await vi.advanceTimersByTimeAsync(500);
  vi.useRealTimers();
  await expect.poll(() => submitLogOff.mock.results.length).toBe(1);
  await submitLogOff.mock.results[0]!.value;
  // The sign-off may leave its mask on the page, which the following tests share.
  hideAllBusyMask();
  expect([getSession()!.data.LoggedOn, entries().count]).toEqual([false, 1]);
});

test('a timesheet without entries can be read', async () => {
  // No list counts as an empty one: the timesheet becomes the one being worked on, with nothing in
  // it.
  const Timesheets = [{ Timesheet: { TimesheetId: 'new', TimeEntries: null } }];
  await desk.fault({ path: '/ZVWeb/resources/users/crew1/timesheet/', status: 200, body: { Timesheets } });
  expect(await Timesheet.retrieveTimesheet()).toEqual({ isRead: true });
  expect([Timesheet.workingTsId, entries().count]).toEqual(['new', 0]);
});

test.each([
  { count: 2, event: 'showTimesheetNotification' },
  { count: 0, event: 'clearTimesheetNotification' },
] as const)('the menu learns of $count rejected timesheets', async ({ count, event }) => {
  await desk.fault({
    path: '/ZVWeb/resources/users/crew1/timesheet/rejected',
    status: 200,
    body: { TimesheetRejected: { Count: count } },
  });
  const heard = vi.fn();
  const stop = app.on(event, heard);
  app.fire('appActivated');
  await vi.waitFor(() => expect(heard).toHaveBeenCalledOnce());
  stop();
});

test('however many messages come at once, rejected timesheets are asked for one request at a time', async () => {
  const get = vi.spyOn(Comm, 'sendGetRequest');
  // Of 18 calls at once the first sends a request. The others can't rely on its answer, which may
  // be older than their news, so they share one more request after it.
  await Promise.all(Array.from({ length: 18 }, () => Timesheet.checkForRejectedTimesheets()));
  expect(get).toHaveBeenCalledTimes(2);
});

test.each([
  { times: ['08:00-09:00', '09:00-10:00'], overlapping: [] },
  { times: ['08:00-12:00', '09:00-09:30', '10:00-11:00'], overlapping: [0, 1, 2] },
  { times: ['08:00-09:00', '09:00-11:00', '10:00-10:00'], overlapping: [1, 2] },
  { times: ['10:00-10:00', '10:00-10:00'], overlapping: [] },
])('of $times these overlap: $overlapping', ({ times, overlapping }) => {
  inline().add(
    times.map((time) => {
      const [RoundedStartDateTime, RoundedEndDateTime] = time.split('-').map((part) => new Date(`${DAY}${part}`));
      // Each entry starts with the mark, so the check has to remove it where it is wrong as well
      // as set it. In the second case the last entry overlaps the first but not its neighbour, so
      // comparing neighbours is not enough. An entry of no length counts if it lies inside
      // another, as 10:00 does in 09:00-11:00, but not against its equal.
      return { RoundedStartDateTime, RoundedEndDateTime, TsValError: VAL_RESULT.OVERLAP };
    }),
  );
  Timesheet.overlapValidation(true);
  const marked = inline().records.flatMap(({ data }, index) => (data.TsValError & VAL_RESULT.OVERLAP ? [index] : []));
  expect(marked).toEqual(overlapping);
});

test('the form of an entry says what is wrong with its times', () => {
  const entry = Timesheet.addTimeEntry(true);
  inline().add({ RoundedStartDateTime: new Date(`${DAY}09:00`), RoundedEndDateTime: new Date(`${DAY}11:00`) });
  const check = (start: string, end: string) => {
    entry.set({ RoundedStartDateTime: new Date(`${DAY}${start}`), RoundedEndDateTime: new Date(`${DAY}${end}`) });
    // checkEntry adds to the lists that it is given, so each call needs new ones. It also writes
    // the duration into the entry: 120 minutes for 10:00 to 12:00, and 0 when the end comes before
    // the start.
    const findings = { errors: [], warnings: [], overlaps: [] };
    checkEntry(inline(), findings, entry, 'Edit');
    return [findings.errors.length, findings.overlaps.length, entry.data.TimeEntryDuration];
  };
  expect([check('10:00', '12:00'), check('13:00', '12:00'), check('12:00', '12:00')]).toEqual([
    [0, 2, 120],
    [2, 0, 0],
    [0, 0, 0],
  ]);
});

test('a sign-off that only the next start finishes takes the open entry along', async () => {
  getStore('CurrentTimesheetEntryStore').add({ TimeEntryType: 'JOB' });
  // The entry is written to the device before the stores are built anew, as they would be at a
  // start of the app. A store fetched earlier would be the old one, so it is fetched again below.
  await getStore('CurrentTimesheetEntryStore').sync();
  await changeSession({ HasOutstandingLogOff: true });
  createStores();
  await app.getController('AuthController')!.launch();
  const store = getStore('CurrentTimesheetEntryStore');
  // Pending changes are written and the store is read back, which shows that the entry is gone
  // from the device and not just from memory.
  await store.sync();
  await store.load();
  expect([getSession()?.data.LoggedOn, store.count]).toEqual([false, 0]);
});
