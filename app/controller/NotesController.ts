/*
 * Opens one shared panel for the notes of an activity, fills it from that activity and writes the
 * text back on submit. The activity and the callback are kept from showNotes until submit, so each
 * opening replaces those of the one before.
 */
import { EntryPanelController } from 'Mobile/controller/EntryPanelController';
import type { Activity } from 'Mobile/model/TaskDetailModel';
import { notesEntry } from 'Mobile/view/orderEntries';
import { filledText } from 'Morlan/mobile/common/Localization';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { getOrderRecord } from 'Morlan/mobile/logic/task/orders';

declare module 'framework/application/Application' {
  interface Controllers {
    NotesController: NotesController;
  }
}

/** Lets the crew write down what it found out about an activity. */
export class NotesController extends EntryPanelController {
  protected readonly entry = notesEntry;
  protected readonly panel = this.reference('#notespanel');
  protected readonly submitButton = this.reference('#btnsavenotes');
  protected readonly cancelButton = this.reference('#btncancelnotes');
  protected readonly activityLine = this.reference('#notesactivity');
  protected readonly field = this.reference('#notesfield');

  #activity: Activity | undefined;
  #onSaved = (): unknown => undefined;

  /** What comes once the notes are saved is left to whoever asks for them. */
  showNotes(activity: Activity, onSaved: () => unknown): void {
    this.#activity = activity;
    this.#onSaved = onSaved;
    // This must come before the lines below: the panel is made on first use, and until then
    // panel() finds nothing.
    this.showPanel(getOrderRecord(activity.data.OrderNumber)!);
    this.panel()!.down('titlebar')!.title = filledText('NotesTitle', activity.data.ActivityName ?? '');
    this.activityLine()!.record = activity;
    // Text left over from a cancelled opening is overwritten here.
    this.field()!.value = Activities.retrieveNotes(activity);
  }

  protected submit(): void {
    Activities.saveNotes(this.#activity, String(this.field()!.value ?? ''));
    // The callback runs last, when the notes are stored and the panel is gone.
    this.close();
    this.#onSaved();
  }
}
