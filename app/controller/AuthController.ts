import { app } from 'Mobile/app';
import { MobileApp } from 'Mobile/MobileApp';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isResumeLoginEnabled } from 'Morlan/mobile/common/config/access';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { getParam } from 'Morlan/mobile/common/utilities/getParam';
import { Emergency } from 'Morlan/mobile/logic/Emergency';
import { Login } from 'Morlan/mobile/logic/Login';
import { clearAllPersistData, isClearingPersistData } from 'Morlan/mobile/logic/login/clearAllPersistData';
import { decryptPassword } from 'Morlan/mobile/logic/login/savedPassword';
import { changeSession, getSession, isReconnecting } from 'Morlan/mobile/logic/login/session';
import { Supervisor } from 'Morlan/mobile/logic/Supervisor';
import { Timesheet } from 'Morlan/mobile/logic/Timesheet';
import { Controller } from 'framework/application/Controller';
import type { Container } from 'framework/ui/Container';
import { showAlert } from 'framework/ui/MessageBox';
import { hideAllBusyMask, hideMask, showMask } from 'framework/ui/masks';
import { device } from 'platform/Device';

declare module 'framework/application/Application' {
  interface Controllers {
    AuthController: AuthController;
  }
  interface ApplicationEvents {
    /** A user has signed in, and the task pane is there. */
    appActivated: [];
  }
}

/** M_OFF: the client starts. M_ON: nobody is signed in. M_IN: a user is at work. */
const MOBILE_STATE_ENUM = { M_OFF: 'M_OFF', M_ON: 'M_ON', M_IN: 'M_IN' } as const;
type MobileState = keyof typeof MOBILE_STATE_ENUM;

const NEXT_STATE: Record<MobileState, MobileState> = { M_OFF: 'M_ON', M_ON: 'M_IN', M_IN: 'M_ON' };

/** What goes from these when a session closes has to be there by then. */
const CLOSED_WITH_SESSION = ['CurrentTimesheetEntryStore', 'TimesheetStore', 'TimesheetEntryStore'] as const;

/** Android's keyboard is still on its way down when a button is tapped. */
const KEYBOARD_DELAY = 500;

/** Where the server's address stands, and what a launch link calls it. */
const ADDRESS = [
  { key: 'serverhost', name: 'host', own: () => location.hostname },
  { key: 'serverport', name: 'port', own: () => location.port },
  { key: 'serverprotocol', name: 'protocol', own: () => location.protocol.slice(0, -1) },
] as const;

/** Signs the crew in and off, and changes an expired password. */
export class AuthController extends Controller {
  readonly MOBILE_STATE_ENUM = MOBILE_STATE_ENUM;
  _MOBILE_STATE: MobileState = 'M_OFF';

  protected readonly mainPane = this.reference('#mainpane');
  protected readonly loginPane = this.reference('#loginpane');
  protected readonly userName = this.reference('#loginid');
  protected readonly password = this.reference('#password');
  protected readonly signInButton = this.reference('#btnlogin');
  protected readonly rememberMe = this.reference('#chkrememberme');
  protected readonly changePasswordPane = this.reference('#chgpasswdpane');
  protected readonly oldPassword = this.reference('#oldpassword');
  protected readonly newPassword = this.reference('#newpassword');
  protected readonly confirmation = this.reference('#confirmpassword');
  protected readonly changeButton = this.reference('#btnchangepasswd');
  protected readonly cancelButton = this.reference('#btnchgpasswdcancel');

  /** The data of the server before this one, on its way off the device. */
  #serverSwitch: Promise<boolean> | undefined;
  #showCard = () => {};
  /** Fulfilled once the crew member can see the sign-in card. */
  readonly #cardShown = new Promise<void>((resolve) => {
    this.#showCard = resolve;
  });
  #isForcedLogOff = false;
  /** A notice has asked for it. Another sign-in doesn't make up for that. */
  #isLogOffOrdered = false;
  /** The client signs in by itself, so that an alarm gets through. */
  #renewal: Promise<void> | undefined;
  /** The client has put in the password, and nobody has typed it anew since. */
  #isPasswordFilledIn = false;

  override init(): void {
    this.control(this.loginPane, 'initialize', () => this.onLoginPaneInit());
    this.control(this.loginPane, 'painted', () => this.onLoginPaneShow());
    for (const field of [this.userName, this.password]) {
      this.control(field, 'change', () => this.disableBtnLoginStage());
    }
    this.control(this.password, 'change', (_, password) => {
      // Whoever only adds to it or takes from it need not know it.
      if (password.length < 2) this.#isPasswordFilledIn = false;
    });
    this.control(this.userName, 'keyup', (_, { key }) => key === 'Enter' && this.password()?.focus());
    this.control(this.password, 'keyup', (_, { key }) => {
      if (key === 'Enter' && !this.signInButton()?.disabled) this.onButtonLoginTap();
    });
    this.control(this.signInButton, 'tap', () => this.onButtonLoginTap());
    this.control(this.changeButton, 'tap', () => this.onChgpasswdChgTap());
    this.control(this.confirmation, 'keyup', (_, { key }) => key === 'Enter' && this.onChgpasswdChgTap());
    this.control(this.cancelButton, 'tap', () => afterKeyboard(() => this.onShowLoginPane()));
    Login.on('loggedOn', () => this.onLogOn());
    Login.on('loggedOff', () => this.startAnew());
    Login.on('showLoginPane', () => this.onShowLoginPane());
    Login.on('showChangePWPane', () => this.onShowChangePWPane());
    Emergency.on('signInNeeded', () => {
      this.#renewal = this.renewSession();
    });
    app.on('appActivated', () => this.mobileNextState('M_ON'));
    app.on('signoffCleanup', () => this.mobileNextState('M_IN'));
    app.on('forceLogOff', (cause) => this.forceLogOff(cause));
    app.on('allRecordsCleared', ({ storeId }) => Logger.verbose(`${storeId} records have been removed`));
    app.on('failedToClearRecords', ({ storeId }) => this.onFailedToClearRecords(storeId));
  }

  /** Finishes a sign-off whose answer never arrived, and that of the supervisor app. */
  override async launch(): Promise<void> {
    this.mobileNextState('M_OFF');
    if (getSession()?.data.HasOutstandingLogOff) {
      await Promise.all(CLOSED_WITH_SESSION.map((storeId) => getStore(storeId).load()));
      await Login.logOff();
    }
    if (!getSession()?.data.OutstandingSupervisorLogOff) return;
    await this.#cardShown;
    await Supervisor.offer('SupervisorLogOff');
    await changeSession({ OutstandingSupervisorLogOff: false });
  }

  mobileGetState(): MobileState {
    return this._MOBILE_STATE;
  }

  mobileNextState(from = this._MOBILE_STATE): void {
    this._MOBILE_STATE = NEXT_STATE[from];
  }

  getMainPane(): Container | undefined {
    return this.mainPane();
  }

  /** Another server means that nothing on the device counts any more. */
  protected onLoginPaneInit(): void {
    if (localValues.get('newUrl') === 'true') this.#leaveLastServer();
  }

  /** Fills in what is known, and goes on with the last session by itself where the deployment wants that. */
  protected async onLoginPaneShow(): Promise<void> {
    Logger.verbose('login pane shown');
    MobileApp.hideTovFrame();
    this.#showCard();
    // From now on the crew member may choose anew.
    const rememberMe = this.rememberMe();
    if (rememberMe) rememberMe.value = localValues.get('remembermeflag') === 'true';
    if (!(await (this.#serverSwitch ?? true))) return;
    const session = getSession()?.data;
    this.#fillInUser();
    // Whoever is in danger need not type: the server is asked once more, and then the alarm renews the session.
    if (session?.IsInEmergency && isResumeLoginEnabled()) changeSession({ IsClosedByServer: false });
    if (!session?.LoggedOn || session.IsClosedByServer || session.IsPasswordRefused || !isResumeLoginEnabled()) return;
    const password = decryptPassword(session.Password);
    if (!password) return;
    this.userName()!.value = session.LoginID;
    this.password()!.value = password;
    this.#isPasswordFilledIn = true;
    this.onButtonLoginTap();
  }

  protected disableBtnLoginStage(): void {
    this.signInButton()!.disabled = !this.userName()?.value || !this.password()?.value;
  }

  protected onButtonLoginTap(): void {
    if ((['serverhost', 'serverport', 'urlscheme'] as const).some((key) => localValues.get(key))) {
      afterKeyboard(() => this.doLogin());
    } else {
      showAlert(text('ErrorHeader'), text('NoConnectionInfo'));
    }
  }

  protected async doLogin(): Promise<void> {
    const link = localValues.get('urlscheme');
    const [host, port, protocol] = ADDRESS.map(
      ({ key, name, own }) => localValues.get(key) || (link ? getParam(link, name) : own()) || '',
    ) as [string, string, string];
    if (!host) {
      showAlert(text('ErrorHeader'), text('NoServerCfg'));
      return;
    }
    setHostUrl(host, port, protocol);
    const user = this.userName()?.value;
    const password = this.password()?.value;
    if (!user || !password) {
      showAlert(text('ErrorHeader'), text('InvalidCredential'));
      return;
    }
    showMask('screen', { text: text(isReconnecting(user) ? 'ResumeSessionMask' : 'SignInMask') });
    // A wipe that failed is tried again, and nobody signs in before it has succeeded.
    if (localValues.get('newUrl') === 'true' && !(await this.#leaveLastServer())) hideMask('screen');
    else await Login.submitLogin(user, password, this.#isPasswordFilledIn ? 'filled in' : 'typed');
  }

  protected onLogOn(): void {
    const rememberMe = this.rememberMe();
    if (rememberMe) localValues.set('remembermeflag', rememberMe.value ? 'true' : 'false');
    this.mainPane()!.activeItem = this.mainPane()!.add({ xtype: 'taskPane' });
    app.fire('appActivated');
    // Whoever still keeps the crew waiting has a mask of their own.
    hideMask('screen');
  }

  protected onShowLoginPane(): void {
    this.mainPane()!.activeItem = this.loginPane();
    for (const field of [this.userName, this.password]) field()!.value = '';
    this.#fillInUser();
    this.disableBtnLoginStage();
  }

  protected onShowChangePWPane(): void {
    this.mainPane()!.activeItem = this.changePasswordPane();
    for (const field of [this.oldPassword, this.newPassword, this.confirmation]) field()!.value = '';
  }

  protected onChgpasswdChgTap(): void {
    afterKeyboard(() => this.changePassword());
  }

  protected async changePassword(): Promise<void> {
    const [old, next, confirmation] = [this.oldPassword, this.newPassword, this.confirmation].map(
      (field) => field()!.value,
    ) as [string, string, string];
    if (!old || !next) {
      showAlert(text('ErrorHeader'), text('EnterValidPassword'));
    } else if (next !== confirmation) {
      showAlert(text('ErrorHeader'), text('PasswordMismatch'));
    } else {
      showMask('screen', { text: text('ChangingPassword') });
      await Login.submitChangePW(this.userName()!.value, old, next);
    }
  }

  protected async renewSession(): Promise<void> {
    if (await Login.renewSession()) Emergency.urge();
  }

  /** Several requests can meet the same refusal: the crew is told once. */
  protected async forceLogOff(cause?: 'notice'): Promise<void> {
    this.#isLogOffOrdered ||= cause === 'notice';
    if (this.#isForcedLogOff) return;
    this.#isForcedLogOff = true;
    if (Emergency.isUnderWay) {
      // With the client the lock screen would go, or the countdown before it.
      await Emergency.whenOver();
      await this.#renewal;
      // If the session hasn't been renewed for the alarm, the next message is refused, too.
      if (!this.#isLogOffOrdered) {
        this.#goOn();
        return;
      }
    }
    // The client starts anew before the banner could show all of that.
    const refusals = app.getController('NotificationController')!.takeRefusals();
    await showAlert(text('WarningHeader'), [text('ForcedLogoff'), ...refusals].join('<br><br>'));
    showMask('screen', { text: text('SignOutMask') });
    Timesheet.beginLogOff({ areChangesGivenUp: false });
    if (!(await Login.submitLogOff())) this.#goOn();
  }

  /** What was refused during the sign-off is read first. What still waits in the queue is for the next session. */
  protected async startAnew(): Promise<void> {
    Comm.holdQueue();
    const refusals = app.getController('NotificationController')!.takeRefusals();
    if (!refusals.length) return device.restart();
    await showAlert(text('WarningHeader'), refusals.join('<br><br>'));
    // Meanwhile the server may have refused what was under way.
    return this.startAnew();
  }

  /** The crew stays signed in, and the next refusal counts again. */
  #goOn(): void {
    this.#isForcedLogOff = false;
    this.#isLogOffOrdered = false;
    Comm.restartTimer();
  }

  protected onFailedToClearRecords(storeId?: string): void {
    Logger.error(`AuthController.onFailedToClearRecords - ${storeId}: failed to remove all records`);
    // Whoever clears everything tells of it once.
    if (isClearingPersistData()) return;
    hideAllBusyMask();
    showAlert(text('ErrorHeader'), text('FailedToClearUserData'));
  }

  #fillInUser(): void {
    const session = getSession();
    if (session && localValues.get('remembermeflag') === 'true') this.userName()!.value = session.data.LoginID;
  }

  /** Gives whether nothing of the last server is left. Several callers share one attempt. */
  #leaveLastServer(): Promise<boolean> {
    this.#serverSwitch ??= this.#clearAll().finally(() => {
      this.#serverSwitch = undefined;
    });
    return this.#serverSwitch;
  }

  async #clearAll(): Promise<boolean> {
    const isClear = await clearAllPersistData(true);
    if (isClear) localValues.set('newUrl', 'false');
    else showAlert(text('ErrorHeader'), text('FailedToClearUserData'));
    return isClear;
  }
}

let keyboardTimer: ReturnType<typeof setTimeout> | undefined;

/** Of several taps meanwhile the last one counts. */
function afterKeyboard(work: () => unknown): void {
  clearTimeout(keyboardTimer);
  if (device.system === 'Android') keyboardTimer = setTimeout(work, KEYBOARD_DELAY);
  else work();
}
