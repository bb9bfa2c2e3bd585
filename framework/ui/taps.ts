import { componentOf } from './registry';

/** How far a finger or the mouse may move, in pixels, and still tap. Beyond that it has chosen to drag. */
export const TAP_RADIUS = 12;

/** One tap on its way from the component under the finger outwards. */
export class Tap {
  readonly target: Element;
  readonly event: MouseEvent;
  #stopped = false;

  constructor(target: Element, event: MouseEvent) {
    this.target = target;
    this.event = event;
  }

  get stopped(): boolean {
    return this.#stopped;
  }

  /** Ends the tap here: no component further out hears of it. */
  stop(): void {
    this.#stopped = true;
  }
}

let start: { x: number; y: number } | undefined;
let moved = 0;

function onPointerDown(event: PointerEvent): void {
  start = { x: event.clientX, y: event.clientY };
  moved = 0;
}

function onPointerMove(event: PointerEvent): void {
  if (start) moved = Math.max(moved, Math.hypot(event.clientX - start.x, event.clientY - start.y));
}

/** The browser clicks what a label belongs to right after the label. */
function isForerunner(target: Element): boolean {
  const labelled = target.closest('label')?.control;
  return !!labelled && !labelled.contains(target);
}

function onClick(event: MouseEvent): void {
  const byPointer = event.detail > 0;
  const isDrag = byPointer && moved > TAP_RADIUS;
  start = undefined;
  if (isDrag) {
    event.preventDefault();
    event.stopPropagation();
    return;
  }
  const target = event.target as Element;
  if (isForerunner(target)) return;
  const tap = new Tap(target, event);
  let component = componentOf(target);
  while (component && !tap.stopped) {
    component.fire('tap', component, tap);
    // What floats over the screen doesn't lie on the container that it belongs to.
    component = component.layer ? undefined : component.parent;
  }
}

/** Turns what the browser reports as clicks, the keyboard's included, into taps on components. */
export function recognizeTaps(page: Document): void {
  page.addEventListener('pointerdown', onPointerDown, { capture: true, passive: true });
  page.addEventListener('pointermove', onPointerMove, { capture: true, passive: true });
  page.addEventListener('click', onClick, { capture: true });
}
