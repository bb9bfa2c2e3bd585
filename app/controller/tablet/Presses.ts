import { logFailure } from 'platform/log';

type Work = () => unknown;

/**
 * Lets what presses the next-operation button take turns, in the order of asking: each finds the button as the one
 * before has left it. A turn lasts until its work has ended, however it ends.
 */
export class Presses {
  readonly #waiting: Work[] = [];
  #isBusy = false;

  /** Where nobody else is at it, work that doesn't wait for anything has been done when the call returns. */
  take(work: Work): void {
    this.#waiting.push(work);
    if (!this.#isBusy) this.#work();
  }

  async #work(): Promise<void> {
    this.#isBusy = true;
    for (let work = this.#waiting.shift(); work; work = this.#waiting.shift()) {
      try {
        const end = work();
        if (end instanceof Promise) await end;
      } catch (failure) {
        logFailure('Presses: a press has failed', failure);
      }
    }
    this.#isBusy = false;
  }
}
