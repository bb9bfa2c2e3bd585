import type { DataRecord } from 'framework/data/DataRecord';
import type { Release } from 'framework/events/Observable';

/**
 * What rules fill in on other records while a form is being sent. Until the release none of it is stored: it stays only
 * if the form goes.
 */
export class PostFill {
  readonly #records: readonly DataRecord[];
  readonly #releases: readonly Release[];
  /** What the rules have changed, each with the value it had. */
  #changes: readonly Map<string, unknown>[] | undefined;

  constructor(records: Iterable<DataRecord>) {
    this.#records = [...new Set(records)];
    for (const record of this.#records) {
      // One that no store has was made for the rules alone.
      if (!record.stores.length) continue;
      record.save();
      record.commit();
    }
    this.#releases = this.#records.map((record) => record.freeze());
  }

  /** The rules have run: what changes from now on is not their work. */
  end(): void {
    this.#changes ??= this.#records.map((record) => record.changes());
  }

  undo(): void {
    this.end();
    for (const [index, record] of this.#records.entries()) record.set(Object.fromEntries(this.#changes![index]!));
  }

  release(): void {
    for (const release of this.#releases) release();
  }
}
