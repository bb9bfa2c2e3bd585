import { RecordType } from 'framework/data/RecordType';

export interface RequiredForm {
  Name: string;
  /** The activity isn't done before this form was sent. */
  IsMandatory: 'true' | 'false';
  /** The form's place among those that the crew sees. */
  Ordinal: number;
}

/** Which forms an activity asks for, as the server sent it. */
export interface CompletionModelData {
  id: string;
  Name: string;
  Forms: { Form: RequiredForm | RequiredForm[] };
  /** Serves every order that asks for this version or an earlier one. */
  Version: number;
  /** Sending a form also completes an order with a single activity. */
  IsOneStep: boolean;
}

export const CompletionModelModel = RecordType.define<CompletionModelData>({
  name: 'Mobile.model.CompletionModelModel',
  identifier: 'uuid',
  fields: [
    { name: 'Name' },
    { name: 'Forms' },
    { name: 'Version', type: 'int' },
    { name: 'IsOneStep', type: 'boolean' },
  ],
});
