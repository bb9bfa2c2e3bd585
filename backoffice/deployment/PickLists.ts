import { hash } from 'node:crypto';
import { zipSync } from 'fflate';
import { type PickListEntry, samplePickLists } from './samplePickLists.ts';

const toFile = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));

/** The lists from which forms offer codes. Clients get all of them as one package. */
export class PickLists {
  readonly #lists = new Map(Object.entries(samplePickLists));

  /** Another one with every change, so that clients fetch all lists again. */
  get version(): string {
    return hash('sha256', JSON.stringify([...this.#lists])).slice(0, 8);
  }

  /** Adds a list, or replaces the one of that name. */
  put(name: string, entries: PickListEntry[]): void {
    this.#lists.set(name, entries);
  }

  /** A zip file. */
  get package(): Buffer {
    const files = Array.from(this.#lists, ([name, entries]) => [`${name}.json`, toFile(entries)] as const);
    const manifest = toFile({ Manifest: { PicklistVersion: this.version } });
    return Buffer.from(zipSync({ ...Object.fromEntries(files), 'manifest.json': manifest }));
  }
}
