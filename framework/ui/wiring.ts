import { type ListenOptions, Observable, type Release } from 'framework/events/Observable';
import type { Component } from './Component';
import { WATCHED, watch } from './frames';
import { findAll } from './registry';
import { matches, parseSelector, type Selector } from './selector';

export interface WireOptions extends ListenOptions {
  /** Names in log lines whose handler it is. */
  owner?: string;
}

/** Leads from one component to one handler, so that a delay or a burst is the component's own. */
class Line extends Observable {
  readonly #owner: string;

  constructor(owner: string) {
    super();
    this.#owner = owner;
  }

  override get className(): string {
    return this.#owner;
  }
}

/** A handler of an event, for all components that a selector means. */
class Wire {
  readonly selector: Selector;
  readonly isLast: boolean;
  readonly #event: string;
  readonly #handler: (...payload: any[]) => unknown;
  readonly #options: WireOptions;
  readonly #lines = new WeakMap<Component, Line>();
  #isCut = false;

  constructor(selector: string, event: string, handler: (...payload: any[]) => unknown, options: WireOptions) {
    this.selector = parseSelector(selector);
    this.isLast = !!options.last;
    this.#event = event;
    this.#handler = handler;
    this.#options = { owner: selector, ...options };
  }

  deliver(component: Component, payload: readonly unknown[]): void {
    const line = this.#lines.get(component) ?? this.#connect(component);
    line.fire(this.#event, ...payload);
  }

  /** Calls that are still delayed are not made. */
  cut(): void {
    this.#isCut = true;
  }

  #connect(component: Component): Line {
    const line = new Line(this.#options.owner!);
    this.#lines.set(component, line);
    const isOver = () => this.#isCut || (component.isDestroyed && this.#event !== 'destroy');
    line.on(this.#event, (...payload) => (isOver() ? undefined : this.#handler(...payload)), this.#options);
    return line;
  }
}

const wires = new Map<string, readonly Wire[]>();

/**
 * Handles an event of every component that the selector means, those created later included. Such handlers run after
 * the component's own listeners, and have the same options, each component for itself.
 */
export function wire(
  selector: string,
  event: string,
  handler: (...payload: any[]) => unknown,
  options: WireOptions = {},
): Release {
  const added = new Wire(selector, event, handler, options);
  const all = [...(wires.get(event) ?? []), added];
  wires.set(
    event,
    all.toSorted((one, other) => Number(one.isLast) - Number(other.isLast)),
  );
  if (WATCHED.includes(event)) for (const component of findAll(selector)) watch(component, event);
  return () => {
    added.cut();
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

/** Brings an event of a component to the handlers wired to it. */
export function deliver(component: Component, event: string, payload: readonly unknown[]): void {
  for (const one of wires.get(event) ?? []) {
    if (matches(component, one.selector)) one.deliver(component, payload);
  }
}
