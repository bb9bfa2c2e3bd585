/*
 * Merges a batch of activities into its order, has the completion models they name checked, then
 * prepares the forms and fires 'formsChanged'. An empty batch or an unknown order ends it before
 * anything is changed.
 */
import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { Logger } from 'Morlan/mobile/common/Logger';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { elementsOf, textOf, unwrap, type Values } from 'framework/data/fields';
import { type ActivityJson, takeActivities } from './activities';
import { getOrderRecord } from './orders';
import { departingOrders } from './unsentSteps';

/**
 * Takes over what the server says of some activities of an order, and takes their completion models along. An order whose
 * crew has arrived before them gets its forms now.
 */
export function takeBatch({ Order: { OrderNumber: number, Activities } }: Values): Order | undefined {
  const OrderNumber = textOf(number);
  Logger.info(`Activity detail response received for order: ${OrderNumber}`);
  const order = getOrderRecord(OrderNumber);
  // The number has to be text, because takeActivities merges by it as a Map key: 10 and "10" would
  // stay two activities.
  const batch: ActivityJson[] = elementsOf(Activities.Activity).map((activity) => ({
    ...activity,
    ActivityNumber: textOf(activity.ActivityNumber),
  }));
  if (!batch.length) throw new Error(`No activities have come for order: ${OrderNumber}`);
  if (!order) {
    // An answer for an order that is departing is dropped quietly; for any other absent order it
    // is an error.
    if (departingOrders().includes(OrderNumber)) return undefined;
    throw new Error(`Order does not exist: ${OrderNumber}`);
  }
  takeActivities(order, batch);
  for (const { ActivityData } of batch) {
    // Without rule data both name and version are undefined, and the check is still called.
    const { CompletionModel: name, CompletionModelVersion: version } = ActivityData?.BusinessRuleData ?? {};
    CompletionModel.checkRequestCompletionModel(textOf(name), unwrap(version) as number | null);
  }
  CompletionModel.prepareForms(order);
  app.fire('formsChanged', order);
  return order;
}
