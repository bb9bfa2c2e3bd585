import type { HostRequestListData } from 'Mobile/model/HostRequestListModel';
import type { RulePath } from 'Morlan/common/validation/fieldNames';
import type { FieldDefinition } from 'framework/data/fields';
import type { Direction } from 'framework/data/StoreBase';
import type { ItemConfig } from 'framework/ui/factory';

/** Record types of which the configuration lists fields. */
export type LayoutName =
  | 'TaskDetailModel'
  | 'TaskUpdateModel'
  | 'LogOnModel'
  | 'LogOffModel'
  | 'SuspendModel'
  | 'UnavailableModel'
  | 'ReferModel'
  | 'UserModel'
  | 'HostRequestModel'
  | 'HostResponseModel'
  | 'SelfDispatchModel'
  | 'TimesheetEntryModel'
  | 'WorkHistoryDetailModel';

/** What lists and the map draw by a template text. */
export type TemplateName =
  | 'TaskList'
  | 'TaskListOrder'
  | 'TaskListSwitchingOrder'
  | 'SwitchingOrderStepList'
  | 'MapSwitchingStep'
  | 'NotReviewedActivitySummary'
  | 'GoodActivitySummary'
  | 'IssueActivitySummary';

type FormName =
  'LogOn' | 'LogOff' | 'Refer' | 'Suspend' | 'Unavailable' | 'Timesheet' | `${string}_Detail` | `${string}_WHDetail`;

/** The objects of the configuration that the client knows by name, and what each holds. */
export interface ConfigValues
  extends Record<LayoutName, { fields?: FieldDefinition[] }>,
    Record<TemplateName, string>,
    Record<FormName, FormConfig> {
  /** Changes with each change of the configuration. */
  DeployID: string;
  /** What forms name as the configuration they were filled in with. */
  ConfigVersion: string;
  features: Features;
  /** Texts by key. */
  localizedStrings: Record<string, string>;
  /** URL schemes of other apps by key. */
  ExternalInterface: Record<string, string>;
  /** By the names of records as forms and rules know them. */
  recordInfo: Record<string, { namespace: string }>;
  /** The records that a request for host validation carries. */
  HVRequestRecordNames: string[];
  HostRequestList: HostRequestListData[];
  RepeatingGroupModels: { name: string; fields: GroupField[]; maxCount?: number }[];
  TaskListGroupDir: Direction;
  SelfDispatchSummary: string | string[];
  timesheetSummary: { columns: { dataIndex: string; text: string; width?: number | string; renderer?: string }[] };
}

/** What is missing is off. */
export interface Features {
  ResumeLogin?: boolean;
  /** In metres. */
  GpsDistanceInterval?: number;
  /** In seconds. */
  GpsTimeInterval?: number;
  Timesheet?: {
    /** In minutes. */
    RoundingTime?: number;
    TSAutofillRoundedTimesOnAdd?: boolean;
    ValidateOverlap?: boolean;
    EnableSubmissionMessage?: boolean;
    SubmissionMessage?: string;
  };
  HostValidation?: { Retries?: number; TimeOutRetries?: number; TimeOutSeconds?: number };
}

export interface FormConfig {
  /** The body of a form that is filled in. */
  formPanel?: ItemConfig | ItemConfig[];
  /** The pages of a form that can only be read. */
  details?: ItemConfig[];
  repeatingGroup?: RepeatingGroup[];
}

export interface RepeatingGroup {
  /** The field that holds the group's items. */
  name: string;
  title: string;
  /** The template text of an item in the group's list. */
  header: string;
  /** The form of one item, or the template text that shows it where it can only be read. */
  detail: ItemConfig[] | string;
  readOnly?: boolean;
  hostValidationFields?: string[];
}

/** A field of a group's items. */
export interface GroupField extends FieldDefinition {
  path: RulePath;
}

export interface FormOptions {
  title?: string;
  /** The pick lists that the form needs. */
  picklist?: string[];
  /** The host validates the whole form. */
  hostValidation?: boolean;
  /** The fields that the host validates one by one. */
  hostValidationFields?: string[];
  /** By field or path in groups: the pick-list fields that its value filters. */
  filterFields?: Record<string, FilteredField | FilteredField[]>;
}

export interface FilteredField {
  picklistName: string;
  elementFieldPath: string;
  isBaseline?: boolean;
}

/** Only the first entry counts. */
export interface ListOptions {
  sort?: (FieldDefinition & { direction?: Direction })[];
}

/**
 * A name that stands in the code has to be on the list. One that comes with an order, a request or a form is a text like
 * any other, and names a form.
 */
export type ConfigName<Name extends string> = string extends Name ? Name : keyof ConfigValues;

export type ConfigValue<Name extends string> = Name extends keyof ConfigValues ? ConfigValues[Name] : FormConfig;

export type ConfigOptions<Name extends string> = Name extends 'TaskListOrder' ? ListOptions : FormOptions;
