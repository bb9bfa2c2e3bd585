/** What was worked out from a store, and is again only when the store has changed or is another one. */
export class Derived<Source extends { readonly revision: number }, Result> {
  /** As it was worked out last. */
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
