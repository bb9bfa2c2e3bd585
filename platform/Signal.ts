import { attempt } from './log';

/** Removes the listener that it was returned for. Calling it again does nothing. */
export type Release = () => void;

/** Adds a listener to one event of a facility. */
export type Listen<Payload extends unknown[] = []> = (listener: (...payload: Payload) => unknown) => Release;

interface Entry<Payload extends unknown[]> {
  listener: (...payload: Payload) => unknown;
}

/** One event of a facility. Listeners run in the order they came; one that fails is logged and the next one runs. */
export class Signal<Payload extends unknown[] = []> {
  readonly #name: string;
  readonly #entries = new Set<Entry<Payload>>();
  #attach: (() => void) | undefined;

  /** `attach` runs when the first listener comes: the moment to listen to the browser. */
  constructor(name: string, attach?: () => void) {
    this.#name = name;
    this.#attach = attach;
  }

  readonly listen: Listen<Payload> = (listener) => {
    const attach = this.#attach;
    this.#attach = undefined;
    attach?.();
    const entry = { listener };
    this.#entries.add(entry);
    return () => this.#entries.delete(entry);
  };

  fire(...payload: Payload): void {
    for (const entry of [...this.#entries]) {
      if (this.#entries.has(entry)) attempt(this.#name, () => entry.listener(...payload));
    }
  }
}

/** Passes on an event of the browser each time `applies` returns true. */
export function browserEvent(name: string, target: EventTarget, type: string, applies = () => true): Listen {
  const signal: Signal = new Signal(name, () =>
    target.addEventListener(type, () => {
      if (applies()) signal.fire();
    }),
  );
  return signal.listen;
}

/** An event that comes once. Who listens later is called at once. */
export class Milestone {
  readonly #name: string;
  readonly #waiting = new Set<Entry<[]>>();
  #reached = false;

  constructor(name: string) {
    this.#name = name;
  }

  readonly listen: Listen = (listener) => {
    const entry = { listener };
    if (this.#reached) attempt(this.#name, listener);
    else this.#waiting.add(entry);
    return () => this.#waiting.delete(entry);
  };

  reach(): void {
    // Listeners that are added during the loop are called by it too, after the others.
    for (const { listener } of this.#waiting) attempt(this.#name, listener);
    this.#waiting.clear();
    this.#reached = true;
  }
}
