/*
 * Tells the crew in an alert why the emergency password was refused, with separate messages for an
 * empty and a wrong one.
 */
import { EmergencyController as Shared } from 'Mobile/controller/EmergencyController';
import { text } from 'Morlan/mobile/common/Localization';
import { showAlert } from 'framework/ui/MessageBox';

const FAULTS = { empty: 'PanelEmergencyPasswordAlert', wrong: 'PanelEmergencyErrorAlert' };

export class EmergencyController extends Shared {
  protected refuse(fault: keyof typeof FAULTS): void {
    showAlert(text('ErrorHeader'), text(FAULTS[fault]));
  }
}
