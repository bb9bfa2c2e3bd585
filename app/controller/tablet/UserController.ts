import { app } from 'Mobile/app';
import { UserPreferencePanel } from 'Mobile/view/UserPreferencePanel';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import { Controller } from 'framework/application/Controller';
import type { Tap } from 'framework/ui/taps';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    showUserPreference: [];
  }
}

/** Lets the crew member choose the settings of the device. */
export class UserController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly panel = this.reference('#userpreferpanel');
  protected readonly quickNotes = this.reference('#userpreferpanel #tglQuickNotes');
  protected readonly saveButton = this.reference('#btnsaveuserprefer');
  protected readonly cancelButton = this.reference('#btncanceluserprefer');

  override init(): void {
    super.init();
    app.on('showUserPreference', () => this.#open());
    this.control(this.saveButton, 'tap', (_, tap) => {
      UserPreference.saveQuickNotesOption(this.quickNotes()!.value);
      this.#close(tap);
    });
    this.control(this.cancelButton, 'tap', (_, tap) => this.#close(tap));
  }

  #open(): void {
    const panel = this.panel() ?? this.mainPane()!.add(new UserPreferencePanel());
    this.quickNotes()!.value = UserPreference.getIsQuickNotesEnabled();
    panel.show();
  }

  /** Nothing behind the panel hears of the tap. */
  #close(tap: Tap): void {
    tap.stop();
    this.panel()!.hide();
  }
}
