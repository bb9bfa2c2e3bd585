/*
 * Feeds server answers to the task logic and checks what they do to orders that the device has or
 * has lost. Most tests put an order there with `bring`, change it as the crew would, and then pass
 * in details and activities by hand. The outcome is read from the order record, the store of its
 * activities or the queue of requests. Those stores are shared, so the device is emptied before
 * each test, and the test that fills ActivityStateStore clears it itself.
 */
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { stateInDetails } from 'Morlan/mobile/logic/notification/changeToFollow';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { isDue } from 'Morlan/mobile/logic/task/orders';
import { beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { expectError, lines } from '../support/setup';
import {
  activities,
  activity,
  answerActivities,
  answerDetails,
  bring,
  details,
  emptyDevice,
  queued,
  startOrders,
} from './support';

const { DISPATCHED, UNACKNOWLEDGED, ENROUTE, COMPLETED } = Task.ORDER_STATE;

beforeAll(startOrders);
beforeEach(async () => {
  // `emptyDevice` resolves to a function, which download.test.ts keeps and calls. The braces hold
  // it back here, because vitest would run a function returned from `beforeEach` as cleanup.
  await emptyDevice();
});

describe('the state of an order after its details have arrived', () => {
  // '1' and '2' move an order only between DISPATCHED and UNACKNOWLEDGED; ENROUTE and COMPLETED
  // stand against '1'. Where the server is further on, the state stays too and `stateInDetails`
  // gives the news: UNACKNOWLEDGED against '4' yields 'ONS', while ENROUTE against '3' is level
  // and yields undefined.
  test.each([
    { device: undefined, server: '1', is: DISPATCHED },
    { device: undefined, server: '2', is: UNACKNOWLEDGED },
    { device: undefined, server: '3', is: DISPATCHED, news: 'ENR' },
    { device: undefined, server: '5', is: DISPATCHED },
    { device: DISPATCHED, server: '2', is: UNACKNOWLEDGED },
    { device: UNACKNOWLEDGED, server: '1', is: DISPATCHED },
    { device: UNACKNOWLEDGED, server: '4', is: UNACKNOWLEDGED, news: 'ONS' },
    { device: ENROUTE, server: '1', is: ENROUTE },
    { device: ENROUTE, server: '3', is: ENROUTE },
    { device: ENROUTE, server: '4', is: ENROUTE, news: 'ONS' },
    { device: COMPLETED, server: '1', is: COMPLETED },
  ])('is $is.name where the device has $device.name and the server $server', ({ device, server, is, news }) => {
    // What a restart leaves is a copy of the state.
    if (device) bring('a').set({ MyOrderState: { ...device } });
    answerDetails(details('a', { state: server }));
    const order = Task.getOrderRecord('a')!;
    expect([order.data.MyOrderState, stateInDetails(order)]).toEqual([is, news]);
  });

  test('is the one that the device has when the server names none that is known', () => {
    expectError('Unknown OrderState [8].');
    bring('a').set({ MyOrderState: ENROUTE });
    answerDetails(details('a', { state: '8' }));
    expect(Task.getOrderRecord('a')!.data.MyOrderState).toEqual(ENROUTE);
  });

  test('is that of the crew while the server has yet to hear what the crew did', () => {
    const [left, next] = [bring('left'), bring('next')];
    const emergency = bring('emergency', { isEmergency: true, state: '2' });
    Task.onsite(left, false);
    Task.acknowledgement(emergency);
    Task.enroute(next);
    // In the table above '2' turns DISPATCHED back into UNACKNOWLEDGED. Here `emergency` was
    // acknowledged through Task, so the same '2' is out of date and changes nothing, and neither
    // does '4' for `left`, since `next` is the active order by now.
    for (const [order, state] of Object.entries({ left: '4', next: '1', emergency: '2' })) {
      answerDetails(details(order, { state }));
    }
    expect([left, next, emergency].map(({ data }) => data.MyOrderState)).toEqual([DISPATCHED, ENROUTE, DISPATCHED]);
    expect(Task.getActiveOrderRecord()).toBe(next);
  });
});

describe('an order that has changed', () => {
  test('keeps what the crew did with it, and the activity that it has until the new one arrives', () => {
    const order = bring('a', { data: { JobCode: 'old', OrderCode: 'gone' } });
    Task.enroute(order, false);
    order.set({ numberOfStepsBeforeActive: 3, WasSuspended: true, MyIsReadFlag: true, MyIsOrderModified: true });
    answerDetails(details('a', { data: { JobCode: 'new' } }));
    expect(Task.getOrderRecord('a')).toBe(order);
    // What the new details do not fill is cleared, not kept: OrderCode goes from 'gone' to null.
    // ActivityType and Equipment are the exception and outlive Activities, until the new activity
    // overwrites them.
    expect(order.data).toMatchObject({
      JobCode: 'new',
      OrderCode: null,
      MyOrderState: ENROUTE,
      numberOfStepsBeforeActive: 3,
      WasSuspended: true,
      MyIsReadFlag: false,
      MyIsOrderModified: false,
      Activities: null,
      ActivityType: 'NetworkWork',
      Equipment: 'Pole',
    });
    answerActivities(activities('a', activity(1, 'Transformer')));
    expect(order.data).toMatchObject({ Equipment: 'Transformer', Activities: [{ ActivityNumber: '1' }] });
  });

  test('loses its activity when it has several now', () => {
    const order = bring('a');
    const { Order } = details('a', { activities: 2 });
    // The count comes wrapped as `{ content: 2 }` and must still be read as 2. ActivityType is
    // cleared at once, before any new activity has arrived.
    answerDetails({ Order: { ...Order, InternalData: { ActivityCount: { content: 2 } } } });
    expect(order.data).toMatchObject({ ActivityType: null, MyActivityCount: 2 });
  });

  test('is told of once', () => {
    bring('a', { activities: 2 });
    Task.getActivitiesStore('a');
    let count = 0;
    const release = getStore('TaskDetailStore').on('update', () => count++);
    answerDetails(details('a', { activities: 3 }));
    release();
    expect(count).toBe(1);
  });

  test('keeps its activities until the new ones have all come, and their reviews', () => {
    let order = bring('a', { activities: 3, data: { JobCode: 'old' } });
    const reviews = getStore('ActivityStateStore');
    for (const number of ['1', '2', '3']) {
      reviews.getActivityStateRecord('a', number, true)!.set({ ReviewState: 'Good' });
    }
    const store = Task.getActivitiesStore('a')!;
    const [first, second, third] = store.records;
    expect(Task.isOrderCompletable(order)).toBe(true);
    answerDetails(details('a', { activities: 3, data: { JobCode: 'new' } }));
    // Only two of three have come, so 4 and 1 are held back: the store still shows 1, 2 and 3,
    // though with the new JobCode. Meanwhile the order is due and not completable, despite three
    // good reviews.
    answerActivities(activities('a', activity(4), activity(1, 'Transformer')));
    const state = () => [order.data.Activities.length, isDue(order), Task.isOrderCompletable(order), reviews.count];
    expect([store.records, first!.data.JobCode, ...state()]).toEqual([
      [first, second, third],
      'new',
      3,
      true,
      false,
      3,
    ]);

    // The next start finds the order as it was stored.
    order.release();
    // Activity 2 is the only answer after this point, yet 1 and 4 appear with it at the end, so
    // what was held back has to survive being stored. `state` reads the variable `order` and thus
    // follows the reassignment below.
    getStore('TaskDetailStore').add(order.type.restore(JSON.parse(toMessageText(order.dataToStore))));
    order = Task.getOrderRecord('a')!;
    const restored = Task.getActivitiesStore('a')!;
    const [kept] = restored.records;
    expect([restored.count, kept!.data.ReviewState, ...state()]).toEqual([3, 'Good', 3, true, false, 3]);

    answerActivities(activities('a', activity(2)));
    expect(restored.records.map(({ data }: any) => [data.ActivityNumber, data.Equipment, data.ReviewState])).toEqual([
      ['1', 'Transformer', 'Good'],
      ['2', 'Pole', 'Good'],
      ['4', 'Pole', 'Pending'],
    ]);
    // The review of 3 went with its activity, which takes the count from 3 to 2. Activity 4 is
    // still Pending, so the order is no longer due but cannot be completed either.
    expect([restored.first, ...state()]).toEqual([kept, 3, false, false, 2]);
    reviews.removeAll();
  });

  test('keeps what rules write into an activity while the last of the new ones are on their way', () => {
    bring('a', { activities: 2 });
    const { first } = Task.getActivitiesStore('a')!;
    answerDetails(details('a', { activities: 2 }));
    answerActivities(activities('a', activity(1)));
    const path = 'Order.Activities.Activity[0].ActivityData.ExtendedData.Repair';
    // The new activity 1 has already come with its own Equipment when the rule writes 'Mast'. The
    // swap that activity 2 sets off must not undo that.
    Task.onPostFillDataAdded(first!, path, { Equipment: 'Mast' });
    answerActivities(activities('a', activity(2)));
    expect((first!.data as any).Equipment).toBe('Mast');
  });

  test('shows its first activities as they come', () => {
    answerDetails(details('a', { activities: 2 }));
    const store = Task.getActivitiesStore('a')!;
    const counts = [1, 2].map((number) => {
      answerActivities(activities('a', activity(number)));
      return store.count;
    });
    expect(counts).toEqual([1, 2]);
  });
});

test('an order that the crew has referred does not come back before the server knows of it', () => {
  // This waiting PUT is what shows that the order was referred. The details must be matched with
  // it despite the slash in the number, and no request for activities may join it in the queue.
  Comm.queuePutRequest(resource`orders/${'a/1'}/state`, '{"Refer":{}}');
  answerDetails(details('a/1'));
  answerActivities(activities('a/1', activity(1)));
  expect([Task.getOrderRecord('a/1'), TaskRefresh.isIncomplete, queued().length]).toEqual([null, false, 1]);
});

test('an order that the crew has completed stays as it is', () => {
  const order = bring('a');
  order.set({ MyOrderState: COMPLETED });
  answerDetails(details('a', { data: { JobCode: 'new' } }));
  expect([order.data.JobCode, order.data.Activities.length, queued()]).toEqual([null, 1, []]);
});

test('activities of an order that has left the device change nothing', () => {
  expectError('Order does not exist: gone');
  answerActivities(activities('gone', activity(1)));
  // Unlike the activities of the referred order above, these mark the refresh as incomplete.
  expect([getStore('TaskDetailStore').getAllCount(), TaskRefresh.isIncomplete]).toEqual([0, true]);
  expect(lines.some(({ level }) => level === 'ERROR')).toBe(true);
});
