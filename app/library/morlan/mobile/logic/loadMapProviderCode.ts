import { fullAddress } from 'Morlan/common/map/fullAddress';
import { MapComponent } from 'Morlan/common/map/MapComponent';
import { askMapProvider } from 'Morlan/mobile/comm/askMapProvider';
import { refuseUnlessSafe } from 'Morlan/mobile/comm/refuseUnlessSafe';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { settings } from 'data/settings';

/** Brings the map provider's component. Without a new one, maps go on with the one that the device has, or with none. */
export async function loadMapProviderCode(signal: AbortSignal): Promise<void> {
  Logger.info('loadMapProviderCode: Downloading the component of the map provider');
  const address = fullAddress(settings.mapComponentUrl);
  try {
    refuseUnlessSafe(address);
    const { status, statusText, responseText } = await askMapProvider(address, {}, { signal });
    if (status !== Globals.httpStatus.OK) throw new Error(`The map provider answered ${status} ${statusText}`);
    await MapComponent.store(responseText);
    Logger.info('loadMapProviderCode: The component is stored');
  } catch (failure) {
    Logger.warn(`loadMapProviderCode: There is no new component. ${failure}`);
  }
}
