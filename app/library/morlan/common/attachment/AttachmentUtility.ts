import type { AttachmentDescriptor } from 'Mobile/model/MessageQueueLowPriorityModel';
import { formatUtcDate } from 'Morlan/common/formatDate';

/** A photo that goes with a form. */
export interface AttachmentInfo extends AttachmentDescriptor {
  FormId: string;
  /** The photo's place in the form, from 1 on. */
  Sequence: number;
  FileName: string;
  Description: string;
  Size: number;
  Url: string;
}

/** The files of attachments, one by one. */
export const AttachmentUtility = {
  /** What the attachment server wants to know of a photo. */
  prepareApplicationUploadRequestHeader(
    authenticationHeader: Readonly<Record<string, string>>,
    { FormId, Sequence, FileName, Description, Size }: AttachmentInfo,
  ): Record<string, string> {
    return {
      ...authenticationHeader,
      'Content-Type': 'application/octet-stream; charset=UTF-8',
      FormID: FormId,
      Sequence: String(Sequence),
      Filename: encodeURIComponent(FileName),
      Description,
      'File-Length': String(Size),
      DisablePartialUpload: 'true',
      Timestamp: formatUtcDate(new Date(), 'Ymd_H:i:s'),
    };
  },
};
