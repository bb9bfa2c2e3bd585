import { zipSync } from 'fflate';
import { type PickListEntry, samplePickLists } from './samplePickLists.ts';

const toFile = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));

/** The lists from which forms offer codes. Clients get all of them as one package. */
export class PickLists {
  version = 1;
  readonly #lists = new Map(Object.entries(samplePickLists));

  /** Adds a list, or replaces the one of that name. Clients fetch all lists again. */
  put(name: string, entries: PickListEntry[]): void {
    this.#lists.set(name, entries);
    this.version++;
  }

  /** A zip file. */
  get package(): Buffer {
    const files = Array.from(this.#lists, ([name, entries]) => [`${name}.json`, toFile(entries)] as const);
    const manifest = toFile({ Manifest: { PicklistVersion: this.version } });
    return Buffer.from(zipSync({ ...Object.fromEntries(files), 'manifest.json': manifest }));
  }
}
