import type { Draggable, Map as LeafletMap, Point } from 'leaflet';

/** So many pixels may a finger slip during a tap. */
const SLIP = 12;

/** What the library has no public names for. */
interface Dragging {
  _draggable: Draggable & { options: { clickTolerance: number }; _startPos: Point; _newPos: Point };
}

/** Has the map follow a finger only when that means to move it, and then from there on, without a jump. */
export function steadyDrag(map: LeafletMap): void {
  const drag = (map.dragging as unknown as Dragging)._draggable;
  drag.options.clickTolerance = navigator.maxTouchPoints ? SLIP : 1;
  drag.on('dragstart', () =>
    drag.once('predrag', () => {
      const start = drag._startPos;
      drag._startPos = start.subtract(drag._newPos.subtract(start));
      drag._newPos = start;
    }),
  );
}
