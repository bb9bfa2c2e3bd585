import { RecordType } from 'framework/data/RecordType';

/** What the deployment keeps of the user. All other fields come with the configuration. */
export const UserModel = RecordType.define({
  name: 'Mobile.model.UserModel',
  identifier: 'uuid',
  // The server has still to learn of a change.
  fields: [{ name: 'IsModified', type: 'boolean' }],
});
