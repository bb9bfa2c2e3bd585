import type { DataRecord } from 'framework/data/DataRecord';
import type { FieldDefinition } from 'framework/data/fields';
import { RecordType } from 'framework/data/RecordType';
import { baselineTexts, type FormAttachment } from './formFields';

/** What the host said of a form. */
export const hvStatus = { FAILED: 0, PASS: 1 } as const;

/** An update form of an order or of one of its activities. The configuration adds the fields of every such form. */
export interface TaskUpdateData {
  MobileUserId: string | null;
  OrderNumber: string | null;
  ActivityNumber: string | null;
  CompleteActivity: string | null;
  /** Empty while the crew works on the form. */
  SubmittedAt: string | null;
  Latitude: string | null;
  Longitude: string | null;
  FormId: string;
  FormName: string | null;
  ConfigVersion: string | null;
  SignatureData: string | null;
  SignatureCapturedAt: Date | null;
  /** Null until the host has answered. */
  LastHostValidationStatus: (typeof hvStatus)[keyof typeof hvStatus] | null;
  /** Failures in a row. */
  NumberOfHostValidationFailures: number | null;
  NumberOfHostValidationTimeOuts: number | null;
  LocalFileUrls: FormAttachment[] | null;
  /** The order has changed since the crew began the form. */
  RefreshAvailable: boolean;
  /** The server has refused the form, and with it what the rules had filled in on order and activity. */
  IsPostFillDue: boolean;
  /** The fields of the order that they had filled in then, or null if that isn't known. */
  PostFilled: readonly string[] | null;
  /** The host has been asked about the form and hasn't answered yet. */
  Validating: boolean;
  /** The key of the request that asked the host. */
  HostValidationId: string | null;
  /** The fields that were ever changed, so far as the host may want to see them. Groups count as a whole. */
  ModifiedHVFields: string[];
}

export type Update = DataRecord<TaskUpdateData>;

const FORM = 'OrderUpdate.ActivityUpdateData';
const RULES = `${FORM}.BusinessRuleData`;

const baselineCount = <Name extends string>(name: Name): FieldDefinition<Name> => ({
  name,
  type: 'int',
  allowNull: true,
  mapping: `${RULES}.${name}`,
  isBaseline: true,
});

export const TaskUpdateModel = RecordType.define<TaskUpdateData>({
  name: 'Mobile.model.TaskUpdateModel',
  idField: 'FormId',
  identifier: 'uuid',
  fields: [
    ...baselineTexts('OrderUpdate', 'MobileUserId', 'OrderNumber', 'ActivityNumber', 'CompleteActivity', 'SubmittedAt'),
    ...baselineTexts('OrderUpdate', 'Latitude', 'Longitude'),
    { name: 'FormId', mapping: `${FORM}.FormId`, isBaseline: true },
    ...baselineTexts(FORM, 'FormName', 'ConfigVersion'),
    ...baselineTexts(RULES, 'SignatureData'),
    { name: 'SignatureCapturedAt', type: 'date', mapping: `${RULES}.SignatureCapturedAt`, isBaseline: true },
    baselineCount('LastHostValidationStatus'),
    baselineCount('NumberOfHostValidationFailures'),
    baselineCount('NumberOfHostValidationTimeOuts'),
    { name: 'LocalFileUrls', mapping: `${FORM}.Attachments.FormAttachmentInfo` },
    { name: 'RefreshAvailable', type: 'boolean', mapping: 'OrderUpdate.RefreshAvailable' },
    { name: 'IsPostFillDue', type: 'boolean' },
    { name: 'PostFilled' },
    { name: 'Validating', type: 'boolean' },
    { name: 'HostValidationId', type: 'string', allowNull: true },
    { name: 'ModifiedHVFields', defaultValue: [] },
  ],
});
