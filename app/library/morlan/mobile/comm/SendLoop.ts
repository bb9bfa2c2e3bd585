import { app } from 'Mobile/app';
import { type AttachmentDescriptor, MESSAGE_TYPE, PRIORITY } from 'Mobile/model/MessageQueueLowPriorityModel';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { isRequestNotAuthorize } from 'Morlan/mobile/common/utilities/serverMessages';
import type { Release } from 'framework/events/Observable';
import { files } from 'platform/Files';
import { logFailure } from 'platform/log';
import { currentAddress } from './currentAddress';
import { describe, isPhoto, Queue, type QueuedMessage } from './Queue';
import { ReadAhead } from './ReadAhead';
import { isPassing, RETRY_INTERVAL, Refusals } from './Refusals';
import { tellOfRefusal } from './refusalNotice';
import { isOutage, isSuccess, type RequestHeaders, request, type ServerResponse, upload } from './request';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The only copy of a file has been sent, or can't be, and is gone from the device. */
    removeFileFromLocalSystem: [path: string];
  }
}

/** Milliseconds between two messages, and the most that anybody can have the queue wait. */
const INTERVAL = { MIN: 25, MAX: 120_000 };

/**
 * Milliseconds that an urgent message has for its answer in the first try and the second: the line may have died without a
 * word. So the next one follows at once. Further tries have as long as all others, for the line may be a slow one.
 */
const URGENT_TIMEOUTS = [15_000, 30_000];

const { BAD_REQUEST, GATEWAY_TIMEOUT } = Globals.httpStatus;

const NO_RESPONSE: ServerResponse = { status: 0, statusText: '', responseText: '' };

interface Surroundings {
  credential(): string | undefined;
  raise(event: string, ...outcome: unknown[]): void;
  /** The server has answered the message whose turn it is, if at all. One that didn't get through is tried again. */
  tried(response: ServerResponse): void;
}

/**
 * Sends the queue, one message after the other. A message leaves the queue when the server has it or refuses it for
 * good, and the next one follows once the device has stored that, or found that it can't. Only GETs go out together.
 */
export class SendLoop {
  readonly #surroundings: Surroundings;
  readonly #refusals = new Refusals();
  readonly #gets = new ReadAhead((message, signal) => this.#request(message, signal));
  #isConnected = true;
  /** A message is on its way or about to go, or the session has ended: new ones have to wait. */
  #isRunning = false;
  #isAwaitingAnswer = false;
  #holds = 0;
  /** Ends what is under way if something else has to go first. */
  #yield = () => {};
  #timer: ReturnType<typeof setTimeout> | undefined;
  readonly #urgentTries = new WeakMap<QueuedMessage, number>();

  constructor(surroundings: Surroundings) {
    this.#surroundings = surroundings;
  }

  start(): void {
    this.#gets.start();
    Queue.on('messageQueued', () => {
      this.#readAhead();
      if (this.#isRunning || !this.#isConnected || this.#holds) return;
      this.#isRunning = true;
      this.#setTimer(INTERVAL.MIN);
    });
    Queue.on('messageDequeued', () => {
      this.#readAhead();
      this.#arm(INTERVAL.MIN);
    });
  }

  get isConnected(): boolean {
    return this.#isConnected;
  }
  set isConnected(isConnected: boolean) {
    this.#refusals.passTime(this.#isConnected);
    this.#isConnected = isConnected;
    Queue.goOn();
    if (!isConnected) this.#halt();
    Logger.info(`Comm.setNetworkConnectivity =${isConnected}`);
  }

  /** Lets the queue go on then, also with what waits for its next try. */
  startTimer(delay: number): void {
    Logger.info(`Comm.startTimer Interval=${delay}`);
    Queue.goOn();
    this.#setTimer(Math.min(delay, INTERVAL.MAX));
  }

  restartTimer(): void {
    this.startTimer(INTERVAL.MIN);
  }

  /** The server answers others, and may have been away. */
  hurry(): void {
    Queue.goOn(true);
    this.#setTimer(INTERVAL.MIN);
  }

  stopTimer(): void {
    Logger.info('Comm.stopTimer.');
    clearTimeout(this.#timer);
  }

  hold(): Release {
    this.#holds++;
    clearTimeout(this.#timer);
    this.#halt();
    this.#yield();
    let isHeld = true;
    return () => {
      if (!isHeld) return;
      isHeld = false;
      this.#holds--;
      this.#isRunning = this.#isAwaitingAnswer;
    };
  }

  signInAccepted(): void {
    this.#refusals.signInAccepted();
  }

  /** The next step, unless there is no network: then its return brings it. */
  #arm(delay: number): void {
    if (this.#isConnected) this.#setTimer(delay);
  }

  #setTimer(delay: number): void {
    clearTimeout(this.#timer);
    if (this.#holds) return;
    // What is on its way already needs no pause.
    this.#timer = setTimeout(() => this.#sendNext(), this.#gets.hasNext ? 0 : delay);
  }

  /** Ends what no longer stands at the head of the queue, and sends what does now. */
  #readAhead(): void {
    this.#gets.keepOrder();
    if (this.#isConnected && !this.#holds) this.#gets.goOn();
  }

  /** The queue goes on later. By then the server may answer otherwise, and the session may have ended. */
  #halt(): void {
    this.#gets.forget();
    this.#refusals.endSeries();
  }

  async #sendNext(): Promise<void> {
    if (this.#isAwaitingAnswer) return;
    // Looked up first: what becomes due in between is the next message.
    const { pause } = Queue;
    const message = peek();
    this.#isRunning = !!message;
    if (!message) {
      Logger.verbose('Comm.doSend - Queue empty');
      this.#halt();
      if (pause) this.#arm(pause);
      return;
    }
    // An answer that was read ahead can be older than what has become due meanwhile.
    this.#gets.keepOrder();
    Logger.info(`Comm.doSend - ${describe(message)}`);
    const fault = faultOf(message);
    if (fault) {
      const response = { ...NO_RESPONSE, statusText: fault };
      this.#drop(message, response);
      this.#tellSender(message, response);
      return;
    }
    this.#isAwaitingAnswer = true;
    if (isPhoto(message)) {
      await this.#sendPhoto(message);
      return;
    }
    const isGet = message.data.method === 'GET';
    const response = await (isGet ? this.#get(message) : this.#exchange(message, (end) => this.#renew(message, end)));
    if (response) this.#finish(message, response);
    else this.#goOn();
  }

  #get(message: QueuedMessage): Promise<ServerResponse | undefined> {
    const answer = this.#gets.answerTo(message);
    this.#readAhead();
    return answer;
  }

  /**
   * While the server fails to say what the basis is, the message waits, as if it had got no answer itself. But that can last,
   * and what the crew has done stands behind it: after some time the message goes as it is.
   */
  async #renew(message: QueuedMessage, signal: AbortSignal): Promise<ServerResponse> {
    const { basis } = message.data;
    if (basis?.url) {
      const address = currentAddress(basis.url);
      const ask = () => request('GET', address, { headers: this.#headers(message), signal });
      const hasToGo = Queue.hasFailedForLong(message);
      let present = await ask();
      // After a time without a line, the first request is often lost.
      if (hasToGo && !present.status) present = await ask();
      const isMissing = !present.status || present.status >= 500;
      if (signal.aborted || (isMissing && !hasToGo)) return { ...present, status: 0 };
      if (isSuccess(present)) this.#surroundings.raise('basisReceived', message, present);
    }
    const response = await this.#request(message, signal);
    // The host may have been asked already. The server knows a repeated request by its words.
    const isHostRequest = message.data.messageType === MESSAGE_TYPE.hostRequest;
    if (basis && isHostRequest && !response.status) message.set('basis', { ...basis, url: null });
    return response;
  }

  #request(message: QueuedMessage, signal: AbortSignal): Promise<ServerResponse> {
    const { method, url, params } = message.data;
    const timeout = this.#timeoutFor(message);
    const options = { headers: this.#headers(message), body: params as string | null, signal, timeout };
    return request(method, currentAddress(url), options);
  }

  #timeoutFor(message: QueuedMessage): number | undefined {
    if (message.data.priority !== PRIORITY.high) return undefined;
    const tries = this.#urgentTries.get(message) ?? 0;
    this.#urgentTries.set(message, tries + 1);
    return URGENT_TIMEOUTS[tries];
  }

  /** Gives the answer, or nothing when the message had to make way. The server may have it all the same. */
  async #exchange(
    message: QueuedMessage,
    send: (signal: AbortSignal) => Promise<ServerResponse>,
  ): Promise<ServerResponse | undefined> {
    const end = new AbortController();
    const makeWay = () => {
      if (Queue.hasToMakeWay(message) || (this.#holds && isPhoto(message))) end.abort();
    };
    this.#yield = makeWay;
    makeWay();
    const releases = [Queue.on('messageQueued', makeWay), Queue.on('messageDequeued', makeWay)];
    const response = await send(end.signal);
    for (const release of releases) release();
    return end.signal.aborted && !response.status ? undefined : response;
  }

  /** What was under way has been ended. It begins again after what is urgent, unless it has left the queue. */
  #goOn(): void {
    this.#isAwaitingAnswer = false;
    this.#arm(INTERVAL.MIN);
  }

  /** The server says first whether it would take the file. */
  async #sendPhoto(message: QueuedMessage): Promise<void> {
    const { FilePath } = message.data.params as AttachmentDescriptor;
    let bytes: Uint8Array<ArrayBuffer>;
    try {
      bytes = await files.readBytes(FilePath);
    } catch (failure) {
      if (!this.#concernsSomebody(message)) return;
      Logger.error(`Comm.onFileGetFailure on file: ${FilePath} error: ${failure}`);
      this.#giveUp(message, NO_RESPONSE);
      await removeFile(FilePath);
      return;
    }
    const { method, url } = message.data;
    let isReady = false;
    const response = await this.#exchange(message, async (signal) => {
      const options = { headers: this.#headers(message), signal };
      const readiness = await request('HEAD', currentAddress(url), options);
      isReady = isSuccess(readiness);
      if (!isReady) return readiness;
      this.#surroundings.tried(readiness);
      this.#refusals.endSeries();
      return upload(method, currentAddress(url), bytes, options);
    });
    if (!response) this.#goOn();
    else if (isReady) {
      this.#finish(message, response);
      if (!isSuccess(response)) return;
      // A message that is still there after a restart needs its file.
      await Queue.getPriorityBasedStore(PRIORITY.low).sync();
      await removeFile(FilePath);
    } else if (this.#concernsSomebody(message)) this.#fail(message, response);
  }

  #headers({ data: { header } }: QueuedMessage): RequestHeaders {
    const Authorization = this.#surroundings.credential();
    return Authorization ? { ...header, Authorization } : header;
  }

  /** What the answer changes on the device and the removal of the message are stored together. */
  #finish(message: QueuedMessage, response: ServerResponse): void {
    if (!this.#concernsSomebody(message)) return;
    const isSuccessful = isSuccess(response);
    if (isSuccessful) this.#surroundings.tried(response);
    else this.#fail(message, response);
    this.#tellSender(message, response);
    if (!isSuccessful) return;
    this.#surroundings.raise('messageAccepted', message);
    this.#refusals.accepted(message);
    Queue.accept(message);
  }

  #tellSender({ data: { callbackEvent } }: QueuedMessage, response: ServerResponse): void {
    if (callbackEvent) this.#surroundings.raise(callbackEvent, isSuccess(response), response);
  }

  /** Ends the waiting for an answer. Another user's sign-in may have emptied the queue meanwhile. */
  #concernsSomebody(message: QueuedMessage): boolean {
    this.#isAwaitingAnswer = false;
    const isQueued = message.stores.length > 0;
    if (!isQueued) this.#arm(INTERVAL.MIN);
    return isQueued;
  }

  #fail(message: QueuedMessage, response: ServerResponse): void {
    const { status } = response;
    // The crew would read "off line" while everything else gets through.
    if (!isOutage(status) || !Queue.isPassed(message)) this.#surroundings.tried(response);
    if (this.#refusals.isFinal(message, response)) this.#drop(message, response);
    else if (isRequestNotAuthorize(response)) {
      Logger.info(`Comm.onSendFailure - received forbidden/unauthorized:${status}`);
      app.fire('forceLogOff');
    } else if (Queue.isInVain(message)) {
      // Whoever has asked can try again later, which some answers would rule out.
      this.#drop(message, { ...response, status: GATEWAY_TIMEOUT });
    } else this.#retry(message, response);
    if (message.stores.length) this.#halt();
  }

  #retry(message: QueuedMessage, response: ServerResponse): void {
    const urgentTries = this.#urgentTries.get(message) ?? Number.POSITIVE_INFINITY;
    const isDueAtOnce = response.isLate && urgentTries <= URGENT_TIMEOUTS.length;
    const pause = isPassing(response) ? undefined : RETRY_INTERVAL;
    const delay = Queue.putOff(message, isDueAtOnce ? 0 : pause);
    Logger.info(`Comm.onSendFailure - Status=${response.status}. Retrying... Delay=${delay}`);
    this.#arm(INTERVAL.MIN);
  }

  /** A file that the message was to bring stays on the device: there may be no other copy. */
  #drop(message: QueuedMessage, response: ServerResponse): void {
    const isBad = response.status === BAD_REQUEST && !isPhoto(message);
    logRefusal(isBad ? 'bad request reached max retries' : `Status=${response.status}`, message, response);
    // The crew hears of a bad request, whoever else could: the message itself is wrong.
    this.#giveUp(message, response, isBad ? '' : undefined);
  }

  /** Who hears the failure event sees to the rest. Without one the crew is told. */
  #giveUp(message: QueuedMessage, response: ServerResponse, failureEvent = message.data.failureEvent): void {
    this.#surroundings.raise('messageRefused', message);
    if (failureEvent) this.#surroundings.raise(failureEvent, response, message);
    else tellOfRefusal(message, response);
    this.#refusals.forget(message);
    Queue.dequeueMessage(message);
  }
}

/** A queue that can't be read is tried again with the next message that is stored. */
function peek(): QueuedMessage | undefined {
  try {
    return Queue.peek();
  } catch (failure) {
    logFailure('Comm.doSend - Error on queue peek', failure);
    return undefined;
  }
}

/** Why no request can be made of a message, if so. The browser would say each time that there is no network. */
function faultOf(message: QueuedMessage): string | undefined {
  const { method, url, header, params } = message.data;
  try {
    const address = currentAddress(url);
    // Otherwise the browser may ask the client's own server.
    if (!/^https?:\/\//.test(address)) throw new TypeError(`"${address}" is no address of a server`);
    const body = isPhoto(message) ? (params as AttachmentDescriptor).FilePath : (params as string | null);
    if (isPhoto(message) && !body) throw new TypeError('The file has no path');
    new Request(address, { method, headers: { ...header }, body: body || null });
    return undefined;
  } catch (failure) {
    return String(failure);
  }
}

function logRefusal(reason: string, message: QueuedMessage, { statusText }: ServerResponse): void {
  Logger.error(`Comm.onSendFailure - ${reason}|Error=${statusText}|${describe(message)}`);
}

async function removeFile(path: string): Promise<void> {
  try {
    await files.remove(path);
  } catch (failure) {
    logFailure(`Comm: ${path} stays on the device`, failure);
  }
  app.fire('removeFileFromLocalSystem', path);
}
