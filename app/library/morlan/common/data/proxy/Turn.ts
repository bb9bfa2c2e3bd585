import type { RowChange, RowSource } from 'framework/data/DataProxy';

interface Part {
  table: string;
  /** By the keys of their rows: the last change of a row counts. */
  changes: Map<unknown, RowChange>;
}

/** Changes are numbered as they come: of two for one row the later counts, whichever turn it is in. */
const numbers = new WeakMap<RowChange, number>();
let lastNumber = 0;

const isLater = (change: RowChange, other: RowChange) => numbers.get(change)! > numbers.get(other)!;

/** Changes that belong together: all of them are written, or none. */
export class Turn {
  /** The database couldn't take it, or a part of it, the last time. */
  hasFailed = false;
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
    for (const change of changes) {
      if (!numbers.has(change)) numbers.set(change, ++lastNumber);
      const present = part.changes.get(change.key);
      if (!present || isLater(change, present)) part.changes.set(change.key, change);
    }
  }

  /** Takes in another turn. */
  include(other: Turn): void {
    this.hasFailed ||= other.hasFailed;
    for (const [source, { table, changes }] of other.parts) this.add(source, table, changes.values());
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

  /** Whether the other has a later change of the same row. */
  isBehind(other: Turn): boolean {
    for (const [source, { changes }] of this.#parts) {
      const others = other.parts.get(source)?.changes;
      for (const [key, change] of others ? changes : []) {
        const match = others!.get(key);
        if (match && isLater(match, change)) return true;
      }
    }
    return false;
  }

  /** Forgets what was to be written to this table. */
  leaveOut(table: string): void {
    for (const [source, part] of this.#parts) if (part.table === table) this.#parts.delete(source);
  }

  /** Forgets the changes of rows that a written turn has changed as well, unless they come later. */
  forget(written: Turn): void {
    for (const [source, { changes }] of written.parts) {
      const own = this.#parts.get(source)?.changes;
      if (!own) continue;
      for (const [key, change] of changes) {
        const present = own.get(key);
        if (present && !isLater(present, change)) own.delete(key);
      }
      if (!own.size) this.#parts.delete(source);
    }
  }
}
