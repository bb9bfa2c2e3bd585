import type { Release } from 'framework/events/Observable';
import { attempt } from 'platform/log';
import type { Component } from './Component';
import { WATCHED, watch } from './frames';
import { findAll } from './registry';
import { matches, parseSelector, type Selector } from './selector';

/** A handler of an event, for all components that a selector means. */
interface Wire {
  selector: Selector;
  handler: (...payload: any[]) => unknown;
  /** Names in log lines whose handler it is. */
  owner: string;
  isCut: boolean;
}

const wires = new Map<string, readonly Wire[]>();

/**
 * Handles an event of every component that the selector means, those created later included. Such handlers run after
 * the component's own listeners.
 */
export function wire(selector: string, event: string, handler: Wire['handler'], owner = selector): Release {
  const added: Wire = { selector: parseSelector(selector), handler, owner, isCut: false };
  wires.set(event, [...(wires.get(event) ?? []), added]);
  if (WATCHED.includes(event)) for (const component of findAll(selector)) watch(component, event);
  return () => {
    added.isCut = true;
    wires.set(
      event,
      wires.get(event)!.filter((other) => other !== added),
    );
  };
}

/** Is there a handler for this event of this component? */
export function isWired(component: Component, event: string): boolean {
  return !!wires.get(event)?.some(({ selector }) => matches(component, selector));
}

/** Brings an event of a component to the handlers wired to it, until one of them ends the component. */
export function deliver(component: Component, event: string, payload: readonly unknown[]): void {
  for (const one of wires.get(event) ?? []) {
    if (component.isDestroyed && event !== 'destroy') return;
    if (one.isCut || !matches(component, one.selector)) continue;
    attempt(`${one.owner}.${event}`, () => one.handler(...payload));
  }
}
