import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getOrderRecord, isHidden } from 'Morlan/mobile/logic/task/orders';

/** With more open forms the crew is warned. */
const MAX_UPDATE_FORMS = 20;

type Key = string | null;

/** One that the crew works on. The others were sent. */
export const isUnsubmitted = ({ data }: Update) => !data.SubmittedAt;

const updatesOfOrder = (orderNumber: Key) => getStore('TaskUpdateStore').findAllRecords('OrderNumber', orderNumber);

export function getUpdates(orderNumber: Key, activityNumber: Key): Update[] {
  return updatesOfOrder(orderNumber).filter(({ data }) => data.ActivityNumber === activityNumber);
}

export function addUpdateRecord(OrderNumber: Key, ActivityNumber: Key, FormName: string): Update {
  return getStore('TaskUpdateStore').add({ OrderNumber, ActivityNumber, FormName })[0]!;
}

export function getUnsubmittedUpdateRecord(orderNumber: Key, activityNumber: Key, formName: Key): Update | undefined {
  return getUpdates(orderNumber, activityNumber).find(
    (update) => update.data.FormName === formName && isUnsubmitted(update),
  );
}

/** The copy that was sent last, until the crew changes something. */
export function getSubmittedUpdateRecord(orderNumber: Key, activityNumber: Key, formName: Key): Update | undefined {
  return getUpdates(orderNumber, activityNumber).find(
    (update) => update.data.FormName === formName && !isUnsubmitted(update),
  );
}

/** The forms of an order, or of one of its activities, that the crew has begun. */
export function getAllUnsubmitted(orderNumber: Key, activityNumber?: Key): Update[] {
  const updates = activityNumber === undefined ? updatesOfOrder(orderNumber) : getUpdates(orderNumber, activityNumber);
  return updates.filter(isUnsubmitted);
}

/** The form that the host was asked about by this request, as long as it waits for the answer. */
export function findWaitingForHost(requestId: string | undefined): Update | undefined {
  const update = requestId ? getStore('TaskUpdateStore').findAllExact('HostValidationId', requestId) : undefined;
  return update?.data.Validating ? update : undefined;
}

export function removeSubmittedUpdateRecord(orderNumber: Key, activityNumber: Key, formName: Key): void {
  const sent = getUpdates(orderNumber, activityNumber).filter(
    (update) => update.data.FormName === formName && !isUnsubmitted(update),
  );
  getStore('TaskUpdateStore').remove(sent);
}

/** Forms of a completed order are nothing that the crew still has to send. */
export function hasTooManyUnsubmitted(): boolean {
  const begun = getStore('TaskUpdateStore').allRecords.filter(isUnsubmitted);
  const count = begun.filter(({ data }) => !isHidden(getOrderRecord(data.OrderNumber!))).length;
  Logger.verbose(`TaskUpdate.hasTooManyUnsubmitted - Current record is ${count}`);
  return count > MAX_UPDATE_FORMS;
}

/** The order has changed since the crew began these forms. */
export function setRefreshAvailable(updates: Iterable<Update>): void {
  for (const update of updates) if (isUnsubmitted(update)) update.set({ RefreshAvailable: true });
}
