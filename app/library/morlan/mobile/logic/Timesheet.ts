import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { ENTRY_ACTION, type TimeEntry } from 'Mobile/model/TimesheetEntryModel';
import { TIMESHEET_ACTION } from 'Mobile/model/TimesheetModel';
import { USER_STATE } from 'Mobile/model/UserSessionModel';
import { TIMESHEET_OPTION_TYPES } from 'Mobile/model/UserSettingsModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue, type QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { isSuccess, type ServerResponse } from 'Morlan/mobile/comm/request';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { getCurrentTimestampNoSeconds } from 'Morlan/mobile/common/utilities/timestamps';
import { elementsOf, textOf, type Values } from 'framework/data/fields';
import { Observable } from 'framework/events/Observable';
import { device } from 'platform/Device';
import { logFailure } from 'platform/log';
import { push } from 'platform/Push';
import { Features } from './Features';
import { Login } from './Login';
import { changeSession, currentUser, getSession } from './login/session';
import { Picklist } from './Picklist';
import { getActiveOrderRecord } from './task/transitions';
import { markOverlaps } from './timesheet/checks';
import {
  beginAgain,
  closeEntry,
  continueEntry,
  isJustContinued,
  newEntry,
  openEntry,
  rounded,
  runRules,
} from './timesheet/entries';
import {
  ENTRY_ANSWERS,
  isTimesheetMessage,
  readEntries,
  saveEntries,
  submit,
  takeBack,
  timesheetMessages,
} from './timesheet/messages';
import { UserBusiness } from './UserBusiness';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member has to see to the entries that are in no timesheet yet. Then something may have to go on. */
    openInlineTimesheet: [goOn?: () => void];
  }
}

type TimesheetOption = (typeof TIMESHEET_OPTION_TYPES)[keyof typeof TIMESHEET_OPTION_TYPES];

const { NO_TIMESHEET, AUTOMATIC } = TIMESHEET_OPTION_TYPES;

/** A sign-off that takes longer, in milliseconds, has lost its crew member: the client was closed, or asleep. */
const PATIENCE = 5 * 60_000;

/** What has come of an attempt to read timesheets, and what the crew member is to be told. */
interface Reading {
  isRead: boolean;
  message?: string;
}

/**
 * Keeps the crew member's time. An entry is open while they travel, work or are unavailable, and each change of their state
 * ends it. All that such a change does here happens in its turn.
 */
export const Timesheet = new (class Timesheet extends Observable {
  declare readonly events: {
    /** Timesheets were to be read while some changes had still to be sent. Now they can be. */
    readable: [];
    /** An attempt to send ended time entries has failed. */
    unsent: [];
  };

  /** When the crew member's state changed last, if that was in this turn. */
  #changedAt: string | undefined;
  #isReadDue = false;
  #isCheckDue = false;
  #checking: Promise<void> | undefined;
  #reading: Promise<Reading> | undefined;

  start(): void {
    app.on('UserStateChanged', () => this.userStateChanged());
    // An entry that is open then is from a session that the server had closed.
    app.on('userSettingsLoaded', () => this.userStateChanged());
    // Rules run in the middle of a step, which can't wait for a list.
    app.on('configLoaded', () => Picklist.loadFormPickLists('Timesheet'));
    const check = () => this.checkForRejectedTimesheets();
    // At the first sign-in the settings come after the task pane.
    for (const event of ['appActivated', 'userSettingsLoaded'] as const) app.on(event, check);
    app.once('appActivated', () => {
      push.onMessage(check);
      device.onResume(check);
    });
    app.on('taskRefreshComplete', (_, modifiedOrders) => this.#followOrder(modifiedOrders));
    app.on('allRecordsCleared', ({ storeId }) => {
      if (storeId !== 'TimesheetStore') return;
      this.workingTsId = '';
      this.#unread = {};
    });
    app.on('EVENT_MSG_DEQUEUE', () => this.#readWhenSent());
    Login.on('closing', () => this.#endSession());
    for (const event of ['loggedOn', 'logOffFailed'] as const) Login.on(event, () => this.#goOn());
    Comm.on('messageAccepted', (message) => this.#noteAnswer(message, true));
    Comm.on('messageRefused', (message) => {
      takeBack(message);
      this.#noteAnswer(message, false);
    });
    for (const event of ENTRY_ANSWERS) Comm.on(event, (isSuccessful) => !isSuccessful && this.fire('unsent'));
    Comm.on('sendTimesheetResponse', (isSuccessful) => {
      Logger.info(`Response from server for sent timesheet entries: ${isSuccessful}`);
    });
  }

  /** On phones there is nothing to fill in: there every timesheet keeps itself. */
  getTimesheetOption(): TimesheetOption {
    const option = getStore('UserSettingsStore').first?.data.TimesheetOption || NO_TIMESHEET;
    return option !== NO_TIMESHEET && device.type === 'Phone' ? AUTOMATIC : option;
  }

  /** The timesheet that the crew member works on. Entries of others are hidden. */
  get workingTsId(): string {
    return localValues.get('workingTsId') ?? '';
  }
  set workingTsId(timesheetId: string) {
    localValues.set('workingTsId', timesheetId);
    getStore('TimesheetEntryStore').refresh();
  }

  /** What `unreadTimesheets` keeps. */
  get #unread(): Record<string, boolean> {
    return JSON.parse(localValues.get('unreadTimesheets') || '{}');
  }
  set #unread(timesheets: Record<string, boolean>) {
    localValues.set('unreadTimesheets', JSON.stringify(timesheets));
  }

  getCurrentTimeEntry(): TimeEntry | null {
    return getStore('CurrentTimesheetEntryStore').first ?? null;
  }

  /** Ends the open entry, and begins the one that goes with the present state. */
  userStateChanged(): void {
    this.#goOn();
    const option = this.getTimesheetOption();
    if (option === NO_TIMESHEET) return;
    const state = UserBusiness.getCurrentUserState();
    const time = getCurrentTimestampNoSeconds();
    // The client follows the server on site by way of "en route", all in one turn: nobody has travelled.
    if (state === USER_STATE.ONSITE && this.#changedAt === time) getStore('CurrentTimesheetEntryStore').removeAll();
    const closed = closeEntry(time);
    // The next entry begins there without a gap, whatever rules make of this one.
    const end = closed?.data.RoundedEndDateTime;
    if (closed) runRules(closed);
    if (option === AUTOMATIC) this.sendTimesheet(true, TIMESHEET_ACTION.SAVE);
    if (state !== USER_STATE.AVAILABLE) openEntry(state, time, end);
    this.#changedAt = time;
    queueMicrotask(() => {
      this.#changedAt = undefined;
    });
    if (closed && option !== AUTOMATIC && state !== USER_STATE.ONSITE) app.fire('openInlineTimesheet');
  }

  /**
   * A sign-off begins: what was done until now ends. Should the crew member stay signed in, the time goes on, so another
   * entry of the same kind is open until the session closes. Changes of timesheets go with the session only if the crew
   * member has agreed to that. Gives whether there are entries that they have to see to first.
   */
  beginLogOff({ areChangesGivenUp }: { areChangesGivenUp: boolean }): boolean {
    this.#goOn();
    changeSession({ AreTimesheetsGivenUp: areChangesGivenUp, SigningOffSince: Date.now() });
    const option = this.getTimesheetOption();
    if (option === NO_TIMESHEET || !getSession()?.data.LoggedOn) return false;
    const time = getCurrentTimestampNoSeconds();
    // A second attempt right after the first one has nothing to end.
    const closed = isJustContinued(time) ? undefined : closeEntry(time);
    if (closed) {
      continueEntry(closed, time);
      runRules(closed);
    }
    if (option === AUTOMATIC) this.sendTimesheet(true, TIMESHEET_ACTION.SAVE);
    return option !== AUTOMATIC && getStore('InlineTimesheetEntryStore').count > 0;
  }

  /** Does the server lack a change of a timesheet? */
  promptUnsavedTimesheet(): boolean {
    return this.getTimesheetOption() !== NO_TIMESHEET && getStore('TimesheetEntryStore').storeHasChanges();
  }

  /** Adds an empty entry to those that are in no timesheet yet, or to the timesheet that the crew member works on. */
  addTimeEntry(isInline: boolean): TimeEntry {
    const store = getStore(isInline ? 'InlineTimesheetEntryStore' : 'TimesheetEntryStore');
    const entry = store.type!.create(newEntry('', isInline ? '' : this.workingTsId));
    if (getConfigValue('features')?.Timesheet?.TSAutofillRoundedTimesOnAdd) {
      const now = rounded(getCurrentTimestampNoSeconds());
      entry.set({ RoundedStartDateTime: now, RoundedEndDateTime: now });
    }
    runRules(entry, 'Open');
    store.add(entry);
    return entry;
  }

  /** Takes an entry away. If the server has it, it learns of that when the timesheet is saved. */
  deleteTimeEntry(entry: TimeEntry): void {
    if (entry.data.TimeEntryAction !== ENTRY_ACTION.ADD) entry.set({ TimeEntryAction: ENTRY_ACTION.DELETE });
    else for (const store of entry.stores) store.remove(entry);
  }

  /** Marks the entries that overlap, where the deployment wants that. */
  overlapValidation(isInline: boolean): void {
    if (!getConfigValue('features')?.Timesheet?.ValidateOverlap) return;
    markOverlaps(getStore(isInline ? 'InlineTimesheetEntryStore' : 'TimesheetEntryStore'));
  }

  /**
   * Saves the entries that are in no timesheet yet, or saves or submits the timesheet that the crew member works on. What is
   * sent leaves the device's stores at once.
   */
  sendTimesheet(isInline: boolean, action: (typeof TIMESHEET_ACTION)[keyof typeof TIMESHEET_ACTION]): void {
    if (isInline) this.#saveInline();
    else if (action === TIMESHEET_ACTION.SUBMIT) this.#submit();
    else this.#save();
  }

  /** Nothing but time entries that have ended is left to be sent. */
  isLastToSend(): boolean {
    const entries = timesheetMessages().filter(({ data }) =>
      ENTRY_ANSWERS.some((event) => event === data.callbackEvent),
    );
    return entries.length === Queue.allCount();
  }

  /** A timesheet message has still to reach the server. Until then timesheets can't be read. */
  isSending(): boolean {
    return timesheetMessages().length > 0;
  }

  /** Hours have still to reach the server, or to come back from there into the timesheet that the crew member works on. */
  areEntriesUnderWay(): boolean {
    return timesheetMessages().some(({ data }) => data.callbackEvent) || !!this.#unread[this.workingTsId];
  }

  /** Has the timesheet that the crew member works on to be read again, and has no changes? */
  isReadable(): boolean {
    const { workingTsId } = this;
    const isChanged = getStore('TimesheetEntryStore').storeHasChanges(workingTsId);
    return workingTsId in this.#unread && !isChanged;
  }

  /** Changes made on the screen have still to reach the server. Until then the timesheet can't be submitted. */
  isSaving(): boolean {
    return timesheetMessages().some(({ data }) => data.callbackEvent === 'sendTimesheetResponse');
  }

  /**
   * Reads one timesheet or all that are open or rejected. They take the place of those on the device, which stay if that
   * fails. Nothing is read while there are changes that the server doesn't know; once those under way have arrived,
   * `readable` comes.
   */
  retrieveTimesheet(timesheetId = ''): Promise<Reading> {
    this.#reading ??= this.#read(timesheetId).finally(() => {
      this.#reading = undefined;
    });
    return this.#reading;
  }

  /** Has the menu show whether there are rejected timesheets. Of all calls during a check, one more comes after it. */
  checkForRejectedTimesheets(): Promise<void> {
    this.#isCheckDue = true;
    this.#checking ??= this.#checkWhileDue();
    return this.#checking;
  }

  async #checkWhileDue(): Promise<void> {
    try {
      while (this.#isCheckDue) {
        this.#isCheckDue = false;
        await this.#check();
      }
    } finally {
      this.#checking = undefined;
    }
  }

  async #check(): Promise<void> {
    const user = currentUser();
    if (!Features.enabled.Timesheet_v2 || this.getTimesheetOption() === NO_TIMESHEET || !user) return;
    const response = await Comm.sendGetRequest(resource`users/${user}/timesheet/rejected`);
    const rejected = isSuccess(response) && parse(response)?.TimesheetRejected;
    if (!rejected) Logger.info(`Rejected timesheets are not known: ${response.status}`);
    else app.fire(rejected.Count > 0 ? 'showTimesheetNotification' : 'clearTimesheetNotification');
  }

  /** What the server has refused goes once more, each entry by itself: a bad one harms no other. */
  #saveInline(): void {
    const entries = getStore('InlineTimesheetEntryStore').allRecords;
    const isAgain = ({ data }: TimeEntry) => data.WasRefused && this.getTimesheetOption() === AUTOMATIC;
    const [again, others] = [entries.filter(isAgain), entries.filter((entry) => !isAgain(entry))];
    if (others.length) saveEntries('', others, 'sendTimeEntriesResponse');
    for (const entry of again) saveEntries('', [entry], 'resendTimeEntryResponse');
  }

  #save(): void {
    const entries = getStore('TimesheetEntryStore').findAllRecords('TimesheetId', this.workingTsId);
    if (entries.length) saveEntries(this.workingTsId, entries, 'sendTimesheetResponse');
  }

  /** Without a timesheet on the screen, the server would take the open one. */
  #submit(): void {
    if (!getStore('TimesheetStore').findAllExact('TimesheetId', this.workingTsId)) return;
    submit(this.workingTsId);
    this.#drop(this.workingTsId);
    this.#chooseTimesheet();
    // Should the server refuse it, the crew member reads that afterwards.
    app.fire('onReceiveNotification', text('TimesheetSubmitted'), true);
  }

  async #read(timesheetId: string): Promise<Reading> {
    const hasChanges = () => getStore('TimesheetEntryStore').storeHasChanges(timesheetId);
    if (hasChanges()) {
      Logger.info('Timesheets with unsaved changes are not read');
      return { isRead: false };
    }
    const isSending = this.isSending();
    this.#isReadDue ||= isSending;
    if (!Comm.getNetworkConnectivity()) return { isRead: false, message: text('ServerNotRespondingMsg') };
    if (isSending) return { isRead: false };
    const url = Features.enabled.Timesheet_v2
      ? resource`users/${currentUser()}/timesheet/${timesheetId}`
      : resource`users/${currentUser()}/timesheet`;
    const response = await Comm.sendGetRequest(url);
    const answer = isSuccess(response) && (response.responseText ? parse(response) : {});
    if (!answer) {
      Logger.warn(`Timesheet retrieval failed: ${response.status}`);
      return { isRead: false, message: text('ServerNotRespondingMsg') };
    }
    // A date that was still being chosen has become a change.
    if (hasChanges()) return { isRead: false };
    const timesheets = elementsOf(answer.Timesheets ?? answer.Timesheet);
    this.#drop(timesheetId || undefined);
    this.#take(timesheets);
    this.#chooseTimesheet();
    const { [timesheetId]: _, ...others } = this.#unread;
    this.#unread = timesheetId ? others : {};
    return { isRead: true, message: getStore('TimesheetStore').count ? undefined : text('NoTimesheets') };
  }

  /**
   * Each takes the place of the one with the same key, unless the crew member has changed that: the answer can hold more
   * than was asked for.
   */
  #take(timesheets: readonly Values[]): void {
    const entries = getStore('TimesheetEntryStore');
    for (const element of timesheets) {
      const { TimesheetId: id, CreatedAt, RejectedComment, TimeEntries } = element.Timesheet ?? element;
      const TimesheetId = textOf(id);
      const present = entries.findAllRecords('TimesheetId', TimesheetId);
      if (present.some(({ data }) => data.TimeEntryAction !== ENTRY_ACTION.NONE)) continue;
      this.#drop(TimesheetId);
      getStore('TimesheetStore').add({ TimesheetId, CreatedAt, RejectedComment });
      const values = { TimesheetId, TimeEntryAction: ENTRY_ACTION.NONE };
      entries.add(readEntries(entries.type!, elementsOf(TimeEntries), values));
    }
  }

  /** Removes a timesheet from the device, or all of them when none is named. */
  #drop(timesheetId?: string): void {
    const isDropped = ({ data }: { data: { TimesheetId: string } }) =>
      timesheetId === undefined || data.TimesheetId === timesheetId;
    const [timesheets, entries] = [getStore('TimesheetStore'), getStore('TimesheetEntryStore')];
    timesheets.remove(timesheets.allRecords.filter(isDropped));
    entries.remove(entries.allRecords.filter(isDropped));
  }

  /** The crew member goes on with the same timesheet, or with the oldest one if that has gone. */
  #chooseTimesheet(): void {
    const timesheets = getStore('TimesheetStore').allRecords.map(({ data }) => data);
    if (timesheets.some(({ TimesheetId }) => TimesheetId === this.workingTsId)) return;
    const [oldest] = timesheets.toSorted((a, b) => Number(a.CreatedAt) - Number(b.CreatedAt));
    this.workingTsId = oldest?.TimesheetId ?? '';
  }

  /** What rules have filled in from the order follows its changes while its entry is open. */
  #followOrder(modifiedOrders: readonly Order[]): void {
    const entry = this.getCurrentTimeEntry();
    const order = getActiveOrderRecord();
    if (entry && order && modifiedOrders.includes(order)) runRules(entry, 'Open');
  }

  /**
   * Saved hours show once their timesheet is read, and so does what the server has refused to delete or to take. Where hours
   * were in no timesheet, the server has chosen one; refused ones are back on the device already.
   */
  #noteAnswer(message: QueuedMessage, isAccepted: boolean): void {
    const { callbackEvent, params } = message.data;
    const isSettled = isAccepted ? !callbackEvent : ENTRY_ANSWERS.some((event) => event === callbackEvent);
    if (!isTimesheetMessage(message) || isSettled) return;
    const { TimesheetId } = JSON.parse(String(params)).Timesheet;
    const all = getStore('TimesheetStore').allRecords.map(({ data }) => data.TimesheetId);
    const unread = this.#unread;
    for (const id of TimesheetId ? [TimesheetId] : ['', ...all]) unread[id] ||= isAccepted;
    this.#unread = unread;
    this.#isReadDue = true;
  }

  #readWhenSent(): void {
    if (!this.#isReadDue || this.isSending()) return;
    this.#isReadDue = false;
    this.fire('readable');
  }

  /** Nobody works while they wait for a sign-off. If that took long, what is open begins only at this moment. */
  #goOn(): void {
    const since = getSession()?.data.SigningOffSince;
    if (!since) return;
    changeSession({ SigningOffSince: 0 });
    if (Date.now() - since > PATIENCE) beginAgain(getCurrentTimestampNoSeconds());
  }

  #endSession(): void {
    getStore('CurrentTimesheetEntryStore').removeAll();
    if (!getSession()?.data.AreTimesheetsGivenUp || !this.promptUnsavedTimesheet()) return;
    this.#drop();
    this.#chooseTimesheet();
  }
})();

function parse({ responseText }: ServerResponse): Values | undefined {
  try {
    return JSON.parse(responseText) ?? undefined;
  } catch (failure) {
    logFailure('Timesheet: the server has sent something else', failure);
    return undefined;
  }
}
