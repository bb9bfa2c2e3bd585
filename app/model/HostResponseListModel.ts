import { RecordType } from 'framework/data/RecordType';

/** An answer of the customer's own systems, as lists show it. */
export interface HostResponseListData {
  /** The key of the stored answer. */
  uuid: string;
  IsHighPriority: boolean;
  SubjectLine: string;
  /** Empty for an answer that belongs to no order. */
  OrderNumber: string;
  ActivityNumber: string;
  MyIsReadFlag: boolean;
  SubmittedAt: Date | null;
  FormId: string;
  FormName: string;
}

export const HostResponseListModel = RecordType.define<HostResponseListData>({
  name: 'Mobile.model.HostResponseListModel',
  idField: 'uuid',
  fields: [
    { name: 'uuid', type: 'string' },
    { name: 'IsHighPriority', type: 'boolean' },
    { name: 'SubjectLine', type: 'string' },
    { name: 'OrderNumber', type: 'string' },
    { name: 'ActivityNumber', type: 'string' },
    { name: 'MyIsReadFlag', type: 'boolean' },
    { name: 'SubmittedAt', type: 'date' },
    { name: 'FormId', type: 'string' },
    { name: 'FormName', type: 'string' },
  ],
});
