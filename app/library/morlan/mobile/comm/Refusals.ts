import { Globals } from 'Morlan/mobile/common/Globals';
import { localValues } from 'Morlan/mobile/common/localValues';
import { isRequestNotAuthorize } from 'Morlan/mobile/common/utilities/serverMessages';
import type { QueuedMessage } from './Queue';
import type { ServerResponse } from './request';

const { NOT_FOUND, CONFLICT } = Globals.httpStatus;

/**
 * So often running the server itself has to say that it doesn't know what a message is about, or finds it taken. What is
 * taken may yet become free.
 */
const FINAL_COUNTS: { [status: number]: number } = { [NOT_FOUND]: 3, [CONFLICT]: 10 };

/**
 * Tells a refusal for good from one that may pass. A server that is being started answers strangely for a while, but
 * one message must not hold up all others for ever.
 */
export class Refusals {
  /** How often in a row the server has said so, by what the messages are about. */
  readonly #counts = new Map<string, { status: number; count: number }>();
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
    const { status } = response;
    const finalCount = FINAL_COUNTS[status];
    const subject = subjectOf(message);
    const last = this.#counts.get(subject);
    const earlier = last?.status === status ? last.count : 0;
    const count = finalCount && isServersOwn(response) ? earlier + 1 : 0;
    this.#counts.set(subject, { status, count });
    return !!finalCount && count >= finalCount;
  }

  accepted(message: QueuedMessage): void {
    this.#counts.delete(subjectOf(message));
    this.endSeries();
    this.forget(message);
  }

  /** From now on, a refused credential can mean again that the session has ended. */
  endSeries(): void {
    this.#isSignInInVain = false;
  }

  forget(message: QueuedMessage): void {
    if (localValues.get('refusedMessage') === message.id) localValues.remove('refusedMessage');
  }
}

/** The order, if the message is about one: what has proved futile once is so for all that the crew did there. */
const subjectOf = ({ id, data: { url } }: QueuedMessage) => /\/orders\/[^/]+/.exec(url)?.[0] ?? id;

/** What stands in front of a server has error pages of its own. */
function isServersOwn({ responseText }: ServerResponse): boolean {
  try {
    const { Status, Message } = JSON.parse(responseText);
    return Status !== undefined && Message !== undefined;
  } catch {
    return false;
  }
}
