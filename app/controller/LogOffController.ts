import { logOffEntry } from 'Mobile/view/signOnEntries';
import { ExtendedLogOnOff } from 'Morlan/mobile/logic/ExtendedLogOnOff';
import { SignOnFormController } from './SignOnFormController';

/** Asks for what the deployment wants to know at the end of a day. */
export class LogOffController extends SignOnFormController {
  protected readonly entry = logOffEntry;
  protected readonly logic = ExtendedLogOnOff.logOffForm;
  protected readonly panel = this.reference('#extendedlogoffpanel');
  protected readonly form = this.reference('#extendedlogoffformcontainer');
  protected readonly submitButton = this.reference('#btnextendedlogoffsend');
  protected readonly cancelButton = this.reference('#btnextendedlogoffcancel');
}
