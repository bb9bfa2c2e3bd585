import { type Map as LeafletMap, type Marker, type PointExpression, point } from 'leaflet';

/** Pixels around a marker that a finger may hit as well. */
const MARGIN = { side: 2, below: 10 };

/** Of markers that lie on top of each other, the one whose turn it is after the one in front. */
export function nextInPile(map: LeafletMap, front: Marker, markers: readonly Marker[]): Marker {
  const pile = markers.filter((marker) => marker === front || (marker.getElement() && covers(map, front, marker)));
  return pile[(pile.indexOf(front) + 1) % pile.length]!;
}

function covers(map: LeafletMap, front: Marker, marker: Marker): boolean {
  const { x: width, y: height } = point(front.getIcon().options.iconSize as PointExpression);
  const { x, y } = map.latLngToLayerPoint(marker.getLatLng()).subtract(map.latLngToLayerPoint(front.getLatLng()));
  return Math.abs(x) <= width / 2 + MARGIN.side && y >= -height - MARGIN.side && y <= MARGIN.below;
}
