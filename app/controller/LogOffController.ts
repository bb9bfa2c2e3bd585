import { logOffEntry } from 'Mobile/view/signOnEntries';
import { ExtendedLogOnOff } from 'Morlan/mobile/logic/ExtendedLogOnOff';
import { create } from 'framework/ui/factory';
import type { Panel } from 'framework/ui/Panel';
import { SignOnFormController } from './SignOnFormController';

/** Asks for what the deployment wants to know at the end of a day. */
export class LogOffController extends SignOnFormController {
  protected readonly logic = ExtendedLogOnOff.logOffForm;
  protected readonly panel = this.reference('#extendedlogoffpanel');
  protected readonly form = this.reference('#extendedlogoffformcontainer');
  protected readonly submitButton = this.reference('#btnextendedlogoffsend');
  protected readonly cancelButton = this.reference('#btnextendedlogoffcancel');

  protected createPanel(): Panel {
    return create({ xtype: 'entryPanel', ...logOffEntry() });
  }
}
