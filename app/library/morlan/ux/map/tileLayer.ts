import { app } from 'Mobile/app';
import type { MapLayerProvider } from 'Mobile/model/MapPropertiesModel';
import { tileSource } from 'Morlan/common/map/tileSource';
import { TileLayer } from 'leaflet';
import { cleanAttribution } from './attribution';
import { StoredTileLayer } from './StoredTileLayer';

/** Makes a layer that the map settings name. */
export async function tileLayer(entry: MapLayerProvider): Promise<TileLayer> {
  const { url, options } = await tileSource(entry);
  const { attribution = '', ...others } = { ...options };
  const Layer = entry.cache ? StoredTileLayer : TileLayer;
  const layer = new Layer(url, { ...others, attribution: cleanAttribution(attribution).source });
  completeLater(layer);
  return layer;
}

/** Tiles that couldn't be had are asked for again once there is a network. */
function completeLater(layer: TileLayer): void {
  layer.once('tileerror', () => {
    const release = app.on('connectivityChanged', (isConnected) => {
      if (!isConnected) return;
      release();
      completeLater(layer);
      layer.redraw();
    });
  });
}
