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
 * Keeps every message on the device until the server has it, and says which is next. Messages come here through `Comm`.
 */
export const Queue = new (class Queue extends Observable {
  /** The device has stored a message, or its removal, or couldn't: then the queue goes on from memory. */
  declare readonly events: { messageQueued: []; messageDequeued: [] };

  readonly priority = PRIORITY;
  readonly msgType = MESSAGE_TYPE;
  /** The server has failed to take photos for some time: everything else passes them. */
  arePhotosLast = false;
  #stores: readonly MessageStore[] | undefined;

  queueMessage(message: Omit<QueuedMessageData, 'id' | 'sequence'>): CommResult {
    Logger.info(`Queue.queueMessage : About to queue URL - ${message.url}`);
    const { Authorization, ...header } = message.header;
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
    store.remove(message);
    app.fire('EVENT_MSG_DEQUEUE', this.allCount());
  }

  /** Lets everything else pass the photos, and the other photos this one. */
  putLast(photo: QueuedMessage): void {
    this.arePhotosLast = true;
    photo.set({ sequence: this.getNextSequence() });
  }

  /**
   * The next message to send. There is none while that one is being stored for the first time: the server must not have
   * what the device could still forget.
   */
  peek(): QueuedMessage | undefined {
    const [next] = this.#inTurn();
    return next && isBeingStored(next) ? undefined : next;
  }

  /** Does what is under way end for something urgent, or because its message has left the queue? */
  hasToMakeWay(message: QueuedMessage): boolean {
    const isUrgent = message.isHeldBy(this.getPriorityBasedStore(PRIORITY.high));
    return !message.stores.length || (!isUrgent && this.highPriorityCount() > 0);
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
   * Those that go next, up to the first photo: of high priority before low, the oldest first. A photo can take minutes, so
   * what the device asks by itself passes it. What the crew has done keeps its order, unless photos are last.
   */
  #inTurn(): QueuedMessage[] {
    const urgent = this.getPriorityBasedStore(PRIORITY.high).allRecords;
    const others = this.getPriorityBasedStore(PRIORITY.low).allRecords;
    const photo = others.findIndex(isPhoto);
    if (photo < 0) return [...urgent, ...others];
    const passes = (message: QueuedMessage) => (this.arePhotosLast ? !isPhoto(message) : isOwnQuestion(message));
    return [...urgent, ...others.slice(0, photo), ...others.slice(photo).filter(passes), others[photo]!];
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

const serverOf = ({ data: { url } }: QueuedMessage) => /^https?:\/\/[^/]*/.exec(url)?.[0];

/** What log lines say of a message. */
export function describe({ data: { method, url, params } }: QueuedMessage): string {
  return [method, url, typeof params === 'string' ? params : JSON.stringify(params ?? '')].join('|');
}
