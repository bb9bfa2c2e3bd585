/*
 * Gives a fixed position that is known from the start and returned to each request; listeners are
 * accepted but never called.
 */
import type { Fix, LocationFacility } from 'platform/Location';
import type { Place } from 'platform/metresBetween';

/** The location of a device that stands still. */
export function standingAt(place: Place): LocationFacility {
  const lastFix: Fix = { ...place, altitude: null, accuracy: 10, altitudeAccuracy: null };
  return {
    lastFix,
    requestFix: async () => lastFix,
    follow() {},
    onFix: () => () => {},
    onError: () => () => {},
  };
}
