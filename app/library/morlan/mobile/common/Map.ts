import { app } from 'Mobile/app';
import { device } from 'platform/Device';
import { type Fix, type LocationFacility, location } from 'platform/Location';
import { logFailure } from 'platform/log';
import { Logger } from './Logger';

/** Where the device is, for everybody but the map screen. `Map` itself is the name of something else in JavaScript. */
export const DevicePosition = new (class DevicePosition {
  #geo: LocationFacility | undefined;

  start(): void {
    device.onReady(() => {
      this.#geo = location;
    });
    // Messages say where the crew is.
    app.on('appActivated', () => this.#geo?.follow());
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
      logFailure('Error getting geolocation. ex', failure);
      return null;
    }
  }

  /** The last known position, without asking the device again. No message may fail for want of one. */
  getGeoLatLong(): { latitude?: number; longitude?: number } {
    if (!this.#geo) {
      Logger.warn('getGeoLatLong: unable to get map object');
      return {};
    }
    try {
      const { latitude, longitude } = this.#geo.lastFix ?? {};
      if (latitude !== undefined && longitude !== undefined) {
        Logger.verbose(`getGeoLatLong are latitude: ${latitude} and longitude: ${longitude}`);
        return { latitude, longitude };
      }
      Logger.warn(`getGeoLatLong: invalid lat [${latitude}] or long [${longitude}]`);
    } catch (failure) {
      logFailure('getGeoLatLong: unable to get map lat and long', failure);
    }
    return {};
  }
})();
