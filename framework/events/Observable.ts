import { attempt } from 'platform/log';

/** Event names, each with the values it carries. A class declares its own as a type alias, not an interface. */
export type EventMap = { [name: string]: any[] };

/** Ends what it was given for: a subscription, a hold. Calling it again does nothing. */
export type Release = () => void;

interface ListenOptions {
  /** The listener leaves after its first call. */
  once?: boolean;
  /** The call comes after those of all listeners without this option. */
  last?: boolean;
}

interface Entry extends ListenOptions {
  listener: (...payload: any[]) => unknown;
  removed: boolean;
}

/**
 * Something that others listen to. Listeners run synchronously, in the order they subscribed; one that
 * fails is logged and the next one runs. A listener that subscribes or leaves during a call changes
 * the next call, except that one which has left is not called any more.
 */
export abstract class Observable {
  /** Names the events of the class and what each carries. For the compiler only: a subclass declares it anew, wider. */
  declare readonly events: EventMap;

  /** Lists are replaced, never changed, so that a running call keeps its own. */
  #entries: Map<string, readonly Entry[]> | undefined;
  #isSilent = false;

  on<K extends keyof this['events'] & string>(
    name: K,
    listener: (...payload: this['events'][K]) => unknown,
    options: ListenOptions = {},
  ): Release {
    const entry: Entry = { ...options, listener, removed: false };
    this.#entries ??= new Map();
    const present = this.#entries.get(name) ?? [];
    const firstLast = entry.last ? -1 : present.findIndex((other) => other.last);
    this.#entries.set(name, firstLast < 0 ? [...present, entry] : present.toSpliced(firstLast, 0, entry));
    this.afterListen(name);
    return () => this.#remove(name, entry);
  }

  once<K extends keyof this['events'] & string>(
    name: K,
    listener: (...payload: this['events'][K]) => unknown,
    options: ListenOptions = {},
  ): Release {
    return this.on(name, listener, { ...options, once: true });
  }

  fire<K extends keyof this['events'] & string>(name: K, ...payload: this['events'][K]): void {
    if (this.#isSilent) return;
    for (const entry of this.#entries?.get(name) ?? []) {
      if (entry.removed) continue;
      if (entry.once) this.#remove(name, entry);
      this.#call(name, entry, payload);
    }
    this.afterDispatch(name, payload);
  }

  /** Calls only those listeners that wait for their one call. */
  protected fireOnce<K extends keyof this['events'] & string>(name: K, ...payload: this['events'][K]): void {
    for (const entry of this.#entries?.get(name) ?? []) {
      if (!entry.once || entry.removed) continue;
      this.#remove(name, entry);
      this.#call(name, entry, payload);
    }
  }

  /** Nobody hears of what the change does to it. */
  silently(change: () => void): void {
    const wasSilent = this.#isSilent;
    this.#isSilent = true;
    try {
      change();
    } finally {
      this.#isSilent = wasSilent;
    }
  }

  clearListeners(): void {
    for (const [name, entries] of this.#entries ?? []) {
      for (const entry of entries) this.#remove(name, entry);
    }
  }

  /** Names it in log lines. */
  get className(): string {
    return this.constructor.name;
  }

  /** For a subclass that has to find out what it reports: somebody listens from now on. */
  protected afterListen(_name: string): void {}

  /** For a subclass whose events reach more than its listeners. */
  protected afterDispatch(_name: string, _payload: readonly unknown[]): void {}

  #call(name: string, entry: Entry, payload: readonly unknown[]): void {
    attempt(`${this.className}.${name}`, () => entry.listener(...payload));
  }

  #remove(name: string, entry: Entry): void {
    if (entry.removed) return;
    entry.removed = true;
    const rest = this.#entries!.get(name)!.filter((other) => other !== entry);
    if (rest.length) this.#entries!.set(name, rest);
    else this.#entries!.delete(name);
  }
}
