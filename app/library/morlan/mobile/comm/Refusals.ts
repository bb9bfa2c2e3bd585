import { MESSAGE_TYPE } from 'Mobile/model/MessageQueueLowPriorityModel';
import { Globals } from 'Morlan/mobile/common/Globals';
import { localValues } from 'Morlan/mobile/common/localValues';
import { valueBehind } from 'Morlan/mobile/common/utilities/address';
import { readJson } from 'Morlan/mobile/common/utilities/readJson';
import { isRequestNotAuthorize } from 'Morlan/mobile/common/utilities/serverMessages';
import type { QueuedMessage } from './Queue';
import { isOutage, type ServerResponse } from './request';

const { NOT_FOUND, REQUEST_TIMEOUT, CONFLICT, BAD_GATEWAY, SERVICE_UNAVAILABLE, GATEWAY_TIMEOUT, BAD_REQUEST } =
  Globals.httpStatus;

/** The server may be out of reach, or starting. */
const PASSING = new Set([0, NOT_FOUND, REQUEST_TIMEOUT, CONFLICT, BAD_GATEWAY, SERVICE_UNAVAILABLE, GATEWAY_TIMEOUT]);

/** Milliseconds from one try of a refused message to the next. */
export const RETRY_INTERVAL = 30_000;

/** So many milliseconds a refusal can take to pass, where it can. */
export const PATIENCE = 90_000;

/** What takes photos may need minutes to start, and the device has the only copy. But meanwhile nobody can sign out. */
const PATIENCE_WITH_PHOTOS = 15 * 60_000;

/**
 * So often running, with a `RETRY_INTERVAL` in between, the server itself has to say that it doesn't know what a message is
 * about, or finds it taken. What is taken may yet become free.
 */
const FINAL_COUNTS: { [status: number]: number } = { [NOT_FOUND]: 3, [CONFLICT]: 10 };

/**
 * Tells a refusal for good from one that may pass. A server that is being started answers strangely for a while, but
 * one message must not hold up all others for ever.
 */
export class Refusals {
  /** How often in a row the server has said so, by what the messages are about. */
  readonly #counts = new Map<string, { status: number; count: number; at: number }>();
  /** When the server has first refused a message, by the status. */
  readonly #beginnings = new WeakMap<QueuedMessage, { [status: number]: number }>();
  /** The milliseconds that count: those in which the device was awake and the server in reach. */
  #time = 0;
  #readAt = 0;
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
    this.passTime(!isOutage(response.status));
    return this.#isRepeated(message, response) || this.#duration(message, response) >= patienceWith(message, response);
  }

  /** Is called with each failure, and before the network goes or returns. The device may have slept since the last time. */
  passTime(isServerThere: boolean): void {
    const now = Math.round(performance.now());
    if (isServerThere) this.#time += Math.min(now - this.#readAt, RETRY_INTERVAL);
    this.#readAt = now;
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

  /** For so many milliseconds the server has refused the message in this way. */
  #duration(message: QueuedMessage, { status }: ServerResponse): number {
    const beginnings = this.#beginnings.get(message) ?? {};
    this.#beginnings.set(message, beginnings);
    beginnings[status] ??= this.#time;
    return this.#time - beginnings[status];
  }

  #isRepeated(message: QueuedMessage, response: ServerResponse): boolean {
    const { status } = response;
    const subject = subjectOf(message);
    const finalCount = isServersOwn(response) && FINAL_COUNTS[status];
    if (!finalCount) {
      this.#counts.delete(subject);
      return false;
    }
    const last = this.#counts.get(subject);
    const { count, at } = last?.status === status ? last : { count: 0, at: Number.NEGATIVE_INFINITY };
    const isApart = this.#time - at >= RETRY_INTERVAL;
    if (isApart) this.#counts.set(subject, { status, count: count + 1, at: this.#time });
    return this.#counts.get(subject)!.count >= finalCount;
  }
}

/** Does the server answer so while it is away or starting, whatever it is asked? */
export const isPassing = ({ status }: ServerResponse) => PASSING.has(status);

/** So many milliseconds the server has to refuse a message in this way before that is for good. */
function patienceWith({ data: { messageType } }: QueuedMessage, response: ServerResponse): number {
  const { status } = response;
  if (isPassing(response)) return Number.POSITIVE_INFINITY;
  if (status === BAD_REQUEST) return PATIENCE;
  if (status < 500) return 0;
  if (messageType === MESSAGE_TYPE.formAttachment) return PATIENCE_WITH_PHOTOS;
  return messageType === MESSAGE_TYPE.hostRequest ? PATIENCE : 0;
}

/** The order, if the message is about one: what has proved futile once is so for all that the crew did there. */
const subjectOf = ({ id, data: { url } }: QueuedMessage) => valueBehind('orders', url) || id;

/** What stands in front of a server has error pages of its own. */
function isServersOwn({ responseText }: ServerResponse): boolean {
  const { Status, Message } = readJson(responseText) ?? {};
  return Status !== undefined && Message !== undefined;
}
