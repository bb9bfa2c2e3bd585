import { app } from 'Mobile/app';
import type { ActivityDetailData, Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Logger } from 'Morlan/mobile/common/Logger';
import { UserRecord } from 'Morlan/mobile/logic/UserRecord';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Values } from 'framework/data/fields';
import { pathReader } from 'framework/data/paths';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { StoreBase } from 'framework/data/StoreBase';
import { getOrderRecord, isMultiActivity } from './orders';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The activities of an order are about to go, until somebody makes them again. */
    beforeRemoveActivityRecords: [store: Store<ActivityDetailData>];
  }
}

/** An activity as the server sent it. */
export type ActivityJson = Values & { ActivityNumber: string };

/** What the mappings of those fields begin with that an activity has for itself. */
const OWN_FIELD = 'Order.Activities.Activity[0].';

const ORDER_EXTENSION = 'Order.OrderData.ExtendedData.OrderRecord';
const ACTIVITY_EXTENSION = `${OWN_FIELD}ActivityData.ExtendedData.`;

const storeIdOf = (orderNumber: string | undefined) => `ActivitiesStore_${orderNumber}`;

export function ownFieldsOf({ fields }: RecordType) {
  return fields.filter(({ mapping }) => mapping?.startsWith(OWN_FIELD));
}

/** Compiles what takes the values of an activity's own fields from where the server puts them. */
function activityReader(type: RecordType): (activity: ActivityJson) => Values {
  const readers = ownFieldsOf(type).map(
    ({ name, mapping }) => [name, pathReader(mapping!.slice(OWN_FIELD.length))] as const,
  );
  return (activity) => Object.fromEntries(readers.map(([name, read]) => [name, read(activity)]));
}

/** Takes over what the server sent of these activities. One that comes again replaces itself. */
export function takeActivities(order: Order, batch: readonly ActivityJson[]): void {
  const present: readonly ActivityJson[] = order.data.Activities ?? [];
  const activities = new Map([...present, ...batch].map((activity) => [activity.ActivityNumber, activity]));
  const [first] = batch;
  order.set({
    ...(first && !isMultiActivity(order) && activityReader(order.type)(first)),
    Activities: [...activities.values()],
  });
  order.commit();
}

/** The activities of an order with several, once they have been made from the order's data. */
export function getActivitiesStore(orderNumber: string | undefined): Store<ActivityDetailData> | undefined {
  return StoreBase.find(storeIdOf(orderNumber));
}

/** Makes a record of each activity of the order. It has the order's values too, and the review that the crew gave it. */
export function createActivityRecords(order: Order | null | undefined): Store<ActivityDetailData> | undefined {
  if (!order) return undefined;
  const { OrderNumber, Activities } = order.data;
  const type = RecordType.find<ActivityDetailData>('Mobile.model.ActivityDetailModel')!;
  const reviews = getStore('ActivityStateStore').findAllRecords('OrderNumber', OrderNumber);
  const reviewStates = new Map(reviews.map(({ data }) => [data.ActivityNumber, data.ReviewState]));
  const orderData: Values = order.data;
  const shared = Object.fromEntries(type.fields.map(({ name }) => [name, orderData[name]]));
  const read = activityReader(type);
  const records = ((Activities ?? []) as ActivityJson[]).map((activity) => {
    const values = { ...shared, ...read(activity), Activities: null };
    const ReviewState = reviewStates.get(activity.ActivityNumber);
    return type.create(ReviewState ? { ...values, ReviewState } : values);
  });
  const store = new Store({
    storeId: storeIdOf(OrderNumber),
    type,
    sorters: [{ property: 'SequenceNumber' }, { property: 'ActivityNumber' }],
  });
  store.add(records);
  Logger.info(`Created ${records.length} activity records for order: ${OrderNumber}`);
  return store;
}

export function removeActivityRecords(orderNumber: string): void {
  const store = getActivitiesStore(orderNumber);
  if (!store) return;
  app.fire('beforeRemoveActivityRecords', store);
  store.removeAll();
  store.destroy();
}

export function getActivityByNumber(
  order: Order | null | undefined,
  activityNumber: string | null | undefined,
): ActivityJson | undefined {
  const activities: readonly ActivityJson[] = order?.data.Activities ?? [];
  return activityNumber ? activities.find(({ ActivityNumber }) => ActivityNumber === activityNumber) : undefined;
}

/** What the rules of a form may read beside the form, by the names that they know it by. */
export function getRelatedRecords(orderNumber?: string, activityNumber?: string): Map<string, DataRecord> {
  const related = new Map<string, DataRecord>([['UserRecord', UserRecord.getUserRecord()]]);
  const order = orderNumber ? getOrderRecord(orderNumber) : null;
  if (!order) return related;
  related.set('OrderRecord', order).set('WorkOrderRecord', order);
  const activity = isMultiActivity(order) ? getActivitiesStore(orderNumber)?.getById(activityNumber) : order;
  if (activity?.data.ActivityName) related.set(activity.data.ActivityName, activity);
  return related;
}

/** Rules have written into the extended data of an order or of one of its activities: the other records follow. */
export function onPostFillDataAdded(record: DataRecord, path: string, data: unknown): void {
  const isOfActivity = path.startsWith(ACTIVITY_EXTENSION);
  if (path !== ORDER_EXTENSION && !isOfActivity) return;
  record.commit();
  if (!isMultiActivity(record)) return;
  const { OrderNumber, ActivityNumber } = record.data;
  if (!isOfActivity) {
    for (const activity of getActivitiesStore(OrderNumber)?.allRecords ?? []) {
      ModelUtilities.copyRecordData(record, activity, path);
    }
    return;
  }
  const order = getOrderRecord(OrderNumber);
  const activity = getActivityByNumber(order, ActivityNumber);
  if (!order || !activity) return;
  ModelUtilities.jsonSet(activity, path.slice(OWN_FIELD.length), data);
  order.touch('Activities');
  order.commit();
}
