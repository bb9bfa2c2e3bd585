import type { Attachment } from 'Mobile/model/AttachmentsModel';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';

/** A button that opens these documents says how many there are, and whether the device has them all. */
export function attachmentsLook(attachments: readonly Attachment[]): { iconCls: string; badgeText: number } {
  const isComplete = AttachmentManager.isListAllDownloaded(attachments);
  return {
    iconCls: isComplete ? 'kep-icon-attachment' : 'kep-icon-notdownloaded-attachment',
    badgeText: attachments.length,
  };
}
