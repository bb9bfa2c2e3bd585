import { DevicePosition } from 'Morlan/mobile/common/Map';
import type { Container } from 'framework/ui/Container';
import type {} from './MapView';

/** Puts the client's one map in its place, once what draws it has been loaded. */
export async function addMapView(place: Container, settings: { hasPopups: boolean }): Promise<void> {
  const { MapView } = await import('./MapView');
  const geo = DevicePosition.getGeo();
  if (geo && !place.isDestroyed) place.add(new MapView(geo, settings));
}
