/*
 * Drives the tablet screen on which the crew member reads, corrects, saves and submits timesheets.
 * `Timesheet.workingTsId` names the timesheet that is shown; the selector, the checks for changes
 * and the guard before submitting all go by it. Reads pass through `retrieve`, which runs one at a
 * time behind a mask and then selects the first entry. Button states and the selector's options
 * are worked out anew from the stores after changes, so nothing has to keep them in step. The base
 * class supplies the form beside the grid and the checks before sending.
 */
import { app } from 'Mobile/app';
import { TIMESHEET_ACTION } from 'Mobile/model/TimesheetModel';
import { getStore } from 'Mobile/store/getStore';
import type { TimesheetRejectNotes } from 'Mobile/view/tablet/TimesheetRejectNotes';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { text } from 'Morlan/mobile/common/Localization';
import { Timesheet } from 'Morlan/mobile/logic/Timesheet';
import type { FieldSelect } from 'Morlan/ux/FieldSelect';
import { followRecords } from 'framework/data/followRecords';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import type { Grid } from 'framework/ui/Grid';
import type { Label } from 'framework/ui/Label';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import type { TextAreaField } from 'framework/ui/TextAreaField';
import { appeared } from 'framework/ui/taps';
import { logFailure } from 'platform/log';
import { SAVE_OBJECTIONS, TimeEntriesController } from './TimeEntriesController';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member wants to see to the timesheets. */
    openTimesheet: [];
  }
}

declare module 'framework/ui/ids' {
  interface Ids {
    timesheetselector: FieldSelect;
    rejectnotesbtn: Button;
    previousts: Button;
    nextts: Button;
    timesheetinfo: Label;
    timesheetentrylist: Grid;
    timesheetrightpane: Container;
    timesheettoprighttoolbar: Container;
    btntimesheetaddentry: Button;
    btntimesheetdelentry: Button;
    btntimesheetsubmit: Button;
    btntimesheetsave: Button;
    rejectnotespanel: TimesheetRejectNotes;
    rejectnotes: TextAreaField;
    rejectnotesclosebtn: Button;
  }
}

/**
 * Keys for `text`, not the texts themselves. `mayBeSent` runs the same checks for saving and
 * submitting, so only the wording differs from `SAVE_OBJECTIONS`.
 */
const SUBMIT_OBJECTIONS = {
  error: 'TimesheetSubmitValError',
  overlap: 'TimesheetValOverlapSubmit',
  warning: 'TimesheetSubmitValWarning',
};

/** Shows the timesheets that the server has, to be corrected and submitted. */
export class TimesheetController extends TimeEntriesController {
  protected readonly isInline = false;
  protected readonly screen = this.reference('#timesheetcontainer');
  protected readonly retrieveButton = this.reference('#btntimesheetretrieve');
  protected readonly selector = this.reference('#timesheetselector');
  protected readonly previousButton = this.reference('#previousts');
  protected readonly nextButton = this.reference('#nextts');
  protected readonly notesButton = this.reference('#rejectnotesbtn');
  protected readonly notesPanel = this.reference('#rejectnotespanel');
  protected readonly notes = this.reference('#rejectnotes');
  protected readonly closeNotesButton = this.reference('#rejectnotesclosebtn');
  protected readonly info = this.reference('#timesheetinfo');
  protected readonly grid = this.reference('#timesheetentrylist');
  protected readonly formPane = this.reference('#timesheetrightpane');
  protected readonly formBar = this.reference('#timesheettoprighttoolbar');
  protected readonly newButton = this.reference('#btntimesheetaddentry');
  protected readonly deleteButton = this.reference('#btntimesheetdelentry');
  protected readonly saveButton = this.reference('#btntimesheetsave');
  protected readonly submitButton = this.reference('#btntimesheetsubmit');

  /**
   * Set from the start of a read until its answer or failure. Meanwhile `retrieve` returns at
   * once.
   */
  #isWaiting = false;
  /** The server has answered to changes while another screen lay over this one, or during a read. */
  #isReadDue = false;

  override init(): void {
    super.init();
    app.on('openTimesheet', () => this.openTimesheet());
    for (const event of ['EVENT_MSG_ENQUEUE', 'EVENT_MSG_DEQUEUE'] as const) app.on(event, () => this.followButtons());
    // On a visible, idle screen this reads at once, unless the working timesheet has changes: then
    // the event passes without a note in `#isReadDue`.
    Timesheet.on('readable', () => {
      if (!this.screen()?.isVisible || this.#isWaiting) this.#isReadDue = true;
      else if (!getStore('TimesheetEntryStore').storeHasChanges(Timesheet.workingTsId)) this.retrieve();
    });
    // `followButtons` does nothing while the grid is hidden, so the buttons may be out of date by
    // now.
    this.control(this.screen, 'activate', () => {
      this.followButtons();
      if (this.#isReadDue) this.retrieve();
    });
    // `entries` is the grid's own store, so it can't be listened to before the grid exists.
    this.control(this.grid, 'initialize', () => {
      this.entries.on('update', () => this.followButtons());
      followRecords(getStore('TimesheetStore'), () => this.showTimesheets());
    });
    this.control(this.retrieveButton, 'tap', (button) => button.busyUntil(this.onRetrieveTap()));
    this.control(this.selector, 'change', (_, timesheetId) => this.onTimesheetChosen(timesheetId));
    this.control(this.previousButton, 'tap', () => this.#turn(-1));
    this.control(this.nextButton, 'tap', () => this.#turn(1));
    this.control(this.notesButton, 'tap', () => this.onNotesTap());
    this.control(this.closeNotesButton, 'tap', () => this.notesPanel()!.hide());
    this.control(this.saveButton, 'tap', () => this.onSaveTap());
    this.control(this.submitButton, 'tap', () => this.onSubmitTap());
  }

  /**
   * The screen is opened before the read, because `retrieve` neither selects an entry nor shows a
   * message on a hidden screen.
   */
  protected async openTimesheet(): Promise<void> {
    const screen = this.screen()!;
    if (screen.isVisible) return;
    app.fire('openScreen', screen);
    app.getController('ScreenNavigationController')!.setTitle(screen, text('Timesheet'));
    app.fire('clearTimesheetNotification');
    // At the first opening there is no grid yet: `#read` adds it.
    if (this.grid()) this.select(undefined);
    await this.retrieve();
  }

  /** Only the timesheets wait for the answer. */
  protected async retrieve(): Promise<void> {
    if (this.#isWaiting) return;
    const screen = this.screen()!;
    // Input that is still being typed has to count as a change before `#read` asks the store for
    // changes.
    this.settle();
    // Cleared before the read, not after it, so that an event arriving meanwhile sets it again and
    // leads to another read below.
    this.#isReadDue = false;
    this.#isWaiting = true;
    showMask(screen, { text: '' });
    // A failure becomes an ordinary answer here. If it were thrown on, the mask would stay and
    // `#isWaiting` would block every later read.
    const { isRead, message } = await this.#read().catch((failure) => {
      logFailure('The timesheets can’t be shown', failure);
      return { isRead: false, message: text('ServerNotRespondingMsg') };
    });
    this.#isWaiting = false;
    hideMask(screen);
    this.followButtons();
    // If the crew member has left, a read that fell due meanwhile stays noted in `#isReadDue`, and
    // 'activate' picks it up.
    if (!screen.isVisible) return;
    if (isRead) this.select(this.entries.first);
    if (message) showAlert(text('InformationHeader'), message);
    if (this.#isReadDue) await this.retrieve();
  }

  protected async onRetrieveTap(): Promise<void> {
    await this.retrieve();
    await Timesheet.checkForRejectedTimesheets();
  }

  protected onTimesheetChosen(timesheetId: string): void {
    // Must come before the id changes: what was being typed belongs to the timesheet that is left.
    this.settle();
    Timesheet.workingTsId = timesheetId;
    this.select(this.entries.first);
    this.#catchUp();
  }

  /** An entry that was never saved may have been the last change. */
  protected override async onDeleteTap(): Promise<void> {
    // `#catchUp` runs even when the question was answered with no; it decides for itself whether
    // to read.
    await super.onDeleteTap();
    this.#catchUp();
  }

  protected onNotesTap(): void {
    this.notes()!.value = this.#timesheet?.data.RejectedComment;
    this.notesPanel()!.show();
  }

  protected async onSaveTap(): Promise<void> {
    if (await this.mayBeSent(SAVE_OBJECTIONS)) Timesheet.sendTimesheet(false, TIMESHEET_ACTION.SAVE);
  }

  protected async onSubmitTap(): Promise<void> {
    // A change made by this input has `followButtons` disable the submit button, which the next
    // check relies on.
    this.settle();
    // What was still being typed has to be saved first.
    if (this.submitButton()!.disabled) return;
    // Kept before the questions, as `workingTsId` can change while they are open.
    const { workingTsId } = Timesheet;
    if (!(await this.mayBeSent(SUBMIT_OBJECTIONS)) || !(await confirmsSubmission())) return;
    // While the crew member was asked, a read may have taken the timesheet away.
    if (workingTsId !== Timesheet.workingTsId) return;
    Timesheet.sendTimesheet(false, TIMESHEET_ACTION.SUBMIT);
    this.select(this.entries.first);
    // The next timesheet is there, which a second tap doesn't mean.
    appeared(this.submitButton()!.element);
  }

  /**
   * `showEntry` calls this too when no entry is selected, so the selector and buttons also follow
   * an emptied selection.
   */
  protected override entriesChanged(): void {
    super.entriesChanged();
    this.showTimesheets();
    this.followButtons();
  }

  protected followButtons(): void {
    if (!this.grid()?.isVisible) return;
    const { entries } = this;
    const store = getStore('TimesheetEntryStore');
    // With an id this asks about one timesheet; the call without an id further down asks about all
    // of them.
    const isChanged = store.storeHasChanges(Timesheet.workingTsId);
    this.saveButton()!.disabled = !isChanged;
    // Saving and submitting exclude each other. With three unchanged entries and no save under
    // way, only submit is enabled; after one edit, only save is.
    this.submitButton()!.disabled = isChanged || !entries.count || Timesheet.isSaving();
    // Changes alone don't block reading: while the timesheets are readable, the button stays
    // available and `#read` limits itself to the one on the screen.
    const isBlocked = store.storeHasChanges() && !Timesheet.isReadable();
    this.retrieveButton()!.disabled = this.#isWaiting || isBlocked || Timesheet.isSending();
    this.#tellOfSending();
  }

  /** Offers the timesheets, the oldest first. */
  protected showTimesheets(): void {
    const timesheets = getStore('TimesheetStore').allRecords.map(({ data }) => data);
    const selector = this.selector()!;
    // Silently, since a 'change' would run `onTimesheetChosen`, which selects the first entry and
    // may start a read.
    selector.setSilently(undefined);
    selector.options = timesheets
      .toSorted((a, b) => Number(a.CreatedAt) - Number(b.CreatedAt))
      .map(({ TimesheetId, CreatedAt }) => ({
        text: DateTimeUtil.getFormattedDateValue(CreatedAt, 'datetime') ?? '',
        value: TimesheetId,
      }));
    // Follows the new options, so that the selection is one of them, and precedes the `#neighbour`
    // calls, which start from it.
    selector.setSilently(Timesheet.workingTsId);
    this.notesButton()!.hidden = !this.#timesheet?.data.RejectedComment;
    this.previousButton()!.disabled = !this.#neighbour(-1);
    this.nextButton()!.disabled = !this.#neighbour(1);
  }

  /** Whoever read meanwhile that there is no timesheet would enter the same hours again. */
  #tellOfSending(): void {
    const isSending = Timesheet.areEntriesUnderWay();
    this.info()!.hidden = !isSending;
    // The selector goes only when it has nothing to offer; the message in the form pane likewise
    // goes only when there are no entries.
    this.selector()!.hidden = isSending && !getStore('TimesheetStore').count;
    this.formPane()!.down('#tsPanelMsg')!.hidden = isSending && !this.entries.count;
  }

  get #timesheet() {
    return getStore('TimesheetStore').findAllExact('TimesheetId', Timesheet.workingTsId);
  }

  /**
   * Undefined beyond either end. Without a selection the index counts as -1: a distance of 1 gives
   * option 0, the first, and -1 gives index -2, which is nothing.
   */
  #neighbour(distance: number) {
    const { options, selection } = this.selector()!;
    return options[(selection ? options.indexOf(selection) : -1) + distance];
  }

  #turn(distance: number): void {
    // Not set silently: the selector's 'change' lets `onTimesheetChosen` do the rest.
    this.selector()!.selection = this.#neighbour(distance);
  }

  /** Reads the timesheet on the screen if its hours at the server have changed since. */
  #catchUp(): void {
    if (Timesheet.isReadable() && Comm.getNetworkConnectivity()) this.retrieve();
  }

  /** While some have changes, the one on the screen is read alone. */
  async #read() {
    // The view is loaded with the first read. If the import fails, `retrieve` reports it like a
    // failed read, and the next read tries again.
    if (!this.grid()) {
      const { TimesheetContainer } = await import('Mobile/view/tablet/TimesheetContainer');
      this.screen()!.add(new TimesheetContainer());
    }
    // The buttons may have just come into being, and the retrieve button has to be disabled while
    // this read runs.
    this.followButtons();
    return Timesheet.retrieveTimesheet(getStore('TimesheetEntryStore').storeHasChanges() ? Timesheet.workingTsId : '');
  }
}

async function confirmsSubmission(): Promise<boolean> {
  // Where the features or their timesheet part are missing, nothing is asked and the submission
  // counts as confirmed.
  const { EnableSubmissionMessage, SubmissionMessage = '' } = getConfigValue('features')?.Timesheet ?? {};
  return !EnableSubmissionMessage || (await askYesNo(text('WarningHeader'), SubmissionMessage)) === 'yes';
}
