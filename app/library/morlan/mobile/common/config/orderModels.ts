import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Globals } from 'Morlan/mobile/common/Globals';
import { setConvertForObjectField } from 'Morlan/mobile/common/utilities/fieldConverters';
import { DataRecord } from 'framework/data/DataRecord';
import type { FieldDefinition } from 'framework/data/fields';
import { getOpValue } from './access';
import { defineModel, updateModelFields, withConverters } from './defineModel';

const STATE = 'Order.OrderData.OrderStateData';
const ACTIVITY = 'Order.Activities.Activity[0]';
const ACTIVITY_RULES = `${ACTIVITY}.ActivityData.BusinessRuleData`;

/** What an order has beyond its configured fields. */
const ORDER_FIELDS: readonly FieldDefinition[] = [
  {
    name: 'CompletionModelVersion',
    type: 'int',
    mapping: `${ACTIVITY_RULES}.CompletionModelVersion`,
    isBaseline: true,
  },
  { name: 'Activities', mapping: 'Order.Activities.Activity', isBaseline: true },
  // Null from the server must not become 0, which marks the crew's active step.
  {
    name: 'numberOfStepsBeforeActive',
    type: 'int',
    mapping: `${STATE}.NumberOfStepsBeforeActive`,
    defaultValue: '',
    allowNull: true,
  },
  { name: 'SimpleWorkflow', type: 'boolean', mapping: 'Order.InternalData.SimpleWorkflow', isBaseline: true },
];

/** What a step of a switching order has beyond that. */
const STEP_FIELDS: readonly FieldDefinition[] = [
  { name: 'isActiveStep', type: 'boolean', mapping: `${STATE}.IsActiveStep`, defaultValue: false },
  { name: 'stepSequenceNumber', type: 'int', mapping: 'Order.OrderData.BusinessRuleData.SequenceNumber' },
];

/** What an activity has beyond both. */
const ACTIVITY_FIELDS: readonly FieldDefinition[] = [
  {
    name: 'ReviewState',
    type: 'string',
    mapping: `${ACTIVITY}.MyData.ReviewState`,
    defaultValue: Globals.ACTIVITY_REVIEW_STATE.PENDING,
    isBaseline: true,
  },
  {
    name: 'ActivityPositionLatitude',
    type: 'float',
    mapping: `${ACTIVITY_RULES}.PositionLatitude`,
    isBaseline: true,
  },
  {
    name: 'ActivityPositionLongitude',
    type: 'float',
    mapping: `${ACTIVITY_RULES}.PositionLongitude`,
    isBaseline: true,
  },
];

/** The configured field that lists sort by, where it is one of them. */
let sortSource: string | undefined;

/** What lists sort by is a copy of another value of the order, and follows it. */
class Order extends DataRecord<TaskDetailData> {
  override set(nameOrValues: any, value?: unknown): void {
    const values = typeof nameOrValues === 'object' ? nameOrValues : { [nameOrValues]: value };
    super.set(sortSource && sortSource in values ? { ...values, _taskSortField: values[sortSource] } : values);
  }
}

/** Makes the record types of orders, switching steps and activities. Without them there is nothing to work on. */
export function createOrderModels(configured: readonly FieldDefinition[]): void {
  const sort = getOpValue('TaskListOrder')?.sort?.[0];
  if (!configured.length) throw new Error('The configuration says nothing of the fields of orders');
  if (!sort) throw new Error('The configuration does not say how orders are sorted');
  sortSource = configured.find(({ mapping }) => mapping === sort.mapping)?.name;
  const orderFields = updateModelFields([...configured, ...ORDER_FIELDS, { ...sort, name: '_taskSortField' }]);
  const stepFields = [...orderFields, ...updateModelFields(STEP_FIELDS)];
  const activityFields = [...stepFields, ...updateModelFields(ACTIVITY_FIELDS)];
  getStore('TaskDetailStore').type = defineModel({
    name: 'Mobile.model.TaskDetailModel',
    idField: 'OrderNumber',
    recordClass: Order,
    fields: withConverters(orderFields, setConvertForObjectField),
  });
  getStore('SwitchingOrderStepStore').type = defineModel({
    name: 'Mobile.model.StepDetailModel',
    idField: 'OrderNumber',
    fields: stepFields,
  });
  defineModel({
    name: 'Mobile.model.ActivityDetailModel',
    idField: 'ActivityNumber',
    fields: withConverters(activityFields, setConvertForObjectField),
  });
}
