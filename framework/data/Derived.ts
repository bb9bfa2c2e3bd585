/** Caches a value that is computed from a store until the store changes. */
export class Derived<Source extends { readonly revision: number }, Result> {
  /** The cached value, even if the store has changed since. */
  last: Result | undefined;
  readonly #derive: (source: Source) => Result;
  #source: Source | undefined;
  #revision = -1;

  constructor(derive: (source: Source) => Result) {
    this.#derive = derive;
  }

  of(source: Source): Result {
    const { revision } = source;
    if (source !== this.#source || revision !== this.#revision) {
      this.last = this.#derive(source);
      this.#source = source;
      this.#revision = revision;
    }
    return this.last as Result;
  }
}
