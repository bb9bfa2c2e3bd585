import { app } from 'Mobile/app';
import { ACTIVITY_STATE, ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue, type QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource, valueBehind } from 'Morlan/mobile/common/utilities/address';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { currentUser } from 'Morlan/mobile/logic/login/session';
import { Step } from 'Morlan/mobile/logic/Step';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { type ActivityJson, getActivityByNumber } from 'Morlan/mobile/logic/task/activities';
import { isOrderCompletable } from 'Morlan/mobile/logic/task/isOrderCompletable';
import { getOrderRecord, isMultiActivity, isState } from 'Morlan/mobile/logic/task/orders';
import { clearActiveOrder, type TransitionResult } from 'Morlan/mobile/logic/task/transitions';
import { textOf } from 'framework/data/fields';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { openForm } from './openForm';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew has completed the order. It is still the active one. */
    completedOrder: [order: Order];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    completeActivityResponse: AttemptOutcome;
    completeOrderResponse: AttemptOutcome;
  }
}

type CompletionResult = Required<TransitionResult>;

const STATE = 'ActivityData.ActivityStateData.ActivityState';

/**
 * Is the order open, the crew there, and every activity reviewed? If the desk has taken the crew off it meanwhile, or
 * changed its activities, the crew hears of that.
 */
function canBeFinished(order: Order): boolean {
  const isOpen = getStore('TaskDetailStore').getSelectedRecord() === order;
  const isOnSite = isOpen && isState(order.data.MyOrderState, ORDER_STATE.ONSITE);
  if (isOnSite && (!isMultiActivity(order) || isOrderCompletable(order))) return true;
  showAlert(text('ErrorHeader'), filledText(isOnSite ? 'OrderNotDone' : 'OrderNotCompleted', order.data.OrderNumber));
  return false;
}

/**
 * Asks whether the order can do without what was filled in and not sent. Where there is nothing to ask, the answer is
 * there at once: whoever completes an order with a form does both in one turn.
 */
export function confirmsCompletion(order: Order): boolean | Promise<boolean> {
  if (!canBeFinished(order)) return false;
  openForm.form?.settle();
  return !hasDrafts(order) || asksToLeaveDrafts();
}

function hasDrafts(order: Order): boolean {
  const { OrderNumber, ActivityNumber, Activities } = order.data;
  const activities: Pick<ActivityJson, 'ActivityNumber'>[] = isMultiActivity(order) ? Activities : [{ ActivityNumber }];
  return (
    hasDraftRequest(OrderNumber) ||
    activities.some((activity) => SubmittedUpdate.hasUnsubmittedDraftRecord(OrderNumber, activity.ActivityNumber))
  );
}

const hasDraftRequest = (orderNumber: string) =>
  getStore('HostRequestStore')
    .findAllRecords('OrderNumber', orderNumber)
    .some(({ data }) => data.IsDraft && !data.SubmittedAt);

/** Asks whether the order may go with all that was filled in and not sent. Its activities may still have to come. */
export async function confirmsLossOfDrafts({ data: { OrderNumber } }: Order): Promise<boolean> {
  openForm.form?.settle();
  const forms = getStore('SubmittedUpdateStore').findAllRecords('OrderNumber', OrderNumber);
  if (!hasDraftRequest(OrderNumber) && !forms.some(({ data }) => data.IsDraft)) return true;
  return (await askYesNo(text('WarningHeader'), text('RejectWithDrafts'))) === 'yes';
}

const asksToLeaveDrafts = async () => (await askYesNo(text('WarningHeader'), text('UnsubmittedUpdateForms'))) === 'yes';

/** Completes the order that is open on site, and no other one. */
export function finishOrder(order: Order): boolean {
  if (!canBeFinished(order)) return false;
  const { commAccepted } = completeOrder(order).commResult;
  if (!commAccepted) showAlert(text('ErrorHeader'), text('NoOrderDetails'));
  return commAccepted;
}

/**
 * Tells the server that the work is done. The messages and the order's new state are stored together, so that neither
 * can get lost alone. The forms stay with the order, which the server may give back.
 */
export function completeOrder(order: Order): CompletionResult {
  const isMulti = isMultiActivity(order);
  const canBeCompleted = isMulti ? hasActivities(order) : completeOnlyActivity(order);
  if (!canBeCompleted) return { commResult: { commAccepted: false, commMsg: '' } };
  order.set({ MyOrderState: ORDER_STATE.COMPLETED });
  const result = sendOrderComplete(order, isMulti);
  TaskPersist.flush();
  app.fire('completedOrder', order);
  clearActiveOrder();
  return result;
}

/**
 * The server doesn't take the order as done, for it has refused this message. The crew can go on with it, and completes it
 * anew. The order can be missing on the device.
 */
export function reopenOrder(orderNumber: string, refused: QueuedMessage): void {
  for (const message of getStore('MessageLoStore').allRecords) {
    // The refused message leaves the queue by itself.
    if (message !== refused && isCompletion(message, orderNumber)) Queue.dequeueMessage(message);
  }
  if (getStore('SwitchingOrderStepStore').getById(orderNumber)) Step.reloadSteps(orderNumber);
  const order = getOrderRecord(orderNumber);
  if (!order) return;
  const activity = isMultiActivity(order) ? undefined : getActivityByNumber(order, order.data.ActivityNumber);
  if (activity && stateOf(activity) === ACTIVITY_STATE.COMPLETED) {
    setActivityState(order, activity, ACTIVITY_STATE.WORKABLE);
  }
  order.set({ MyOrderState: ORDER_STATE.DISPATCHED, MyIsOrderModified: true });
  TaskPersist.flush();
}

/** Does the message complete the order, or an activity of it? */
function isCompletion({ data: { url, callbackEvent } }: QueuedMessage, orderNumber: string): boolean {
  const isOfOrder = valueBehind('orders', url) === orderNumber;
  return isOfOrder && (callbackEvent === 'completeActivityResponse' || callbackEvent === 'completeOrderResponse');
}

export function completeActivity(orderNumber: string, activityNumber: string): CompletionResult {
  Logger.verbose(`Complete the activityNum: ${activityNumber}`);
  const message = { Complete: { SubmittedAt: getCurrentTimestamp(), UserID: currentUser(), ...sentFrom.numbers() } };
  const commResult = Comm.queuePutRequest(
    resource`orders/${orderNumber}/${activityNumber}/state`,
    toMessageText(message),
    {
      callbackEvent: 'completeActivityResponse',
    },
  );
  return { commResult };
}

/** On request the server first completes all activities that are still open. */
function sendOrderComplete({ data: { OrderNumber } }: Order, completeActivities: boolean): CompletionResult {
  const message = {
    Complete: {
      Force: 'false',
      CompleteActivities: String(completeActivities),
      UserID: currentUser(),
      SubmittedAt: getCurrentTimestamp(),
      OrderNumber,
      ...sentFrom.numbers(),
      ReasonCode: '',
      Notes: '',
    },
  };
  const commResult = Comm.queuePutRequest(resource`orders/${OrderNumber}/state`, toMessageText(message), {
    callbackEvent: 'completeOrderResponse',
  });
  return { commResult };
}

function hasActivities({ data: { OrderNumber, Activities } }: Order): boolean {
  if (Activities?.length) return true;
  Logger.error(`Activities were not found in the OrderRecord for ${OrderNumber}`);
  return false;
}

/** Gives whether the order has its activity, without which it can't be completed. */
function completeOnlyActivity(order: Order): boolean {
  const { OrderNumber, ActivityNumber, Activities } = order.data;
  const activity = getActivityByNumber(order, ActivityNumber);
  // New details of the order have come, and those of its activity not yet.
  const isAwaited = !Activities?.length && !!ActivityNumber;
  if (!activity && !isAwaited) {
    Logger.error(`Activity ${ActivityNumber} is not found in the OrderRecord for ${OrderNumber}`);
    return false;
  }
  if (activity && stateOf(activity) !== ACTIVITY_STATE.WORKABLE) return true;
  completeActivity(OrderNumber, ActivityNumber!);
  if (activity) setActivityState(order, activity, ACTIVITY_STATE.COMPLETED);
  return true;
}

const stateOf = (activity: ActivityJson) => textOf(ModelUtilities.jsonGet(activity, STATE));

function setActivityState(order: Order, activity: ActivityJson, state: string): void {
  ModelUtilities.jsonSet(activity, STATE, state);
  order.touch('Activities');
}
