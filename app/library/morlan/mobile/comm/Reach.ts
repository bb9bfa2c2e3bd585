import { app } from 'Mobile/app';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The client is off line from now on, or no longer (`Comm.isOutOfReach`). */
    reachChanged: [isOutOfReach: boolean];
  }
}

/** Knows whether the server can be reached: there is a network, and the server isn't known to be away. */
export class Reach {
  #hasNetwork = true;
  #isServerAway = false;

  get isLost(): boolean {
    return !this.#hasNetwork || this.#isServerAway;
  }

  set hasNetwork(hasNetwork: boolean) {
    this.#tellOf(() => {
      this.#hasNetwork = hasNetwork;
    });
  }

  set isServerAway(isAway: boolean) {
    this.#tellOf(() => {
      this.#isServerAway = isAway;
    });
  }

  #tellOf(change: () => void): void {
    const wasLost = this.isLost;
    change();
    if (this.isLost !== wasLost) app.fire('reachChanged', this.isLost);
  }
}
