import { app } from 'Mobile/app';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { elementsOf, unwrap, type Values } from 'framework/data/fields';
import { type ActivityJson, takeActivities } from './activities';
import { getOrderRecord } from './orders';
import { departingOrders } from './unsentSteps';

/**
 * Takes over what the server says of some activities of an order, and takes their completion models along. An order whose
 * crew has arrived before them gets its forms now.
 */
export function takeBatch({ Order: { OrderNumber, Activities } }: Values): void {
  const order = getOrderRecord(OrderNumber);
  const batch: ActivityJson[] = elementsOf(Activities.Activity);
  if (!batch.length) throw new Error(`No activities have come for order: ${OrderNumber}`);
  if (!order) {
    if (departingOrders().includes(OrderNumber)) return;
    throw new Error(`Order does not exist: ${OrderNumber}`);
  }
  takeActivities(order, batch);
  for (const { ActivityData } of batch) {
    const { CompletionModel: name, CompletionModelVersion: version } = ActivityData?.BusinessRuleData ?? {};
    CompletionModel.checkRequestCompletionModel(unwrap(name) as string | null, unwrap(version) as number | null);
  }
  CompletionModel.prepareForms(order);
  app.fire('formsChanged', order);
}
