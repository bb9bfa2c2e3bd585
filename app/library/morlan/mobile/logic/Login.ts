import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isOwnQuestion, Queue } from 'Morlan/mobile/comm/Queue';
import { isOutage, isSuccess, type RequestHeaders, request, type ServerResponse } from 'Morlan/mobile/comm/request';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { getHost, getMapPropertiesUrl, getProtocol, resource } from 'Morlan/mobile/common/utilities/address';
import { generateDeviceID, getDeviceToken } from 'Morlan/mobile/common/utilities/deviceIdentity';
import { readJson } from 'Morlan/mobile/common/utilities/readJson';
import { displayServerMessage, isRequestNotAuthorize } from 'Morlan/mobile/common/utilities/serverMessages';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { Version } from 'Morlan/mobile/common/Version';
import { Observable } from 'framework/events/Observable';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { hideAllBusyMask } from 'framework/ui/masks';
import { device } from 'platform/Device';
import { attempt, logFailure } from 'platform/log';
import { push } from 'platform/Push';
import { DownloadFailure } from './DownloadFailure';
import { Emergency } from './Emergency';
import { Features } from './Features';
import { LoginSynchronization } from './LoginSynchronization';
import { clearAllPersistData, endWipe, isWipeUnfinished } from './login/clearAllPersistData';
import { encryptPassword } from './login/savedPassword';
import {
  changeSession,
  createUserSessionInfo,
  createUserSettingsInfo,
  getSession,
  isReconnecting,
  isSameUser,
  isSessionOpen,
  type LogonReply,
  setCurrentUser,
} from './login/session';
import type { ExtendedData } from './SignOnForm';
import { UserRecord } from './UserRecord';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** Everything that the server configures is there; the log-on comes next. */
    performLogin: [];
    /** The user has signed off: what belongs to the session goes. */
    signoffCleanup: [];
  }
}

const { UNAUTHORIZED } = Globals.httpStatus;

const WITHOUT_CREDENTIAL: RequestHeaders = { 'Content-Type': 'application/json' };

/** Servers refuse a client of any other version. */
const SOFTWARE_VERSION = '9.5.0.0';

/** A proxy in front of the server may fail on requests in quick succession. */
const BEFORE_FEATURES = 500;
const BEFORE_AUTHENTICATION = 200;

/** By this state the server tells an expired password from a wrong one. */
const PASSWORD_EXPIRED = 1;

/** Either tells that the supervisor app is at work too. */
const SUPERVISOR_KEYS = ['supervisorStarted', 'supervisorLogon'] as const;

/** Whether the crew member has typed the password. A changed one is what the server has just taken in place of the last. */
type PasswordOrigin = 'typed' | 'changed' | 'filled in';

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Takes a crew member from the typed password to a signed-in client, and off again. */
export const Login = new (class Login extends Observable {
  declare readonly events: {
    loggedOn: [];
    /** The session closes in this turn, and what goes with it. */
    closing: [];
    /** The crew member has read that they stay signed in. */
    logOffFailed: [];
    /** The client has to start anew. */
    loggedOff: [];
    /** The sign-in has ended, and the crew member may try again. */
    showLoginPane: [];
    showChangePWPane: [];
  };

  #username = '';
  #password = '';
  /** A changed one doesn't hold any more where it stands on the card for its change. */
  #passwordOrigin: PasswordOrigin = 'typed';
  /** The server has said in this sign-in that the password is right. */
  #isPasswordAccepted = false;
  #isSignedIn = false;
  #isReconnected = false;

  /** For servers beside the main one that have a log-in of their own. */
  getPassword(): string {
    return this.#password;
  }

  /** Did this sign-in go on with the last session? */
  isReconnected(): boolean {
    return this.#isReconnected;
  }

  /** Signs in, at the server or, where that is out of reach, to the session that is open on the device. */
  async submitLogin(loginID: string, password: string, passwordOrigin: PasswordOrigin = 'typed'): Promise<void> {
    this.#username = loginID;
    this.#password = password;
    this.#passwordOrigin = passwordOrigin;
    this.#isPasswordAccepted = passwordOrigin === 'changed';
    await this.#carryOut(async () => {
      if (await this.serverReachable()) await this.#signIn();
      else await this.processLocalLogin();
    });
  }

  async #signIn(): Promise<void> {
    await wait(BEFORE_FEATURES);
    try {
      await Features.requestFeatureSetFromServer();
    } catch (failure) {
      logFailure('Failed to get the feature set from the server', failure);
      if (await this.#goOnOffline(failure instanceof DownloadFailure && failure.isOutage)) return;
      this.#endSignIn('RetrieveConfigErrorMsg');
      return;
    }
    Comm.saveAuthentication(this.#headers());
    await wait(BEFORE_AUTHENTICATION);
    await this.onAuthenticateResponse(await this.#authenticate());
  }

  #authenticate(): Promise<ServerResponse> {
    const body = toMessageText({ LogonID: this.#username, Password: this.#password });
    return Comm.sendPutRequest(resource`auth/authenticate`, body, WITHOUT_CREDENTIAL);
  }

  async serverReachable(): Promise<boolean> {
    const response = await request('HEAD', `${getMapPropertiesUrl()}?${Date.now()}`);
    if (isSuccess(response)) return true;
    const { status, statusText } = response;
    Logger.info(`SubmitLogin Server Reachable: ServerReachable - error: (${status}) ${statusText}`);
    return false;
  }

  async onAuthenticateResponse(response: ServerResponse): Promise<void> {
    if (!isSuccess(response)) {
      if (await this.#goOnOffline(isOutage(response.status))) return;
      this.onSubmitFailure(response);
      if (isRequestNotAuthorize(response) && isSessionOpen(this.#username)) changeSession({ IsPasswordRefused: true });
      const hasExpired = response.status === UNAUTHORIZED && readReply(response)?.Status === PASSWORD_EXPIRED;
      if (hasExpired) this.fire('showChangePWPane');
      else this.#leaveChangedPassword();
      return;
    }
    this.#isPasswordAccepted = true;
    if (await this.#makeRoom()) await this.synchronizeWithServer();
  }

  async synchronizeWithServer(): Promise<void> {
    const failure = await LoginSynchronization.execute();
    if (!failure) {
      Logger.info('SyncController: sync completed');
      app.fire('performLogin');
    } else {
      Logger.error('SyncController: sync failure');
      if (await this.#goOnOffline(failure.isOutage)) return;
      showAlert(text('ErrorHeader'), failure.message);
      hideAllBusyMask();
      this.#leaveChangedPassword();
    }
  }

  /** Does this sign-in go on with the last session, at the server too? */
  isResuming(): boolean {
    return isReconnecting(this.#username);
  }

  /** Tells the server that the user is at work, and then the client. */
  loginRequest(extendedData: ExtendedData = ''): Promise<void> {
    return this.#carryOut(() => this.#logOn(extendedData));
  }

  /**
   * Signs in once more whoever is at work, so that the server takes their messages again. Nothing of that shows, and nothing
   * on the device begins anew. Gives whether the server has agreed.
   */
  async renewSession(): Promise<boolean> {
    if (!isSuccess(await this.#authenticate())) return false;
    const { ExtendedData } = getSession()!.data;
    let response = await this.#announce(ExtendedData);
    if (!isSuccess(response)) response = await this.#announce(ExtendedData);
    if (!isSuccess(response)) return false;
    if (this.isResuming()) return true;
    // A new session has a key of its own.
    const reply = readReply(response);
    if (!reply) return false;
    const { SessionKey, PushPort } = reply;
    changeSession({ IsClosedByServer: false, SessionKey, PushPort });
    attempt('startPushService error', () => this.startPushService());
    return true;
  }

  /**
   * Tells the server that the user is at work: anew, with the form that the deployment has for that, or after a restart
   * still. If it refuses the one, the next attempt is made with the other.
   */
  async #announce(ExtendedData: ExtendedData = ''): Promise<ServerResponse> {
    const isResuming = this.isResuming();
    const SubmittedAt = getCurrentTimestamp();
    const DeviceToken = getDeviceToken();
    const SignatureID = Globals.LOGON_SIGNATURE_ID;
    const message = isResuming
      ? { Reconnect: { SubmittedAt, ...sentFrom.numbers(), DeviceToken, ExtendedData: '', SignatureID } }
      : {
          Logon: {
            SubmittedAt,
            DeviceType: Version.appInfo.clientType,
            SoftwareVersion: SOFTWARE_VERSION,
            ConfigurationVersion: getConfigValue('ConfigVersion', '0'),
            DeviceName: generateDeviceID(),
            DeviceToken,
            LogonID: this.#username,
            ...sentFrom.numbers(),
            PlatformType: Version.appInfo.platformType,
            SignatureID,
            ExtendedData,
          },
        };
    const response = await Comm.sendPutRequest(resource`v2/users/${this.#username}/state`, toMessageText(message));
    if (isSuccess(response)) return response;
    Logger.info(`Log-on failed: ${response.status}`);
    if (!isOutage(response.status)) changeSession({ IsClosedByServer: isResuming });
    return response;
  }

  async #logOn(extendedData: ExtendedData): Promise<void> {
    const isResuming = this.isResuming();
    const response = await this.#announce(extendedData);
    if (!isSuccess(response)) {
      // Nobody can sign in on a locked device. Its alarm renews the session.
      const isLocked = this.#passwordOrigin === 'filled in' && !!getSession()?.data.IsInEmergency;
      if (await this.#goOnOffline(isLocked || isOutage(response.status))) return;
      this.onSubmitFailure(response);
      if (isResuming) this.#leaveChangedPassword();
      else this.fire('showLoginPane');
      return;
    }
    Comm.signInAccepted();
    if (isResuming) this.#resume();
    else await this.onLoginResponse(response, extendedData);
  }

  async onLoginResponse(response: ServerResponse, extendedData: ExtendedData = ''): Promise<void> {
    const reply = readReply(response);
    if (!reply) throw new Error('The reply to the log-on is no JSON object');
    // Stored together: a session that goes on after a restart has the settings that came with it.
    createUserSessionInfo(reply, this.#username, this.#password, extendedData);
    this.updateUserInfo();
    createUserSettingsInfo(reply);
    UserRecord.sendUserDetails(true);
  }

  /** What every way of signing in ends with. */
  updateUserInfo(): void {
    setCurrentUser(this.#username);
    attempt('handleEmergencyState', () => this.handleEmergencyState());
    attempt('startPushService error', () => this.startPushService());
    this.#isSignedIn = true;
    this.fire('loggedOn');
  }

  /** A restart doesn't end an emergency, nor the countdown to it. Only the crew member does, by typing the password. */
  handleEmergencyState(): void {
    const { IsInEmergency, IsEmergencyUnconfirmed } = getSession()!.data;
    const isTyped = this.#passwordOrigin !== 'filled in';
    if (IsInEmergency && isTyped) Emergency.clearEmergency();
    else if (IsInEmergency) Emergency.setEmergency();
    else if (IsEmergencyUnconfirmed && isTyped) changeSession({ IsEmergencyUnconfirmed: false });
    else if (IsEmergencyUnconfirmed) Emergency.countDown();
    Emergency.repeatEnd();
  }

  /** Lets the server wake the client. The session knows how, also one that goes on. */
  startPushService(): void {
    const { PushPort, SessionKey } = getSession()!.data;
    Logger.info(`Starting Push Service for ${device.system}`);
    const user = encodeURIComponent(encodeURIComponent(this.#username));
    push.startSocket(getHost()!, PushPort, user, SessionKey, getProtocol() === 'https');
  }

  stopPushService(): void {
    Logger.info(`Stopping Push Service for ${device.system}`);
    push.stopSocket();
  }

  /** Goes on with the session that is open on the device, if it is this user's. Nothing is sent. */
  async processLocalLogin(): Promise<void> {
    const Password = encryptPassword(this.#password);
    if (!isSessionOpen(this.#username)) {
      this.#refuse(filledText('NoNetworkConnection', this.#username));
    } else if (!this.#isPasswordAccepted && (!Password || Password !== getSession()!.data.Password)) {
      this.#refuse(text('InvalidCredential'));
    } else {
      Logger.info('Local signed-on ... resuming session ...');
      // One that the server has accepted may be new, or be kept in another form from now on.
      changeSession({ Password });
      Comm.saveAuthentication(this.#headers());
      await LoginSynchronization.loadCached();
      this.#isReconnected = true;
      Comm.noteOutage();
      this.updateUserInfo();
    }
  }

  /** Gives whether this sign-in goes on without the server: in an outage, with this user's open session. */
  async #goOnOffline(isOutage: boolean): Promise<boolean> {
    if (!isOutage || !isSessionOpen(this.#username)) return false;
    await this.processLocalLogin();
    return true;
  }

  /** Replaces an expired password and signs in with the new one. */
  async submitChangePW(loginID: string, OldPassword: string, NewPassword: string): Promise<void> {
    const body = toMessageText({ LogonID: loginID, OldPassword, NewPassword });
    const response = await Comm.sendPutRequest(resource`auth/changepassword`, body, WITHOUT_CREDENTIAL);
    if (!isSuccess(response)) {
      this.onSubmitFailure(response);
      return;
    }
    await this.submitLogin(loginID, NewPassword, 'changed');
  }

  /** A sign-in that fails keeps what was typed, but nobody can change the same password again. */
  #leaveChangedPassword(): void {
    if (this.#passwordOrigin === 'changed') this.fire('showLoginPane');
  }

  /** Signs off at the server, then here. Gives whether the user is signed off. */
  async submitLogOff(ExtendedData: ExtendedData = ''): Promise<boolean> {
    // Should the answer never arrive, the next start finishes the sign-off.
    await changeSession({ HasOutstandingLogOff: true });
    const message = { Logoff: { SubmittedAt: getCurrentTimestamp(), ExtendedData } };
    const response = await Comm.sendPutRequest(resource`users/${this.#username}/state`, toMessageText(message));
    // A server that doesn't know the user any more needs no sign-off.
    if (!isSuccess(response) && !isRequestNotAuthorize(response)) {
      this.onSubmitFailure(response).then(() => this.fire('logOffFailed'));
      return false;
    }
    await this.logOff();
    this.fire('loggedOff');
    return true;
  }

  /** Closes the session on the device. What waits in the queue stays there. */
  async logOff(): Promise<void> {
    const hasSupervisor = SUPERVISOR_KEYS.some((key) => localValues.get(key) === 'true');
    attempt('stopPushService error', () => this.stopPushService());
    Queue.resetSequence();
    this.#username = '';
    if (hasSupervisor) Logger.info('set outstanding flag to log out SupervisorApp.');
    for (const key of SUPERVISOR_KEYS) localValues.set(key, 'false');
    this.fire('closing');
    await changeSession({
      LoggedOn: false,
      Password: '',
      SessionKey: '',
      HasOutstandingLogOff: false,
      ...(hasSupervisor && { OutstandingSupervisorLogOff: true }),
    });
    app.fire('signoffCleanup');
  }

  async onSubmitFailure(response: ServerResponse): Promise<void> {
    hideAllBusyMask();
    const clearLogOff = () => changeSession({ HasOutstandingLogOff: false });
    // A page that is loaded anew ends its requests, too. Then the next start still has to finish the sign-off.
    if (response.status) clearLogOff();
    await displayServerMessage(response);
    if (!response.status) clearLogOff();
  }

  /** An accepted sign-in to the session that is still open. The password may be a new one. */
  #resume(): void {
    this.#isReconnected = true;
    changeSession({ Password: encryptPassword(this.#password), IsPasswordRefused: false });
    this.updateUserInfo();
  }

  /** Removes what must not stay for this user. Gives whether the sign-in can go on. */
  async #makeRoom(): Promise<boolean> {
    const session = getSession();
    if (!session) return !isWipeUnfinished() || this.#wipe();
    if (isSameUser(session.data.LoginID, this.#username)) {
      endWipe();
      return true;
    }
    const { IsInEmergency, LoginID } = session.data;
    // The alarm may be among what is removed, and the server takes it from nobody else.
    const alarm = IsInEmergency ? `${filledText('EmergencyOfAnotherUser', LoginID)}<br><br>` : '';
    const isWorkLeft = getStore('MessageLoStore').allRecords.some((message) => !isOwnQuestion(message));
    const work = isWorkLeft ? `${filledText('UnsentWorkOfAnotherUser', LoginID)}<br><br>` : '';
    if ((await askYesNo(text('WarningHeader'), alarm + work + text('WipeOutAnotherUserDataMsg'))) !== 'yes') {
      this.#endSignIn();
      return false;
    }
    return this.#wipe();
  }

  async #wipe(): Promise<boolean> {
    if (await clearAllPersistData(false)) return true;
    this.#endSignIn('FailedToClearUserData');
    return false;
  }

  /** Whatever a sign-in breaks off with, the crew member is told and may try again. */
  async #carryOut(work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (failure) {
      logFailure('Login', failure);
      if (!this.#isSignedIn) this.#endSignIn('ServerNotRespondingMsg', 'InformationHeader');
    }
  }

  #refuse(message: string): void {
    Logger.error(`processLocalLogin: ${message}`);
    this.#endSignIn();
    showAlert(text('ErrorHeader'), message);
  }

  #endSignIn(message?: string, header = 'ErrorHeader'): void {
    hideAllBusyMask();
    this.fire('showLoginPane');
    if (message) showAlert(text(header), text(message));
  }

  /** User and password are encoded each on its own, so that any letter gets through. */
  #headers(): RequestHeaders {
    const credential = [this.#username, this.#password].map(encodeURIComponent).join(':');
    return { ...WITHOUT_CREDENTIAL, Authorization: `Basic ${btoa(credential)}` };
  }
})();

function readReply({ responseText }: ServerResponse): (LogonReply & { Status?: number }) | undefined {
  const reply = readJson(responseText);
  return reply && typeof reply === 'object' ? reply : undefined;
}
