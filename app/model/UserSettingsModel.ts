import { RecordType } from 'framework/data/RecordType';

export const TIMESHEET_OPTION_TYPES = {
  NO_TIMESHEET: 0,
  /** The user has to save each entry. */
  MANDATORY: 1,
  /** The user can also discard entries. */
  OPTIONAL: 2,
  /** Entries are saved without the user. */
  AUTOMATIC: 3,
} as const;

/** What the server allows the signed-in user. */
export interface UserSettingsData {
  id: string;
  TimesheetOption: (typeof TIMESHEET_OPTION_TYPES)[keyof typeof TIMESHEET_OPTION_TYPES];
  /** The server can put the order list in another sequence. */
  SLR: boolean;
  AutoEnroute: boolean;
  AutoOnsite: boolean;
}

export const UserSettingsModel = RecordType.define<UserSettingsData>({
  name: 'Mobile.model.UserSettingsModel',
  identifier: 'uuid',
  fields: [
    { name: 'TimesheetOption', type: 'int' },
    { name: 'SLR', type: 'boolean' },
    { name: 'AutoEnroute', type: 'boolean' },
    { name: 'AutoOnsite', type: 'boolean' },
  ],
});
