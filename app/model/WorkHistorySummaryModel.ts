import { RecordType } from 'framework/data/RecordType';

/** A form that somebody sent for an order. */
export interface WorkHistorySummaryData {
  id: string;
  OrderNumber: string;
  ActivityNumber: string;
  FormId: string;
  FormName: string;
  SubmittedAt: Date | null;
  SubmittedBy: string;
  UserClass: string;
  AssignedTo: string;
  /** The form itself is on the device. */
  DetailsReceived: boolean;
}

const DATA = 'WorkHistorySummaryData';

export const WorkHistorySummaryModel = RecordType.define<WorkHistorySummaryData>({
  name: 'Mobile.model.WorkHistorySummaryModel',
  identifier: 'uuid',
  fields: [
    { name: 'OrderNumber', type: 'string' },
    { name: 'ActivityNumber', type: 'string' },
    { name: 'FormId', type: 'string', mapping: `${DATA}.FormId` },
    { name: 'FormName', type: 'string', mapping: `${DATA}.FormName` },
    { name: 'SubmittedAt', type: 'date', mapping: `${DATA}.SubmittedAt` },
    { name: 'SubmittedBy', type: 'string', mapping: `${DATA}.SubmittedBy` },
    { name: 'UserClass', type: 'string', mapping: `${DATA}.UserClass` },
    { name: 'AssignedTo', type: 'string', mapping: `${DATA}.AssignedTo` },
    { name: 'DetailsReceived', type: 'boolean' },
  ],
});
