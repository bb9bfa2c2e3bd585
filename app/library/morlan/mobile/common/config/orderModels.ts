/*
 * Builds three record types from the configured fields, each field list extending the one before:
 * orders, then steps, then activities. The first two become the types of their stores, while the
 * activity type is only defined under its name.
 */
import { ACTIVITY_FIELDS, ORDER_FIELDS, Order, STEP_FIELDS } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import type { FieldDefinition } from 'framework/data/fields';
import { getOpValue } from './access';
import { defineModel, updateModelFields } from './defineModel';

/** Makes the record types of orders, switching steps and activities. Without them there is nothing to work on. */
export function createOrderModels(configured: readonly FieldDefinition[]): void {
  const sort = getOpValue('TaskListOrder')?.sort?.[0];
  // Both checks come before the first assignment, so a throw leaves `Order` and the stores as they
  // were.
  if (!configured.length) throw new Error('The configuration says nothing of the fields of orders');
  if (!sort) throw new Error('The configuration does not say how orders are sorted');
  Order.sortSource = configured.find(({ mapping }) => mapping === sort.mapping)?.name;
  // The name follows the spread and so replaces the sort field's own; `setConvertForObjectField`
  // leaves a field of this name unconverted.
  const orderFields = updateModelFields([...configured, ...ORDER_FIELDS, { ...sort, name: '_taskSortField' }]);
  // The order fields have been through `updateModelFields` already, so only the added ones pass it
  // here.
  const stepFields = [...orderFields, ...updateModelFields(STEP_FIELDS)];
  const activityFields = [...stepFields, ...updateModelFields(ACTIVITY_FIELDS)];
  getStore('TaskDetailStore').type = defineModel({
    name: 'Mobile.model.TaskDetailModel',
    idField: 'OrderNumber',
    recordClass: Order,
    fields: orderFields,
  });
  getStore('SwitchingOrderStepStore').type = defineModel({
    name: 'Mobile.model.StepDetailModel',
    idField: 'OrderNumber',
    fields: stepFields,
  });
  defineModel({
    name: 'Mobile.model.ActivityDetailModel',
    idField: 'ActivityNumber',
    fields: activityFields,
  });
}
