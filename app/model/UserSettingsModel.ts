import { RecordType } from 'framework/data/RecordType';

/** What the server allows the signed-in user. */
export interface UserSettingsData {
  id: string;
  /** 0 no timesheet, 1 mandatory, 2 optional, 3 automatic. */
  TimesheetOption: number;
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
