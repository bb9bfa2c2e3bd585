/*
 * Lists, for each kind of record, the fields it has, with their types and their places in the
 * data. Small tables of names and types go through `own` or `baseline`, which put a common path in
 * front, and the results are joined into one flat list per model. The pole and substation checks
 * bring their own lists, since their field names differ from the last steps of their paths. At the
 * end each model becomes a configuration element, and the repeating groups follow together in one
 * more.
 */
import { type ConfigElement, type FieldDefinition, type FieldType, UPDATE_DATA } from './element.ts';
import { poleCheckFields, poleCheckGroups } from './poleCheck.ts';
import { substationCheckFields } from './substationCheck.ts';

/**
 * A key is both the name of a field and the last step of its path, so renaming one also moves its
 * data. Forms, rules and templates that use the name have to change with it.
 */
type Types = Record<string, FieldType>;

/** Fields that this deployment added, side by side at one place. Rules know them by their names, so each is unique. */
const own = (path: string, types: Types): FieldDefinition[] =>
  Object.entries(types).map(([name, type]) => ({ name, type, mapping: `${path}.${name}` }));

/** Fields of the product's own layout, side by side at one place. */
const baseline = (path: string, types: Types): FieldDefinition[] =>
  own(path, types).map((field) => ({ ...field, isBaseline: true }));

/**
 * The index makes the layout show the first activity of an order and no other. `ActivityNumber`,
 * for example, is read from `Order.Activities.Activity[0].ActivityNumber`.
 */
const ACTIVITY = 'Order.Activities.Activity[0]';

/**
 * Joins what is known of an order, its work order and its first activity into one flat list, in
 * which the names have to stay distinct although their paths differ. `OrderClass` comes from
 * `Order.OrderData.BusinessRuleData` and is marked as baseline; `JobDescription` comes from the
 * `OrderRecord` in the extended data and is not. The records below `ExtendedData`, such as `Meter`
 * or `Step`, also stand in the list in `settings.ts` that gives each a namespace, so a new record
 * belongs in both.
 */
export const orderLayout: FieldDefinition[] = [
  ...baseline('Order', { OrderNumber: 'string' }),
  ...baseline('Order.WorkOrderData', { WorkOrderNumber: 'string' }),
  ...baseline('Order.OrderData.BusinessRuleData', {
    OrderClass: 'string',
    OrderCode: 'string',
    JobCode: 'string',
    IsEmergency: 'boolean',
    IsSingleActivity: 'boolean',
    NumberOfActivities: 'int',
    SlrSequenceNumber: 'int',
    EarliestOnSiteAt: 'date',
    LatestOnSiteAt: 'date',
    AddressLine1: 'string',
    AddressLine2: 'string',
    SlrAddress: 'string',
    SlrAddressSupp: 'string',
    SlrCity: 'string',
    SlrState: 'string',
    SlrZip: 'string',
    PositionLatitude: 'float',
    PositionLongitude: 'float',
  }),
  ...baseline('Order.OrderData.OrderStateData', {
    OrderState: 'string',
    CompletedAt: 'string',
    CurrentAssignedMobileUserId: 'string',
    PreviousAssignedMobileUserId: 'string',
  }),
  ...baseline('Order.OrderData.Attachments', { OrderAttachment: 'auto' }),
  ...own('Order.OrderData.ExtendedData.OrderRecord', {
    JobDescription: 'string',
    CustomerName: 'string',
    CustomerPhone: 'string',
    AccessNotes: 'string',
    ReportedAt: 'date',
    HasMedicalDevice: 'boolean',
    AccessCode: 'string',
    LastPoleChecked: 'string',
    SiteHazards: 'auto',
  }),
  ...own('Order.WorkOrderData.ExtendedData.WorkOrderRecord', { Feeder: 'string', SwitchingReason: 'string' }),
  ...baseline(ACTIVITY, { ActivityNumber: 'string', ActivityName: 'string', ActivityType: 'string' }),
  ...baseline(`${ACTIVITY}.ActivityData.BusinessRuleData`, { CompletionModel: 'string', SequenceNumber: 'int' }),
  ...baseline(`${ACTIVITY}.ActivityData.Attachments`, { ActivityAttachment: 'auto' }),
  ...own(`${ACTIVITY}.ActivityData.ExtendedData.Meter`, {
    MeterNumber: 'string',
    MeterPlace: 'string',
    LastReading: 'int',
  }),
  ...own(`${ACTIVITY}.ActivityData.ExtendedData.Repair`, { Equipment: 'string', FaultDescription: 'string' }),
  ...own(`${ACTIVITY}.ActivityData.ExtendedData.Inspection`, {
    PoleNumber: 'string',
    PoleHeight: 'float',
    LastInspectedAt: 'date',
  }),
  ...own(`${ACTIVITY}.ActivityData.ExtendedData.Maintenance`, {
    TransformerNumber: 'string',
    TransformerRating: 'int',
    TransformerPlace: 'string',
  }),
  ...own(`${ACTIVITY}.ActivityData.ExtendedData.Step`, { StepAction: 'string', StepDevice: 'string' }),
];

/** What a form says about itself and its sending. */
const formHead = {
  FormId: 'string',
  FormName: 'string',
  ConfigVersion: 'string',
  OrderNumber: 'string',
  UserID: 'string',
  SubmittedAt: 'string',
  Latitude: 'string',
  Longitude: 'string',
} as const;

/**
 * Used for the update that crews send and again for the work history, so a field added here
 * appears in both. `Materials` only marks the place of the repeating group; what an item holds is
 * said in `groups`. With `as const` the types stay literals instead of widening to `string`.
 */
const jobReport = {
  WorkDoneCode: 'string',
  WorkDoneNotes: 'string',
  WorkFinishedAt: 'date',
  IsSupplyOn: 'boolean',
  IsSiteSafe: 'boolean',
  Materials: 'auto',
} as const;

/**
 * Shared by update and work history as well. The safety form and its history page in
 * `siteForms.ts` use these names.
 */
const siteSafety = { SafetyIsSecured: 'boolean', SafetyNotes: 'string' } as const;

/**
 * Each key becomes the `obj` of an element. The same name may occur in several models with
 * different places: `OrderNumber` is at `Refer.ReferData.OrderNumber` in one and at
 * `HostResponse.OrderNumber` in another. Within a model, one path can need both helpers, as
 * `FollowUp` does: two of its fields are baseline, the notes are not. `CheckResult` gets its
 * default in a further step, because `own` sets only name, type and mapping.
 */
const layouts: Record<string, FieldDefinition[]> = {
  TaskDetailModel: orderLayout,
  UserModel: own('User.UserData.UserData.UserRecord', { HomeDepot: 'string', LastVehicle: 'string' }),
  LogOnModel: own('LogOn.LogOnData.LogOnData.LogOnRecord', {
    LogOnVehicle: 'string',
    LogOnOdometer: 'int',
    LogOnFirstAidKit: 'boolean',
    LogOnVoltageDetector: 'boolean',
  }),
  LogOffModel: own('LogOff.LogOffData.LogOffData.LogOffRecord', { LogOffOdometer: 'int', LogOffDefects: 'string' }),
  ReferModel: [
    ...baseline('Refer.ReferData', formHead),
    ...own('Refer.ReferData.ReferData.ReferRecord', { ReferReasonCode: 'string', ReferReasonNotes: 'string' }),
  ],
  SuspendModel: [
    ...baseline('Suspend.SuspendData', formHead),
    ...own('Suspend.SuspendData.SuspendData.SuspendRecord', {
      SuspendReasonCode: 'string',
      SuspendReasonNotes: 'string',
    }),
  ],
  UnavailableModel: own('Unavailable.ExtendedData.UnavailableRecord', {
    UnavailableReasonCode: 'string',
    UnavailableReasonNotes: 'string',
  }),
  TaskUpdateModel: [
    ...own(`${UPDATE_DATA}.MobileActivityCheckUpdate_sr`, { CheckResult: 'string' }).map((field) => ({
      ...field,
      defaultValue: 'GOOD',
    })),
    ...own(`${UPDATE_DATA}.JobReport`, jobReport),
    ...own(`${UPDATE_DATA}.SiteSafety`, siteSafety),
    ...own(`${UPDATE_DATA}.MeterReading`, {
      MeterReadingValue: 'int',
      MeterAccessNotes: 'string',
    }),
    // The product knows these by their names, so they are the same ones as in requests to the back office.
    ...baseline(`${UPDATE_DATA}.FollowUp`, {
      ResourceCode: 'string',
      WorkRequestType: 'string',
    }),
    ...own(`${UPDATE_DATA}.FollowUp`, { FollowUpNotes: 'string' }),
    ...own(`${UPDATE_DATA}.HeatPump`, {
      PumpModel: 'string',
      PumpCurrent: 'int',
      PumpFinding: 'string',
    }),
    ...own(`${UPDATE_DATA}.Connection`, {
      MainFuse: 'int',
      Circuits: 'auto',
      ConnectionNotes: 'string',
      ConnectionFinding: 'string',
    }),
    ...poleCheckFields,
    ...substationCheckFields,
  ],
  HostRequestModel: [
    ...own('HostRequest.HostRequestData.HostData.WorkRequest', {
      ResourceCode: 'string',
      WorkRequestType: 'string',
      WorkRequestNotes: 'string',
    }),
    ...own('HostRequest.HostRequestData.HostData.PartRequest', {
      PartNumber: 'string',
      PartQuantity: 'int',
      PartNotes: 'string',
    }),
    ...own('HostRequest.HostRequestData.HostData.LoadCheck', { LoadFuse: 'int', LoadCurrent: 'int' }),
  ],
  HostResponseModel: [
    ...baseline('HostResponse', {
      IsHighPriority: 'boolean',
      SubjectLine: 'string',
      OrderNumber: 'string',
      ActivityNumber: 'string',
      SubmittedAt: 'date',
    }),
    ...baseline('HostResponse.HostResponseData', { FormId: 'string', FormName: 'string' }),
    ...own('HostResponse.HostResponseData.HostData.WorkRequestAnswer', {
      AnswerText: 'string',
      AnswerPlannedAt: 'date',
    }),
    ...own('HostResponse.HostResponseData.HostData.LoadFinding', { LoadFindingText: 'string' }),
  ],
  SelfDispatchModel: [
    ...baseline('OrderData.BusinessRuleData', {
      JobCode: 'string',
      IsSingleActivity: 'boolean',
      AddressLine1: 'string',
      AddressLine2: 'string',
    }),
    ...own('OrderData.ExtendedData.OrderRecord', { JobDescription: 'string' }),
  ],
  TimesheetEntryModel: [
    ...baseline('TimeEntryData', {
      TimeEntryType: 'string',
      ActualStartDateTime: 'string',
      ActualEndDateTime: 'string',
      RoundedStartDateTime: 'date',
      RoundedEndDateTime: 'date',
      TimeEntryDuration: 'int',
      OrderNumber: 'string',
      JobCode: 'string',
      EarliestOnSiteAt: 'date',
      LatestOnSiteAt: 'date',
      AddressLine1: 'string',
      AddressLine2: 'string',
    }),
    ...own('TimeEntryData.TimesheetRecord', { TimeEntryNotes: 'string' }),
  ],
  WorkHistoryDetailModel: [...own('UpdateData.JobReport', jobReport), ...own('UpdateData.SiteSafety', siteSafety)],
};

/** The items of a repeating group. Rules follow `path`, the place of a field counted from the form. */
const group = (form: string, name: string, maxCount: number, types: Types) => ({
  name: `${name}Model`,
  maxCount,
  fields: Object.entries(types).map(([field, type]) => ({
    name: field,
    type,
    mapping: field,
    path: `${form}.${name}.${field}`,
  })),
});

/**
 * The name of a group matches the `auto` field that holds its items. `Materials` thus becomes
 * `MaterialsModel` with at most 20 items, and its `MaterialCode` has the path
 * `JobReport.Materials.MaterialCode`. The groups of the pole check come ready made, because their
 * short names are not part of their paths.
 */
const groups = [
  group('JobReport', 'Materials', 20, { MaterialCode: 'string', MaterialQuantity: 'int' }),
  group('Connection', 'Circuits', 12, { CircuitName: 'string', CircuitCurrent: 'int' }),
  ...poleCheckGroups,
];

/**
 * The two kinds of element differ in shape: a layout wraps its list in `fields`, whereas the value
 * for the groups is the array itself.
 */
export const recordLayouts: ConfigElement[] = [
  ...Object.entries(layouts).map(([obj, fields]) => ({ obj, value: { fields } })),
  { obj: 'RepeatingGroupModels', value: groups },
];
