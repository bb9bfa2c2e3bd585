/*
 * Puts a panel over the main pane in which timesheet entries are saved or discarded while a
 * callback waits for the outcome. Opening stores the callback, shows the panel and loads its
 * content if that isn't there yet. Saving, discarding and a failed load end in the same closing
 * step, which hides the panel and lets the callback run. Both buttons look at the entries again
 * after their question, since the list can change during an await.
 */
import { app } from 'Mobile/app';
import { TIMESHEET_ACTION } from 'Mobile/model/TimesheetModel';
import { TIMESHEET_OPTION_TYPES } from 'Mobile/model/UserSettingsModel';
import { TimesheetInlinePanel } from 'Mobile/view/tablet/TimesheetInlinePanel';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Timesheet } from 'Morlan/mobile/logic/Timesheet';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import type { Grid } from 'framework/ui/Grid';
import { askYesNo } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import { logFailure } from 'platform/log';
import { SAVE_OBJECTIONS, TimeEntriesController } from './TimeEntriesController';

declare module 'framework/ui/ids' {
  interface Ids {
    timesheetinlinepanel: TimesheetInlinePanel;
    inlinetimesheetentrylist: Grid;
    inlinetimesheetrightpane: Container;
    inlinetimesheettoprighttoolbar: Container;
    btninlinetimesheetaddentry: Button;
    btninlinetimesheetdelentry: Button;
    btninlinetimesheetdiscard: Button;
    btninlinetimesheetsave: Button;
  }
}

/** Asks the crew member about the entries that have just ended, before they go to the server. */
export class InlineTimesheetController extends TimeEntriesController {
  protected readonly isInline = true;
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly panel = this.reference('#timesheetinlinepanel');
  protected readonly grid = this.reference('#inlinetimesheetentrylist');
  protected readonly formPane = this.reference('#inlinetimesheetrightpane');
  protected readonly formBar = this.reference('#inlinetimesheettoprighttoolbar');
  protected readonly newButton = this.reference('#btninlinetimesheetaddentry');
  protected readonly deleteButton = this.reference('#btninlinetimesheetdelentry');
  protected readonly discardButton = this.reference('#btninlinetimesheetdiscard');
  protected readonly saveButton = this.reference('#btninlinetimesheetsave');

  /** What waits until the crew member is through. */
  #goOn: (() => void) | undefined;

  override init(): void {
    super.init();
    app.on('openInlineTimesheet', (goOn) => this.openInlineTimesheet(goOn));
    this.control(this.saveButton, 'tap', () => this.onSaveTap());
    this.control(this.discardButton, 'tap', () => this.onDiscardTap());
  }

  /** The panel covers the screen at once. */
  protected async openInlineTimesheet(goOn = this.#goOn): Promise<void> {
    Logger.info('Open In Line Timesheet');
    // A call without a callback keeps the one that is already waiting, because an undefined
    // argument takes the default from the signature.
    this.#goOn = goOn;
    const panel = this.panel() ?? this.mainPane()!.add(new TimesheetInlinePanel());
    panel.show();
    try {
      // The content stays in the panel once it has been added, so later openings skip the load.
      if (!this.grid()) await this.#fill(panel);
      this.discardButton()!.hidden = Timesheet.getTimesheetOption() === TIMESHEET_OPTION_TYPES.MANDATORY;
      this.select(undefined);
    } catch (failure) {
      logFailure('The entries can’t be shown', failure);
      // Closing runs the callback too, so a failed load doesn't hold up whoever waits for it.
      this.#close();
    }
  }

  protected async onSaveTap(): Promise<void> {
    // A copy from before the question. With A and B in it, an entry C that ends meanwhile isn't
    // found there: nothing is sent, the panel stays open, and the next tap starts with all three.
    const seen = new Set(this.entries.records);
    if (!(await this.mayBeSent(SAVE_OBJECTIONS))) return;
    // Another one may have ended while the crew member was asked, which they have to see first.
    if (this.entries.records.some((entry) => !seen.has(entry))) return;
    Timesheet.sendTimesheet(true, TIMESHEET_ACTION.SAVE);
    this.#close();
  }

  protected async onDiscardTap(): Promise<void> {
    const discarded = this.entries.records;
    if ((await askYesNo(text('WarningHeader'), text('TimesheetDiscardWarning'))) !== 'yes') return;
    this.entries.remove(discarded);
    // Another one may have ended meanwhile.
    if (!this.entries.count) this.#close();
  }

  async #fill(panel: TimesheetInlinePanel): Promise<void> {
    showMask(panel, { text: '' });
    try {
      const { InlineTimesheetContainer } = await import('Mobile/view/tablet/InlineTimesheetContainer');
      // Asked again after the import, since two openings close together can both have found no
      // grid, and each would add a container.
      if (!this.grid()) panel.add(new InlineTimesheetContainer());
    } finally {
      hideMask(panel);
    }
  }

  #close(): void {
    const goOn = this.#goOn;
    // Cleared before it is called, so that it runs once and a callback that opens the panel anew
    // doesn't lose the next one.
    this.#goOn = undefined;
    this.panel()!.hide();
    goOn?.();
  }
}
