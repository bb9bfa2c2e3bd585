import { app } from 'Mobile/app';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import type { AttachmentInfo } from 'Morlan/common/attachment/AttachmentUtility';
import { removePhotos } from 'Morlan/common/attachment/photoFiles';
import { Queue, type QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { refusedPostFill } from 'Morlan/mobile/logic/forms/basis';
import { queuedPhotos, takeBackAttachments } from 'Morlan/mobile/logic/forms/photoMessages';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { getOrderRecord } from 'Morlan/mobile/logic/task/orders';
import { isStepUnsent, stepOf } from 'Morlan/mobile/logic/task/unsentSteps';
import type { Values } from 'framework/data/fields';
import { Field } from 'framework/ui/Field';
import { showAlert } from 'framework/ui/MessageBox';
import { reopenOrder } from './completion';
import { markDraft } from './openForm';
import { getSubmittedUpdateRecord, getUnsubmittedUpdateRecord } from './records';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The server has refused a form. The crew can go on with this record, which takes the place of any newer one. */
    updateRefused: [update: Update];
  }
}

/** The orders that the crew was done with and the server has left to it, until the crew has been told. */
const returned = new Set<string>();

/**
 * The server has refused a message for good, and the crew gets back what it told of. No `await` is in here: all of this is
 * stored together with the removal of the message. The server's orders then decide how the crew goes on.
 */
export function takeBack(message: QueuedMessage): void {
  const { messageType, params } = message.data;
  if (messageType === Queue.msgType.formAttachment) {
    removePhotos([(params as AttachmentInfo).FilePath]);
    return;
  }
  const update = updateIn(message);
  if (update) {
    const { OrderNumber, ActivityUpdateData } = update;
    takeBackForm(message, update);
    handOnPhotos(update);
    takeBackSend(OrderNumber, ActivityUpdateData.FormId);
    takeBackOrder(OrderNumber, message);
    return;
  }
  const refused = stepOf(message);
  if (refused?.step === 'Complete') takeBackCompletion(refused.orderNumber, message);
  if (refused?.step === 'Refer') expectReturn(refused.orderNumber);
  if (refused?.step === 'Suspend') {
    getOrderRecord(refused.orderNumber)?.set({ MyIsOrderModified: true });
    TaskPersist.flush();
    TaskRefresh.compare();
  }
}

/** Once the orders are like the server's, tells the crew which of them are on its list again. */
export function tellOfReturn(): void {
  if (TaskRefresh.isRunning) return;
  const numbers = getStore('TaskDetailStore').records.map(({ data }) => data.OrderNumber);
  const present = numbers.filter((orderNumber) => returned.has(orderNumber));
  returned.clear();
  if (present.length) showAlert(text('WarningHeader'), filledText('OrdersReturned', present.join(', ')));
}

/** An order that the crew has completed isn't done without what the refused message was to bring. */
export function takeBackOrder(orderNumber: string | null, refused: QueuedMessage): void {
  if (orderNumber && isStepUnsent('Complete', orderNumber)) takeBackCompletion(orderNumber, refused);
}

function takeBackCompletion(orderNumber: string, refused: QueuedMessage): void {
  reopenOrder(orderNumber, refused);
  expectReturn(orderNumber);
}

function expectReturn(orderNumber: string): void {
  returned.add(orderNumber);
  TaskRefresh.compare();
}

/**
 * What the crew has typed into the form is theirs again, unless they have begun it anew: the first change removes the copy
 * that was sent. Then the new one brings what rules had filled in elsewhere.
 */
function takeBackForm(message: QueuedMessage, sent: Values): void {
  const form: Values = sent.ActivityUpdateData;
  const postFill = refusedPostFill(message, form);
  const updates = getStore('TaskUpdateStore');
  Field.restAll();
  const refused = updates.getById(form.FormId);
  if (!refused?.data.SubmittedAt) {
    const begun = getUnsubmittedUpdateRecord(sent.OrderNumber, sent.ActivityNumber ?? null, form.FormName);
    if (postFill.IsPostFillDue) begun?.set(postFill);
    return;
  }
  const { OrderNumber, ActivityNumber, FormName } = refused.data;
  updates.remove(getUnsubmittedUpdateRecord(OrderNumber, ActivityNumber, FormName) ?? []);
  refused.set({ SubmittedAt: null, ...postFill });
  markDraft(refused);
  takeBackAttachments(form.FormId);
  app.fire('updateRefused', refused);
}

/**
 * If the crew has begun the form anew, its photos go to the one that they work on. They may have handed that one in, too:
 * then it waits behind the refused one, and is theirs again first.
 */
function handOnPhotos({ OrderNumber, ActivityNumber = null, ActivityUpdateData: { FormId, FormName } }: Values): void {
  const photos = queuedPhotos(FormId);
  if (!photos.length) return;
  const sent = getSubmittedUpdateRecord(OrderNumber, ActivityNumber, FormName);
  const message =
    sent && getStore('MessageLoStore').allRecords.find((each) => updateIn(each)?.ActivityUpdateData.FormId === sent.id);
  if (message) {
    takeBack(message);
    Queue.dequeueMessage(message);
  }
  const begun = getUnsubmittedUpdateRecord(OrderNumber, ActivityNumber, FormName);
  if (!begun) return;
  begun.set({ LocalFileUrls: [...photos, ...(begun.data.LocalFileUrls ?? [])] });
  markDraft(begun);
  takeBackAttachments(FormId);
}

/** The form counts as sent only by its other sends, if any. The order can have gone. */
function takeBackSend(orderNumber: string, formId: string): void {
  const row = SubmittedUpdate.removeSubmittedTimestamp(orderNumber, formId);
  const order = row && getOrderRecord(orderNumber);
  if (!order) return;
  Activities.takeBackReview(orderNumber, row.data.ActivityNumber);
  app.fire('formsChanged', order);
}

/** What the message says of a form, if it brings one. */
function updateIn({ data: { callbackEvent, params } }: QueuedMessage): Values | undefined {
  return callbackEvent === 'taskUpdateResponse' ? JSON.parse(String(params)).OrderUpdate : undefined;
}
