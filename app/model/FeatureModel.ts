import { RecordType } from 'framework/data/RecordType';

export interface FeatureData {
  id: string;
  name: string;
  enabled: boolean;
}

export const FeatureModel = RecordType.define<FeatureData>({
  name: 'Mobile.model.FeatureModel',
  identifier: 'uuid',
  fields: [
    { name: 'name', type: 'string' },
    { name: 'enabled', type: 'boolean' },
  ],
});
