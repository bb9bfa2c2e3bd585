import { app } from 'Mobile/app';
import {
  isStepOf,
  isSwitchingStep,
  ORDER_STATE,
  type Order,
  type StepRecord,
  SWITCHING_STEP,
} from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { filledText } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource, valueBehind } from 'Morlan/mobile/common/utilities/address';
import { elementsOf, textOf, type Values } from 'framework/data/fields';
import { logFailure } from 'platform/log';
import { isCurrentUser } from './login/session';
import { TaskRefresh } from './TaskRefresh';
import { getOrderRecord } from './task/orders';
import { getActiveOrderRecord } from './task/transitions';
import { isStepUnsent } from './task/unsentSteps';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** Another step of the switching order has its turn, or none, or nobody knows which. Also comes with a new copy. */
    activeStepUpdated: [workOrderNumber: string];
    /** The server was asked for all steps of a switching order. Where this was no success, it is asked again later. */
    stepsAnswered: [isSuccessful: boolean, response: ServerResponse];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    loadStepResponse: AttemptOutcome;
    loadStepRefused: Refusal;
    loadStepDetailsResponse: AttemptOutcome;
  }
}

const { NOT_FOUND } = Globals.httpStatus;

/**
 * Keeps the steps of the crew's switching orders like the server's, and knows whose turn it is. A device whose job list
 * shows no switching orders, as that of any phone, asks for none.
 */
export const Step = new (class Step {
  start(): void {
    Comm.on('loadStepResponse', (isSuccessful, response) => {
      const isTaken = isSuccessful && this.#take(response.responseText, true);
      app.fire('stepsAnswered', isTaken, response);
    });
    Comm.on('loadStepRefused', ({ status }) => {
      // That is final only after three tries, behind which all other questions wait.
      if (status !== NOT_FOUND) TaskRefresh.compareLater();
    });
    Comm.on('loadStepDetailsResponse', (isSuccessful, { responseText }) => {
      if (isSuccessful && !this.#take(responseText, false)) this.reloadSteps();
    });
    // A step that is withdrawn has no details any more.
    Comm.on('messageRefused', ({ data: { callbackEvent, url } }) => {
      if (callbackEvent === 'loadStepDetailsResponse') this.reloadSteps(valueBehind('switchingorders', url));
    });
    app.on('completedOrder', (order) => isSwitchingStep(order.data) && this.markStepCompleted(order));
    for (const event of ['taskRefreshComplete', 'taskDetailStoreSynced'] as const) {
      app.on(event, () => {
        for (const workOrderNumber of switchingOrders()) this.requireSteps(workOrderNumber);
      });
    }
  }

  /** Asks for the steps of a switching order. Where all are here, orders that have come learn whose turn it is. */
  requireSteps(workOrderNumber: string): void {
    const isComplete = getStore('SwitchingOrderStepStore').isWorkOrderInDownloadedSwitchingStepsList(workOrderNumber);
    if (isComplete) this.#follow(workOrderNumber);
    else this.loadSteps(workOrderNumber);
  }

  loadSteps(workOrderNumber: string): void {
    Logger.verbose(`Requesting Steps for WorkOrder - ${workOrderNumber}`);
    const requests = getStore('MessageLoStore').findAllRecords('callbackEvent', 'loadStepResponse');
    if (requests.some(({ data }) => valueBehind('switchingorders', data.url) === workOrderNumber)) return;
    Comm.queueGetRequest(resource`advancedoutage/switchingorders/${workOrderNumber}/steps`, {
      callbackEvent: 'loadStepResponse',
      failureEvent: 'loadStepRefused',
    });
  }

  /** Asks for steps that have changed, in the turn of the caller. */
  loadStepDetails(orderNumbers: Iterable<string>): void {
    // Those that the device has stay up to date, also while the crew has none of them left to do.
    if (!switchingOrders().length && !getStore('SwitchingOrderStepStore').getAllCount()) return;
    for (const orderNumber of orderNumbers) {
      Logger.verbose(`Requesting Step details for Order - ${orderNumber}`);
      Comm.queueGetRequest(resource`advancedoutage/switchingorders/${orderNumber}/stepdetails`, {
        callbackEvent: 'loadStepDetailsResponse',
      });
    }
  }

  /**
   * The server has a step otherwise than the device, maybe one that isn't here. Until all steps of its switching order
   * have come anew, nobody knows whose turn it is.
   */
  reloadSteps(orderNumber?: string): void {
    const steps = getStore('SwitchingOrderStepStore');
    const workOrderNumber = steps.getById(orderNumber)?.data.WorkOrderNumber;
    for (const number of workOrderNumber ? [workOrderNumber] : switchingOrders()) {
      steps.removeWorkOrderFromDownloadedSwitchingStepsList(number);
      for (const step of steps.getSteps(number)) step.set({ isActiveStep: false });
      app.fire('activeStepUpdated', number);
      this.loadSteps(number);
    }
  }

  /** The crew's own step, if it has its turn. Until all steps are here, the one that is the active order counts. */
  getOwnActiveStep(workOrderNumber: string): Order | null {
    const steps = getStore('SwitchingOrderStepStore');
    if (steps.isWorkOrderInDownloadedSwitchingStepsList(workOrderNumber)) {
      const step = steps.getActiveStep(workOrderNumber);
      return step && isOwn(step) ? getOrderRecord(step.data.OrderNumber) : null;
    }
    const order = getActiveOrderRecord();
    return order && isStepOf(order.data, workOrderNumber) ? order : null;
  }

  /** The server hears of it by the message that completes the order. */
  markStepCompleted({ data: { OrderNumber, WorkOrderNumber } }: Order): void {
    const step = getStore('SwitchingOrderStepStore').getById(OrderNumber);
    if (step) complete(step);
    this.#follow(WorkOrderNumber!);
  }

  /** Takes over the steps of an answer, a list in place of all that were here. Gives whether each could be read. */
  #take(answer: string, isList: boolean): boolean {
    try {
      const { WorkOrderNumber: number, Steps } = JSON.parse(answer).SwitchingSteps;
      const WorkOrderNumber = textOf(number);
      const steps = getStore('SwitchingOrderStepStore');
      if (!switchingOrders().includes(WorkOrderNumber) && !steps.getSteps(WorkOrderNumber).length) return true;
      const sent = elementsOf(Steps);
      const received = sent.flatMap((step) => readStep(step, WorkOrderNumber) ?? []);
      steps.batch(() => {
        steps.remove(isList ? steps.getSteps(WorkOrderNumber) : received.flatMap(({ id }) => steps.getById(id) ?? []));
        steps.add(received);
      });
      const isComplete = received.length === sent.length;
      // One step doesn't say whose turn it is: where the list was lost, it is asked for again.
      if (!isComplete) steps.removeWorkOrderFromDownloadedSwitchingStepsList(WorkOrderNumber);
      else if (isList) steps.addWorkOrderToDownloadedSwitchingStepsList(WorkOrderNumber);
      else if (!steps.isWorkOrderInDownloadedSwitchingStepsList(WorkOrderNumber)) this.loadSteps(WorkOrderNumber);
      this.#follow(WorkOrderNumber);
      return isComplete;
    } catch (failure) {
      logFailure(`Failed to load steps for work order. Server response: ${answer}`, failure);
      return false;
    }
  }

  /** Marks the step that has its turn, and has the crew's orders say how far their own step is from it. */
  #follow(workOrderNumber: string): void {
    const steps = getStore('SwitchingOrderStepStore');
    const all = steps.getSteps(workOrderNumber);
    const active = steps.getActiveStep(workOrderNumber);
    if (!active) {
      app.fire('activeStepUpdated', workOrderNumber);
      return;
    }
    const numberOfStepsBeforeActive = all.slice(all.indexOf(active)).findIndex(isOwn);
    for (const order of getStore('TaskDetailStore').findAllRecords('WorkOrderNumber', workOrderNumber)) {
      if (isSwitchingStep(order.data)) order.set({ numberOfStepsBeforeActive });
    }
    if (active.data.isActiveStep) return;
    for (const step of all) step.set({ isActiveStep: step === active });
    if (isOwn(active)) {
      app.fire('onReceiveNotification', filledText('NotificationSwitchingOrderReady', workOrderNumber));
    }
    app.fire('activeStepUpdated', workOrderNumber);
  }
})();

const isOwn = ({ data }: StepRecord) => isCurrentUser(data.CurrentAssignedMobileUserId);

/** The switching orders on the job list. */
function switchingOrders(): string[] {
  const steps = getStore('TaskDetailStore').records.filter(({ data }) => isSwitchingStep(data));
  return [...new Set(steps.map(({ data }) => data.WorkOrderNumber!))];
}

/** What the crew has done stays done, though the server didn't know it yet when it answered. */
function readStep(json: Values, WorkOrderNumber: string): StepRecord | undefined {
  try {
    const step: StepRecord = getStore('SwitchingOrderStepStore').type!.read(json);
    const { OrderNumber, CompletedAt } = step.data;
    if (!OrderNumber) throw new Error('The step has no number');
    step.set({
      isActiveStep: false,
      OrderClass: SWITCHING_STEP,
      WorkOrderNumber,
      CompletedAt: DateTimeUtil.getFormattedDateValue(CompletedAt, 'datetime') ?? CompletedAt,
    });
    if (isStepUnsent('Complete', OrderNumber)) complete(step);
    return step;
  } catch (failure) {
    logFailure(`An exception occurred loading the steps for work order ${WorkOrderNumber}`, failure);
    return undefined;
  }
}

function complete(step: StepRecord): void {
  step.set({
    isActiveStep: false,
    OrderState: `${ORDER_STATE.COMPLETED.value}`,
    CompletedAt: DateTimeUtil.getFormattedDateValue(new Date(), 'datetime'),
    PreviousAssignedMobileUserId: step.data.CurrentAssignedMobileUserId,
    CurrentAssignedMobileUserId: '',
  });
}
