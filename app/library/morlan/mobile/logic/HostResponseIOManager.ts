import { app } from 'Mobile/app';
import type { HostResponseListData } from 'Mobile/model/HostResponseListModel';
import type { HostResponsePersistData } from 'Mobile/model/HostResponsePersistModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource, valueBehind } from 'Morlan/mobile/common/utilities/address';
import type { DataRecord } from 'framework/data/DataRecord';
import { textOf, type Values } from 'framework/data/fields';
import { Observable } from 'framework/events/Observable';
import { logFailure } from 'platform/log';
import { TaskRefresh } from './TaskRefresh';
import { getOrderRecord } from './task/orders';
import { findWaitingForHost } from './update/records';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The host has said something: in general, about an order, or about one of its activities. */
    hostResponseReceived: [orderNumber?: string, activityNumber?: string];
    /** The host has checked a form, as the request of this id asked. Whoever hears it has the answer alone. */
    hvResponseReceived: [requestId: string, answer: string];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    loadHostResponse: AttemptOutcome;
    hostResponseRefused: Refusal;
  }
}

/** What the client reads of a response before a form shows it. The rest is as it came. */
interface ResponseHead extends Values {
  /** Empty where the response is about no order. */
  OrderNumber: string;
  ActivityNumber: string;
  FormId: string;
  /** Only the answer to a validation has one. */
  ValidationStatus: string;
  InResponseTo: string;
}

export type ListedResponse = DataRecord<HostResponseListData>;
type StoredResponse = DataRecord<HostResponsePersistData>;

/** How many responses the device keeps. */
const MAX_RESPONSE_COUNT = 50;

/** So often a response is asked for again: a minute after the first failure, and each time a minute later still. */
const MAX_REPEATS = 5;
const MINUTE = 60_000;

export function readHead(answer: string): ResponseHead {
  const { HostResponseData, ...head } = JSON.parse(answer).HostResponse;
  const { FormId, FormName, ValidationStatus, InResponseTo } = HostResponseData;
  return {
    ...head,
    OrderNumber: textOf(head.OrderNumber),
    ActivityNumber: textOf(head.ActivityNumber),
    FormId: textOf(FormId),
    FormName,
    ValidationStatus: textOf(ValidationStatus),
    InResponseTo: textOf(InResponseTo),
  };
}

/**
 * Fetches and keeps what the customer's own systems, the host, say to the crew. `HostResponseListStore` lists it: whoever
 * shows responses or counts them follows that store, each through a view of its own.
 */
export const HostResponseIOManager = new (class HostResponseIOManager extends Observable {
  declare readonly events: {
    /** A response was taken in. */
    handleHostResponseComplete: [];
  };

  readonly #nextTries = new Map<string, ReturnType<typeof setTimeout>>();
  /** The last answer can't be read: it may have been cut off on its way. */
  #isUnreadable = false;

  start(): void {
    Comm.on('loadHostResponse', (isSuccessful, { responseText }) => {
      if (isSuccessful) this.#take(responseText);
      else Logger.error('onLoadHostResponse: Request failed');
    });
    Comm.on('hostResponseRefused', ({ status }, message) => {
      if (status >= 500) this.#keepDue(idOf(message));
      else this.#noLongerDue(idOf(message));
    });
    Comm.on('messageAccepted', (message) => {
      if (message.data.callbackEvent !== 'loadHostResponse') return;
      if (this.#isUnreadable) this.#keepDue(idOf(message));
      else this.#noLongerDue(idOf(message));
    });
    app.on('configLoaded', () => this.loadHostResponseStores());
    app.on('taskRefreshComplete', () => this.#dropStrays());
  }

  /** Lists what is stored as soon as it is loaded. */
  loadHostResponseStores(): Promise<boolean> {
    const stored = getStore('HostResponsePersistStore');
    stored.once('load', () => {
      const isDue = ({ data }: StoredResponse) => !data.EntireHostResponse;
      const list = getStore('HostResponseListStore');
      const present = stored.allRecords.filter((response) => !isDue(response));
      list.batch(() => {
        list.removeAll();
        list.add(present.map(({ data }) => listed(data.id, readHead(data.EntireHostResponse), data.MyIsReadFlag)));
      });
      for (const response of stored.allRecords.filter(isDue)) this.#askLater(response);
    });
    return stored.load();
  }

  /** Asks for a response that the server has announced, in the turn of the caller. */
  loadHostResponse(id: string): void {
    Comm.queueGetRequest(resource`host/response/${id}`, {
      callbackEvent: 'loadHostResponse',
      failureEvent: 'hostResponseRefused',
    });
  }

  /** Takes a response in, unless it concerns nobody here. No `await` is in here: it is stored with what its coming changes. */
  addRecord(answer: string): void {
    if (!answer) return;
    const head = readHead(answer);
    if (!this.#isWanted(head)) return;
    if (head.ValidationStatus) app.fire('hvResponseReceived', head.InResponseTo, answer);
    else this.#keep(head, answer);
    Logger.info(`Host response: ${head.SubjectLine}`);
    this.fire('handleHostResponseComplete');
  }

  /** The response as it came. */
  getEntireHostResponse(uuid: string): string | undefined {
    return getStore('HostResponsePersistStore').getById(uuid)?.data.EntireHostResponse;
  }

  updateHostResponseIsRead(response: ListedResponse): void {
    response.set({ MyIsReadFlag: true });
    getStore('HostResponsePersistStore').getById(response.id)?.set({ MyIsReadFlag: true });
  }

  unreadHostResponseCount(): number {
    return unread().length;
  }

  /** Without an order number, of those that are about no order. */
  unreadOrderResponseCount(orderNumber = ''): number {
    return unread().filter(({ data }) => data.OrderNumber === orderNumber).length;
  }

  /** The server announces a response only once. So what it fails to give stays due, also after a restart. */
  #keepDue(id: string): void {
    const stored = getStore('HostResponsePersistStore');
    this.#askLater(stored.getById(id) ?? stored.add({ id, Tries: 1 })[0]!);
  }

  #askLater({ data: { id, Tries } }: StoredResponse): void {
    if (Tries > MAX_REPEATS) {
      this.#noLongerDue(id);
      return;
    }
    const ask = () => {
      const response = getStore('HostResponsePersistStore').getById(id);
      if (!response) return;
      response.set({ Tries: Tries + 1 });
      this.loadHostResponse(id);
    };
    clearTimeout(this.#nextTries.get(id));
    this.#nextTries.set(id, setTimeout(ask, Tries * MINUTE));
  }

  #noLongerDue(id: string): void {
    const stored = getStore('HostResponsePersistStore');
    const response = stored.getById(id);
    if (response) stored.remove(response);
  }

  #take(answer: string): void {
    this.#isUnreadable = false;
    try {
      this.addRecord(answer);
    } catch (failure) {
      this.#isUnreadable = true;
      logFailure(`The host response can't be read: [${answer}]`, failure);
    }
  }

  #isWanted({ SubjectLine, OrderNumber, FormId, ValidationStatus, InResponseTo }: ResponseHead): boolean {
    const reason =
      (ValidationStatus && !findWaitingForHost(InResponseTo) && 'nobody waits for it') ||
      (getStore('HostResponseListStore').findAllExact('FormId', FormId) && 'it is here already') ||
      (OrderNumber && !mayBeHere(OrderNumber) && 'its order is not on the device');
    if (reason) Logger.info(`The host response ${FormId}, ${SubjectLine}, is dropped: ${reason}`);
    return !reason;
  }

  #keep(head: ResponseHead, answer: string): void {
    const { OrderNumber, ActivityNumber } = head;
    const [stored] = getStore('HostResponsePersistStore').add({ EntireHostResponse: answer, OrderNumber });
    getStore('HostResponseListStore').add(listed(stored!.id, head, false));
    app.fire('hostResponseReceived', OrderNumber, ActivityNumber);
    this.#removeOldest();
  }

  #removeOldest(): void {
    const { allRecords } = getStore('HostResponseListStore');
    const byTime = allRecords.toSorted((a, b) => Number(b.data.SubmittedAt) - Number(a.data.SubmittedAt));
    remove(byTime.slice(MAX_RESPONSE_COUNT));
  }

  /** While orders were being fetched, nobody knew whether those of some responses would come. */
  #dropStrays(): void {
    if (TaskRefresh.isIncomplete) return;
    const { allRecords } = getStore('HostResponseListStore');
    remove(allRecords.filter(({ data }) => data.OrderNumber && !getOrderRecord(data.OrderNumber)));
  }
})();

/** The id by which the server has announced the response that the message asks for. */
const idOf = ({ data: { url } }: QueuedMessage) => valueBehind('response', url);

const listed = (uuid: string, head: ResponseHead, MyIsReadFlag: boolean) => ({ ...head, uuid, MyIsReadFlag });

function remove(responses: readonly ListedResponse[]): void {
  const stored = getStore('HostResponsePersistStore');
  stored.remove(responses.flatMap(({ id }) => stored.getById(id) ?? []));
  getStore('HostResponseListStore').remove(responses);
}

const unread = () => getStore('HostResponseListStore').allRecords.filter(({ data }) => !data.MyIsReadFlag);

/** Is the order on the device, or may it still come? */
const mayBeHere = (orderNumber: string) =>
  !!getOrderRecord(orderNumber) || TaskRefresh.isRunning || TaskRefresh.isIncomplete;
