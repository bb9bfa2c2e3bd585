import { MESSAGE_TYPE, type MessageType, PRIORITY } from 'Mobile/model/MessageQueueLowPriorityModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue, type QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { Globals } from 'Morlan/mobile/common/Globals';
import { resource, valueBehind } from 'Morlan/mobile/common/utilities/address';

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    loadTaskDetailResponse: AttemptOutcome;
    activityDetailResponse: AttemptOutcome;
  }
}

const { MAX_ACTIVITIES_PER_REQUEST } = Globals.systemParameters;
const { currentOrderDetails, activityDetails } = MESSAGE_TYPE;

export const detailsAddress = (orderNumber: string) => resource`orders/${orderNumber}/detailsonly`;

export function requestDetails(orderNumber: string): void {
  Comm.queueGetRequest(detailsAddress(orderNumber), {
    callbackEvent: 'loadTaskDetailResponse',
    messageType: currentOrderDetails,
  });
}

/** Asks for so many activities of an order, some at a time. */
export function requestActivities(orderNumber: string, count: number): void {
  for (let first = 0; first < count; first += MAX_ACTIVITIES_PER_REQUEST) {
    const last = Math.min(first + MAX_ACTIVITIES_PER_REQUEST, count) - 1;
    Comm.queueGetRequest(resource`orders/${orderNumber}/activities/${first}/${last}`, {
      callbackEvent: 'activityDetailResponse',
      messageType: activityDetails,
    });
  }
}

/** Does the message ask for an order, or for activities of one? */
export function isOrderRequest({ data: { messageType } }: QueuedMessage): boolean {
  return messageType === currentOrderDetails || messageType === activityDetails;
}

/** The orders that are on their way, also after a restart. */
export function requestedOrders(): string[] {
  const requests = getStore('MessageLoStore').allRecords.filter(isOrderRequest);
  return requests.map(({ data: { url } }) => valueBehind('orders', url));
}

/** Is a further answer to come, behind the one that is being handled? */
export function areDetailsRequestedAgain(orderNumber: string): boolean {
  const address = detailsAddress(orderNumber);
  const requests = getStore('MessageLoStore').findAllRecords('messageType', currentOrderDetails);
  return requests.filter(({ data }) => data.url === address).length > 1;
}

const countOf = (type: MessageType) => Queue.messageTypeCount(type, PRIORITY.low);

/** How many requests wait for an answer. One whose answer is being handled is still among them. */
export const requestsLeft = () => ({ details: countOf(currentOrderDetails), activities: countOf(activityDetails) });
