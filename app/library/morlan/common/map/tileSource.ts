import type { MapLayerProvider } from 'Mobile/model/MapPropertiesModel';
import type { TileLayerOptions } from 'leaflet';
import { fullAddress } from './fullAddress';
import { MapComponent, type TileSource } from './MapComponent';
import { MapUtil } from './MapUtil';
import { sourceOf } from './providers';
import { tileAddress } from './tileAddress';

/** Layers by these names come from the map provider's own component. */
const COMPONENT = 'MapQuest.';

/** The server can have sent anything in place of an entry. */
export const isOfComponent = (entry: MapLayerProvider | null): boolean => String(entry?.provider).startsWith(COMPONENT);

/** Finds the tiles of a layer that the map settings name. */
export async function tileSource(entry: MapLayerProvider): Promise<TileSource> {
  const source = await findSource(entry);
  // Fails now, and not with each tile, where the address needs an option that is missing.
  tileAddress(source, { x: 0, y: 0, z: 0 });
  return { ...source, options: enlarged(source.options) };
}

/** Nearer than its tiles go, a layer shows the last ones enlarged. */
function enlarged(options: TileLayerOptions = {}): TileLayerOptions {
  const { maxZoom, maxNativeZoom = maxZoom, zoomReverse } = options;
  // There, addresses count from the limit.
  return zoomReverse ? options : { ...options, maxNativeZoom, maxZoom: MapUtil.ZOOMS.maxZoom };
}

async function findSource(entry: MapLayerProvider): Promise<TileSource> {
  if (isOfComponent(entry)) {
    const { url, options } = await MapComponent.sourceOf(entry.provider.slice(COMPONENT.length).toLowerCase());
    return { url: fullAddress(url), options };
  }
  const { url, options } = sourceOf(entry.provider);
  return { url, options: { ...options, ...entry.options } };
}
