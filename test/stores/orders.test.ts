/*
 * Checks the stores that hold orders, their switching steps, the active order and the reviews of
 * activities, and the view that turns orders into a list. Each test gets new stores, and the two
 * order stores are given a record type defined here. Most tests put records into a store, change
 * or remove some, and compare the ids that a view or a getter then gives. A view made before the
 * orders arrive is expected to follow later changes by itself.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { TaskDetailViewStore } from 'Mobile/store/TaskDetailViewStore';
import type { RecordHolder } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import { beforeEach, describe, expect, test } from 'vitest';
import { browser } from '../platform/browser';

/**
 * Both order stores share this type. `OrderNumber` is the id, so the letters and names in the
 * tests are what `getById`, `removeAllRecords` and `record.id` work with.
 */
const type = new RecordType({
  name: 'Mobile.model.TaskDetailModel',
  idField: 'OrderNumber',
  fields: [
    { name: 'OrderNumber', type: 'string' },
    { name: 'WorkOrderNumber', type: 'string', allowNull: true },
    { name: 'OrderClass', type: 'string', allowNull: true },
    { name: 'OrderState', type: 'string', allowNull: true },
    { name: 'ActivityType', type: 'string', allowNull: true },
    { name: 'ActivityNumber', type: 'string', allowNull: true },
    // A deployment can leave open whether an order is one.
    { name: 'IsEmergency', type: 'boolean', allowNull: true },
    { name: 'IsSingleActivity', type: 'boolean' },
    { name: '_taskSortField', type: 'date' },
    { name: 'stepSequenceNumber', type: 'int', allowNull: true },
  ],
});

/**
 * Months count from 0, so 4 is May, which the group titles show as 5/14/26. The time is local to
 * the device.
 */
const at = (hour: number, minute: number) => new Date(2026, 4, 14, hour, minute);
const step = (OrderNumber: string, WorkOrderNumber: string) => ({ OrderNumber, WorkOrderNumber, OrderClass: '3' });

let orders: ReturnType<typeof getStore<'TaskDetailStore'>>;

beforeEach(() => {
  createStores();
  orders = getStore('TaskDetailStore');
  // Set before any record is added, since records are made from the type of their store.
  orders.type = type;
  getStore('SwitchingOrderStepStore').type = type;
});

/** Lets the crew see only orders that aren't completed, as the application does. */
const hideCompleted = () => {
  // State '5' stands for a completed order here. The filter hides such orders from the lists, but
  // the store still has them.
  orders.filters = [(order) => order.data.OrderState !== '5'];
};

describe('an order list', () => {
  const shown = (view: TaskDetailViewStore) => view.records.map((order) => order.id).join(' ');

  test('begins with emergencies, then goes by two hours, earliest first, and ends with orders without a time', () => {
    orders.add([
      { OrderNumber: 'a' },
      { OrderNumber: 'b', _taskSortField: at(23, 30) },
      { OrderNumber: 'c', _taskSortField: at(10, 0) },
      { OrderNumber: 'd', _taskSortField: at(8, 10) },
      { OrderNumber: 'e', _taskSortField: at(9, 59) },
      { OrderNumber: 'f', IsEmergency: true },
    ]);
    const view = new TaskDetailViewStore();
    // Descending by time within a group: 9:59 (e) and 8:10 (d) share the block from 8 to 10, so it
    // reads 'e d', though the blocks themselves go upwards. 10:00 (c) already begins the next
    // block.
    view.sorters = [{ property: '_taskSortField', direction: 'DESC' }, { property: 'OrderNumber' }];
    const groups = view.groups.map(({ records }) => records.map((order) => order.id).join(' '));
    expect(groups).toEqual(['f', 'e d', 'c', 'b', 'a']);
    // Index 3 is the group of b: 23:30 falls into the last two hours of the day, whose end is
    // written as 12:00 AM with the date of its beginning.
    expect(view.groups[3]!.key).toBe('10:00 PM - 12:00 AM, 5/14/26');
  });

  test('has above its groups the hours of the time zone that the device is in', async () => {
    // A fixed instant in UTC. With summer time it is 15:30 in London, 16:30 in Berlin and 10:30 in
    // New York, which gives the three blocks expected below.
    orders.add({ OrderNumber: 'a', _taskSortField: new Date('2026-05-14T14:30:00Z') });
    const hours: string[] = [];
    for (const timezoneId of ['Europe/London', 'Europe/Berlin', 'America/New_York']) {
      await browser('Emulation.setTimezoneOverride', { timezoneId });
      // The view is made after the zone is set, so its title is worked out in that zone.
      hours.push(new TaskDetailViewStore().groups[0]!.key);
    }
    // The override outlasts the loop; without this call the later tests would run in New York's
    // time.
    await browser('Emulation.setTimezoneOverride', { timezoneId: '' });
    expect(hours).toEqual(
      ['2:00 PM - 4:00 PM', '4:00 PM - 6:00 PM', '10:00 AM - 12:00 PM'].map((text) => `${text}, 5/14/26`),
    );
  });

  // Leaving out both kinds does not give an empty list: the last case shows the same as no
  // settings at all.
  test.each([
    [{ includeEmergencyOrders: false }, 'regular'],
    [{ includeRegularOrders: false }, 'emergency'],
    [{}, 'emergency regular'],
    [{ includeEmergencyOrders: false, includeRegularOrders: false }, 'emergency regular'],
  ])('made with %o shows %s', (settings, expected) => {
    orders.add([{ OrderNumber: 'regular' }, { OrderNumber: 'emergency', IsEmergency: true }]);
    expect(shown(new TaskDetailViewStore(settings))).toBe(expected);
  });

  test('has one row for a switching work order, and the next step takes it over', () => {
    hideCompleted();
    const view = new TaskDetailViewStore();
    // Added out of order on purpose: s1 stands for W1 because it sorts first, not because it came
    // first.
    orders.add([step('s3', 'W1'), step('s1', 'W1'), step('s2', 'W1'), step('s4', 'W2')]);
    expect(shown(view)).toBe('s1 s4');
    // Completing s1 hides it through the filter, so s2 takes the row; removing s2 then leaves it
    // to s3. W2 keeps its own row throughout.
    orders.getById('s1')!.set('OrderState', '5');
    expect(shown(view)).toBe('s2 s4');
    orders.removeAllRecords(['s2']);
    expect(shown(view)).toBe('s3 s4');
  });

  test.each(['ActivityType', 'ActivityNumber'] as const)(
    'shows an order with a single activity once it has its %s',
    (name) => {
      const view = new TaskDetailViewStore();
      orders.add({ OrderNumber: 'a', IsSingleActivity: true });
      expect(view.count).toBe(0);
      // The store has the order all along; it is the view that holds it back while both activity
      // fields are empty. Either one is enough to show it.
      orders.first!.set(name, '1');
      expect(view.count).toBe(1);
    },
  );
});

describe('the selected order', () => {
  beforeEach(() => {
    hideCompleted();
    // s1 is completed and therefore hidden, yet it is the one selected by number. W1 is selected
    // as well, and s2 is its first visible step.
    orders.add([{ ...step('s1', 'W1'), OrderState: '5' }, step('s2', 'W1')]);
    orders.setSelectedOrder('s1');
    orders.setSelectedWorkOrder('W1');
  });

  test('is found when it is hidden; for a work order the first step in view stands', () => {
    expect([orders.getSelectedRecord()?.id, orders.getSelectedWorkOrderRecord()?.id]).toEqual(['s1', 's2']);
  });

  test('is none after its removal, which leaves the work order selected', () => {
    // An id that the store does not know is passed over and does not stop the removal of s1.
    orders.removeAllRecords(['s1', 'unknown']);
    expect([orders.isOrderSelected(), orders.getSelectedWorkOrderRecord()?.id]).toEqual([false, 's2']);
  });
});

test('a removed order leaves every screen that has it, and can still be read', () => {
  const [order] = orders.add({ OrderNumber: 'a' });
  const released: unknown[] = [];
  // Stands in for a screen: joined to the record, it is told when the record is released.
  const form: RecordHolder = { recordChanged() {}, recordReleased: (record) => released.push(record) };
  order!.join(form);
  orders.removeAllRecords(['a']);
  // Released exactly once and gone from the store, but not destroyed, so whoever still holds the
  // order can read its data.
  expect([released, orders.getAllCount(), order!.isDestroyed]).toEqual([[order], 0, false]);
});

test('one order is active at a time', () => {
  const active = getStore('CurrentOrderStateStore');
  const heard: string[] = [];
  active.on('activeorderchange', (order, isActive) => heard.push(`${order} ${isActive}`));
  active.updateCurrentOrderState('a', { value: 3, name: 'enroute' });
  active.updateCurrentOrderState('b', { value: 3, name: 'enroute' });
  // The same order moves to another state, which raises no event: `heard` has no second 'b true'.
  active.updateCurrentOrderState('b', { value: 4, name: 'onsite' });
  expect([active.count, active.isActiveOrder('a'), active.getActiveOrderNumber()]).toEqual([1, false, 'b']);
  active.clearActiveOrder();
  expect(active.getActiveOrderNumber()).toBeUndefined();
  // Activating b first reports that a is no longer active; clearing reports the end of b.
  expect(heard).toEqual(['a true', 'a false', 'b true', 'b false']);
});

describe('the steps of a switching work order', () => {
  test('have one that has its turn, once all are there', () => {
    const steps = getStore('SwitchingOrderStepStore');
    steps.add([
      { ...step('x', 'W2'), stepSequenceNumber: 0 },
      { ...step('c', 'W1'), stepSequenceNumber: 3 },
      { ...step('a', 'W1'), stepSequenceNumber: 1, OrderState: '5' },
      { ...step('b', 'W1'), stepSequenceNumber: 2, OrderState: '6' },
    ] as any);
    // The steps of W1 are in the store but not yet marked as downloaded, so none has its turn: an
    // earlier step could still be missing.
    expect(steps.getActiveStep('W1')).toBeUndefined();
    steps.addWorkOrderToDownloadedSwitchingStepsList('W1');
    // Steps a and b, in states '5' and '6', are passed over, and x belongs to W2 despite its lower
    // number. That leaves c, and none once c is in state '5'.
    expect(steps.getActiveStep('W1')?.id).toBe('c');
    steps.getById('c')!.set('OrderState', '5');
    expect(steps.getActiveStep('W1')).toBeUndefined();
  });

  test('go with the last order of the work order', () => {
    const steps = getStore('SwitchingOrderStepStore');
    orders.add(step('a', 'W1'));
    steps.add([step('a', 'W1'), step('b', 'W1'), step('x', 'W2')]);
    for (const workOrder of ['W1', 'W2']) steps.addWorkOrderToDownloadedSwitchingStepsList(workOrder);
    // `orders` still has an order of W1, so both its steps stay, although W1 is named too. W2 has
    // none left: x goes, and so does its mark as downloaded.
    steps.removeStepsForRemovedWorkOrders(['W1', 'W2']);
    expect(steps.getAllCount()).toBe(2);
    expect(['W1', 'W2'].map((number) => steps.isWorkOrderInDownloadedSwitchingStepsList(number))).toEqual([
      true,
      false,
    ]);
  });
});

test('the review of an activity is made once, for its order', () => {
  const reviews = getStore('ActivityStateStore');
  expect(reviews.getActivityStateRecord('a', '1')).toBeUndefined();
  // The third argument asks for a record to be made if there is none; without it the lookup above
  // gave undefined.
  const review = reviews.getActivityStateRecord('a', '1', true);
  expect(review?.data.ReviewState).toBe('Pending');
  expect(reviews.getActivityStateRecord('a', '1', true)).toBe(review);
  // The same activity number under another order is another review.
  expect(reviews.getActivityStateRecord('b', '1', true)).not.toBe(review);
});
