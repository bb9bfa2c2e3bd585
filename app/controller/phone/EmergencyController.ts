import { EmergencyController as Shared } from 'Mobile/controller/EmergencyController';
import { text } from 'Morlan/mobile/common/Localization';

const FAULTS = { empty: 'PanelEmergencyPasswordAlert', wrong: 'PhonePanelEmergencyErrorAlert' };

/** The phone says at the password what is wrong with it, until the crew member goes back there. */
export class EmergencyController extends Shared {
  override init(): void {
    super.init();
    this.control(this.password, 'focus', (password) => {
      password.mark = undefined;
      password.select();
    });
    this.control(this.password, 'clearicontap', (password) => {
      password.mark = undefined;
    });
  }

  protected refuse(fault: keyof typeof FAULTS): void {
    this.password()!.mark = { kind: 'error', text: text(FAULTS[fault]) };
  }
}
