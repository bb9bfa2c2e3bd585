import { type TimeEntry, VAL_RESULT } from 'Mobile/model/TimesheetEntryModel';
import { text } from 'Morlan/mobile/common/Localization';
import { FormSession, type SessionSubject } from 'Morlan/mobile/logic/FormSession';
import { Timesheet } from 'Morlan/mobile/logic/Timesheet';
import type { Entries } from 'Morlan/mobile/logic/timesheet/checks';
import { entryForm } from 'Morlan/mobile/logic/timesheet/entryForm';
import { hasMark } from 'Morlan/mobile/logic/timesheet/marks';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { Controller, type Reference } from 'framework/application/Controller';
import type { DataRecord } from 'framework/data/DataRecord';
import { followRecords } from 'framework/data/followRecords';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import type { Grid } from 'framework/ui/Grid';
import type { Label } from 'framework/ui/Label';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { appeared } from 'framework/ui/taps';

declare module 'framework/ui/ids' {
  interface Ids {
    tsPanelMsg: Label;
  }
}

/** The texts for what keeps entries from being sent, and for what may. */
interface Objections {
  error: string;
  overlap: string;
  warning: string;
}

const FAULTS = [
  [VAL_RESULT.ERROR, 'error'],
  [VAL_RESULT.OVERLAP, 'overlap'],
] as const;

export const SAVE_OBJECTIONS: Objections = {
  error: 'TimesheetValError',
  overlap: 'TimesheetValOverlapSave',
  warning: 'TimesheetValWarning',
};

/** Has the crew member see to time entries: the one that is selected shows in a form beside them. */
export abstract class TimeEntriesController extends Controller {
  protected abstract readonly isInline: boolean;
  protected abstract readonly grid: Reference<Grid>;
  protected abstract readonly formPane: Reference<Container>;
  protected abstract readonly formBar: Reference<Container>;
  protected abstract readonly newButton: Reference<Button>;
  protected abstract readonly deleteButton: Reference<Button>;

  readonly #session = new FormSession<TimeEntry, SessionSubject<TimeEntry>>();
  /** Fulfilled once the form of the selected entry shows. */
  #opened = Promise.resolve();

  override init(): void {
    this.control(this.grid, 'initialize', () => {
      followRecords(this.entries, () => this.entriesChanged());
      this.showEntry();
    });
    this.control(this.grid, 'selectionchange', (_, [entry]) => this.showEntry(entry));
    this.control(this.newButton, 'tap', () => this.onNewTap());
    this.control(this.deleteButton, 'tap', () => this.onDeleteTap());
    Validation.on('fieldsupdatedbyval', (form) => {
      // Its time may have put it elsewhere.
      if (form === this.#session.form) this.grid()!.bringIntoView(form.record!);
    });
  }

  protected get entries(): Entries {
    return this.grid()!.store as Entries;
  }

  /** Ends what the crew member is typing, and has it checked. */
  protected settle(): void {
    this.#session.form?.settle();
  }

  protected select(entry: DataRecord | undefined): void {
    this.grid()!.selected = entry;
    if (entry) this.grid()!.bringIntoView(entry);
  }

  /** Other entries can be seen, or in another order. */
  protected entriesChanged(): void {
    const message = this.entries.count ? 'TimesheetSelectEntry' : 'NoTimesheets';
    this.formPane()!.down('#tsPanelMsg')!.text = text(message);
  }

  protected showEntry(entry?: TimeEntry): void {
    this.formBar()!.hidden = !entry;
    if (entry) {
      this.#opened = this.#session.open(this.formPane()!, entryForm(this.entries, entry));
      return;
    }
    this.#session.close();
    this.entriesChanged();
    this.formPane()!.activeItem = this.formPane()!.cards[0];
  }

  protected onNewTap(): void {
    this.select(Timesheet.addTimeEntry(this.isInline));
    // A second tap doesn't mean another entry.
    appeared(this.newButton()!.element);
  }

  protected async onDeleteTap(): Promise<void> {
    const entry: TimeEntry | undefined = this.grid()!.selected;
    if ((await askYesNo(text('WarningHeader'), text('TimesheetDeleteWarning'))) !== 'yes') return;
    if (!entry || entry !== this.grid()!.selected) return;
    const place = this.entries.indexOf(entry);
    this.select(this.entries.getAt(place + 1) ?? this.entries.getAt(place - 1));
    Timesheet.deleteTimeEntry(entry);
    Timesheet.overlapValidation(this.isInline);
  }

  /** Can the entries be sent? The crew member learns why not, and is asked about warnings. */
  protected async mayBeSent(objections: Objections): Promise<boolean> {
    this.settle();
    Timesheet.overlapValidation(this.isInline);
    const marked = (mark: Parameters<typeof hasMark>[1]) => this.entries.records.find((entry) => hasMark(entry, mark));
    for (const [mark, fault] of FAULTS) {
      const entry = marked(mark);
      if (!entry) continue;
      await showAlert(text('ErrorHeader'), text(objections[fault]));
      // If its form is open already, that doesn't say yet what is wrong.
      this.select(undefined);
      this.select(entry);
      this.#opened.then(() => this.#session.form?.showFirstError());
      return false;
    }
    const isDoubtful = !!marked(VAL_RESULT.WARNING);
    return !isDoubtful || (await askYesNo(text('WarningHeader'), text(objections.warning))) === 'yes';
  }
}
