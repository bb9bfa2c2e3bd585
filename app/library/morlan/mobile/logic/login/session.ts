import { app } from 'Mobile/app';
import { USER_STATE, type UserSessionData } from 'Mobile/model/UserSessionModel';
import { getStore } from 'Mobile/store/getStore';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';
import type { DataRecord } from 'framework/data/DataRecord';
import { device } from 'platform/Device';
import { encryptPassword } from './savedPassword';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** What the server allows the user is known. */
    userSettingsLoaded: [];
  }
}

/** What the server says of a new session. */
export interface LogonReply {
  SessionKey?: string;
  PushPort?: number;
  UserRole?: string;
  TimesheetOption?: number;
  SLR?: boolean;
  AutoEnroute?: boolean;
  AutoOnsite?: boolean;
}

/** The session that was open last on this device. */
export function getSession(): DataRecord<UserSessionData> | undefined {
  return getStore('UserSessionStore').first;
}

/** Changes the session, if there is one, and gives whether the device has stored that. */
export async function changeSession(values: Partial<UserSessionData>): Promise<boolean> {
  getSession()?.set(values);
  return getStore('UserSessionStore').sync();
}

export function isSupervisorLogon(): boolean {
  return getSession()?.data.UserRole.toUpperCase() === 'SUPERVISOR';
}

/** Upper and lower case make no difference in user names. */
export function isSameUser(one: string, other: string): boolean {
  return one.toLocaleUpperCase(device.language) === other.toLocaleUpperCase(device.language);
}

export function isCurrentUser(id: string | null): boolean {
  return !!id && isSameUser(id, currentUser());
}

/** Is a session of this user with this server open on the device? Then it can go on without the server. */
export function isSessionOpen(loginID: string): boolean {
  const session = getSession()?.data;
  return !!session?.LoggedOn && session.ServerPath === getHostServer() && isSameUser(loginID, session.LoginID);
}

/** Will the server go on with it, too? If not, the next sign-in there begins a new one. */
export function isReconnecting(loginID: string): boolean {
  return isSessionOpen(loginID) && !getSession()!.data.IsClosedByServer;
}

/** Notes a new session, and that its orders are due. */
export function createUserSessionInfo(
  reply: LogonReply,
  loginID: string,
  password: string,
  ExtendedData: UserSessionData['ExtendedData'],
): void {
  const sessions = getStore('UserSessionStore');
  if (sessions.first) {
    sessions.first.set({ LoggedOn: false });
    Logger.info(`User session record for ${loginID} already exist. Will set to logged on after all data is purged.`);
  } else {
    sessions.add({ LoginID: loginID, LoggedOn: true });
    Logger.info(`Login.createUserSessionInfo create new user session: ${loginID}`);
  }
  localValues.set('orderDownloadDue', 'true');
  const { GpsDistanceInterval = 0, GpsTimeInterval = 0 } = getConfigValue('features') ?? {};
  changeSession({
    State: USER_STATE.AVAILABLE,
    SessionKey: reply.SessionKey,
    PushPort: reply.PushPort,
    ExtendedData,
    UserRole: reply.UserRole,
    ServerPath: getHostServer(),
    Password: encryptPassword(password),
    HasOutstandingLogOff: false,
    IsClosedByServer: false,
    IsPasswordRefused: false,
    GpsDistanceInterval,
    GpsTimeInterval,
  });
  Logger.info(`[Login][createUserSessionInfo] GpsDistanceInterval: ${GpsDistanceInterval}`);
  Logger.info(`[Login][createUserSessionInfo] GpsTimeInterval: ${GpsTimeInterval}`);
}

/** Notes what the server allows the user. */
export function createUserSettingsInfo({ TimesheetOption, SLR, AutoEnroute, AutoOnsite }: LogonReply): void {
  const store = getStore('UserSettingsStore');
  const isKnown = TimesheetOption === 1 || TimesheetOption === 2 || TimesheetOption === 3;
  store.removeAll();
  store.add({ TimesheetOption: isKnown ? TimesheetOption : 0, SLR, AutoEnroute, AutoOnsite });
  store.sync();
  Logger.info(`[Login][createUserSettingsInfo] autoEnroute: ${AutoEnroute} autoOnsite: ${AutoOnsite}`);
  app.fire('userSettingsLoaded');
}

/** The log-on id of the signed-in user; empty when nobody is signed in. */
export function currentUser(): string {
  return getStore('CurrentUserStore').getCurrentUserID() ?? '';
}

/** From now on requests name this user. */
export function setCurrentUser(LogonID: string): void {
  const store = getStore('CurrentUserStore');
  const user = store.first;
  if (!user) store.add({ LogonID });
  else if (!isSameUser(user.data.LogonID, LogonID)) user.set({ LogonID });
}
