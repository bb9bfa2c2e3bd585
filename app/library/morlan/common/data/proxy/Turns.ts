import { Logger } from 'Morlan/mobile/common/Logger';
import type { RowChange, RowSource } from 'framework/data/DataProxy';
import { type IDBPDatabase, unwrap } from 'idb';
import { attempt, logFailure } from 'platform/log';
import { Turn } from './Turn';
import { transact } from './transact';

type Connection = IDBPDatabase | Promise<IDBPDatabase>;

/** A turn that failed is tried again after so many milliseconds. */
const RETRY_DELAY = 60_000;

interface Write {
  transaction: IDBTransaction;
  /** It was committed, and can't be taken back. */
  isFinal: boolean;
}

/**
 * Writes what is due in the tables of one database. Whatever becomes due up to the first `await` is one turn and gets
 * one transaction. A turn that fails waits as a whole. A later one that changes one of its rows is written together
 * with it, any other one without it.
 */
export class Turns {
  readonly #connect: () => Connection;
  /** The turn that changes join. */
  #open: Turn | undefined;
  /** What the database gets next: the open turn, and those that are tried again. */
  readonly #due = new Set<Turn>();
  readonly #underWay = new Map<Turn, Write>();
  /** What failed. */
  readonly #waiting = new Set<Turn>();
  /** Changes that no table takes as they are, each with what must not be erased before they are stored. */
  readonly #unwritable = new Set<Turn>();

  constructor(connect: () => Connection) {
    this.#connect = connect;
  }

  /** Lets changes join the open turn. */
  add(source: RowSource, table: string, changes: readonly RowChange[]): void {
    if (!changes.length) return;
    this.#open ??= this.#begin();
    this.#open.add(source, table, changes);
  }

  /** Tries again what failed of this source, and gives whether everything that came from it is stored then. */
  async sync(source: RowSource): Promise<boolean> {
    for (const turn of this.#waiting) if (turn.has(source)) this.#tryAgain(turn);
    const turns = [...this.#underWay.keys(), ...this.#due].filter((turn) => turn.has(source));
    await Promise.all(turns.map(({ ended }) => ended));
    return ![...this.#waiting, ...this.#unwritable].some((turn) => turn.has(source));
  }

  /** Nothing that was changed so far is written to this table any more: it is about to be emptied. */
  forget(table: string): void {
    const groups = [this.#due, this.#waiting, this.#unwritable];
    for (const turn of [...groups.flatMap((group) => [...group]), ...this.#underWay.keys()]) turn.leaveOut(table);
    for (const group of [this.#waiting, this.#unwritable]) {
      for (const turn of group) if (turn.isEmpty) group.delete(turn);
    }
  }

  /** Ends the open turn: when this returns, the database has all that was due. Gives whether it is at work. */
  handOver(database: IDBPDatabase): boolean {
    const turn = this.#open;
    this.#open = undefined;
    if (turn) {
      this.#due.delete(turn);
      for (const earlier of [this.#due, this.#waiting, this.#unwritable]) takeIn(turn, earlier);
      this.#due.add(turn);
    }
    const due = [...this.#due];
    this.#due.clear();
    for (const each of due) this.#write(each, unwrap(database));
    return this.#underWay.size > 0;
  }

  #begin(): Turn {
    if (!this.#due.size) queueMicrotask(() => this.#end());
    const turn = new Turn();
    this.#due.add(turn);
    return turn;
  }

  async #end(): Promise<void> {
    if (!this.#due.size) return;
    try {
      const connection = this.#connect();
      this.handOver(connection instanceof Promise ? await connection : connection);
    } catch (failure) {
      this.#failAll(failure);
    }
  }

  /** Without a database everything waits together: one more try a minute, and one line in the log. */
  #failAll(failure: unknown): void {
    const all = new Turn();
    // The open turn has the latest changes.
    for (const turn of [this.#open ?? all, ...this.#due, ...this.#waiting]) {
      all.include(turn);
      turn.end();
    }
    this.#open = undefined;
    this.#due.clear();
    this.#waiting.clear();
    this.#fail(all, failure);
  }

  #tryAgain(turn: Turn): void {
    if (this.#waiting.delete(turn)) this.#begin().include(turn);
  }

  async #write(turn: Turn, database: IDBDatabase): Promise<void> {
    if (turn.isEmpty) {
      turn.end();
      return;
    }
    const left = new Turn();
    try {
      await transact(database, turn.tables, (transaction) => {
        putRows(turn, transaction, left);
        // What builds on a write that is under way has to fail with it, so it is committed after that one: by the
        // database, where the page is still there then.
        const isFinal = document.hidden || ![...this.#underWay.keys()].some((earlier) => earlier.meets(turn));
        if (isFinal) transaction.commit();
        this.#underWay.set(turn, { transaction, isFinal });
      });
    } catch (failure) {
      this.#underWay.delete(turn);
      this.#fail(turn, failure);
      return;
    }
    this.#underWay.delete(turn);
    this.#release(turn);
    if (!left.isEmpty) this.#unwritable.add(left);
    for (const [source, { changes }] of turn.parts) {
      const others = left.parts.get(source)?.changes;
      const stored = [...changes.values()].filter(({ key }) => !others?.has(key));
      attempt(`${source.className}.stored`, () => source.stored?.(stored));
    }
    turn.end();
  }

  #fail(turn: Turn, failure: unknown): void {
    // One that was cut off because of an earlier one joins it, without another line.
    if (!takeIn(turn, this.#waiting)) {
      const names = Array.from(turn.parts.keys(), ({ className }) => className).join(', ');
      logFailure(`Not stored yet: changes of ${names}`, failure);
    }
    this.#waiting.add(turn);
    setTimeout(() => this.#tryAgain(turn), RETRY_DELAY);
    for (const [later, { transaction, isFinal }] of this.#underWay) {
      if (!isFinal && later.meets(turn)) attempt('Turns.abort', () => transaction.abort());
    }
    turn.end();
  }

  /** Goes on with what began to wait while this turn was writing one of its rows. */
  #release(turn: Turn): void {
    for (const group of [this.#waiting, this.#unwritable]) {
      for (const earlier of group) {
        if (!earlier.meets(turn)) continue;
        group.delete(earlier);
        earlier.forget(turn);
        if (!earlier.isEmpty) this.#begin().include(earlier);
      }
    }
  }
}

/** Makes those that change one of its rows part of the turn. Gives whether there was one. */
function takeIn(turn: Turn, earlier: Set<Turn>): boolean {
  const met = [...earlier].filter((other) => other.meets(turn));
  for (const other of met) {
    earlier.delete(other);
    turn.include(other);
    turn.ended.then(other.end);
  }
  return met.length > 0;
}

/**
 * Adds to `left` what no table takes, and with it what other sources erase: that may be the only copy of it. The rest
 * is written.
 */
function putRows(turn: Turn, transaction: IDBTransaction, left: Turn): void {
  const removals: [source: RowSource, table: string, change: RowChange][] = [];
  for (const [source, { table, changes }] of turn.parts) {
    for (const change of changes.values()) {
      try {
        const row = change.take();
        if (row) transaction.objectStore(table).put(row);
        else removals.push([source, table, change]);
      } catch (failure) {
        Logger.error(`Error Adding: ${failure} (${source.className})`);
        left.add(source, table, [change]);
      }
    }
  }
  const incomplete = [...left.parts.keys()];
  for (const [source, table, change] of removals) {
    if (incomplete.some((other) => other !== source)) left.add(source, table, [change]);
    else erase(transaction.objectStore(table), change.key);
  }
}

function erase(table: IDBObjectStore, key: unknown): void {
  try {
    table.delete(key as IDBValidKey);
  } catch {
    // No row can have such a key.
  }
}
