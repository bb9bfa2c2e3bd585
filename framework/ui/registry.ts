import { log } from 'platform/log';
import type { Component } from './Component';
import type { Selected, Selecting } from './ids';
import { matches, parseSelector, type Selector } from './selector';

type Index = Map<string, Set<Component>>;

/** Every living component, oldest first, with its number. Those that belong to nobody at the moment are here too. */
const all = new Map<Component, number>();
const byId: Index = new Map();
const byItemId: Index = new Map();
const byElement = new WeakMap<Element, Component>();
let count = 0;

function put(index: Index, key: string, component: Component): void {
  const others = index.get(key);
  if (others) others.add(component);
  else index.set(key, new Set([component]));
}

function drop(index: Index, key: string, component: Component): void {
  const others = index.get(key);
  if (others?.delete(component) && !others.size) index.delete(key);
}

export function enter(component: Component): void {
  const { id, itemId, element } = component;
  all.set(component, ++count);
  byElement.set(element, component);
  if (id) {
    if (byId.has(id)) log('WARN', `Two components have the id ${id}; the newer one is found by it.`);
    put(byId, id, component);
  }
  if (itemId) put(byItemId, itemId, component);
}

export function leave(component: Component): void {
  const { id, itemId } = component;
  all.delete(component);
  if (id) drop(byId, id, component);
  if (itemId) drop(byItemId, itemId, component);
}

/** Starts to note which components are made, and gives those that still live. */
export function watchBirths(): () => Component[] {
  const before = count;
  return () => [...all].filter(([, number]) => number > before).map(([component]) => component);
}

/**
 * The component with this id, whether or not it is in a container. For ids that come from data, such as a configured
 * form: of those that the code names, `find` knows the type.
 */
export function findById(id: string): Component | undefined {
  return [...(byId.get(id) ?? [])].at(-1);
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
  const candidates = id === undefined ? all.keys() : withId(id);
  return [...candidates].filter((component) => matches(component, steps)) as Selected<S>[];
}

/** What has this id or item id, the former first. */
function withId(id: string): Set<Component> {
  const named = findById(id);
  return new Set([...(named ? [named] : []), ...(byItemId.get(id) ?? [])]);
}

/** The first component that the selector means, or nothing while there is none. */
export function find<S extends string>(selector: Selecting<S>): Selected<S> | undefined {
  return findAll(selector)[0];
}

/** The first part of a component, at any depth, that the selector means. */
export function findInside(owner: Component, selector: string): Component | undefined {
  const steps = parseSelector(selector);
  const { id } = steps.at(-1)!;
  if (id === undefined) return search(owner, steps);
  const found = [...withId(id)].filter(
    (component) => component !== owner && owner.contains(component) && matches(component, steps),
  );
  return found.length > 1 ? search(owner, steps) : found[0];
}

function search(owner: Component, steps: Selector): Component | undefined {
  for (const part of owner.parts) {
    const found = matches(part, steps) ? part : search(part, steps);
    if (found) return found;
  }
  return undefined;
}
