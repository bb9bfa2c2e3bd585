import { componentOf } from './registry';

/** How far a finger or the mouse may move, in pixels, and still tap. Beyond that it has chosen to drag. */
export const TAP_RADIUS = 12;

/** How long, in milliseconds, a finger still means what was there before the screen changed under it. */
const SURPRISE = 400;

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
/** When a finger came down last. A mouse shows what it points at, and takes nobody by surprise. */
let touchedAt = Number.POSITIVE_INFINITY;
let surpriseEnds = 0;

/** Something has appeared over the screen: nothing happens to what a finger hits by surprise. */
export function appeared(_element: Element): void {
  surpriseEnds = performance.now() + SURPRISE;
}

/** Something that lay over the screen goes, and can still be measured. */
export function vanished(_element: Element): void {
  surpriseEnds = performance.now() + SURPRISE;
}

const isHasty = () => touchedAt < surpriseEnds;

function onPointerDown(event: PointerEvent): void {
  touchedAt = event.pointerType === 'touch' ? event.timeStamp : Number.POSITIVE_INFINITY;
  start = { x: event.clientX, y: event.clientY };
  moved = 0;
}

function onPointerMove(event: PointerEvent): void {
  if (start) moved = Math.max(moved, Math.hypot(event.clientX - start.x, event.clientY - start.y));
}

/** Keeps the focus, and with it the keyboard of the device, from a field that was hit by surprise. */
function onMouseDown(event: MouseEvent): void {
  if (isHasty()) event.preventDefault();
}

/** The browser clicks what a label belongs to right after the label. */
function isForerunner(target: Element): boolean {
  const labelled = target.closest('label')?.control;
  return !!labelled && !labelled.contains(target);
}

function onClick(event: MouseEvent): void {
  const byPointer = event.detail > 0;
  start = undefined;
  if (byPointer && (moved > TAP_RADIUS || isHasty())) {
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
  page.addEventListener('mousedown', onMouseDown, { capture: true });
  page.addEventListener('click', onClick, { capture: true });
}
