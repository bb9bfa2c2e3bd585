import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import { baselineTexts, type FormAttachment } from './formFields';

/** A request to the customer's own systems. The configuration adds the fields of every request form. */
export interface HostRequestData {
  /** "Validate" asks the host to check an update form. */
  ActionName: 'Post' | 'Validate' | null;
  UserID: string | null;
  FormName: string | null;
  FormId: string;
  ConfigVersion: string | null;
  /** Null for a request that belongs to no order. */
  OrderNumber: string | null;
  /** Null while the crew works on the request. It stays on the device until the server has it. */
  SubmittedAt: string | null;
  Latitude: string | null;
  Longitude: string | null;
  LocalFileUrls: FormAttachment[] | null;
  /** The crew has entered something. */
  IsDraft: boolean;
  /** The server has refused the request, and with it what the rules had filled in on the order. */
  IsPostFillDue: boolean;
  /** The fields of the order that they had filled in then, or null if that isn't known. */
  PostFilled: readonly string[] | null;
}

export type HostRequest = DataRecord<HostRequestData>;

const FORM = 'HostRequest.HostRequestData';

export const HostRequestModel = RecordType.define<HostRequestData>({
  name: 'Mobile.model.HostRequestModel',
  idField: 'FormId',
  identifier: 'uuid',
  fields: [
    ...baselineTexts('HostRequest', 'ActionName', 'UserID'),
    ...baselineTexts(FORM, 'FormName', 'FormId', 'ConfigVersion', 'OrderNumber'),
    ...baselineTexts('HostRequest', 'SubmittedAt', 'Latitude', 'Longitude'),
    { name: 'LocalFileUrls', mapping: `${FORM}.Attachments.FormAttachmentInfo`, isBaseline: true },
    { name: 'IsDraft', type: 'boolean' },
    { name: 'IsPostFillDue', type: 'boolean' },
    { name: 'PostFilled' },
  ],
});
