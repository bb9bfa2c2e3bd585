import { RecordType } from 'framework/data/RecordType';

/** What a form of the work history says. The configuration adds the fields of every form. */
export interface WorkHistoryDetailData {
  OrderNumber: string;
  FormId: string;
  FormName: string;
  ConfigVersion: string;
  Attachments: any;
}

export const WorkHistoryDetailModel = RecordType.define<WorkHistoryDetailData>({
  name: 'Mobile.model.WorkHistoryDetailModel',
  idField: 'FormId',
  identifier: 'uuid',
  fields: [
    { name: 'OrderNumber', type: 'string' },
    { name: 'FormId', isBaseline: true },
    { name: 'FormName', type: 'string', isBaseline: true },
    { name: 'ConfigVersion', type: 'string', isBaseline: true },
    { name: 'Attachments', mapping: 'Attachments.FormAttachmentInfo' },
  ],
});
