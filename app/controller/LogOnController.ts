/*
 * Binds the logging-on form to its entry, its logic and its parts on the screen, and leaves all
 * behaviour to the base class.
 */
import { logOnEntry } from 'Mobile/view/signOnEntries';
import { ExtendedLogOnOff } from 'Morlan/mobile/logic/ExtendedLogOnOff';
import { SignOnFormController } from './SignOnFormController';

/** Asks for what the deployment wants to know before a day begins. */
export class LogOnController extends SignOnFormController {
  protected readonly entry = logOnEntry;
  protected readonly logic = ExtendedLogOnOff.logOnForm;
  protected readonly panel = this.reference('#extendedlogonpanel');
  protected readonly form = this.reference('#extendedlogonformcontainer');
  protected readonly submitButton = this.reference('#btnextendedlogonsend');
  /**
   * Unlike the form for logging off, this one has no button for leaving it.
   */
  protected readonly cancelButton = undefined;
}
