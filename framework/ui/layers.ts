import type { Release } from 'framework/events/Observable';
import type { Component } from './Component';
import { moveFocus } from './focus';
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

/** The plane of a floating component covers the screen; it lets taps through unless the component is modal. */
export function planeOf(component: Component): HTMLElement {
  const present = planes.get(component);
  if (present) return present;
  const plane = addPlane(component.layer!);
  planes.set(component, plane);
  if (component.layer === 'lock') makeModal(component);
  return plane;
}

/** While the component shows, it keeps taps and keys from everything below it. */
export function makeModal(component: Component): void {
  planeOf(component).classList.add('ui-modal');
  component.element.tabIndex = -1;
}

/** Brings a component to its layer, where it shows for as long as the container it belongs to does. */
export function float(component: Component): void {
  place(component.element, planeOf(component));
  followParents();
}

export function sink(component: Component): void {
  planes.get(component)?.remove();
  planes.delete(component);
}

/** Brings a floating component before the others of its layer. */
export function raise(component: Component): void {
  putOnTop(component);
  holdBack();
}

function putOnTop(component: Component): void {
  const plane = planeOf(component);
  planes.delete(component);
  planes.set(component, plane);
  place(plane, plane.parentElement!);
}

/** To be called when something was hidden or shown: what floats over a hidden container hides with it. */
export function followParents(): void {
  const changed = [...planes].filter(([{ isVisible }, plane]) => isVisible !== plane.classList.contains('ui-shown'));
  for (const [component, plane] of changed) {
    if (plane.classList.toggle('ui-shown')) {
      putOnTop(component);
      appeared(component.element);
    } else {
      vanished(component.element);
    }
  }
  if (changed.length) holdBack();
}

/** Shows an element that belongs to no component, and keeps taps and keys from everything below it. */
export function coverScreen(layer: 'mask' | 'message', element: HTMLElement): Release {
  const plane = addPlane(layer);
  plane.classList.add('ui-shown', 'ui-modal');
  plane.append(element);
  holdBack();
  return () => {
    plane.remove();
    holdBack();
  };
}

/** Leaves taps and keys to the topmost modal plane and to what lies over it. */
function holdBack(): void {
  const shown = [...document.querySelectorAll<HTMLElement>('.ui-root, .ui-shown')];
  const top = shown.findLastIndex((plane) => plane.classList.contains('ui-modal'));
  shown.forEach((plane, index) => {
    plane.inert = index < top;
  });
  moveFocus();
  const modal = shown[top];
  if (modal && !modal.contains(document.activeElement)) {
    modal.querySelector<HTMLElement>(':scope > [tabindex]')?.focus({ preventScroll: true });
  }
}
