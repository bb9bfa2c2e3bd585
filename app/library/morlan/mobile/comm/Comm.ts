import { app } from 'Mobile/app';
import {
  type Method,
  PRIORITY,
  type Priority,
  type QueuedMessageData,
} from 'Mobile/model/MessageQueueLowPriorityModel';
import { Observable, type Release } from 'framework/events/Observable';
import { type CommResult, Queue, type QueuedMessage } from './Queue';
import { Reach } from './Reach';
import { isOutage, type RequestHeaders, request, type ServerResponse } from './request';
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
export type Refusal = [response: ServerResponse, message: QueuedMessage];

type EventsWith<Payload> = { [K in keyof CommEvents]: CommEvents[K] extends Payload ? K : never }[keyof CommEvents];

export interface QueueOptions extends Partial<Pick<QueuedMessageData, 'messageType' | 'basis'>> {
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
    /** The message is about to be sent, and this is what the server has now where it takes its basis from. */
    basisReceived: [message: QueuedMessage, response: ServerResponse];
    /** The server has taken a message. It is still in the queue, and leaves it in the same turn. */
    messageAccepted: [message: QueuedMessage];
    /** The server has refused a message for good. It is still in the queue, and leaves it in the same turn. */
    messageRefused: [message: QueuedMessage];
    /** The network has gone, or the last try has met an outage: what waits can take long. */
    stalled: [];
  };

  #headers: RequestHeaders = {};
  readonly #reach = new Reach();
  readonly #loop = new SendLoop({
    credential: () => this.#headers.Authorization,
    raise: (event, ...outcome) => (this as Observable).fire(event, ...outcome),
    tried: ({ status }) => {
      this.#reach.isServerAway = isOutage(status);
      if (isOutage(status)) this.fire('stalled');
    },
  });

  start(): void {
    this.#loop.start();
    app.on('EVENT_MSG_DEQUEUE', (messagesLeft) => {
      // With a question that was given up, the last has gone that would find out when the server is back.
      if (!messagesLeft) this.#reach.isServerAway = false;
    });
  }

  /** Keeps the headers that requests have unless they bring their own. */
  saveAuthentication(headers: RequestHeaders): void {
    this.#headers = headers;
  }

  getAuthentication(): RequestHeaders {
    return this.#headers;
  }

  sendGetRequest(url: string, headers = this.#headers, signal?: AbortSignal): Promise<ServerResponse> {
    return this.#send('GET', url, { headers, signal });
  }

  sendPutRequest(url: string, body: string, headers = this.#headers): Promise<ServerResponse> {
    return this.#send('PUT', url, { headers, body });
  }

  sendPostRequest(url: string, body: string, headers = this.#headers): Promise<ServerResponse> {
    return this.#send('POST', url, { headers, body });
  }

  sendDeleteRequest(url: string, body: string, headers = this.#headers): Promise<ServerResponse> {
    return this.#send('DELETE', url, { headers, body });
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
    this.#reach.hasNetwork = isConnected;
    if (!isConnected) this.fire('stalled');
  }

  getNetworkConnectivity(): boolean {
    return this.#loop.isConnected;
  }

  /**
   * Is the client off line? There is no network, or the queue has met an outage, and the server has answered nothing since.
   * Screens tell the crew so. Nothing is refused because of it.
   */
  get isOutOfReach(): boolean {
    return this.#reach.isLost;
  }

  /**
   * Sends nothing of the queue until the release, after which the next message starts it anew. A photo that is under way
   * ends, and begins again then.
   */
  holdQueue(): Release {
    return this.#loop.hold();
  }

  /** The server has accepted a new sign-in: a message that it refuses to this user once more is refused for good. */
  signInAccepted(): void {
    this.#loop.signInAccepted();
  }

  /** The caller has found the server away. Something has to be queued behind that, which finds out when it is back. */
  noteOutage(): void {
    this.#reach.isServerAway = true;
  }

  /**
   * Without an answer nothing changes: only the queue tries again, and so finds out when the server is back. An answer that
   * shows it earlier lets the queue go on at once.
   */
  async #send(...exchange: Parameters<typeof request>): Promise<ServerResponse> {
    const response = await request(...exchange);
    if (isOutage(response.status)) return response;
    const { isOutOfReach } = this;
    this.#reach.isServerAway = false;
    if (isOutOfReach && !this.isOutOfReach) this.#loop.hurry();
    return response;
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
      basis = null,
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
      basis,
    });
  }
})();
