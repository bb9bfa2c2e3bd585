import { app } from 'Mobile/app';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { RowChange, RowSource } from 'framework/data/DataProxy';
import { type IDBPDatabase, unwrap } from 'idb';
import { attempt, logFailure } from 'platform/log';
import { Turn } from './Turn';
import { transact } from './transact';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** False: the device can't store something. True: it has room again, and nothing that failed is left to store. */
    allStored: [isStored: boolean];
  }
}

type Connection = IDBPDatabase | Promise<IDBPDatabase>;

/** A turn that failed is tried again after so many milliseconds. */
const RETRY_DELAY = 60_000;

interface Write {
  transaction: IDBTransaction;
  /** It was committed, and can't be taken back. */
  isFinal: boolean;
}

/** The databases that could not take something, until they have all of it. */
const behind = new Set<Turns>();

/** For who comes too late for the event `allStored`. */
export const isAllStored = () => !behind.size;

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
  /** Rows were put since the last failure. That one was erased says nothing: a full database still does that. */
  #hasRoom = false;
  /** The changes whose sources have been told that they aren't stored. */
  readonly #told = new WeakSet<RowChange>();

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
    let turns = this.#inFlight.filter((turn) => turn.has(source));
    while (turns.length) {
      await Promise.all(turns.map(({ ended }) => ended));
      // What has failed meanwhile may be on its way again, with a later turn or by itself.
      turns = this.#inFlight.filter((turn) => turn.hasFailed && turn.has(source));
    }
    return ![...this.#waiting, ...this.#unwritable].some((turn) => turn.has(source));
  }

  /** Tries everything again that failed. */
  tryAgain(): void {
    for (const turn of this.#waiting) this.#tryAgain(turn);
  }

  /** Nothing that was changed so far is written to this table any more: it is about to be emptied. */
  forget(table: string): void {
    const groups = [this.#due, this.#waiting, this.#unwritable];
    for (const turn of [...groups.flatMap((group) => [...group]), ...this.#underWay.keys()]) turn.leaveOut(table);
    for (const group of [this.#waiting, this.#unwritable]) {
      for (const turn of group) if (turn.isEmpty) group.delete(turn);
    }
  }

  /**
   * Ends the open turn: when this returns, the database has all that was due, to be written after what it was given
   * before, unless that is to be overtaken. Gives whether it is at work.
   */
  handOver(database: IDBPDatabase, overtakes = false): boolean {
    const turn = this.#open;
    this.#open = undefined;
    if (turn) {
      this.#due.delete(turn);
      for (const earlier of [this.#due, this.#waiting, this.#unwritable]) takeIn(turn, earlier);
      this.#due.add(turn);
    }
    const due = [...this.#due];
    this.#due.clear();
    for (const each of due) this.#write(each, unwrap(database), overtakes);
    return this.#underWay.size > 0;
  }

  get #inFlight(): Turn[] {
    return [...this.#underWay.keys(), ...this.#due];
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
    for (const turn of [...this.#due, ...this.#waiting]) {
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

  async #write(turn: Turn, database: IDBDatabase, overtakes: boolean): Promise<void> {
    if (turn.isEmpty) {
      turn.end();
      return;
    }
    const underWay = [...this.#underWay.keys()];
    // One that is tried again must not undo what is being written since: it writes all of that once more.
    for (const other of underWay) if (turn.isBehind(other)) turn.include(other);
    const left = new Turn();
    let hasPut = false;
    const request = (transaction: IDBTransaction) => {
      hasPut = putRows(turn, transaction, left);
      // What builds on a write that is under way has to fail with it, so it is committed after that one: by the
      // database, where the page is still there then.
      const isFinal = document.hidden || !underWay.some((earlier) => earlier.meets(turn));
      if (isFinal) transaction.commit();
      this.#underWay.set(turn, { transaction, isFinal });
    };
    try {
      await transact(database, turn.tables, request, overtakes);
    } catch (failure) {
      this.#underWay.delete(turn);
      this.#fail(turn, failure);
      return;
    }
    this.#underWay.delete(turn);
    this.#release(turn);
    left.hasFailed = true;
    if (!left.isEmpty) this.#unwritable.add(left);
    for (const [source, { changes }] of turn.parts) {
      const others = left.parts.get(source)?.changes;
      const stored = [...changes.values()].filter(({ key }) => !others?.has(key));
      attempt(`${source.className}.stored`, () => source.stored?.(stored));
    }
    this.#tellNotStored(left);
    this.#hasRoom ||= hasPut;
    const failed = [...this.#waiting, ...this.#inFlight].filter(({ hasFailed, isEmpty }) => hasFailed && !isEmpty);
    if (this.#hasRoom && !failed.length) this.#report(true);
    turn.end();
  }

  #fail(turn: Turn, failure: unknown): void {
    if (turn.isEmpty) {
      turn.end();
      return;
    }
    // One that was cut off because of an earlier one joins it, without another line.
    if (!takeIn(turn, this.#waiting)) {
      const names = Array.from(turn.parts.keys(), ({ className }) => className).join(', ');
      logFailure(`Not stored yet: changes of ${names}`, failure);
    }
    turn.hasFailed = true;
    this.#hasRoom = false;
    this.#waiting.add(turn);
    setTimeout(() => this.#tryAgain(turn), RETRY_DELAY);
    for (const [later, { transaction, isFinal }] of this.#underWay) {
      if (!isFinal && later.meets(turn)) attempt('Turns.abort', () => transaction.abort());
    }
    this.#tellNotStored(turn);
    this.#report(false);
    turn.end();
  }

  /** Goes on with what began to wait while this turn was writing one of its rows. */
  #release(turn: Turn): void {
    for (const group of [this.#waiting, this.#unwritable]) {
      for (const other of group) {
        if (!other.meets(turn)) continue;
        group.delete(other);
        other.forget(turn);
        if (!other.isEmpty) this.#begin().include(other);
      }
    }
  }

  /** However often a change is tried again, its source hears of the first time. */
  #tellNotStored(turn: Turn): void {
    for (const [source, { changes }] of turn.parts) {
      const news = [...changes.values()].filter((change) => !this.#told.has(change));
      for (const change of news) this.#told.add(change);
      if (news.length) attempt(`${source.className}.notStored`, () => source.notStored?.(news));
    }
  }

  #report(isStored: boolean): void {
    const wasStored = isAllStored();
    if (isStored) behind.delete(this);
    else behind.add(this);
    if (isAllStored() !== wasStored) app.fire('allStored', isStored);
  }
}

/** Makes those that change one of its rows part of the turn. Gives whether there was one. */
function takeIn(turn: Turn, others: Set<Turn>): boolean {
  const met = [...others].filter((other) => other.meets(turn));
  for (const other of met) {
    others.delete(other);
    turn.include(other);
    turn.ended.then(other.end);
  }
  return met.length > 0;
}

/**
 * Adds to `left` what no table takes, and with it what other sources erase: that may be the only copy of it. The rest
 * is written. Gives whether it puts a row.
 */
function putRows(turn: Turn, transaction: IDBTransaction, left: Turn): boolean {
  let hasPut = false;
  const removals: [source: RowSource, table: string, change: RowChange][] = [];
  for (const [source, { table, changes }] of turn.parts) {
    for (const change of changes.values()) {
      try {
        const row = change.take();
        if (row) transaction.objectStore(table).put(row);
        else removals.push([source, table, change]);
        hasPut ||= !!row;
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
  return hasPut;
}

function erase(table: IDBObjectStore, key: unknown): void {
  try {
    table.delete(key as IDBValidKey);
  } catch {
    // No row can have such a key.
  }
}
