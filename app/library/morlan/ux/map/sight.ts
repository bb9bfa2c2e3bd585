import type { FitBoundsOptions, LatLngExpression, Map as LeafletMap, Marker } from 'leaflet';

/** Pixels at the edges of the map where a marker counts as out of sight: the banner and the buttons stand there. */
const EDGE = { top: 60, right: 85, bottom: 90, left: 30 };

/** Pixels around what is fitted into the map: room for the banner above it and the buttons at its right. */
const ROOM = { top: 100, right: 75, bottom: 40, left: 40 };

/** The same where a pop-up points at one end of it. */
const POPUP_ROOM = { top: 220, right: 170, bottom: 40, left: 170 };

/** What is fitted into the map gets at least half of it, also on a phone that lies on its side. */
export function roomIn(map: LeafletMap, hasPopup: boolean): FitBoundsOptions {
  const { top, right, bottom, left } = hasPopup ? POPUP_ROOM : ROOM;
  const { x: width, y: height } = map.getSize();
  const across = Math.min(1, width / 2 / (left + right));
  const down = Math.min(1, height / 2 / (top + bottom));
  return {
    paddingTopLeft: [left * across, top * down],
    paddingBottomRight: [right * across, bottom * down],
  };
}

export function isInSight(marker: Marker, map: LeafletMap): boolean {
  if (!marker.getElement()) return false;
  const { x, y } = map.latLngToContainerPoint(marker.getLatLng());
  const { x: width, y: height } = map.getSize();
  return x > EDGE.left && x < width - EDGE.right && y > EDGE.top && y < height - EDGE.bottom;
}

/** The first zoom at which a position is further from all others than so many pixels, or else the highest one. */
export function zoomApart(
  map: LeafletMap,
  position: LatLngExpression,
  others: readonly LatLngExpression[],
  distance: number,
): number {
  const highest = map.getMaxZoom();
  const point = map.project(position, highest);
  let nearest = Number.POSITIVE_INFINITY;
  for (const other of others) nearest = Math.min(nearest, point.distanceTo(map.project(other, highest)));
  // Each zoom doubles the distances.
  return Math.min(highest, highest - Math.floor(Math.log2(nearest / distance)));
}
