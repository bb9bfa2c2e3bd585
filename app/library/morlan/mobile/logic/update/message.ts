import type { FormAttachment } from 'Mobile/model/formFields';
import { type Basis, MESSAGE_TYPE } from 'Mobile/model/MessageQueueLowPriorityModel';
import type { TaskUpdateData, Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { type AttachmentInfo, AttachmentUtility } from 'Morlan/common/attachment/AttachmentUtility';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Comm, type QueueOptions } from 'Morlan/mobile/comm/Comm';
import type { QueuedMessage } from 'Morlan/mobile/comm/Queue';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { addNamespace, namespaceOf } from 'Morlan/mobile/common/config/access';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { getActivitiesStore } from 'Morlan/mobile/logic/task/activities';
import { getOrderRecord, isMultiActivity } from 'Morlan/mobile/logic/task/orders';
import { detailsAddress } from 'Morlan/mobile/logic/task/requests';
import { Validation } from 'Morlan/mobile/logic/Validation';
import type { Values } from 'framework/data/fields';

const FORM = 'OrderUpdate.ActivityUpdateData';
const ATTACHMENTS = `${FORM}.Attachments.FormAttachmentInfo`;
const ORDER_EXTENSION = 'Order.OrderData.ExtendedData.OrderRecord';
const ACTIVITY_EXTENSION = 'Order.Activities.Activity[0].ActivityData.ExtendedData';

/** What concerns the device alone. */
const LEFT_OUT = [
  'LocalFileUrls',
  'RefreshAvailable',
  'IsPostFillDue',
  'PostFilled',
  'Validating',
  'HostValidationId',
  'ModifiedHVFields',
];

export type MessageAttachment = Pick<AttachmentInfo, 'FileName' | 'Description' | 'Size' | 'Url'>;

/** The message that brings a form to the server. With it goes what the rules have filled in on order and activity. */
export function buildOrderUpdate(update: Update, submittedAt: string) {
  const { FormId, LocalFileUrls } = update.data;
  const formName = update.data.FormName!;
  const message = ModelUtilities.modelToJsonObject(update, LEFT_OUT);
  message.OrderUpdate.SubmittedAt = submittedAt;
  const { UpdateData } = message.OrderUpdate.ActivityUpdateData;
  ModelUtilities.trimUpdateData(UpdateData, formName);
  addNamespace(UpdateData?.[formName], formName);
  const attachments = associateAttachmentListToForm(message, ATTACHMENTS, FormId, LocalFileUrls);
  addPostFillData(message, update);
  return { message, attachments };
}

type PostFillState = Pick<TaskUpdateData, 'IsPostFillDue' | 'PostFilled'>;

/**
 * A form with what rules have filled in on its order repeats all that they could have. If it was refused before, the order
 * may have taken over already what they filled in then. Where nobody knows what that was, the form is sent as it is.
 */
export function basisOf(form: Pick<TaskUpdateData, 'OrderNumber'> & Partial<PostFillState>): Basis | null {
  const order = getOrderRecord(form.OrderNumber ?? '');
  const before = form.IsPostFillDue ? form.PostFilled : [];
  if (!order || !before || !(order.isDirty || form.IsPostFillDue)) return null;
  return { url: detailsAddress(order.data.OrderNumber), changed: [...new Set([...before, ...order.changes().keys()])] };
}

/** What a form that the server has refused has to keep of its message for the next one. */
export function refusedPostFill({ data: { basis } }: QueuedMessage, form: Values): PostFillState {
  const { ExtendedOrderData, ExtendedActivityData } = form;
  return {
    IsPostFillDue: !!(ExtendedOrderData ?? ExtendedActivityData),
    PostFilled: ExtendedOrderData ? (basis?.changed ?? null) : [],
  };
}

/** Brings what a form repeats of its order in line with the server's answer, but for what rules have filled in. */
export function followBasis(message: QueuedMessage, { responseText }: ServerResponse): void {
  const { basis, params } = message.data;
  const content = JSON.parse(String(params));
  const parts = Object.values<Values>(content).flatMap((root) => Object.values<Values>(root));
  const ExtendedOrderData = parts.find((part) => part?.ExtendedOrderData)?.ExtendedOrderData;
  if (!ExtendedOrderData) return;
  const type = getStore('TaskDetailStore').type!;
  const order = type.read(JSON.parse(responseText));
  // Any other answer would empty the record that the server has.
  if (!order.data.OrderNumber) throw new Error('The order has no number');
  const { changed } = basis!;
  const present = ModelUtilities.modelToJsonObject(order, ['Activities', ...changed]);
  const sent = { Order: { OrderData: { ExtendedData: ExtendedOrderData } } };
  for (const { name, mapping } of type.fields) {
    const value = mapping && changed.includes(name) ? ModelUtilities.jsonGet(sent, mapping) : undefined;
    if (value !== undefined) ModelUtilities.jsonSet(present, mapping!, value);
  }
  const namespace = ExtendedOrderData.OrderRecord['@xmlns'];
  ExtendedOrderData.OrderRecord = { ...ModelUtilities.jsonGet(present, ORDER_EXTENSION), '@xmlns': namespace };
  message.set('params', toMessageText(content));
}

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

function addPostFillData(message: object, { data }: Update): void {
  const { OrderNumber, ActivityNumber, IsPostFillDue: isDue } = data;
  const order = getOrderRecord(OrderNumber!);
  if (!order) return;
  const isMulti = isMultiActivity(order);
  Validation.addPostFillData(message, order, ORDER_EXTENSION, `${FORM}.ExtendedOrderData.OrderRecord`, {
    namespace: namespaceOf('OrderRecord'),
    isDue,
    // A single activity is in the same record, and its part follows.
    isSilent: !isMulti,
  });
  const activity = isMulti ? getActivitiesStore(OrderNumber!)?.getById(ActivityNumber) : order;
  const name = activity?.data.ActivityName;
  if (!name) return;
  Validation.addPostFillData(
    message,
    activity,
    `${ACTIVITY_EXTENSION}.${name}`,
    `${FORM}.ExtendedActivityData.${name}`,
    { namespace: namespaceOf(name), isDue },
  );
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
