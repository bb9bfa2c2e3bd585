import {
  type Method,
  PRIORITY,
  type Priority,
  type QueuedMessageData,
} from 'Mobile/model/MessageQueueLowPriorityModel';
import { Observable, type Release } from 'framework/events/Observable';
import { type CommResult, Queue, type QueuedMessage } from './Queue';
import { type RequestHeaders, request, type ServerResponse } from './request';
import { SendLoop } from './SendLoop';

/**
 * The outcomes of queued messages, by the names that the messages carry. Whoever queues one adds its lines:
 * `declare module 'Morlan/mobile/comm/Comm' { interface CommEvents { orderStateSent: AttemptOutcome } }`. The names are
 * stored with the messages, so a release must know those of the one before it.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled where messages are queued
export interface CommEvents {}

/** After every attempt, the failed ones before a success included. */
export type AttemptOutcome = [isSuccessful: boolean, response: ServerResponse];
/** Once the server has refused the message for good. */
export type Refusal = [response: ServerResponse];

type EventsWith<Payload> = { [K in keyof CommEvents]: CommEvents[K] extends Payload ? K : never }[keyof CommEvents];

export interface QueueOptions extends Partial<Pick<QueuedMessageData, 'messageType'>> {
  /** Raised with an `AttemptOutcome`. */
  callbackEvent?: EventsWith<AttemptOutcome>;
  /** Raised with a `Refusal`. */
  failureEvent?: EventsWith<Refusal>;
  headers?: RequestHeaders;
  priority?: Priority;
}

/**
 * Carries every request to the main server. What is sent directly is answered to the caller; what is queued is stored
 * first, sent in its turn until the server has it, and answered by an event, also after a restart.
 */
export const Comm = new (class Comm extends Observable {
  declare readonly events: { [K in keyof CommEvents]: CommEvents[K] } & {
    /** The server has taken a message. It is still in the queue, and leaves it in the same turn. */
    messageAccepted: [message: QueuedMessage];
    /** The server has refused a message for good. It is still in the queue, and leaves it in the same turn. */
    messageRefused: [message: QueuedMessage];
  };

  #headers: RequestHeaders = {};
  readonly #loop = new SendLoop({
    credential: () => this.#headers.Authorization,
    raise: (event, ...outcome) => (this as Observable).fire(event, ...outcome),
  });

  start(): void {
    this.#loop.start();
  }

  /** Keeps the headers that requests have unless they bring their own. */
  saveAuthentication(headers: RequestHeaders): void {
    this.#headers = headers;
  }

  getAuthentication(): RequestHeaders {
    return this.#headers;
  }

  sendGetRequest(url: string, headers = this.#headers, signal?: AbortSignal): Promise<ServerResponse> {
    return request('GET', url, { headers, signal });
  }

  sendPutRequest(url: string, body: string, headers = this.#headers): Promise<ServerResponse> {
    return request('PUT', url, { headers, body });
  }

  sendPostRequest(url: string, body: string, headers = this.#headers): Promise<ServerResponse> {
    return request('POST', url, { headers, body });
  }

  sendDeleteRequest(url: string, body: string, headers = this.#headers): Promise<ServerResponse> {
    return request('DELETE', url, { headers, body });
  }

  queueGetRequest(url: string, options?: QueueOptions): CommResult {
    return this.#queue('GET', url, null, options);
  }

  queuePutRequest(url: string, params: QueuedMessageData['params'], options?: QueueOptions): CommResult {
    return this.#queue('PUT', url, params, options);
  }

  queuePostRequest(url: string, params: QueuedMessageData['params'], options?: QueueOptions): CommResult {
    return this.#queue('POST', url, params, options);
  }

  queueDeleteRequest(url: string, params: QueuedMessageData['params'], options?: QueueOptions): CommResult {
    return this.#queue('DELETE', url, params, options);
  }

  /** Messages that are queued until the release are stored together, and sent only then. */
  batchQueueRequests(priority: Priority): Release {
    return Queue.batch(priority);
  }

  startTimer(delay: number): void {
    this.#loop.startTimer(delay);
  }

  /** Lets waiting messages go on at once. */
  restartTimer(): void {
    this.#loop.restartTimer();
  }

  stopTimer(): void {
    this.#loop.stopTimer();
  }

  setNetworkConnectivity(isConnected: boolean): void {
    this.#loop.isConnected = isConnected;
  }

  getNetworkConnectivity(): boolean {
    return this.#loop.isConnected;
  }

  /** Sends nothing of the queue until the release, after which the next message starts it anew. */
  holdQueue(): Release {
    return this.#loop.hold();
  }

  /** The server has accepted a new sign-in: a message that it refuses to this user once more is refused for good. */
  signInAccepted(): void {
    this.#loop.signInAccepted();
  }

  #queue(
    method: Method,
    url: string,
    params: QueuedMessageData['params'],
    {
      callbackEvent,
      failureEvent,
      headers = this.#headers,
      priority = PRIORITY.low,
      messageType = null,
    }: QueueOptions = {},
  ): CommResult {
    return Queue.queueMessage({
      method,
      url,
      params,
      header: { ...headers },
      callbackEvent: callbackEvent ?? '',
      failureEvent: failureEvent ?? '',
      priority,
      messageType,
    });
  }
})();
