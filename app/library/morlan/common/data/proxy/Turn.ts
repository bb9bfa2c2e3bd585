import type { RowChange, RowSource } from 'framework/data/DataProxy';

interface Part {
  table: string;
  /** By the keys of their rows: the last change of a row counts. */
  changes: Map<unknown, RowChange>;
}

/** Changes that belong together: all of them are written, or none. */
export class Turn {
  readonly #parts = new Map<RowSource, Part>();
  /** Called once the turn is written or waits. */
  end!: () => void;
  readonly ended = new Promise<void>((resolve) => {
    this.end = resolve;
  });

  get parts(): ReadonlyMap<RowSource, Readonly<Part>> {
    return this.#parts;
  }

  get tables(): string[] {
    return [...new Set(Array.from(this.#parts.values(), ({ table }) => table))];
  }

  get isEmpty(): boolean {
    return !this.#parts.size;
  }

  has(source: RowSource): boolean {
    return this.#parts.has(source);
  }

  add(source: RowSource, table: string, changes: Iterable<RowChange>): void {
    const part = this.#parts.get(source) ?? { table, changes: new Map() };
    this.#parts.set(source, part);
    for (const change of changes) part.changes.set(change.key, change);
  }

  /** Takes in an earlier turn. Of a row that both change, its own change stays. */
  include(earlier: Turn): void {
    for (const [source, { table, changes }] of earlier.parts) {
      const own = this.#parts.get(source)?.changes;
      this.add(source, table, own ? [...changes.values()].filter(({ key }) => !own.has(key)) : changes.values());
    }
  }

  /** Whether both change the same row. */
  meets(other: Turn): boolean {
    for (const [source, { changes }] of this.#parts) {
      const others = other.parts.get(source)?.changes;
      if (!others) continue;
      const [fewer, more] = changes.size < others.size ? [changes, others] : [others, changes];
      for (const key of fewer.keys()) if (more.has(key)) return true;
    }
    return false;
  }

  /** Forgets what was to be written to this table. */
  leaveOut(table: string): void {
    for (const [source, part] of this.#parts) if (part.table === table) this.#parts.delete(source);
  }

  /** Forgets the rows that a later turn has written. */
  forget(later: Turn): void {
    for (const [source, { changes }] of later.parts) {
      const own = this.#parts.get(source)?.changes;
      for (const key of changes.keys()) own?.delete(key);
      if (own && !own.size) this.#parts.delete(source);
    }
  }
}
