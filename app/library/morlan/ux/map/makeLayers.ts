import type { MapLayerProvider } from 'Mobile/model/MapPropertiesModel';
import { isOfComponent } from 'Morlan/common/map/tileSource';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { html } from 'framework/ui/markup';
import type { TileLayer } from 'leaflet';
import { tileLayer } from './tileLayer';

/** Layers by their labels, which the map library takes as markup. */
type Labelled = Record<string, TileLayer>;

export interface MapLayers {
  /** One of them shows at a time. */
  bases: Labelled;
  overlays: Labelled;
  /** The map provider's component has none of those that the settings name. */
  lacksComponent: boolean;
}

/** Makes the layers that the map settings name, but for those that can't be made. The first base layer is told at once. */
export async function makeLayers(
  entries: readonly MapLayerProvider[],
  onFirst: (layer: TileLayer) => void,
): Promise<MapLayers> {
  const layers: MapLayers = { bases: {}, overlays: {}, lacksComponent: false };
  for (const entry of entries) {
    try {
      const layer = await tileLayer(entry);
      if (!entry.overlay && !Object.keys(layers.bases).length) onFirst(layer);
      layers[entry.overlay ? 'overlays' : 'bases'][labelOf(String(entry.name ?? entry.provider))] = layer;
    } catch (failure) {
      Logger.warn(`Map Provider Exception: ${entry?.provider}: ${failure}`);
      layers.lacksComponent ||= isOfComponent(entry);
    }
  }
  return layers;
}

const TRANSLATED = ['Map', 'Satellite'];

function labelOf(name: string): string {
  const label = TRANSLATED.includes(name)
    ? text(name)
    : name.replaceAll('.', ': ').replaceAll(/([a-z])(?=[A-Z])/g, '$1 ');
  return html`${label}`.source;
}
