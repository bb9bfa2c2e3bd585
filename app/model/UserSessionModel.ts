import { RecordType } from 'framework/data/RecordType';

/** What the crew member is doing. */
export const USER_STATE = { SIGNEDOFF: '0', AVAILABLE: '1', ENROUTE: '2', ONSITE: '3', UNAVAILABLE: '4' } as const;

export type UserState = (typeof USER_STATE)[keyof typeof USER_STATE];

export interface UserSessionData {
  id: string;
  LoginID: string;
  /** From a completed sign-in until the sign-off. */
  LoggedOn: boolean;
  State: UserState | '';
  IsInEmergency: boolean;
  /** From the first second of the countdown until the server knows of the emergency, or it has ended. */
  IsEmergencyUnconfirmed: boolean;
  /** The server still has to learn that the last emergency has ended, which it has refused. */
  IsEmergencyEndRefused: boolean;
  SessionKey: string;
  UserRole: string;
  /** The server that the session belongs to: protocol, host and port. */
  ServerPath: string;
  /** Encrypted. */
  Password: string;
  PushPort: number;
  /** The form with which the day began, as the server has accepted it. */
  ExtendedData: object | '';
  /** 1 while the panel with the details of an activity is left open. */
  ActivityDetailPanel: 0 | 1;
  /** A sign-off was started and not finished. */
  HasOutstandingLogOff: boolean;
  /** With the sign-off that began last, changes of timesheets go that the server doesn't know. */
  AreTimesheetsGivenUp: boolean;
  /** When the last sign-off began, in milliseconds since 1970. 0 once the crew member goes on. */
  SigningOffSince: number;
  /** The server has refused to go on with the session. On the device it stays open until a new one begins. */
  IsClosedByServer: boolean;
  /** The server has refused the user's password. Until it accepts a sign-in, none begins by itself. */
  IsPasswordRefused: boolean;
  /** The supervisor app still has to learn of a sign-off. */
  OutstandingSupervisorLogOff: boolean;
  /** Empty until the user has chosen. */
  TaskListSortOrder: 'Default' | 'SlrSequenceNumber' | '';
  /** Metres between two reports of the position; 0 is off. */
  GpsDistanceInterval: number;
  /** Seconds between two reports of the position; 0 is off. */
  GpsTimeInterval: number;
}

/** Where the session is stored. */
export const SESSION_STORAGE = 'usersessionstorage';

export const UserSessionModel = RecordType.define<UserSessionData>({
  name: 'Mobile.model.UserSessionModel',
  identifier: 'uuid',
  fields: [
    { name: 'LoginID', type: 'string' },
    { name: 'LoggedOn', type: 'boolean' },
    { name: 'State', type: 'string' },
    { name: 'IsInEmergency', type: 'boolean' },
    { name: 'IsEmergencyUnconfirmed', type: 'boolean' },
    { name: 'IsEmergencyEndRefused', type: 'boolean' },
    { name: 'SessionKey', type: 'string' },
    { name: 'UserRole', type: 'string' },
    { name: 'ServerPath', type: 'string' },
    { name: 'Password', type: 'string' },
    { name: 'PushPort', type: 'int' },
    { name: 'ExtendedData', defaultValue: '' },
    { name: 'ActivityDetailPanel', type: 'int' },
    { name: 'HasOutstandingLogOff', type: 'boolean' },
    { name: 'AreTimesheetsGivenUp', type: 'boolean' },
    { name: 'SigningOffSince', type: 'int' },
    { name: 'IsClosedByServer', type: 'boolean' },
    { name: 'IsPasswordRefused', type: 'boolean' },
    { name: 'OutstandingSupervisorLogOff', type: 'boolean' },
    { name: 'TaskListSortOrder', type: 'string' },
    { name: 'GpsDistanceInterval', type: 'int' },
    { name: 'GpsTimeInterval', type: 'int' },
  ],
});
