import type { DataRecord } from 'framework/data/DataRecord';
import type { Values } from 'framework/data/fields';
import type { Release } from 'framework/events/Observable';

/**
 * What rules fill in on other records while a form is being sent. Until the release none of it is stored: it stays only
 * if the form goes.
 */
export class PostFill {
  readonly #records: readonly DataRecord[];
  readonly #releases: readonly Release[];
  /** For each record, the fields that the rules have changed with the values they had, and what it held then. */
  #changes: readonly { before: Map<string, unknown>; filledIn: Values }[] | undefined;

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
    this.#changes ??= this.#records.map((record) => ({ before: record.changes(), filledIn: { ...record.data } }));
  }

  /** Whatever has been written over it since, such as new details of an order, gives way. */
  redo(): void {
    for (const [index, record] of this.#records.entries()) {
      const { before, filledIn } = this.#changes![index]!;
      record.set(Object.fromEntries([...before.keys()].map((name) => [name, filledIn[name]])));
    }
  }

  /** What the server or others have written over it since stays. */
  undo(): void {
    this.end();
    for (const [index, record] of this.#records.entries()) {
      const { before, filledIn } = this.#changes![index]!;
      record.set(Object.fromEntries([...before].filter(([name]) => record.get(name) === filledIn[name])));
    }
  }

  release(): void {
    for (const release of this.#releases) release();
  }
}
