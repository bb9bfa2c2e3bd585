import { app } from 'Mobile/app';
import type { CompletionModelData } from 'Mobile/model/CompletionModelModel';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { Logger } from 'Morlan/mobile/common/Logger';
import { FormWorkflow } from './FormWorkflow';
import { type FormOwner, findSubmittedUpdateRecords, listForms } from './forms/checklist';
import {
  checkRequestCompletionModel,
  completionModelHasMandatory,
  getCompletionModel,
  hasOutstandingRequests,
  isOneStepCompletion,
  requestCompletionModel,
} from './forms/models';
import { isMultiActivity, isState } from './task/orders';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** Every completion model that was asked for has come or can't be had. */
    AllCompletionModelsDownloaded: [];
    /** The forms of an order that is on site have become known, which they weren't when the crew arrived. */
    formsPrepared: [order: Order];
    /** Forms of the order were sent or listed, or activities reviewed or fetched: whether it can be completed may be new. */
    formsChanged: [order: Order];
  }
}

/** Says which forms an activity needs before it is done, and leads the crew through them. */
export const CompletionModel = new (class CompletionModel {
  readonly getCompletionModel = getCompletionModel;
  readonly isOneStepCompletion = isOneStepCompletion;
  readonly completionModelHasMandatory = completionModelHasMandatory;
  readonly checkRequestCompletionModel = checkRequestCompletionModel;
  readonly requestCompletionModel = requestCompletionModel;
  readonly hasOutstandingRequests = hasOutstandingRequests;
  readonly findSubmittedUpdateRecords = findSubmittedUpdateRecords;

  /** By order and activity. */
  readonly #workflows = new Map<string, Map<string | null, FormWorkflow>>();

  start(): void {
    Comm.on('getCompletionModel', (isSuccessful, response) =>
      this.onGetCompletionModelResponse(isSuccessful, response),
    );
    app.on('taskDetailStoreSynced', () => {
      for (const order of this.#ordersWithoutForms()) this.prepareForms(order);
    });
    app.on('orderRemoved', (orderNumber) => this.removeCompletionModelWorkflow(orderNumber));
    app.on('allRecordsCleared', ({ storeId }) => storeId === 'SubmittedUpdateStore' && this.#workflows.clear());
  }

  onGetCompletionModelResponse(isSuccessful: boolean, { status, responseText }: ServerResponse): void {
    // The request of a good answer is still in the queue.
    queueMicrotask(() => hasOutstandingRequests() || app.fire('AllCompletionModelsDownloaded'));
    if (isSuccessful) this.#take(JSON.parse(responseText).CompletionModel);
    else if (status) Logger.error('CompletionModel.onGetCompletionModelResponse: Failed response');
  }

  /** Makes the workflow of the forms that were listed for the activity, unless it has one. */
  createCompletionModelWorkflow({ data: { OrderNumber, ActivityNumber } }: FormOwner): void {
    if (this.getCompletionModelWorkflow(OrderNumber, ActivityNumber)) return;
    const [first] = findSubmittedUpdateRecords(OrderNumber, ActivityNumber);
    if (!first) return;
    const workflows = this.#workflows.get(OrderNumber) ?? new Map();
    this.#workflows.set(OrderNumber, workflows.set(ActivityNumber, new FormWorkflow(first.data)));
  }

  getCompletionModelWorkflow(orderNumber: string, activityNumber: string | null): FormWorkflow | undefined {
    return this.#workflows.get(orderNumber)?.get(activityNumber);
  }

  removeCompletionModelWorkflow(orderNumber: string): void {
    this.#workflows.delete(orderNumber);
  }

  /**
   * Makes up for what an order with a single activity didn't get when the crew arrived, and asks for its model where
   * that is missing. Gives whether there is a workflow now.
   */
  prepareForms(order: Order): boolean {
    const { OrderNumber, ActivityNumber, CompletionModel: name, CompletionModelVersion: version } = order.data;
    if (this.getCompletionModelWorkflow(OrderNumber, ActivityNumber)) return true;
    if (!isWorkedByForms(order)) return false;
    if (this.#prepare(order)) return true;
    checkRequestCompletionModel(name, version);
    return false;
  }

  #prepare(order: Order): boolean {
    if (!listForms(order)) return false;
    this.createCompletionModelWorkflow(order);
    app.fire('formsPrepared', order);
    app.fire('formsChanged', order);
    return true;
  }

  /** Another version of the model goes, whichever is newer. */
  #take(model: CompletionModelData): void {
    const { Name, Version } = model;
    if (!Name) throw new Error('The completion model has no name');
    const models = getStore('CompletionModelStore');
    Logger.info(`Received Completion Model ${Name} Version ${Version}`);
    models.batch(() => {
      models.remove(models.findAllRecords('Name', Name));
      models.add(model);
    });
    // An order that this one doesn't serve goes without: asked again, the server would send the same.
    for (const order of this.#ordersWithoutForms()) this.#prepare(order);
  }

  #ordersWithoutForms(): Order[] {
    return getStore('TaskDetailStore').allRecords.filter(
      (order) =>
        isWorkedByForms(order) && !this.getCompletionModelWorkflow(order.data.OrderNumber, order.data.ActivityNumber),
    );
  }
})();

/** Is it on site, and its own single activity? */
const isWorkedByForms = (order: Order) =>
  isState(order.data.MyOrderState, ORDER_STATE.ONSITE) && !isMultiActivity(order);
