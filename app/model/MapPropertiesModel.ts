import { RecordType } from 'framework/data/RecordType';

export interface MapLayerProvider {
  name: string;
  provider: string;
  /** It lies over the layer that the map is drawn from. */
  overlay?: boolean;
  cache?: boolean;
  /** What the map library has to know of the tiles. */
  options?: object;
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
