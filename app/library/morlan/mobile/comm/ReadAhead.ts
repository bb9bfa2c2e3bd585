import { Queue, type QueuedMessage } from './Queue';
import { isSuccess, type ServerResponse } from './request';

/**
 * Browsers open six connections to a server over HTTP/1.1. One stays free for direct requests. From HTTP/2 on, all share
 * one.
 */
const AT_ONCE = { HTTP_1: 5, HTTP_2: 30 };

/** In the addresses of all that is asked of the server, and of nothing else. */
const RESOURCES = '/ZVWeb/resources/';

/** Milliseconds. What takes longer shares a slow line, and more requests would only run into their time limits. */
const SLOW = 5000;

interface Exchange {
  readonly answer: Promise<ServerResponse>;
  readonly end: AbortController;
  /** The answer has come, and is of no use. */
  hasFailed: boolean;
}

type Send = (message: QueuedMessage, signal: AbortSignal) => Promise<ServerResponse>;

/**
 * Sends the GETs at the head of the queue together. Only the first one is answered to the send loop. The answers to those
 * behind it wait here for their turn, so that they take effect in the order of the queue. One that has failed counts for
 * nothing: its message is sent again in its turn.
 */
export class ReadAhead {
  readonly #send: Send;
  readonly #exchanges = new Map<QueuedMessage, Exchange>();
  /** The one whose answer the send loop waits for. */
  #first: Exchange | undefined;
  /** The server or the line has trouble: only the first one is sent, until it has been answered well and soon. */
  #isCautious = false;
  #limit = AT_ONCE.HTTP_1;
  /** Grows with each good answer that comes soon. On a slow line, thirty at once would all run into their time limits. */
  #count = AT_ONCE.HTTP_1;

  constructor(send: Send) {
    this.#send = send;
  }

  /** Follows by which protocol the server answers. */
  start(): void {
    const observer = new PerformanceObserver((list) => {
      const answers = list.getEntries() as PerformanceResourceTiming[];
      const last = answers.findLast(({ name, nextHopProtocol }) => nextHopProtocol && name.includes(RESOURCES));
      if (last) this.#limit = /^h[23]/.test(last.nextHopProtocol) ? AT_ONCE.HTTP_2 : AT_ONCE.HTTP_1;
    });
    observer.observe({ type: 'resource', buffered: true });
  }

  /** Is the next message under way, or even answered? */
  get hasNext(): boolean {
    return !!this.#exchangeOf(Queue.nextGets(1)[0]);
  }

  /** Gives the answer to the message whose turn it is, or nothing when it had to make way or has left the queue. */
  async answerTo(message: QueuedMessage): Promise<ServerResponse | undefined> {
    const first = this.#exchangeOf(message) ?? this.#begin(message);
    this.#first = first;
    const response = await first.answer;
    this.#first = undefined;
    if (first.end.signal.aborted) return undefined;
    if (first.hasFailed) this.#isCautious = true;
    return response;
  }

  /** Ends what no longer stands at the head of the queue: something else has to go first, or it was removed. */
  keepOrder(): void {
    const next = Queue.nextGets(AT_ONCE.HTTP_2);
    const gap = next.findIndex((message) => !this.#exchanges.has(message));
    const kept = new Set(gap < 0 ? next : next.slice(0, gap));
    this.#end((message) => !kept.has(message));
  }

  /** Sends what stands behind the first one, if that is on its way. */
  goOn(): void {
    if (this.#isCautious || !this.hasNext) return;
    for (const message of Queue.nextGets(Math.min(this.#count, this.#limit))) {
      if (!this.#exchanges.has(message)) this.#begin(message);
    }
  }

  /** Forgets everything but the first one, if its answer is still to come. */
  forget(): void {
    this.#end((_, exchange) => exchange !== this.#first);
  }

  #exchangeOf(message: QueuedMessage | undefined): Exchange | undefined {
    const exchange = message && this.#exchanges.get(message);
    return exchange?.hasFailed ? undefined : exchange;
  }

  #begin(message: QueuedMessage): Exchange {
    this.#exchanges.delete(message);
    const isAlone = !this.#exchanges.size;
    const start = performance.now();
    const end = new AbortController();
    const exchange = { answer: this.#send(message, end.signal), end, hasFailed: false };
    this.#exchanges.set(message, exchange);
    exchange.answer.then((response) => {
      if (end.signal.aborted) return;
      exchange.hasFailed = !isSuccess(response);
      if (performance.now() - start > SLOW) {
        this.#isCautious = true;
        this.#count = AT_ONCE.HTTP_1;
      } else if (!exchange.hasFailed) {
        this.#count++;
        if (isAlone) this.#isCautious = false;
      }
    });
    return exchange;
  }

  #end(isOver: (message: QueuedMessage, exchange: Exchange) => boolean): void {
    for (const [message, exchange] of this.#exchanges) {
      if (!isOver(message, exchange)) continue;
      this.#exchanges.delete(message);
      exchange.end.abort();
    }
  }
}
