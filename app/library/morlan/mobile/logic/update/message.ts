/*
 * Turns the record of a form into the message for the server and returns it together with the
 * form's attachments. The record becomes JSON first, and the later steps work on that one object
 * in place. What rules have filled in comes last, looked up through the order's number, since it
 * lies on the order and its activity and not on the form.
 */
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { addNamespace, namespaceOf } from 'Morlan/mobile/common/config/access';
import { addOrderFill } from 'Morlan/mobile/logic/forms/basis';
import { associateAttachmentListToForm } from 'Morlan/mobile/logic/forms/photoMessages';
import { getActivitiesStore } from 'Morlan/mobile/logic/task/activities';
import { getOrderRecord, isMultiActivity } from 'Morlan/mobile/logic/task/orders';
import { Validation } from 'Morlan/mobile/logic/Validation';

const FORM = 'OrderUpdate.ActivityUpdateData';
const ATTACHMENTS = `${FORM}.Attachments.FormAttachmentInfo`;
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

/** The message that brings a form to the server. With it goes what the rules have filled in on order and activity. */
export function buildOrderUpdate(update: Update, submittedAt: string) {
  const { FormId, LocalFileUrls } = update.data;
  const formName = update.data.FormName!;
  const message = ModelUtilities.modelToJsonObject(update, LEFT_OUT);
  // The time goes into the message alone; the form's record isn't set here.
  message.OrderUpdate.SubmittedAt = submittedAt;
  const { UpdateData } = message.OrderUpdate.ActivityUpdateData;
  ModelUtilities.trimUpdateData(UpdateData, formName);
  addNamespace(UpdateData?.[formName], formName);
  const attachments = associateAttachmentListToForm(message, ATTACHMENTS, FormId, LocalFileUrls);
  addPostFillData(message, update);
  return { message, attachments };
}

function addPostFillData(message: object, { data }: Update): void {
  const { OrderNumber, ActivityNumber, IsPostFillDue: isDue } = data;
  const order = getOrderRecord(OrderNumber!);
  // Without its order on the device, the form still goes, just without this part.
  if (!order) return;
  const isMulti = isMultiActivity(order);
  // A single activity is in the same record, and its part follows.
  addOrderFill(message, FORM, data, { isSilent: !isMulti });
  // For a single activity the order's own record stands in, so `ActivityName` is read from there.
  const activity = isMulti ? getActivitiesStore(OrderNumber!)?.getById(ActivityNumber) : order;
  const name = activity?.data.ActivityName;
  // The name is the last part of both paths: `Abc` gives
  // `OrderUpdate.ActivityUpdateData.ExtendedActivityData.Abc`. Without one there is nowhere to
  // read from or write to.
  if (!name) return;
  Validation.addPostFillData(
    message,
    activity,
    `${ACTIVITY_EXTENSION}.${name}`,
    `${FORM}.ExtendedActivityData.${name}`,
    { namespace: namespaceOf(name), isDue },
  );
}
