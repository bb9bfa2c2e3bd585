import { RecordType } from 'framework/data/RecordType';

/** A document that the server has, or a photo of the crew. */
export interface Attachment {
  OrderNumber: string;
  FileName: string;
  /** Can be empty: then the server knows the document by its name. That of a photo is its place on the device. */
  Url: string;
  Description: string;
  Size: number;
}

/** One entry of a list of attachments. */
export interface AttachmentsData extends Attachment {
  id: string;
}

export const AttachmentsModel = RecordType.define<AttachmentsData>({
  name: 'Mobile.model.AttachmentsModel',
  fields: [
    { name: 'id', type: 'string' },
    { name: 'OrderNumber', type: 'string' },
    { name: 'FileName', type: 'string' },
    { name: 'Url', type: 'string' },
    { name: 'Description', type: 'string' },
    { name: 'Size', type: 'int' },
  ],
});
