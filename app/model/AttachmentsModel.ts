import { RecordType } from 'framework/data/RecordType';

/** What a cell of the phone's photo grid shows. */
export const UPLOAD_ATTACHMENT_CELL_MODE = {
  CAMERA_NO_PHOTO: 'CAMERA_NO_PHOTO',
  CAMERA_WITH_PHOTO: 'CAMERA_WITH_PHOTO',
  CAMERA_EDIT_MODE: 'CAMERA_EDIT_MODE',
  CAMERA_DISABLED: 'CAMERA_DISABLED',
  PHOTO_SELECTED: 'PHOTO_SELECTED',
  PHOTO_UNSELECTED: 'PHOTO_UNSELECTED',
  PHOTO_DEFAULT: 'PHOTO_DEFAULT',
} as const;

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
  /** The empty text makes the cell load its photo again. */
  Mode: keyof typeof UPLOAD_ATTACHMENT_CELL_MODE | '';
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
