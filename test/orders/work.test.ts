/*
 * Follows orders on the device from the crew's steps to their removal, and checks the records, the
 * waiting messages and the events that result. Most tests call Task directly and then read the
 * stores, queued() and heard, which emptyDevice resets before each test. One test opens separate
 * client pages instead, because it has to close a page and see what a new one restores. The later
 * groups cover how an order and its activities share values, and when the order can be completed.
 */
import { getStore } from 'Mobile/store/getStore';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { Task } from 'Morlan/mobile/logic/Task';
import { beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { openClient } from '../support/openClient';
import { activity, bring, emptyDevice, heard, queued, startOrders } from './support';

const { ENROUTE } = Task.ORDER_STATE;

// Runs once for the whole run of tests: its listeners append to heard, and a second call would
// record each event twice.
beforeAll(startOrders);
// Vitest runs a function that beforeEach returns as clean-up. The braces keep the release of the
// queue from being returned, so the queue stays held and messages can be counted.
beforeEach(async () => {
  await emptyDevice();
});

const statesOf = (...orderNumbers: string[]) =>
  orderNumbers.map((orderNumber) => Task.getOrderRecordState(orderNumber)?.name);

describe('a step of the crew', () => {
  test('changes the order, then tells the server, then everybody else', () => {
    // Both orders are brought before the first step, since bring empties the message store and
    // heard.
    const [emergency, regular] = [bring('e/1', { isEmergency: true, state: '2' }), bring('r')];
    regular.set({ WasSuspended: true });
    Task.acknowledgement(emergency);
    Task.enroute(emergency);
    Task.onsite(emergency);
    expect([statesOf('e/1', 'r'), Task.getActiveOrderRecord()]).toEqual([['onsite', 'dispatched'], emergency]);
    expect(Task.enroute(regular)).toEqual({ commResult: { commAccepted: true, commMsg: 'success' } });
    // Setting out for "r" puts "e/1" back to dispatched. The lists below hold neither a message
    // nor an event for that, only for the four steps themselves.
    expect([statesOf('e/1', 'r'), Task.getActiveOrderRecord()]).toEqual([['dispatched', 'enroute'], regular]);
    expect(regular.data.WasSuspended).toBe(false);
    expect(queued()).toEqual([
      'PUT orders/e%2F1/acknowledgement Acknowledgement',
      'PUT orders/e%2F1/state Enroute',
      'PUT orders/e%2F1/state Onsite',
      'PUT orders/r/state Enroute',
    ]);
    expect(heard).toEqual(['acknowledgeOrder e/1', 'enrouteOrder e/1', 'onsiteOrder e/1', 'enrouteOrder r']);
  });

  test('that was taken on another device is repeated here without a message', () => {
    const order = bring('a');
    // With false as second argument nothing is queued and the result is empty, but the state
    // changes and the events are still fired.
    expect([Task.enroute(order, false), Task.onsite(order, false)]).toEqual([{}, {}]);
    expect([statesOf('a'), queued(), heard]).toEqual([['onsite'], [], ['enrouteOrder a', 'onsiteOrder a']]);
  });

  test('is told with who took it, when, and where if that is known', () => {
    Task.enroute(bring('a'));
    const { Enroute } = JSON.parse(String(getStore('MessageLoStore').first!.data.params));
    // The time is in UTC without fractions of a second, and an unknown position is sent as empty
    // strings rather than left out.
    expect(Enroute).toEqual({
      SubmittedAt: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/),
      Latitude: '',
      Longitude: '',
      OrderNumber: 'a',
      UserID: 'crew1',
    });
  });
});

test('a device that dies as soon as a message is stored has the change that it tells of too', async () => {
  const first = await openClient('orders');
  const { client } = first.window;
  await client.restored;
  const [onItsWay] = client.orders.add([{ OrderNumber: 'a' }, { OrderNumber: 'b' }]);
  // Both orders have to be in storage first; otherwise the second page could not show that "b" was
  // removed there, as it might never have been saved.
  await client.TaskPersist.flush();
  // Listens before the first message is queued, so that the event can't be missed.
  const isStored = new Promise<void>((resolve) => client.Queue.once('messageQueued', resolve));
  client.Task.enroute(onItsWay!);
  client.Comm.queuePutRequest('http://server/ZVWeb/resources/orders/b/state', '{"Refer":{}}');
  // The three calls run without a pause between them. By the first 'messageQueued' storage must
  // hold the new state of "a", both messages and the removal of "b", because the page is closed
  // right after it.
  client.Task.removeTasks(['b'], true);
  await isStored;
  first.close();
  const second = await openClient('orders');
  const { orders, messages, restored } = second.window.client;
  await restored;
  expect(orders.allRecords.map(({ data }) => [data.OrderNumber, data.MyOrderState])).toEqual([['a', ENROUTE]]);
  expect(messages.getAllCount()).toBe(2);
  second.close();
});

describe('an order that leaves the device', () => {
  test('takes everything with it that hangs on it, and only that', () => {
    const [gone, stays] = [bring('gone', { activities: 2, isEmergency: true }), bring('stays')];
    // Asked for once while the order is there, so that the undefined expected at the end is about
    // an order whose activities were in use.
    Task.getActivitiesStore('gone');
    Task.enroute(gone, false);
    getStore('TaskDetailStore').setSelectedOrder('gone');
    const stores = ['TaskUpdateStore', 'HostRequestStore', 'SubmittedUpdateStore', 'ActivityStateStore'] as const;
    for (const id of stores) getStore(id).add([{ OrderNumber: 'gone' }, { OrderNumber: 'stays' }] as any);
    heard.length = 0;
    Task.removeTasks(['gone', 'unknown']);
    // The active order is cleared before its removal is told. A number that the device doesn't
    // know is told as removed too, with other flags.
    expect(heard).toEqual([
      'clearActiveOrder',
      'orderRemoved gone true true false true',
      'orderRemoved unknown false false false true',
    ]);
    expect(getStore('TaskDetailStore').allRecords).toEqual([stays]);
    expect(stores.map((id) => getStore(id).allRecords.map(({ data }: any) => data.OrderNumber))).toEqual(
      stores.map(() => ['stays']),
    );
    expect([Task.getActivitiesStore('gone'), getStore('TaskDetailStore').isOrderSelected()]).toEqual([
      undefined,
      false,
    ]);
    // emptyDevice doesn't empty these four stores, so the entries of "stays" would reach later
    // tests.
    for (const id of stores) getStore(id).removeAll();
  });

  test('leaves the steps of its switching order while another one of them is the crew’s', () => {
    const steps = getStore('SwitchingOrderStepStore');
    for (const number of ['a', 'b', 'repair']) bring(number).set({ WorkOrderNumber: 'W' });
    // "repair" shares the work order but keeps class '1', so it doesn't hold the steps: they
    // survive the removal of "a" because of "b", and go with "b" although "repair" is still there.
    for (const number of ['a', 'b']) Task.getOrderRecord(number)!.set({ OrderClass: '3' });
    steps.add({ OrderNumber: 'step', WorkOrderNumber: 'W' });
    Task.removeTasks(['a']);
    expect(steps.getAllCount()).toBe(1);
    Task.removeTasks(['b']);
    expect(steps.getAllCount()).toBe(0);
  });
});

describe('the activities of an order', () => {
  // The index in this path doesn't pick the activity. Below it is used with the record of activity
  // 2, and 'Fuse' lands in the second entry.
  const EXTENSION = 'Order.Activities.Activity[0].ActivityData.ExtendedData.Repair';

  test('have the values of the order, their own, and the review that the crew gave them', () => {
    // The activities are given as 3, 1, 2 and expected as 1, 2, 3: the 'Transformer' of activity 1
    // comes first. An activity without a stored review counts as 'Pending'.
    bring('a', { activities: 3, data: { JobCode: 'J' } }).set({
      Activities: [activity(3), activity(1, 'Transformer'), activity(2)],
    });
    getStore('ActivityStateStore').getActivityStateRecord('a', '2', true)!.set({ ReviewState: 'Bad' });
    const store = Task.getActivitiesStore('a')!;
    const values = store.records.map(({ data }: any) => [data.JobCode, data.Equipment, data.ReviewState]);
    expect(values).toEqual([
      ['J', 'Transformer', 'Pending'],
      ['J', 'Pole', 'Bad'],
      ['J', 'Pole', 'Pending'],
    ]);
    getStore('ActivityStateStore').removeAll();
  });

  test('follow what rules write into the order, and the order follows what they write into an activity', () => {
    const order = bring('a', { activities: 2 });
    const store = Task.getActivitiesStore('a')!;
    order.set({ CustomerName: 'Ann' } as any);
    // Setting the value on the order is followed by this call, which stands for the end of a
    // rule's writing; the activities are checked after it.
    Task.onPostFillDataAdded(order, 'Order.OrderData.ExtendedData.OrderRecord', {});
    expect(store.allRecords.map(({ data }: any) => data.CustomerName)).toEqual(['Ann', 'Ann']);
    Task.onPostFillDataAdded(store.getById('2')!, EXTENSION, { Equipment: 'Fuse' });
    // A path outside the activity's extended data leaves the order alone, so 'Lamp' appears
    // nowhere.
    Task.onPostFillDataAdded(store.getById('1')!, 'Order.Other', { Equipment: 'Lamp' });
    const equipment = order.data.Activities.map(({ ActivityData }: any) => ActivityData.ExtendedData.Repair.Equipment);
    expect(equipment).toEqual(['Pole', 'Fuse']);
  });

  test('are known to rules by their names', () => {
    const single = bring('a');
    bring('b', { activities: 2 });
    const namesFor = (...numbers: string[]) => [...Task.getRelatedRecords(...numbers).keys()].join(' ');
    expect([namesFor(), namesFor('unknown'), namesFor('b', '2')]).toEqual([
      'UserRecord',
      'UserRecord',
      'UserRecord OrderRecord WorkOrderRecord Repair',
    ]);
    // With a single activity the order's own record goes by the activity's name. With several, the
    // name is there only if an activity number is given, and then it means that activity's record.
    expect(Task.getRelatedRecords('a').get('Repair')).toBe(single);
    expect(Task.getRelatedRecords('b', '2').get('Repair')).toBe(Task.getActivitiesStore('b')!.getById('2'));
    expect(namesFor('b')).toBe('UserRecord OrderRecord WorkOrderRecord');
  });
});

describe('an order can be completed', () => {
  test.each([
    { reviews: ['Good', 'Good'], isInspection: true, is: true },
    { reviews: ['Good', 'Pending'], isInspection: false, is: false },
    { reviews: ['Good', 'Bad'], isInspection: true, is: true },
    { reviews: ['Good', 'Bad'], isInspection: true, needs: ['1'], is: true },
    { reviews: ['Good', 'Bad'], isInspection: true, needs: ['2'], is: false },
    { reviews: ['Good', 'Bad'], isInspection: false, needs: ['2'], is: true },
    { reviews: ['Good'], isInspection: true, is: false },
    { reviews: [], isInspection: true, is: false },
  ])('$is: with $reviews of two activities (inspection: $isInspection), of which $needs need forms', (row) => {
    const forms = getStore('SubmittedUpdateStore');
    forms.removeAll();
    const needed = { OrderNumber: 'a', FormName: 'PoleCheck', IsMandatory: true };
    forms.add((row.needs ?? []).map((ActivityNumber) => ({ ...needed, ActivityNumber })));
    const order = bring('a', { activities: 2 });
    // The order is brought with a count of two, and its list is then replaced by one entry for
    // each review. One review or none therefore falls short of the count, and the order can't be
    // completed even if the review is 'Good'.
    order.set({ Activities: row.reviews.map((_, i) => activity(i + 1)), SimpleWorkflow: row.isInspection });
    const store = Task.getActivitiesStore('a')!;
    // In an inspection a mandatory form holds the order back only for a 'Bad' activity: with
    // 'Good', 'Bad' a form for '1' doesn't matter, one for '2' does. Outside an inspection neither
    // does, but a 'Pending' review still blocks.
    for (const [i, ReviewState] of row.reviews.entries()) store.getAt(i)!.set({ ReviewState: ReviewState as any });
    expect(Task.isOrderCompletable(order)).toBe(row.is);
  });

  test('once the completion model of an activity with an issue has come, or can’t be had', () => {
    const order = bring('a', { activities: 2 });
    for (const record of Task.getActivitiesStore('a')!) {
      record.set({ ReviewState: 'Bad', CompletionModel: 'POLE', CompletionModelVersion: 1 });
    }
    // Comes after bring, which would have removed the request. While the request waits the order
    // is held back; once the message is gone without an answer, the missing model no longer
    // counts.
    CompletionModel.requestCompletionModel('POLE');
    expect(Task.isOrderCompletable(order)).toBe(false);
    getStore('MessageLoStore').removeAll();
    expect(Task.isOrderCompletable(order)).toBe(true);
  });
});
