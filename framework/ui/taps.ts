import type { Component } from './Component';
import { componentOf } from './registry';

/** How far a finger or the mouse may move, in pixels, and still tap. Beyond that it has chosen to drag. */
export const TAP_RADIUS = 12;

/** How long, in milliseconds, a finger still means what was there before the screen changed under it. */
const SURPRISE = 400;

/** How far apart, in pixels, two taps may be that are meant for the same spot. */
const SPOT = 30;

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
/** What lay there when the finger or the mouse came down. */
let pressed: EventTarget | null = null;
/** What that belongs to. Unlike the element it outlives being drawn anew. */
let pressedComponent: Component | undefined;
let moved = 0;
/** When a finger came down last. A mouse shows what it points at, and takes nobody by surprise. */
let touchedAt = Number.POSITIVE_INFINITY;
/** The tap that the program is dealing with, and the component that it hit. */
let current: { event: MouseEvent; component: Component | undefined } | undefined;

/** Part of the screen where, for a moment, a finger may hit something that it doesn't mean. */
interface Surprise {
  ends: number;
  isHitBy(tap: MouseEvent): boolean;
}

let surprises: Surprise[] = [];

function surprise(isHitBy: Surprise['isHitBy']): void {
  const now = performance.now();
  surprises = surprises.filter(({ ends }) => ends > Math.min(now, touchedAt));
  surprises.push({ ends: now + SURPRISE, isHitBy });
}

/** Did the finger come down before it can have meant what it hits? */
export const isHasty = (tap: MouseEvent) => surprises.some(({ ends, isHitBy }) => touchedAt < ends && isHitBy(tap));

/** Where each thing stands that has appeared. Once it has vanished, the browser no longer knows. */
const places = new Map<HTMLElement, DOMRect | undefined>();
const sizes = new ResizeObserver(() => {
  for (const element of places.keys()) {
    if (element.offsetWidth) places.set(element, placeOf(element));
  }
});

/** Where an element comes to rest, also while it still slides there. */
export function placeOf(element: HTMLElement): DOMRect {
  const place = new DOMRect(0, 0, element.offsetWidth, element.offsetHeight);
  for (let one: HTMLElement | null = element; one; one = one.offsetParent as HTMLElement | null) {
    place.x += one.offsetLeft - (one.offsetParent?.scrollLeft ?? 0);
    place.y += one.offsetTop - (one.offsetParent?.scrollTop ?? 0);
  }
  return place;
}

/** To be called when something has appeared on the screen: a finger that comes down now doesn't mean it yet. */
export function appeared(element: HTMLElement): void {
  places.set(element, undefined);
  sizes.observe(element);
  const area = element.closest('.ui-plane') ?? element;
  surprise(({ target }) => area.contains(target as Element));
}

/**
 * To be called when something has vanished from the screen. If a tap made it go, a second one at the same spot isn't
 * meant for what lies there now. If it went by itself, no tap is meant for what lies where it stood. Whoever moves it
 * about while it shows has to say where that was.
 */
export function vanished(element: HTMLElement, place = places.get(element)): void {
  places.delete(element);
  sizes.unobserve(element);
  if (current) {
    const { event, component } = current;
    surprise((tap) => {
      const distance = Math.hypot(tap.clientX - event.clientX, tap.clientY - event.clientY);
      return distance < SPOT && componentOf(tap.target as Element) !== component;
    });
  } else if (place) {
    const { left, right, top, bottom } = place;
    surprise(({ clientX: x, clientY: y }) => x >= left && x <= right && y >= top && y <= bottom);
  }
}

function onPointerDown(event: PointerEvent): void {
  touchedAt = event.pointerType === 'touch' ? event.timeStamp : Number.POSITIVE_INFINITY;
  start = { x: event.clientX, y: event.clientY };
  pressed = event.target;
  pressedComponent = componentOf(event.target as Element);
  moved = 0;
}

function onPointerMove(event: PointerEvent): void {
  if (start) moved = Math.max(moved, Math.hypot(event.clientX - start.x, event.clientY - start.y));
}

/** Keeps the focus, and with it the keyboard of the device, from a field that was hit by surprise. */
function onMouseDown(event: MouseEvent): void {
  if (isHasty(event)) event.preventDefault();
}

/** Until all who listen have heard of the tap, whatever vanishes does so because of it. */
function noteCurrent(event: MouseEvent, component: Component | undefined): void {
  const tap = { event, component };
  current = tap;
  setTimeout(() => {
    if (current === tap) current = undefined;
  });
}

/** The browser clicks what a label belongs to right after the label. */
function isForerunner(target: Element): boolean {
  const labelled = target.closest('label')?.control;
  return !!labelled && !labelled.contains(target);
}

function onClick(event: MouseEvent): void {
  const byPointer = event.detail > 0;
  start = undefined;
  // After a long press the browser clicks what lies under the finger by then.
  const hasGone = pressedComponent?.isVisible === false;
  if (byPointer && (moved > TAP_RADIUS || hasGone || isHasty(event))) {
    event.preventDefault();
    event.stopPropagation();
    return;
  }
  const target = event.target as Element;
  // To leave a field can move the screen during the tap. Then the browser clicks what lies around both places.
  if (byPointer && pressed !== target && target.contains(pressed as Element | null)) {
    event.preventDefault();
    event.stopPropagation();
    pressed!.dispatchEvent(new MouseEvent('click', event));
    return;
  }
  if (isForerunner(target)) return;
  const tap = new Tap(target, event);
  let component = componentOf(target);
  noteCurrent(event, component);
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
  // When the screen turns, things move that keep their size.
  sizes.observe(page.documentElement);
}
