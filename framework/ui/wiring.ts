import type { Release } from 'framework/events/Observable';
import { attempt } from 'platform/log';
import type { Component } from './Component';
import { WATCHED, watch } from './frames';
import { findAll } from './registry';
import { matches, parseSelector, type Selector } from './selector';

interface Wire {
  selector: Selector;
  handler: (...payload: any[]) => unknown;
  owner: string;
}

const wires = new Map<string, Wire[]>();

/**
 * Handles an event of every component that the selector means, those created later included. Such
 * handlers run after the component's own listeners.
 */
export function wire(
  selector: string,
  event: string,
  handler: (...payload: any[]) => unknown,
  owner = selector,
): Release {
  const entry: Wire = { selector: parseSelector(selector), handler, owner };
  wires.set(event, [...(wires.get(event) ?? []), entry]);
  if (WATCHED.includes(event)) for (const component of findAll(selector)) watch(component, event);
  return () =>
    wires.set(
      event,
      wires.get(event)!.filter((other) => other !== entry),
    );
}

/** Is there a handler for this event of this component? */
export function isWired(component: Component, event: string): boolean {
  return !!wires.get(event)?.some((entry) => matches(component, entry.selector));
}

/** Brings an event of a component to the handlers wired to it. */
export function deliver(component: Component, event: string, payload: readonly unknown[]): void {
  for (const { selector, handler, owner } of wires.get(event) ?? []) {
    if (matches(component, selector)) attempt(`${owner}.${event}`, () => handler(...payload));
  }
}
