import { RecordType } from 'framework/data/RecordType';

export interface CurrentUserData {
  id: string;
  /** As typed at the sign-in. */
  LogonID: string;
}

export const CurrentUserModel = RecordType.define<CurrentUserData>({
  name: 'Mobile.model.CurrentUserModel',
  identifier: 'uuid',
  fields: [{ name: 'LogonID', type: 'string' }],
});
