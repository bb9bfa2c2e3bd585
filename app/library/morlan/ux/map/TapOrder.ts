import type { Marker } from 'leaflet';

const FRONT = 250;
const NEXT = 100;

/** Of markers that lie on top of each other, each tap on their spot means the next one. */
export class TapOrder {
  #raised: Marker[] = [];

  /** Brings a marker to the front. Taps go through it to the next one, if there is any beneath. */
  raise(front: Marker, markers: readonly Marker[]): void {
    this.clear();
    const element = front.getElement();
    if (!element) return;
    const area = element.getBoundingClientRect();
    const pile = markers.filter((marker) => marker === front || liesIn(area, marker.getElement()));
    const next = pile[(pile.indexOf(front) + 1) % pile.length]!;
    next.setZIndexOffset(NEXT);
    front.setZIndexOffset(FRONT);
    element.classList.toggle('m-pass-through', next !== front);
    this.#raised = [front, next];
  }

  clear(): void {
    for (const marker of this.#raised) {
      marker.setZIndexOffset(0);
      marker.getElement()?.classList.remove('m-pass-through');
    }
    this.#raised = [];
  }
}

function liesIn(area: DOMRect, element: HTMLElement | undefined): boolean {
  if (!element) return false;
  const { x, y, width, height } = element.getBoundingClientRect();
  const [middle, centre] = [x + width / 2, y + height / 2];
  return middle >= area.left && middle <= area.right && centre >= area.top && centre <= area.bottom;
}
