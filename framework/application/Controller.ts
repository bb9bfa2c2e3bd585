import { Observable, type Release } from 'framework/events/Observable';
import type { Component } from 'framework/ui/Component';
import type { Selected, Selecting } from 'framework/ui/ids';
import { find, findAll } from 'framework/ui/registry';
import { wire } from 'framework/ui/wiring';

/** Names a component that may not exist yet: calling it gives the first one there is, `all` gives all of them. */
export interface Reference<C extends Component = Component> {
  (): C | undefined;
  all(): C[];
  readonly selector: string;
}

/**
 * Drives screens: it names their components and handles their events, whether or not they exist yet. A
 * subclass overrides `init`, calls the base's first, and so adds to what the base handles.
 */
export abstract class Controller extends Observable {
  /** The start step: subscribes to the application, to stores and to components. */
  init(): void {}

  /** The launch step, once every controller has started. */
  launch(): void {}

  protected reference<S extends string>(selector: Selecting<S>): Reference<Selected<S>> {
    return Object.assign(() => find(selector), { all: () => findAll(selector), selector });
  }

  /** Handles an event of every component that the reference means, now and later. */
  protected control<C extends Component, K extends keyof C['events'] & string>(
    target: Reference<C>,
    event: K,
    handler: (...payload: Extract<C['events'][K], any[]>) => unknown,
  ): Release {
    return wire(target.selector, event, handler, this.className);
  }
}
