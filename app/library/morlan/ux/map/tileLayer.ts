import type { MapLayerProvider } from 'Mobile/model/MapPropertiesModel';
import { tileSource } from 'Morlan/common/map/tileSource';
import type { TileLayer } from 'leaflet';
import { cleanAttribution } from './attribution';
import { SteadyTileLayer } from './SteadyTileLayer';
import { StoredTileLayer } from './StoredTileLayer';

/** Makes a layer that the map settings name. */
export async function tileLayer(entry: MapLayerProvider): Promise<TileLayer> {
  const { url, options } = await tileSource(entry);
  const { attribution = '', ...others } = { ...options };
  const Layer = entry.cache ? StoredTileLayer : SteadyTileLayer;
  // Otherwise phones and tablets would load tiles only once the map rests.
  return new Layer(url, { updateWhenIdle: false, ...others, attribution: cleanAttribution(attribution).source });
}
