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
import { getOrderRecord, hasAllActivities, isMultiActivity } from './orders';

/** An activity as the server sent it. */
export type ActivityJson = Values & { ActivityNumber: string };

/** What the mappings of those fields begin with that an activity has for itself. */
const OWN_FIELD = 'Order.Activities.Activity[0].';

const ORDER_EXTENSION = 'Order.OrderData.ExtendedData.OrderRecord';
const ACTIVITY_EXTENSION = `${OWN_FIELD}ActivityData.ExtendedData.`;

/** The records of activities, which live as long as that of their order. */
const stores = new WeakMap<Order, Store<ActivityDetailData>>();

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

/**
 * Takes over what the server sent of these activities. One that comes again replaces itself. Where the order has changed,
 * the crew goes on with the earlier ones until all have come.
 */
export function takeActivities(order: Order, batch: readonly ActivityJson[]): void {
  const { Activities, MyNextActivities, MyActivityCount } = order.data;
  const known: readonly ActivityJson[] = MyNextActivities ?? Activities ?? [];
  const activities = [...new Map([...known, ...batch].map((activity) => [activity.ActivityNumber, activity])).values()];
  if (MyNextActivities && activities.length !== MyActivityCount) {
    order.set({ MyNextActivities: activities });
    order.commit();
    return;
  }
  const [first] = batch;
  order.set({
    ...(first && !isMultiActivity(order) && activityReader(order.type)(first)),
    Activities: activities,
    MyNextActivities: undefined,
  });
  order.commit();
  if (isMultiActivity(order) && hasAllActivities(order)) removeLostReviews(order);
  updateActivityRecords(order, MyNextActivities ? activities : batch);
}

/** The crew has reviewed activities that the order no longer has. */
function removeLostReviews(order: Order): void {
  const numbers = getActivityNumbers(order);
  const reviews = getStore('ActivityStateStore');
  const ofOrder = reviews.findAllRecords('OrderNumber', order.data.OrderNumber);
  reviews.remove(ofOrder.filter(({ data }) => !numbers.has(data.ActivityNumber)));
}

export function getActivityNumbers({ data }: Order): Set<string> {
  const activities: readonly ActivityJson[] = data.Activities ?? [];
  return new Set(activities.map(({ ActivityNumber }) => ActivityNumber));
}

/**
 * The activities of an order with several, made when they are first asked for. Nobody filters this store: each list has a
 * view of its own.
 */
export function getActivitiesStore(orderNumber: string | undefined): Store<ActivityDetailData> | undefined {
  const order = orderNumber ? getOrderRecord(orderNumber) : null;
  if (!order || !isMultiActivity(order)) return undefined;
  const present = stores.get(order);
  if (present) return present;
  const store = new Store<ActivityDetailData>({
    type: RecordType.find('Mobile.model.ActivityDetailModel')!,
    sorters: [{ property: 'SequenceNumber' }, { property: 'ActivityNumber' }],
  });
  stores.set(order, store);
  updateActivityRecords(order);
  Logger.info(`Created ${store.getAllCount()} activity records for order: ${orderNumber}`);
  return store;
}

/**
 * Brings the records of these activities in line with the order, whose values they have too, and with the reviews of the
 * crew. Those of activities that the order no longer has go.
 */
export function updateActivityRecords(
  order: Order,
  activities: readonly ActivityJson[] = order.data.Activities ?? [],
): void {
  const store = stores.get(order);
  if (!store) return;
  const type = store.type!;
  const orderData: Values = order.data;
  const shared = Object.fromEntries(type.fields.map(({ name }) => [name, orderData[name]]));
  const read = activityReader(type);
  const reviews = getStore('ActivityStateStore').findAllRecords('OrderNumber', order.data.OrderNumber);
  const reviewStates = new Map(reviews.map(({ data }) => [data.ActivityNumber, data.ReviewState || undefined]));
  const numbers = getActivityNumbers(order);
  store.batch(() => {
    store.remove(store.allRecords.filter(({ data }) => !numbers.has(data.ActivityNumber!)));
    const added = activities.flatMap((activity) => {
      const ReviewState = reviewStates.get(activity.ActivityNumber);
      const values = { ...shared, ...read(activity), Activities: null, ReviewState };
      const present = store.getById(activity.ActivityNumber);
      present?.set(values);
      present?.commit();
      return present ? [] : values;
    });
    store.add(added);
  });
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
  if (!order) return;
  // The server wrote what has come of the next activities before it knew of this.
  for (const name of ['Activities', 'MyNextActivities'] as const) {
    const activities: readonly ActivityJson[] = order.data[name] ?? [];
    const activity = activities.find((one) => one.ActivityNumber === ActivityNumber);
    if (!activity) continue;
    ModelUtilities.jsonSet(activity, path.slice(OWN_FIELD.length), data);
    order.touch(name);
  }
  order.commit();
}
