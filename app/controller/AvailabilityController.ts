/*
 * Answers one app-wide event in one of two ways, depending on the user state at that moment. A
 * crew that is already UNAVAILABLE becomes available at once, without a form, while any other
 * known state except SIGNEDOFF opens the panel. The fields only tell the inherited form handling
 * which entry, logic and components to work with.
 */
import { app } from 'Mobile/app';
import { USER_STATE } from 'Mobile/model/UserSessionModel';
import { unavailableEntry } from 'Mobile/view/unavailableEntry';
import { Logger } from 'Morlan/mobile/common/Logger';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { UserBusiness } from 'Morlan/mobile/logic/UserBusiness';
import { EntryFormController } from './EntryFormController';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew wants to go off work, or is back. */
    setCrewAvailability: [];
  }
}

/** Lets the crew say that it can't work, and why, and that it can again. */
export class AvailabilityController extends EntryFormController {
  protected readonly entry = unavailableEntry;
  protected readonly logic = CrewAvailability;
  protected readonly panel = this.reference('#unavailablepane');
  protected readonly form = this.reference('#unavailableFormContainer');
  protected readonly submitButton = this.reference('#btnunavsend');
  protected readonly cancelButton = this.reference('#btnunavcancel');

  override init(): void {
    super.init();
    app.on('setCrewAvailability', () => this.onSetCrewAvailability());
    // The inherited submit only sends the form and doesn't close the panel, so this event is what
    // hides it here.
    app.on('handleUnavailable', () => this.panel()?.hide());
  }

  protected onSetCrewAvailability(): void {
    const state = UserBusiness.getCurrentUserState();
    if (!state || state === USER_STATE.SIGNEDOFF) {
      Logger.warn(`setCrewAvailability :: unknown crew state [${state}]`);
    } else if (state === USER_STATE.UNAVAILABLE) CrewAvailability.setAvailable();
    else this.showPanel();
  }
}
