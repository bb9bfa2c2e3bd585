import { log } from 'platform/log';
import type { Component } from './Component';
import type { Selected, Selecting } from './ids';
import { matches, parseSelector } from './selector';

/** Every living component, by the names it is looked up by. Those in no container at the moment are here too. */
const byId = new Map<string, Component>();
const byItemId = new Map<string, Set<Component>>();
const byElement = new WeakMap<Element, Component>();
const all = new Set<Component>();

export function enter(component: Component): void {
  const { id, itemId, element } = component;
  all.add(component);
  byElement.set(element, component);
  if (id) {
    if (byId.has(id)) log('WARN', `Two components have the id ${id}; the newer one is found by it.`);
    byId.set(id, component);
  }
  if (itemId) {
    const others = byItemId.get(itemId);
    if (others) others.add(component);
    else byItemId.set(itemId, new Set([component]));
  }
}

export function leave(component: Component): void {
  const { id, itemId } = component;
  all.delete(component);
  if (id && byId.get(id) === component) byId.delete(id);
  if (itemId) byItemId.get(itemId)?.delete(component);
}

/**
 * The component with this id, whether or not it is in a container. For ids that come from data, such as a configured
 * form: of those that the code names, `find` knows the type.
 */
export function findById(id: string): Component | undefined {
  return byId.get(id);
}

/** The component that an element belongs to: its own, or the nearest one around it. */
export function componentOf(element: Element | null): Component | undefined {
  for (let current = element; current; current = current.parentElement) {
    const component = byElement.get(current);
    if (component) return component;
  }
  return undefined;
}

/** Every component that the selector means, oldest first; see `parseSelector` for its form. */
export function findAll<S extends string>(selector: Selecting<S>): Selected<S>[] {
  const steps = parseSelector(selector);
  const { id } = steps.at(-1)!;
  const candidates = id === undefined ? all : new Set([...(byItemId.get(id) ?? [])]);
  const named = id === undefined ? undefined : byId.get(id);
  const found = named ? [named, ...candidates] : [...candidates];
  return [...new Set(found)].filter((component) => matches(component, steps)) as Selected<S>[];
}

/** The first component that the selector means, or nothing while there is none. */
export function find<S extends string>(selector: Selecting<S>): Selected<S> | undefined {
  return findAll(selector)[0];
}
