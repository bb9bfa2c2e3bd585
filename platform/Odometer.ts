import type { Fix } from './Location';
import { metresBetween } from './metresBetween';

/** Counts the metres travelled. The fixes of a parked device wander: only what is farther than that counts. */
export class Odometer {
  #metres = 0;
  #last: Fix | undefined;

  get metres(): number {
    return this.#metres;
  }

  /** Begins anew at that place, or with the next fix. */
  reset(fix: Fix | undefined): void {
    this.#metres = 0;
    this.#last = fix;
  }

  /** Gives whether the device has moved since the last fix that counted. */
  take(fix: Fix): boolean {
    const last = this.#last;
    const metres = last ? metresBetween(last, fix) : 0;
    const hasMoved = !!last && metres > last.accuracy + fix.accuracy;
    if (hasMoved) this.#metres += metres;
    // The first fix is often a rough one, and nothing near it would ever count.
    if (hasMoved || !last || fix.accuracy < last.accuracy / 2) this.#last = fix;
    return hasMoved;
  }
}
