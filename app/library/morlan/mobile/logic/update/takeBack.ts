import { app } from 'Mobile/app';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import type { AttachmentInfo } from 'Morlan/common/attachment/AttachmentUtility';
import { Queue, type QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { markDraft, openForm } from './openForm';
import { getUnsubmittedUpdateRecord } from './records';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The server has refused a form. The crew can go on with this record, which takes the place of any newer one. */
    updateRefused: [update: Update];
  }
}

/**
 * What the crew has typed into a form that the server refuses is theirs again, unless they have begun it anew: the first
 * change removes the copy that was sent.
 */
export async function takeBack({ data: { params } }: QueuedMessage): Promise<void> {
  const { FormId, ExtendedOrderData, ExtendedActivityData } = JSON.parse(String(params)).OrderUpdate.ActivityUpdateData;
  const updates = getStore('TaskUpdateStore');
  if (!updates.isLoaded) await updates.load();
  openForm.form?.settle();
  const refused = updates.getById(FormId);
  if (!refused?.data.SubmittedAt) return;
  const { OrderNumber, ActivityNumber, FormName } = refused.data;
  updates.remove(getUnsubmittedUpdateRecord(OrderNumber, ActivityNumber, FormName) ?? []);
  refused.set({ SubmittedAt: null, IsPostFillDue: !!(ExtendedOrderData ?? ExtendedActivityData) });
  markDraft(refused);
  takeBackAttachments(FormId);
  app.fire('updateRefused', refused);
}

/** The photos wait behind their form. Once they are sent, they leave the device, and the form would go without them. */
function takeBackAttachments(formId: string): void {
  for (const message of getStore('MessageLoStore').allRecords) {
    const { messageType, params } = message.data;
    if (messageType !== Queue.msgType.formAttachment) continue;
    if ((params as AttachmentInfo).FormId === formId) Queue.dequeueMessage(message);
  }
}
