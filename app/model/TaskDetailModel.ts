import { DataRecord } from 'framework/data/DataRecord';
import type { FieldDefinition } from 'framework/data/fields';
import { ACTIVITY_REVIEW_STATE, type ActivityReviewState } from './ActivityStateModel';

/** The states of an order. After a restart an order has copies of them: compare by `value`. */
export const ORDER_STATE = {
  PENDING: { value: 0, name: 'pending' },
  DISPATCHED: { value: 1, name: 'dispatched' },
  UNACKNOWLEDGED: { value: 2, name: 'unacknowledged' },
  ENROUTE: { value: 3, name: 'enroute' },
  ONSITE: { value: 4, name: 'onsite' },
  COMPLETED: { value: 5, name: 'completed' },
  CANCELLED: { value: 6, name: 'cancelled' },
  ALLOCATED: { value: 7, name: 'allocated' },
} as const;

export type OrderState = (typeof ORDER_STATE)[keyof typeof ORDER_STATE];

/** The states of an activity, as the server sends them. */
export const ACTIVITY_STATE = { WORKABLE: '0', COMPLETED: '1', REMOVED: '2' } as const;

/** The `OrderClass` of a step of a switching work order. */
export const SWITCHING_STEP = '3';

/**
 * The fields of an order that the client knows by name. The record type, `Mobile.model.TaskDetailModel` with the key
 * `OrderNumber`, comes with the configuration, and has whatever fields the deployment adds.
 */
export interface TaskDetailData {
  OrderNumber: string;
  WorkOrderNumber: string | null;
  OrderClass: string | null;
  OrderCode: string | null;
  /** The state that the server knows. */
  OrderState: `${OrderState['value']}` | null;
  CompletedAt: string | null;
  JobCode: string | null;
  AddressLine1: string | null;
  AddressLine2: string | null;
  /** The parts of the address as map providers look for it. */
  SlrAddress: string | null;
  SlrAddressSupp: string | null;
  SlrCity: string | null;
  SlrState: string | null;
  SlrZip: string | null;
  CurrentAssignedMobileUserId: string | null;
  PreviousAssignedMobileUserId: string | null;
  IsEmergency: boolean;
  IsSingleActivity: boolean;
  NumberOfActivities: number | null;
  SlrSequenceNumber: number | null;
  PositionLatitude: number | null;
  PositionLongitude: number | null;
  EarliestOnSiteAt: Date | null;
  LatestOnSiteAt: Date | null;
  OrderAttachment: any;

  ActivityNumber: string | null;
  ActivityName: string | null;
  /** Empty until the details of a single-activity order have arrived. */
  ActivityType: string | null;
  CompletionModel: string | null;
  SequenceNumber: number | null;
  ActivityAttachment: any;

  CompletionModelVersion: number | null;
  /** The activities as the server sent them. */
  Activities: any;
  /** The empty text where the order is no step; 0 marks the crew's active step. */
  numberOfStepsBeforeActive: number | '' | null;
  SimpleWorkflow: boolean;
  /** What the configured order of the list goes by, as a rule a date. */
  _taskSortField: any;

  /** The state on this device, ahead of the server's. */
  MyOrderState?: OrderState;
  MyIsReadFlag?: boolean;
  /** The server has changed the order, and its new details haven't arrived. */
  MyIsOrderModified?: boolean;
  /** How many activities the server has of the order. */
  MyActivityCount?: number;
  /** What has come of the activities since the server changed the order. Once it is all, it becomes `Activities`. */
  MyNextActivities?: any;
  /** The server doesn't know the position. It was found by the address. */
  MyIsPositionEstimated?: boolean;
  WasSuspended?: boolean;
}

export const isSwitchingStep = (order: TaskDetailData) => order.OrderClass === SWITCHING_STEP;

/** Other orders, such as the repair for which the switching is done, can have the same work order. */
export const isStepOf = (order: TaskDetailData, workOrderNumber: string | null | undefined) =>
  isSwitchingStep(order) && order.WorkOrderNumber === workOrderNumber;

/** A step of a switching work order; its record type, `Mobile.model.StepDetailModel`, comes with the configuration too. */
export interface StepDetailData extends TaskDetailData {
  isActiveStep: boolean;
  stepSequenceNumber: number | null;
}

/** An activity of an order, which has the order's values too. Its type is `Mobile.model.ActivityDetailModel`. */
export interface ActivityDetailData extends StepDetailData {
  ReviewState: ActivityReviewState;
  ActivityPositionLatitude: number | null;
  ActivityPositionLongitude: number | null;
}

export type StepRecord = DataRecord<StepDetailData>;
export type Activity = DataRecord<ActivityDetailData>;

const STATE = 'Order.OrderData.OrderStateData';
const FIRST_ACTIVITY = 'Order.Activities.Activity[0]';
const ACTIVITY_RULES = `${FIRST_ACTIVITY}.ActivityData.BusinessRuleData`;

/** What an order has beyond its configured fields. */
export const ORDER_FIELDS: readonly FieldDefinition<keyof TaskDetailData>[] = [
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
export const STEP_FIELDS: readonly FieldDefinition<keyof StepDetailData>[] = [
  { name: 'isActiveStep', type: 'boolean', mapping: `${STATE}.IsActiveStep`, defaultValue: false },
  { name: 'stepSequenceNumber', type: 'int', mapping: 'Order.OrderData.BusinessRuleData.SequenceNumber' },
];

/** What an activity has beyond both. */
export const ACTIVITY_FIELDS: readonly FieldDefinition<keyof ActivityDetailData>[] = [
  {
    name: 'ReviewState',
    type: 'string',
    mapping: `${FIRST_ACTIVITY}.MyData.ReviewState`,
    defaultValue: ACTIVITY_REVIEW_STATE.PENDING,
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

/** The record of an order. What lists sort by is a copy of another value of the order, and follows it. */
export class Order extends DataRecord<TaskDetailData> {
  /** The field that is copied. The configuration may also name a value that has no field of its own. */
  static sortSource: string | undefined;

  override set(nameOrValues: any, value?: unknown): void {
    const values = typeof nameOrValues === 'object' ? nameOrValues : { [nameOrValues]: value };
    const { sortSource } = Order;
    super.set(sortSource && sortSource in values ? { ...values, _taskSortField: values[sortSource] } : values);
  }
}
