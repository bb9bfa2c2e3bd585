import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { text } from 'Morlan/mobile/common/Localization';
import { Emergency } from 'Morlan/mobile/logic/Emergency';
import { encryptPassword } from 'Morlan/mobile/logic/login/savedPassword';
import { getSession } from 'Morlan/mobile/logic/login/session';
import { Controller } from 'framework/application/Controller';
import { followRecords } from 'framework/data/followRecords';
import { holdMessages } from 'framework/ui/MessageBox';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member is in danger. */
    emergencyTap: [];
  }
}

/** Shows how an emergency takes its course, and locks the screen until the crew member is safe. */
export abstract class EmergencyController extends Controller {
  protected readonly screen = this.reference('#root');
  protected readonly countdown = this.reference('#emergencypanel');
  protected readonly cancelButton = this.reference('#btncancelemergency');
  protected readonly lockScreen = this.reference('#lockscreenpane');
  protected readonly unconfirmed = this.reference('#lockunconfirmed');
  protected readonly password = this.reference('#lockpassword');
  protected readonly unlockButton = this.reference('#btnunlock');
  protected readonly signInCard = this.reference('#loginpane');
  protected readonly notice = this.reference('#signinemergency');

  override init(): void {
    this.control(this.cancelButton, 'tap', () => Emergency.callOff());
    this.control(this.unlockButton, 'tap', () => this.onUnlockTap());
    this.control(this.password, 'keyup', (_, { key }) => key === 'Enter' && this.onUnlockTap());
    this.control(this.signInCard, 'painted', () => this.showLeftOver());
    // Another user's sign-in removes the session.
    followRecords(getStore('UserSessionStore'), () => this.showLeftOver());
    app.on('emergencyTap', () => Emergency.countDown());
    Emergency.on('countdown', (seconds) => this.onCountdown(seconds));
    Emergency.on('raised', () => this.onRaised());
    Emergency.on('confirmed', () => this.unconfirmed()?.hide());
    Emergency.on('ended', () => this.onEnded());
  }

  /** Says why the screen stays locked. */
  protected abstract refuse(fault: 'empty' | 'wrong'): void;

  /** Signing in ends what the last run has left of an emergency. Whoever still needs help has to know. */
  protected showLeftOver(): void {
    const { IsInEmergency, IsEmergencyUnconfirmed } = getSession()?.data ?? {};
    const notice = this.notice();
    if (!notice) return;
    notice.text = text(IsEmergencyUnconfirmed ? 'EmergencyLeftUnconfirmed' : 'PanelEmergencyMessage');
    notice.hidden = !IsInEmergency && !IsEmergencyUnconfirmed;
  }

  /** Nothing may lie over the button that calls it off. */
  protected onCountdown(seconds: number): void {
    holdMessages(true);
    const panel = this.countdown() ?? this.screen()!.add({ xtype: 'emergencyPanel' });
    panel.showCountdown(seconds);
    panel.show();
  }

  protected onRaised(): void {
    holdMessages(false);
    this.countdown()?.hide();
    (this.lockScreen() ?? this.screen()!.add({ xtype: 'lockScreen' })).show();
    this.unconfirmed()!.show();
  }

  protected onEnded(): void {
    holdMessages(false);
    this.countdown()?.hide();
    this.lockScreen()?.hide();
    const password = this.password();
    if (password) Object.assign(password, { value: '', mark: undefined });
  }

  protected onUnlockTap(): void {
    const password = this.password()!.value;
    if (!password) this.refuse('empty');
    else if (isPasswordCorrect(password)) Emergency.clearEmergency();
    else this.refuse('wrong');
  }
}

/** What can't be encrypted is an empty text, and opens nothing. */
function isPasswordCorrect(password: string): boolean {
  const encrypted = encryptPassword(password);
  return !!encrypted && encrypted === getSession()?.data.Password;
}
