import { app } from 'Mobile/app';
import {
  MESSAGE_TYPE,
  type MessageType,
  PRIORITY,
  type Priority,
  type QueuedMessageData,
} from 'Mobile/model/MessageQueueLowPriorityModel';
import { getStore } from 'Mobile/store/getStore';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Store } from 'framework/data/Store';
import type { WriteAction } from 'framework/data/StoreBase';
import { Observable, type Release } from 'framework/events/Observable';
import { PATIENCE, RETRY_INTERVAL } from './Refusals';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** A message was queued or left the queue; so many wait now. */
    EVENT_MSG_ENQUEUE: [count: number];
    EVENT_MSG_DEQUEUE: [count: number];
  }
}

export type QueuedMessage = DataRecord<QueuedMessageData>;
type MessageStore = Store<QueuedMessageData>;

/** What is queued or sent is always accepted; what becomes of it comes later, as an event. */
export interface CommResult {
  commAccepted: boolean;
  commMsg: string;
}

const ACCEPTED: CommResult = { commAccepted: true, commMsg: 'success' };

/**
 * Messages that keep their order among themselves: alarms, which hold up all others, what the crew has done, and what the
 * device asks by itself. Once photos have failed for long, they are a line, too, until the server takes one.
 */
type Line = 'alarms' | 'deeds' | 'questions' | 'photos';

/** A line has failed, and nothing has got through there since. */
interface Failure {
  /** When the next try is due. Until then the line waits. */
  dueAt: number;
  /** What an outage makes longer each time. */
  delay: number;
  /** The milliseconds of all pauses up to the next try. Nothing else counts, be it a tunnel or sleep. */
  lasted: number;
  /** It was tried at once when the server had answered somebody else. So if it goes on, it isn't the server that is away. */
  wasHurried?: boolean;
}

/** Milliseconds from which the delay grows by a `RETRY_INTERVAL` each time, and up to which it does. */
const DELAY = { MIN: 25, MAX: 120_000 };

/**
 * Keeps every message on the device until the server has it, and says which is next. Messages come here through `Comm`.
 */
export const Queue = new (class Queue extends Observable {
  /** The device has stored a message, or its removal, or couldn't: then the queue goes on from memory. */
  declare readonly events: { messageQueued: []; messageDequeued: [] };

  readonly priority = PRIORITY;
  readonly msgType = MESSAGE_TYPE;
  readonly #failures = new Map<Line, Failure>();
  #stores: readonly MessageStore[] | undefined;

  queueMessage(message: Omit<QueuedMessageData, 'id' | 'sequence'>): CommResult {
    Logger.info(`Queue.queueMessage : About to queue URL - ${message.url}`);
    const { Authorization, ...header } = message.header;
    // Whatever has failed is gone.
    if (!this.allCount()) this.#failures.clear();
    this.getPriorityBasedStore(message.priority).add({ ...message, header, sequence: this.getNextSequence() });
    app.fire('EVENT_MSG_ENQUEUE', this.allCount());
    return ACCEPTED;
  }

  /** Removes a message from the table that holds it, whatever its priority says. */
  dequeueMessage(message: QueuedMessage): void {
    const store = this.#bothStores().find((table) => message.isHeldBy(table));
    if (!store) {
      Logger.info('Error: Try to deque a Msg that from a empty queue.');
      return;
    }
    Logger.info(`Queue.dequeueMessage - ${describe(message)}`);
    const line = this.#lineOf(message);
    // What comes next there may be about something else.
    if (line === 'alarms' || line === 'deeds') this.#failures.delete(line);
    store.remove(message);
    app.fire('EVENT_MSG_DEQUEUE', this.allCount());
  }

  /** The server has taken the message. If its line had failed, the server may have been away: then the others go on. */
  accept(message: QueuedMessage): void {
    const line = this.#lineOf(message);
    const hadFailed = this.#failures.has(line);
    this.dequeueMessage(message);
    this.#failures.delete(line);
    if (hadFailed) this.goOn();
  }

  /** The message has failed, and its line waits: for so many milliseconds, or longer each time. Gives for how many. */
  putOff(message: QueuedMessage, pause?: number): number {
    const line = this.#lineOf(message);
    const failure = this.#failures.get(line) ?? { dueAt: 0, delay: DELAY.MIN, lasted: 0 };
    const arePhotosPassed = isPhoto(message) && failure.lasted >= PATIENCE;
    if (pause === undefined && failure.delay < DELAY.MAX) failure.delay += RETRY_INTERVAL;
    const time = pause ?? failure.delay;
    failure.dueAt = now() + time;
    failure.lasted += time;
    if (arePhotosPassed) {
      this.#failures.delete(line);
      // They take turns.
      message.set({ sequence: this.getNextSequence() });
    }
    this.#failures.set(arePhotosPassed ? 'photos' : line, failure);
    return time;
  }

  /**
   * Is it a question that nobody should wait for any longer? Its line has failed for long. Only the pull of notices stays: it
   * finds out when the server is back.
   */
  isInVain(message: QueuedMessage): boolean {
    return isOwnQuestion(message) && !isPull(message) && this.hasFailedForLong(message);
  }

  /** Has nothing got through in the line of the message for 90 seconds of pauses? */
  hasFailedForLong(message: QueuedMessage): boolean {
    return (this.#failures.get(this.#lineOf(message))?.lasted ?? 0) >= PATIENCE;
  }

  /** Is it one of the photos that everything else passes? */
  isPassed(message: QueuedMessage): boolean {
    return this.#lineOf(message) === 'photos';
  }

  /**
   * Ends the pauses of all lines. The answers that others get do so only once: cut short each time, pauses would take many
   * minutes to add up.
   */
  goOn(isServerAnswering = false): void {
    for (const failure of this.#failures.values()) {
      if (isServerAnswering && failure.wasHurried) continue;
      failure.wasHurried = isServerAnswering;
      const rest = Math.max(failure.dueAt - now(), 0);
      failure.dueAt -= rest;
      failure.lasted -= rest;
      failure.delay = DELAY.MIN;
    }
  }

  /** Milliseconds until the first of the lines that wait goes on, if any does. */
  get pause(): number | undefined {
    const pauses = [...this.#failures.values()].map(({ dueAt }) => dueAt - now()).filter((pause) => pause > 0);
    return pauses.length ? Math.min(...pauses) : undefined;
  }

  /**
   * The next message to send. There is none while that one is being stored for the first time: the server must not have
   * what the device could still forget.
   */
  peek(): QueuedMessage | undefined {
    const [next] = this.#inTurn();
    return next && isBeingStored(next) ? undefined : next;
  }

  /**
   * Does what is under way end, because its message has left the queue or something urgent has come? Questions end for
   * whatever goes before them.
   */
  hasToMakeWay(message: QueuedMessage): boolean {
    const isNext = this.#inTurn()[0] === message;
    return !message.stores.length || (!isNext && (isOwnQuestion(message) || this.highPriorityCount() > 0));
  }

  /** Those of so many next messages that can be sent together: GETs to one server, up to the first that is none. */
  nextGets(count: number): QueuedMessage[] {
    const next = this.#inTurn().slice(0, count);
    const server = next[0] && serverOf(next[0]);
    const end = next.findIndex(
      (message) => message.data.method !== 'GET' || serverOf(message) !== server || isBeingStored(message),
    );
    return end < 0 ? next : next.slice(0, end);
  }

  /** Messages that are queued until the release are stored together, and sent only then. */
  batch(priority: Priority): Release {
    return this.getPriorityBasedStore(priority).beginBatch();
  }

  highPriorityCount(): number {
    return this.getPriorityBasedStore(PRIORITY.high).getAllCount();
  }

  lowPriorityCount(): number {
    return this.getPriorityBasedStore(PRIORITY.low).getAllCount();
  }

  allCount(): number {
    return this.highPriorityCount() + this.lowPriorityCount();
  }

  messageTypeCount(messageType: MessageType, priority: Priority): number {
    return this.getPriorityBasedStore(priority).findAllRecords('messageType', messageType).length;
  }

  /** Higher than that of any message that waits, so that nothing overtakes what was done before it. */
  getNextSequence(): number {
    const waiting = this.#bothStores().map((store) => store.allRecords.at(-1)?.data.sequence ?? 0);
    const sequence = Math.max(Number(localValues.get('commQueueSequence')) || 0, ...waiting) + 1;
    localValues.set('commQueueSequence', String(sequence));
    return sequence;
  }

  resetSequence(): void {
    localValues.set('commQueueSequence', '0');
  }

  getPriorityBasedStore(priority: Priority): MessageStore {
    return this.#bothStores()[priority === PRIORITY.high ? 1 : 0]!;
  }

  /**
   * Those that go next, up to the first photo: alarms alone, or else the oldest first of all lines that don't wait. A photo
   * can take minutes, so what doesn't belong to its line passes it. Questions that have failed can take a minute each to
   * fail again, so what the crew has done passes those.
   */
  #inTurn(): readonly QueuedMessage[] {
    const alarms = this.getPriorityBasedStore(PRIORITY.high).allRecords;
    if (alarms.length) return this.#isWaiting('alarms') ? [] : alarms;
    let others = this.getPriorityBasedStore(PRIORITY.low).allRecords;
    if (this.#failures.size) others = others.filter((message) => !this.#isWaiting(this.#lineOf(message)));
    if (this.#failures.has('questions')) others = others.toSorted(byOrigin);
    const at = others.findIndex(isPhoto);
    const photo = others[at];
    if (!photo) return others;
    const passing = others.slice(at).filter((message) => this.#lineOf(message) !== this.#lineOf(photo));
    return [...others.slice(0, at), ...passing, photo];
  }

  #lineOf(message: QueuedMessage): Line {
    if (message.isHeldBy(this.getPriorityBasedStore(PRIORITY.high))) return 'alarms';
    if (isOwnQuestion(message)) return 'questions';
    return isPhoto(message) && this.#failures.has('photos') ? 'photos' : 'deeds';
  }

  /** Photos also wait with what the crew has done: the server knows them by their forms. */
  #isWaiting(line: Line): boolean {
    if (line === 'photos' && this.#isWaiting('deeds')) return true;
    const failure = this.#failures.get(line);
    return !!failure && failure.dueAt > now();
  }

  /** The stores come later than the queue. */
  #bothStores(): readonly MessageStore[] {
    if (!this.#stores) {
      this.#stores = [getStore('MessageLoStore'), getStore('MessageHiStore')];
      for (const store of this.#stores) {
        for (const event of ['write', 'writefailed'] as const) {
          store.on(event, (_, { action }) => this.#onWriteEnd(action));
        }
      }
    }
    return this.#stores;
  }

  #onWriteEnd(action: WriteAction): void {
    if (action === 'create') this.fire('messageQueued');
    if (action === 'destroy') this.fire('messageDequeued');
  }
})();

function isBeingStored(message: QueuedMessage): boolean {
  return message.isNew && !message.stores.some((store) => store.hasFailed(message));
}

/** A file of the device, as the crew has attached it to a form. */
export const isPhoto = ({ data }: QueuedMessage) => data.messageType === MESSAGE_TYPE.formAttachment;

/** Without the acknowledgement of notices the server doesn't tell the next ones. */
export const isOwnQuestion = ({ data: { method, messageType } }: QueuedMessage) =>
  method === 'GET' || messageType === MESSAGE_TYPE.notification;

const isPull = ({ data: { method, messageType } }: QueuedMessage) =>
  method === 'GET' && messageType === MESSAGE_TYPE.notification;

/** What the crew has done comes first, and the pull of notices last: it stays, however long it fails. */
const byOrigin = (a: QueuedMessage, b: QueuedMessage) => rankOf(a) - rankOf(b);
const rankOf = (message: QueuedMessage) => Number(isOwnQuestion(message)) + Number(isPull(message));

/** Whole milliseconds, so that sums of them are exact. */
const now = () => Math.round(performance.now());

const serverOf = ({ data: { url } }: QueuedMessage) => /^https?:\/\/[^/]*/.exec(url)?.[0];

/** What log lines say of a message. */
export function describe({ data: { method, url, params } }: QueuedMessage): string {
  return [method, url, typeof params === 'string' ? params : JSON.stringify(params ?? '')].join('|');
}
