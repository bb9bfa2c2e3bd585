import type { Basis } from 'Mobile/model/MessageQueueLowPriorityModel';
import type { TaskUpdateData } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import type { QueuedMessage } from 'Morlan/mobile/comm/Queue';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { namespaceOf } from 'Morlan/mobile/common/config/access';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { getOrderRecord } from 'Morlan/mobile/logic/task/orders';
import { detailsAddress } from 'Morlan/mobile/logic/task/requests';
import { Validation } from 'Morlan/mobile/logic/Validation';
import type { Values } from 'framework/data/fields';

type PostFillState = Pick<TaskUpdateData, 'IsPostFillDue' | 'PostFilled'>;

/** What any form says of its order, if it is about one. */
type FormOfOrder = Pick<TaskUpdateData, 'OrderNumber'> & Partial<PostFillState>;

const ORDER_EXTENSION = 'Order.OrderData.ExtendedData.OrderRecord';

/** If rules have filled in something on the order of a form, its message repeats the order, in this section. */
export function addOrderFill(message: object, section: string, form: FormOfOrder, { isSilent = false } = {}): void {
  const order = getOrderRecord(form.OrderNumber ?? '');
  if (!order) return;
  Validation.addPostFillData(message, order, ORDER_EXTENSION, `${section}.ExtendedOrderData.OrderRecord`, {
    namespace: namespaceOf('OrderRecord'),
    isDue: form.IsPostFillDue,
    isSilent,
  });
}

/**
 * A form with what rules have filled in on its order repeats all that they could have. If it was refused before, the order
 * may have taken over already what they filled in then. Where nobody knows what that was, the form is sent as it is.
 */
export function basisOf(form: FormOfOrder): Basis | null {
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
