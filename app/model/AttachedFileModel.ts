import { RecordType } from 'framework/data/RecordType';

/** A document of an order that is on the device. */
export interface AttachedFileData {
  /** The order number and the document's full address, with nothing between. */
  url: string;
  OrderNumber: string;
  /** Where the file lies in the data folder. */
  path: string;
}

export const AttachedFileModel = RecordType.define<AttachedFileData>({
  name: 'Mobile.model.AttachedFileModel',
  idField: 'url',
  fields: [
    { name: 'url', type: 'string' },
    { name: 'OrderNumber', type: 'string' },
    { name: 'path', type: 'string' },
  ],
});
