import type { Release } from 'framework/events/Observable';
import type { Component } from './Component';
import { moveFocus } from './focus';
import { checkPaintings } from './frames';
import { place } from './move';
import { appeared, vanished } from './taps';

/** What lies over the main pane, from below. */
const LAYERS = ['banner', 'panel', 'mask', 'lock', 'message'] as const;
type LayerName = (typeof LAYERS)[number];
/** The layers that components float in. */
export type Layer = Exclude<LayerName, 'mask' | 'message'>;

const elements = new Map<LayerName, HTMLElement>();

/** What each floating component stands on, the one shown last at the end. */
const planes = new Map<Component, HTMLElement>();

function layerElement(layer: LayerName): HTMLElement {
  if (!elements.size) {
    for (const name of LAYERS) {
      const element = document.createElement('div');
      element.className = 'ui-layer';
      elements.set(name, element);
    }
    document.body.append(...elements.values());
  }
  return elements.get(layer)!;
}

function addPlane(layer: LayerName): HTMLElement {
  const plane = document.createElement('div');
  plane.className = 'ui-plane';
  layerElement(layer).append(plane);
  return plane;
}

/** Gives a component a plane in its layer, where it shows for as long as it and all that it belongs to can be seen. */
export function float(component: Component): void {
  planes.set(component, addPlane(component.layer!));
  if (component.layer === 'lock') makeModal(component);
}

/** The plane of a floating component covers the screen; it lets taps through unless the component is modal. */
export function planeOf(component: Component): HTMLElement {
  return planes.get(component)!;
}

/** While the component shows, it keeps taps and keys from everything below it. */
export function makeModal(component: Component): void {
  planeOf(component).classList.add('ui-modal');
  component.element.tabIndex = -1;
}

export function sink(component: Component): void {
  placings.delete(component);
  planes.get(component)?.remove();
  planes.delete(component);
}

/** Brings a floating component before the others of its layer. */
function putOnTop(component: Component): void {
  const plane = planeOf(component);
  planes.delete(component);
  planes.set(component, plane);
  place(plane, plane.parentElement!);
}

/** Shows an element that belongs to no component, and keeps taps and keys from everything below it. */
export function coverScreen(layer: 'mask' | 'message', element: HTMLElement): Release {
  const plane = addPlane(layer);
  const isMessage = layer === 'message';
  plane.classList.add('ui-shown', 'ui-modal');
  plane.append(element);
  if (isMessage) appeared(element);
  screenChanged();
  return () => {
    if (isMessage) vanished(element);
    plane.remove();
    screenChanged();
  };
}

/** How those components find their place that follow something else on the screen. */
const placings = new Map<Component, () => void>();

/** So many frames after a change of the page, what it sets in motion has begun to move. */
const UNREST = 5;
/** How often, in milliseconds, to look for what has moved without such a change, as under a picture that has loaded. */
const REST = 250;

const changes = new MutationObserver(onChange);
/** In how many more frames to look. */
let framesLeft = 0;
let stopWatching: Release | undefined;

/**
 * Has a component placed at once, and again with each frame in which what it stands by may scroll, grow or turn with the
 * screen, for as long as it shows. Another call for the same component takes the place of the first.
 */
export function keepPlaced(component: Component, place: () => void): void {
  placings.set(component, place);
  placeShown();
}

function placeShown(): void {
  const shown = [...placings].filter(([component]) => component.isVisible);
  for (const [, place] of shown) place();
  if (shown.length) {
    stopWatching ??= watchPage();
  } else {
    stopWatching?.();
    stopWatching = undefined;
  }
}

/** To be placed changes a component, too: whatever moves is followed until it rests. */
function watchPage(): Release {
  const end = new AbortController();
  for (const event of ['scroll', 'resize']) addEventListener(event, onChange, { capture: true, signal: end.signal });
  changes.observe(document, { subtree: true, childList: true, characterData: true, attributes: true });
  const timer = setInterval(placeShown, REST);
  onChange();
  return () => {
    end.abort();
    changes.disconnect();
    clearInterval(timer);
  };
}

function onChange(): void {
  if (!framesLeft) requestAnimationFrame(follow);
  framesLeft = UNREST;
}

function follow(): void {
  placeShown();
  framesLeft = stopWatching ? framesLeft - 1 : 0;
  if (framesLeft) requestAnimationFrame(follow);
}

/**
 * Finds out what the last change has brought on the screen, taken off it or covered, and sees to all that follows from
 * that. Components, cards and masks call it with every change that they make, before anybody hears of the change; a
 * subclass or a screen needn't.
 */
export function screenChanged(): void {
  showPlanes();
  placeShown();
  holdBack();
  checkPaintings();
}

/** What floats hides and shows with the container that it belongs to, and comes before the others when it shows. */
function showPlanes(): void {
  const changed = [...planes].filter(([{ isVisible }, plane]) => isVisible !== isShown(plane));
  for (const [component, plane] of changed) {
    const { element, layer } = component;
    if (isShown(plane)) {
      if (layer !== 'banner') vanished(element);
      plane.classList.remove('ui-shown');
    } else {
      place(element, plane);
      plane.classList.add('ui-shown');
      putOnTop(component);
      if (layer !== 'banner') appeared(element);
    }
  }
}

function isShown(plane: Element): boolean {
  return plane.classList.contains('ui-shown');
}

/** Leaves taps, keys and the focus to the topmost modal plane and to what lies over it. */
function holdBack(): void {
  const floating = [...elements.values()].flatMap((layer) => [...layer.children] as HTMLElement[]);
  const root = document.body.querySelector<HTMLElement>('.ui-root');
  const shown = [...(root ? [root] : []), ...floating.filter(isShown)];
  const top = shown.findLastIndex((plane) => plane.classList.contains('ui-modal'));
  shown.forEach((plane, index) => {
    const isBelow = index < top;
    if (plane.inert !== isBelow) plane.inert = isBelow;
  });
  moveFocus();
  const modal = shown[top];
  if (modal && !modal.contains(document.activeElement)) {
    modal.querySelector<HTMLElement>(':scope > [tabindex]')?.focus({ preventScroll: true });
  }
}
