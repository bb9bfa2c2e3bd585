/** One of the states that an order can have. After a restart it is a copy: compare by `value`. */
export interface OrderState {
  value: number;
  name: string;
}

/**
 * The fields of an order that the client knows by name. The record type, `Mobile.model.TaskDetailModel` with the key
 * `OrderNumber`, comes with the configuration, and has whatever fields the deployment adds.
 */
export interface TaskDetailData {
  OrderNumber: string;
  WorkOrderNumber: string | null;
  /** "3" marks a step of a switching work order. */
  OrderClass: string | null;
  OrderCode: string | null;
  /** The state that the server knows, its value as text. */
  OrderState: string | null;
  CompletedAt: string | null;
  JobCode: string | null;
  AddressLine1: string | null;
  AddressLine2: string | null;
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
  MyIsOrderModified?: boolean;
  MyActivityCount?: number;
  WasSuspended?: boolean;
}

export const isSwitchingStep = (order: TaskDetailData) => order.OrderClass === '3';

/** A step of a switching work order; its record type, `Mobile.model.StepDetailModel`, comes with the configuration too. */
export interface StepDetailData extends TaskDetailData {
  isActiveStep: boolean;
  stepSequenceNumber: number | null;
}

/** An activity of an order, which has the order's values too. Its type is `Mobile.model.ActivityDetailModel`. */
export interface ActivityDetailData extends StepDetailData {
  /** "Pending", "Good", or "Bad" for an activity with an issue. */
  ReviewState: string;
  ActivityPositionLatitude: number | null;
  ActivityPositionLongitude: number | null;
}
