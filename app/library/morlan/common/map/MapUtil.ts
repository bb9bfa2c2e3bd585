const isWithin = (value: unknown, limit: number) => typeof value === 'number' && Math.abs(value) <= limit;

/** What the client knows of maps, and of positions on the earth. */
export const MapUtil = {
  /** The file that keeps the map provider's component. */
  MAP_SCRIPT: 'mapquest.script',
  ZOOMS: { minZoom: 4, maxZoom: 18 },

  /** A text is no position, even if it reads as a number. */
  checkLatLngIsValid(latitude: unknown, longitude: unknown): boolean {
    return isWithin(latitude, 90) && isWithin(longitude, 180);
  },
};
