import type { Component } from './Component';

/** What lies over the main pane, from below. Message boxes lie over all of it, in the browser's own top layer. */
const LAYERS = ['banner', 'panel', 'mask', 'lock'] as const;
export type Layer = (typeof LAYERS)[number];

const elements = new Map<Layer, HTMLElement>();
const floating = new Set<Component>();

/** The element of a layer; it covers the screen and lets taps through where nothing stands in it. */
export function layerElement(layer: Layer): HTMLElement {
  if (!elements.size) {
    for (const name of LAYERS) {
      const element = document.createElement('div');
      element.className = `ui-layer ui-layer-${name}`;
      elements.set(name, element);
    }
    document.body.append(...elements.values());
  }
  return elements.get(layer)!;
}

/** Brings a component to its layer, where it shows for as long as the container it belongs to does. */
export function float(component: Component): void {
  floating.add(component);
  const layer = layerElement(component.layer!);
  if (component.element.parentElement !== layer) layer.append(component.element);
  followParents();
}

export function sink(component: Component): void {
  floating.delete(component);
}

/** To be called when something was hidden or shown: what floats over a hidden container hides with it. */
export function followParents(): void {
  for (const component of floating) {
    component.element.classList.toggle('ui-left-behind', !component.parent?.isVisible);
  }
}
