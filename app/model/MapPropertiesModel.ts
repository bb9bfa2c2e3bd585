import { RecordType } from 'framework/data/RecordType';

export interface MapLayerProvider {
  name: string;
  provider: string;
  overlay: boolean;
  cache: boolean;
}

export interface MapPropertiesData {
  id: string;
  providerList: MapLayerProvider[];
}

export const MapPropertiesModel = RecordType.define<MapPropertiesData>({
  name: 'Mobile.model.MapPropertiesModel',
  identifier: 'uuid',
  fields: [{ name: 'providerList' }],
});
