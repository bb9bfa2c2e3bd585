import { app } from 'Mobile/app';
import type { MapLayerProvider } from 'Mobile/model/MapPropertiesModel';
import { fullAddress } from 'Morlan/common/map/fullAddress';
import { MapComponent } from 'Morlan/common/map/MapComponent';
import { TileLayer, type TileLayerOptions, Util } from 'leaflet';
import { cleanAttribution } from './attribution';
import { sourceOf } from './providers';

/** Layers by these names come from the map provider's own component. */
const COMPONENT = 'MapQuest.';

export const isOfComponent = ({ provider }: MapLayerProvider): boolean => provider.startsWith(COMPONENT);

/** Makes a layer that the map settings name. */
export async function tileLayer(entry: MapLayerProvider): Promise<TileLayer> {
  const { url, options } = await findSource(entry);
  const { attribution = '', ...others }: TileLayerOptions = { ...options };
  // Fails now, and not with each tile, where the address needs an option that is missing.
  Util.template(url, { s: '', r: '', x: 0, y: 0, '-y': 0, z: 0, ...others });
  const layer = new TileLayer(url, { ...others, attribution: cleanAttribution(attribution).source });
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

async function findSource(entry: MapLayerProvider) {
  if (isOfComponent(entry)) {
    const { url, options } = await MapComponent.sourceOf(entry.provider.slice(COMPONENT.length).toLowerCase());
    return { url: fullAddress(url), options };
  }
  const { url, options } = sourceOf(entry.provider);
  return { url, options: { ...options, ...entry.options } };
}
