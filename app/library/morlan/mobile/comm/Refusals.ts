import { Globals } from 'Morlan/mobile/common/Globals';
import { localValues } from 'Morlan/mobile/common/localValues';
import { isRequestNotAuthorize } from 'Morlan/mobile/common/utilities/serverMessages';
import type { QueuedMessage } from './Queue';
import type { ServerResponse } from './request';

/** So often running the server itself has to say that it doesn't know what a message is about, or finds it taken. */
const FINAL_COUNT = 10;

const { NOT_FOUND, CONFLICT } = Globals.httpStatus;

/**
 * Tells a refusal for good from one that may pass. A server that is being started answers strangely for a while, but
 * one message must not hold up all others for ever.
 */
export class Refusals {
  readonly #counts = new WeakMap<QueuedMessage, number>();
  /** The message that ended the session before this one. */
  #suspect: string | null = null;
  /** Another sign-in has changed nothing for that message, and wouldn't for those that are refused right behind it. */
  #isSignInInVain = false;

  signInAccepted(): void {
    this.#suspect = localValues.get('refusedMessage');
  }

  isFinal(message: QueuedMessage, response: ServerResponse): boolean {
    if (isRequestNotAuthorize(response)) {
      this.#isSignInInVain ||= this.#suspect === message.id;
      if (!this.#isSignInInVain) localValues.set('refusedMessage', message.id);
      return this.#isSignInInVain;
    }
    const isRefusal = (response.status === NOT_FOUND || response.status === CONFLICT) && isServersOwn(response);
    const count = isRefusal ? (this.#counts.get(message) ?? 0) + 1 : 0;
    this.#counts.set(message, count);
    return count === FINAL_COUNT;
  }

  /** From now on, a refused credential can mean again that the session has ended. */
  endSeries(): void {
    this.#isSignInInVain = false;
  }

  forget(message: QueuedMessage): void {
    if (localValues.get('refusedMessage') === message.id) localValues.remove('refusedMessage');
  }
}

/** What stands in front of a server has error pages of its own. */
function isServersOwn({ responseText }: ServerResponse): boolean {
  try {
    const { Status, Message } = JSON.parse(responseText);
    return Status !== undefined && Message !== undefined;
  } catch {
    return false;
  }
}
