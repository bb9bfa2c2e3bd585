import { RecordType } from 'framework/data/RecordType';

/** What the extended log-on and log-off forms ask of the user. All fields come with the configuration. */
export const UserModel = RecordType.define({ name: 'Mobile.model.UserModel', identifier: 'uuid' });
