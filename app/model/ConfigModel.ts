import { RecordType } from 'framework/data/RecordType';

/** One object of the deployment's configuration. */
export interface ConfigData {
  /** The name of the object. */
  obj: string;
  /** Its options. */
  op: any;
  /** Its content. */
  value: any;
}

export const ConfigModel = RecordType.define<ConfigData>({
  name: 'Mobile.model.ConfigModel',
  idField: 'obj',
  identifier: 'uuid',
  fields: [{ name: 'obj' }, { name: 'op' }, { name: 'value' }],
});
