import { RecordType } from 'framework/data/RecordType';

/** One request form that the deployment offers. */
export interface HostRequestListData {
  name: string;
  /** The name that people see. */
  extName: string;
  /** The configuration object that describes the form. */
  cfgObj: string;
}

export const HostRequestListModel = RecordType.define<HostRequestListData>({
  name: 'Mobile.model.HostRequestListModel',
  idField: 'name',
  fields: [
    { name: 'name', type: 'string' },
    { name: 'extName', type: 'string' },
    { name: 'cfgObj', type: 'string' },
  ],
});
