import type { FormAttachment } from 'Mobile/model/formFields';
import { MESSAGE_TYPE } from 'Mobile/model/MessageQueueLowPriorityModel';
import type { TaskUpdateData } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { type AttachmentInfo, AttachmentUtility } from 'Morlan/common/attachment/AttachmentUtility';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Comm, type QueueOptions } from 'Morlan/mobile/comm/Comm';
import { Queue, type QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';

export type MessageAttachment = Pick<AttachmentInfo, 'FileName' | 'Description' | 'Size' | 'Url'>;

/** Names the photos of a form in its message, by which the server knows them when they come. Gives what it has written. */
export function associateAttachmentListToForm(
  message: object,
  path: string,
  formId: string,
  files: readonly FormAttachment[] | null,
): MessageAttachment[] {
  const attachments = (files ?? []).map(({ FileName, Size }, index) => ({
    FileName,
    Description: '',
    Size,
    Url: `${getHostServer()}/Vuv/Attachment/${formId}_${index}`,
  }));
  if (attachments.length) ModelUtilities.jsonSet(message, path, attachments);
  return attachments;
}

/** Sends the photos of a form after it, as its message names them. */
export function queueAttachments(
  { data: { FormId, LocalFileUrls } }: { data: Pick<TaskUpdateData, 'FormId' | 'LocalFileUrls'> },
  attachments: readonly MessageAttachment[],
  callbackEvent: QueueOptions['callbackEvent'],
): void {
  for (const [index, attachment] of attachments.entries()) {
    const FilePath = LocalFileUrls![index]!.Url;
    const params: AttachmentInfo = { ...attachment, FilePath, Sequence: index + 1, FormId };
    Logger.verbose(`submit update form attachment ${params.FileName}`);
    Comm.queuePutRequest(`${getHostServer()}/Vuv/upload`, params, {
      callbackEvent,
      headers: AttachmentUtility.prepareApplicationUploadRequestHeader(Comm.getAuthentication(), params),
      messageType: MESSAGE_TYPE.formAttachment,
    });
  }
}

/** The photos that wait behind a form, as forms name them. */
export function queuedPhotos(formId: string): FormAttachment[] {
  return messagesOf(formId).map(({ data }) => {
    const { FileName, FilePath, Size } = data.params as AttachmentInfo;
    return { FileName, Url: FilePath, Size, Downloaded: true };
  });
}

/** The photos wait behind their form. Once they are sent, they leave the device, and the form would go without them. */
export function takeBackAttachments(formId: string): void {
  for (const message of messagesOf(formId)) Queue.dequeueMessage(message);
}

function messagesOf(formId: string): QueuedMessage[] {
  const photos = getStore('MessageLoStore').findAllRecords('messageType', MESSAGE_TYPE.formAttachment);
  return photos.filter(({ data }) => (data.params as AttachmentInfo).FormId === formId);
}
