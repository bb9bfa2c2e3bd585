import { app } from 'Mobile/app';
import type { CompletionModelData } from 'Mobile/model/CompletionModelModel';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { Logger } from 'Morlan/mobile/common/Logger';
import { textOf } from 'framework/data/fields';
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
import { getActivitiesStore } from './task/activities';
import { getOrderRecord, isMultiActivity, isState } from './task/orders';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** Every completion model that was asked for has come or can't be had. */
    AllCompletionModelsDownloaded: [];
    /** The forms of an order that is on site, or of one of its activities, have become known, which they weren't before. */
    formsPrepared: [owner: FormOwner];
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
  /** Whose forms the crew wanted to see last, when nobody knew them. */
  #awaited: FormOwner | undefined;

  start(): void {
    Comm.on('getCompletionModel', (isSuccessful, response) =>
      this.onGetCompletionModelResponse(isSuccessful, response),
    );
    app.on('taskDetailStoreSynced', () => {
      for (const owner of this.#ownersWithoutForms()) this.prepareForms(owner);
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
   * Lists the forms of an activity when they are first opened, and makes up for what an order with a single activity
   * didn't get when the crew arrived. Asks for the model where that is missing. Gives whether there is a workflow now.
   */
  prepareForms(owner: FormOwner): boolean {
    const { OrderNumber, ActivityNumber, CompletionModel: name, CompletionModelVersion: version } = owner.data;
    if (this.getCompletionModelWorkflow(OrderNumber, ActivityNumber)) return true;
    if (!isWorkedByForms(owner)) return false;
    if (this.#prepare(owner)) return true;
    this.#awaited = owner;
    checkRequestCompletionModel(name, version);
    return false;
  }

  #prepare(owner: FormOwner): boolean {
    if (!listForms(owner)) return false;
    this.createCompletionModelWorkflow(owner);
    app.fire('formsPrepared', owner);
    app.fire('formsChanged', getOrderRecord(owner.data.OrderNumber)!);
    return true;
  }

  /** Another version of the model goes, whichever is newer. */
  #take(model: CompletionModelData): void {
    const { Version } = model;
    const Name = textOf(model.Name);
    if (!Name) throw new Error('The completion model has no name');
    const models = getStore('CompletionModelStore');
    Logger.info(`Received Completion Model ${Name} Version ${Version}`);
    models.batch(() => {
      models.remove(models.findAllRecords('Name', Name));
      models.add({ ...model, Name });
    });
    // Whoever this one doesn't serve goes without: asked again, the server would send the same.
    for (const owner of this.#ownersWithoutForms()) this.#prepare(owner);
  }

  #ownersWithoutForms(): FormOwner[] {
    const owners = new Set<FormOwner>(getStore('TaskDetailStore').allRecords);
    if (this.#awaited) owners.add(this.#awaited);
    return [...owners].filter(
      (owner) =>
        isWorkedByForms(owner) && !this.getCompletionModelWorkflow(owner.data.OrderNumber, owner.data.ActivityNumber),
    );
  }
})();

/** Is it on site, and still there? An order with several activities has no forms of its own. */
function isWorkedByForms(owner: FormOwner): boolean {
  const { OrderNumber, ActivityNumber } = owner.data;
  const order = getOrderRecord(OrderNumber);
  if (!isState(order?.data.MyOrderState, ORDER_STATE.ONSITE)) return false;
  if (owner === order) return !isMultiActivity(order);
  return owner === getActivitiesStore(OrderNumber)?.getById(ActivityNumber);
}
