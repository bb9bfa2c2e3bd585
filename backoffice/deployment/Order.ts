import { elements } from '../answer.ts';
import type { FieldDefinition } from './configuration/element.ts';
import { orderLayout } from './configuration/recordLayouts.ts';
import type { OrderState } from './OrderState.ts';

/** Values by the names of the order record's fields. */
export type Values = Record<string, unknown>;

export interface Order {
  values: Values & { OrderState: OrderState };
  activities: Values[];
}

const ACTIVITY = 'Order.Activities.Activity[0].';

/** Every field of an order: the configured ones, and those that each deployment has. */
export const orderFields: FieldDefinition[] = [
  ...orderLayout,
  { name: 'SimpleWorkflow', type: 'boolean', mapping: 'Order.InternalData.SimpleWorkflow' },
  { name: 'stepSequenceNumber', type: 'int', mapping: 'Order.OrderData.BusinessRuleData.SequenceNumber' },
  { name: 'isActiveStep', type: 'boolean', mapping: 'Order.OrderData.OrderStateData.IsActiveStep' },
  {
    name: 'numberOfStepsBeforeActive',
    type: 'int',
    mapping: 'Order.OrderData.OrderStateData.NumberOfStepsBeforeActive',
  },
  { name: 'ActivityState', type: 'string', mapping: `${ACTIVITY}ActivityData.ActivityStateData.ActivityState` },
  {
    name: 'CompletionModelVersion',
    type: 'int',
    mapping: `${ACTIVITY}ActivityData.BusinessRuleData.CompletionModelVersion`,
  },
  {
    name: 'ActivityPositionLatitude',
    type: 'float',
    mapping: `${ACTIVITY}ActivityData.BusinessRuleData.PositionLatitude`,
  },
  {
    name: 'ActivityPositionLongitude',
    type: 'float',
    mapping: `${ACTIVITY}ActivityData.BusinessRuleData.PositionLongitude`,
  },
];

const isOfActivity = ({ mapping }: FieldDefinition): boolean => mapping.startsWith(ACTIVITY);

/** The server keeps these as XML elements with attributes, so in JSON the value stands one level deeper. */
const WITH_ATTRIBUTES = new Set(['CustomerPhone', 'ReportedAt', 'HasMedicalDevice', 'MeterNumber', 'LastReading']);

/** Compiles a function that puts those of the values that have a field where its mapping below `root` says. */
function writer(fields: FieldDefinition[], root: string) {
  const places = fields.map(({ name, mapping }) => {
    const steps = mapping.slice(root.length).split('.');
    return { name, member: steps.pop()!, steps };
  });
  return (values: Values, hasAttributes: boolean): Record<string, any> => {
    const json: Record<string, any> = {};
    for (const { name, member, steps } of places) {
      const value = values[name] ?? undefined;
      if (value === undefined) continue;
      let parent = json;
      for (const step of steps) parent = parent[step] ??= {};
      parent[member] = hasAttributes && WITH_ATTRIBUTES.has(name) ? { content: value } : value;
    }
    return json;
  };
}

const writeActivity = writer(orderFields.filter(isOfActivity), ACTIVITY);
const writeOrder = writer(
  orderFields.filter((field) => !isOfActivity(field)),
  'Order.',
);

/** Is it a step of a switching order? */
export const isStep = ({ values }: Order): boolean => values.OrderClass === '3';
const isOdd = ({ values }: Order): boolean => /[13579]$/.test(String(values.OrderNumber));

/** The order as the server sends it. Half of them have a lone activity or document without a list around it. */
export function orderJson(order: Order) {
  const { values, activities } = order;
  const listed = <T>(list: T[]) => (isOdd(order) ? elements(list) : list);
  const OrderAttachment = values.OrderAttachment && listed(values.OrderAttachment as object[]);
  const json = writeOrder({ ...values, OrderAttachment, NumberOfActivities: activities.length }, !isStep(order));
  const list = activities.map((activity) => writeActivity(activity, !isStep(order)));
  json.InternalData = { ...json.InternalData, ActivityCount: list.length };
  json.Activities = { Activity: listed(list) };
  return { Order: json };
}
