import { RecordType } from 'framework/data/RecordType';

/** A time at which a form was sent, and the record that went: the server may refuse it. */
export interface FormSend {
  TimeStamp: Date;
  FormId: string;
}

/** One form that an activity asks for, and when it was sent. */
export interface SubmittedUpdateData {
  id: string;
  OrderNumber: string;
  ActivityNumber: string;
  FormName: string;
  FormTitle: string;
  /** Newest first; the empty text until the form is sent. */
  SubmittedData: FormSend[] | '';
  IsMandatory: boolean;
  /** The form's place among those of the activity. */
  Ordinal: number;
  /** The form's place when the crew is led from one to the next. */
  Position: number;
  /** The form was changed since it was sent last. */
  IsDraft: boolean;
}

export const SubmittedUpdateModel = RecordType.define<SubmittedUpdateData>({
  name: 'Mobile.model.SubmittedUpdateModel',
  identifier: 'uuid',
  fields: [
    { name: 'OrderNumber', type: 'string' },
    { name: 'ActivityNumber', type: 'string' },
    { name: 'FormName', type: 'string' },
    { name: 'FormTitle', type: 'string' },
    { name: 'SubmittedData', defaultValue: '' },
    { name: 'IsMandatory', type: 'boolean' },
    { name: 'Ordinal', type: 'int' },
    { name: 'Position', type: 'int' },
    { name: 'IsDraft', type: 'boolean' },
  ],
});
