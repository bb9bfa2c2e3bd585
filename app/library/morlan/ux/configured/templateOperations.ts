/*
 * What the templates of the server's configuration call, by these very names. `Markup` goes into the page as it is,
 * everything else as text.
 */

import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { findStore } from 'Mobile/store/getStore';
import { isOrderStateClosed } from 'Morlan/mobile/common/utilities/isOrderStateClosed';
import { html, type Markup } from 'framework/ui/markup';

/** The data of a record, or of none. */
type Row = Record<string, any> | null | undefined;

const icon = (name: string) => html`<div class="${name}"></div>`;

const SUSPENDED = icon('m-list-item-suspend-icon');
const EMERGENCY = icon('m-list-item-emergency-icon');
const STATE_ICONS: { [state: number]: Markup } = {
  [ORDER_STATE.ENROUTE.value]: icon('m-list-item-enroute-icon'),
  [ORDER_STATE.ONSITE.value]: icon('m-list-item-onsite-icon'),
};
const STATE_ICONS_OF_EMERGENCIES: { [state: number]: Markup } = {
  ...STATE_ICONS,
  [ORDER_STATE.DISPATCHED.value]: icon('m-list-item-emergency-ack-icon'),
  [ORDER_STATE.UNACKNOWLEDGED.value]: EMERGENCY,
};

/** How far the order is. */
export function updateStateIcon(order: Row): Markup | undefined {
  if (order?.WasSuspended) return SUSPENDED;
  return (order?.IsEmergency ? STATE_ICONS_OF_EMERGENCIES : STATE_ICONS)[order?.MyOrderState?.value];
}

/** The mark in the corner of an order. */
export function setListItemIndicator(order: Row): string | undefined {
  if (!order) return undefined;
  if (order.WasSuspended) return 'm-suspend-list-item';
  if (findStore('CurrentOrderStateStore')?.isActiveOrder(order.OrderNumber)) return 'm-active-list-item';
  return order.IsEmergency ? 'm-emergency-list-item' : 'm-list-item';
}

export function getItemReadClass(orderNumber: string): string | undefined {
  const orders = findStore('TaskDetailStore');
  return orders && readClass(orders.findAllExact('OrderNumber', orderNumber)?.data.MyIsReadFlag);
}

/** Whoever had the order last, once it is closed; before that, whoever has it. */
export function getAssignedOrPreviousAssignedMobileUserId(order: Row): string | undefined {
  if (!order) return undefined;
  const isClosed = isOrderStateClosed(order.OrderState);
  return (isClosed ? order.PreviousAssignedMobileUserId : order.CurrentAssignedMobileUserId) ?? '';
}

export function updateCheckboxIcon(value: unknown): Markup {
  return icon(`m-boolean-${String(value).toLowerCase() === 'true'}`);
}

/** The mark in the corner of a switching order: how soon it is the crew's turn. */
export function setListItemSwitchingOrderIndicator(order: Row): string | undefined {
  if (!order) return undefined;
  const steps = order.numberOfStepsBeforeActive;
  if (steps > 10) return 'm-far-work-order-list-item';
  if (steps > 0) return 'm-close-work-order-list-item';
  return steps === 0 ? 'm-active-work-order-list-item' : 'm-list-item';
}

export function updateStepDivClassValue(step: Row): string | undefined {
  if (!step) return undefined;
  if (isOrderStateClosed(step.OrderState)) return 'closed-step';
  return step.isActiveStep ? 'active-step' : '';
}

export function updateSelfDispatchStateIcon(order: Row): Markup | undefined {
  return order?.IsEmergency ? EMERGENCY : undefined;
}

export function setHostResponseListItemIndicator(response: Row): string {
  return response?.IsHighPriority ? 'm-host-prioritized-list-item' : 'm-list-item';
}

export function updateHostResponseStateIcon(response: Row): string | undefined {
  return response?.IsHighPriority ? 'm-list-item-prioritized-hostresp-icon' : undefined;
}

export function getHostResponseItemReadClass(isRead: boolean): string {
  return readClass(isRead);
}

export function getHostResponsePriorityTag(isHighPriority: boolean): string | undefined {
  return isHighPriority ? 'm-phone-host-response-priority kep-icon-ic_exclamation' : undefined;
}

function readClass(isRead: boolean | undefined): string {
  return isRead ? 'm-item-read' : 'm-item-unread';
}
