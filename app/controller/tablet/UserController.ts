/*
 * Shows a panel with the setting for quick notes, filled from `UserPreference` and written back on
 * submitting.
 */
import { app } from 'Mobile/app';
import { PanelController } from 'Mobile/controller/PanelController';
import { UserPreferencePanel } from 'Mobile/view/UserPreferencePanel';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    showUserPreference: [];
    /** The crew member has chosen whether to take short notes. */
    quickNotesChosen: [];
  }
}

/** Lets the crew member choose the settings of the device. */
export class UserController extends PanelController {
  protected readonly panel = this.reference('#userpreferpanel');
  protected readonly quickNotes = this.reference('#userpreferpanel #tglQuickNotes');
  protected readonly submitButton = this.reference('#btnsaveuserprefer');
  protected readonly cancelButton = this.reference('#btncanceluserprefer');

  override init(): void {
    super.init();
    app.on('showUserPreference', () => this.showPanel());
  }

  override showPanel(): void {
    super.showPanel();
    // Set at each showing, so that a choice which was never submitted doesn't turn up again.
    this.quickNotes()!.value = UserPreference.getIsQuickNotesEnabled();
  }

  protected createPanel(): UserPreferencePanel {
    return new UserPreferencePanel();
  }

  protected submit(): void {
    UserPreference.saveQuickNotesOption(this.quickNotes()!.value);
    // Fired after saving, so that a listener which asks `UserPreference` finds the new choice. The
    // event itself carries no value.
    app.fire('quickNotesChosen');
    this.close();
  }
}
