import { RecordType } from 'framework/data/RecordType';

/** One cell of the grid of attachments. */
export interface AttachmentsData {
  id: string;
  FileName: string;
  Url: string;
  Description: string;
  Size: number;
  /** The file is on the device. */
  Downloaded: boolean;
  /** Its download failed. */
  Error: boolean;
  /** A picture's data in Base64. */
  Data: string;
  /** How the cell shows itself; the empty text makes it load its photo again. */
  Mode: string;
}

export const AttachmentsModel = RecordType.define<AttachmentsData>({
  name: 'Mobile.model.AttachmentsModel',
  identifier: 'uuid',
  fields: [
    { name: 'FileName', type: 'string' },
    { name: 'Url', type: 'string' },
    { name: 'Description', type: 'string' },
    { name: 'Size', type: 'int' },
    { name: 'Downloaded', type: 'boolean' },
    { name: 'Error', type: 'boolean' },
    { name: 'Data', type: 'string' },
    { name: 'Mode', type: 'string' },
  ],
});
