import { RecordType } from 'framework/data/RecordType';

export interface ApplicationData {
  id: string;
  /** Names this device to the push service. */
  DeviceToken: any;
}

export const ApplicationModel = RecordType.define<ApplicationData>({
  name: 'Mobile.model.ApplicationModel',
  identifier: 'uuid',
  fields: [{ name: 'DeviceToken' }],
});
