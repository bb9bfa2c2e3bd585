import { device } from 'platform/Device';
import { type Fix, type LocationFacility, location } from 'platform/Location';
import { Logger } from './Logger';

/** Where the device is, for everybody but the map screen. */
class PositionSource {
  #geo: LocationFacility | undefined;

  start(): void {
    device.onReady(() => {
      this.#geo = location;
    });
  }

  /** The source of positions, once the device is ready. */
  getGeo(): LocationFacility | undefined {
    return this.#geo;
  }

  /** Asks the device for a fresh position; null when there is none to be had. */
  async getGeoLocation(): Promise<Fix | null> {
    try {
      return (await this.#geo?.requestFix()) ?? null;
    } catch (failure) {
      Logger.error(`Error getting geolocation. ex: ${(failure as Error).stack}`);
      return null;
    }
  }

  /** The last known position, without asking the device again. */
  getGeoLatLong(): { latitude?: number; longitude?: number } {
    if (!this.#geo) {
      Logger.warn('getGeoLatLong: unable to get map object');
      return {};
    }
    const { latitude, longitude } = this.#lastFix() ?? {};
    if (latitude === undefined || longitude === undefined) {
      Logger.warn(`getGeoLatLong: invalid lat [${latitude}] or long [${longitude}]`);
      return {};
    }
    Logger.verbose(`getGeoLatLong are latitude: ${latitude} and longitude: ${longitude}`);
    return { latitude, longitude };
  }

  /** Outbound messages ask for it, and none may fail for want of a position. */
  #lastFix(): Fix | undefined {
    try {
      return this.#geo?.lastFix;
    } catch (failure) {
      Logger.error(`getGeoLatLong: unable to get map lat and long: ${(failure as Error).stack}`);
      return undefined;
    }
  }
}

export const DevicePosition = new PositionSource();
