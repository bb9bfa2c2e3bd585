/*
 * Keeps a circle and a dot in one layer group that is empty until the first move, so nothing is
 * drawn at their starting point 0, 0. The group may be put on the map before or after that.
 */
import { circle, divIcon, type Map as LeafletMap, layerGroup, marker } from 'leaflet';
import type { Fix } from 'platform/Location';

const UNTOUCHED = { interactive: false, keyboard: false } as const;

/** Shows on a map where the device is, and how exactly it knows. */
export class OwnPosition {
  readonly #accuracy = circle([0, 0], { radius: 0, className: 'm-map-accuracy', interactive: false });
  readonly #dot = marker([0, 0], {
    icon: divIcon({ className: 'm-map-own-position', iconSize: [24, 24] }),
    ...UNTOUCHED,
  });
  readonly #layers = layerGroup();

  addTo(map: LeafletMap): void {
    this.#layers.addTo(map);
  }

  move({ latitude, longitude, accuracy }: Fix): void {
    this.#accuracy.setLatLng([latitude, longitude]);
    // Leaflet takes the radius in metres: an accuracy of 30 gives a circle of radius 15.
    this.#accuracy.setRadius(accuracy / 2);
    this.#dot.setLatLng([latitude, longitude]);
    // From the second move on this changes nothing, as the group holds each layer once.
    this.#layers.addLayer(this.#accuracy).addLayer(this.#dot);
  }
}
