import { app } from 'Mobile/app';
import { ORDER_STATE, type Order, type OrderState } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { CommResult } from 'Morlan/mobile/comm/Queue';
import { ExternalInterface } from 'Morlan/mobile/common/ExternalInterface';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { currentUser } from 'Morlan/mobile/logic/login/session';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { getOrderRecord, isMultiActivity, isState } from './orders';
import { isStepUnsent } from './unsentSteps';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    acknowledgeOrder: [order: Order];
    enrouteOrder: [order: Order];
    onsiteOrder: [order: Order];
    /** No order is active any more. */
    clearActiveOrder: [];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    acknowledgementResponse: AttemptOutcome;
    enrouteResponse: AttemptOutcome;
    onsiteResponse: AttemptOutcome;
  }
}

interface Transition {
  state: OrderState;
  /** The member of the message that names the step. */
  step: string;
  path: 'acknowledgement' | 'state';
  callbackEvent: 'acknowledgementResponse' | 'enrouteResponse' | 'onsiteResponse';
  event: 'acknowledgeOrder' | 'enrouteOrder' | 'onsiteOrder';
  /** What the log calls the message. */
  request: string;
  /** The key of the application that opens with the step. */
  opens?: string;
}

const TRANSITIONS = {
  acknowledgement: {
    state: ORDER_STATE.DISPATCHED,
    step: 'Acknowledgement',
    path: 'acknowledgement',
    callbackEvent: 'acknowledgementResponse',
    event: 'acknowledgeOrder',
    request: 'acknowledgement request to site',
  },
  enroute: {
    state: ORDER_STATE.ENROUTE,
    step: 'Enroute',
    path: 'state',
    callbackEvent: 'enrouteResponse',
    event: 'enrouteOrder',
    request: 'enroute request',
    opens: 'EnRouteURI',
  },
  onsite: {
    state: ORDER_STATE.ONSITE,
    step: 'Onsite',
    path: 'state',
    callbackEvent: 'onsiteResponse',
    event: 'onsiteOrder',
    request: 'onsite request to site',
    opens: 'OnSiteURI',
  },
} satisfies Record<string, Transition>;

/** Has no result where nothing was sent. */
export interface TransitionResult {
  commResult?: CommResult;
}

/** The crew knows of an emergency. */
export function acknowledgement(order: Order, sendMessageToServer = true): TransitionResult {
  return advance(order, TRANSITIONS.acknowledgement, sendMessageToServer);
}

/** The crew is on its way to the order. */
export function enroute(order: Order, sendMessageToServer = true): TransitionResult {
  return advance(order, TRANSITIONS.enroute, sendMessageToServer);
}

/** The crew is at the place of the order. */
export function onsite(order: Order, sendMessageToServer = true): TransitionResult {
  return advance(order, TRANSITIONS.onsite, sendMessageToServer);
}

/** Tells the server once more that the crew is on its way or there, unless that still waits in the queue. */
export function repeatStep(orderNumber: string): void {
  const state = getOrderRecord(orderNumber)?.data.MyOrderState;
  const transition = [TRANSITIONS.enroute, TRANSITIONS.onsite].find((it) => isState(state, it.state));
  if (transition && !isStepUnsent(transition.step, orderNumber)) send(orderNumber, transition);
}

/** The order that is en route or on site. */
export function getActiveOrderRecord(): Order | null {
  const orderNumber = getStore('CurrentOrderStateStore').getActiveOrderNumber();
  return orderNumber === undefined ? null : getOrderRecord(orderNumber);
}

export function clearActiveOrder(): void {
  getStore('CurrentOrderStateStore').clearActiveOrder();
  app.fire('clearActiveOrder');
}

/** The crew has left the active order, unless it is this one. The server finds that out for itself. */
function resetActiveOrderStateToDispatched({ data }: Order): void {
  const active = getActiveOrderRecord();
  if (active?.data.OrderNumber !== data.OrderNumber) active?.set({ MyOrderState: ORDER_STATE.DISPATCHED });
}

/** The order's new state and the message that tells of it are stored together, so neither can get lost alone. */
function advance(order: Order, transition: Transition, isSent: boolean): TransitionResult {
  const { state, event, opens } = transition;
  order.set({ MyOrderState: state, WasSuspended: false });
  if (state !== ORDER_STATE.DISPATCHED) {
    resetActiveOrderStateToDispatched(order);
    getStore('CurrentOrderStateStore').updateCurrentOrderState(order.data.OrderNumber, state);
  }
  const result = isSent ? { commResult: send(order.data.OrderNumber, transition) } : {};
  if (state === ORDER_STATE.ONSITE && !isMultiActivity(order)) listForms(order);
  TaskPersist.flush();
  app.fire(event, order);
  if (opens) ExternalInterface.launchApp(opens, order.data.OrderNumber);
  return result;
}

/** The forms of an order with several activities are listed when one of these is opened. */
function listForms(order: Order): void {
  Logger.info(`Create list of update form for order ${order.data.OrderNumber}`);
  SubmittedUpdate.buildSubmittedUpdates(order);
  CompletionModel.createCompletionModelWorkflow(order);
}

function send(OrderNumber: string, { step, path, callbackEvent, request }: Transition): CommResult {
  const UserID = currentUser();
  const message = { [step]: { SubmittedAt: getCurrentTimestamp(), ...sentFrom.numbersOrEmpty(), OrderNumber, UserID } };
  Logger.info(`Send ${OrderNumber} ${request}`);
  const url = resource`orders/${OrderNumber}/${path}`;
  return Comm.queuePutRequest(url, toMessageText(message), { callbackEvent });
}
