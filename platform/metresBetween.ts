/** Degrees. */
export interface Place {
  latitude: number;
  longitude: number;
}

const DIAMETER_OF_EARTH = 12_742_000;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

export function metresBetween(from: Place, to: Place): number {
  const north = radians(to.latitude - from.latitude);
  // Needs no wrapping at the 180th meridian: -358 degrees gives the same squared half-angle sine
  // as 2.
  const east = radians(to.longitude - from.longitude);
  const narrowing = Math.cos(radians(from.latitude)) * Math.cos(radians(to.latitude));
  // Haversine formula, with the diameter for twice the radius: one degree due north gives about
  // 111,195.
  return DIAMETER_OF_EARTH * Math.asin(Math.sqrt(Math.sin(north / 2) ** 2 + narrowing * Math.sin(east / 2) ** 2));
}
