import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { getHostUrl } from 'Morlan/mobile/common/utilities/address';
import { Task } from 'Morlan/mobile/logic/Task';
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
  heard,
  queued,
  startOrders,
} from './support';

const { DISPATCHED, UNACKNOWLEDGED, ENROUTE, COMPLETED } = Task.ORDER_STATE;

beforeAll(startOrders);
beforeEach(async () => {
  await emptyDevice();
});

const replayed = () => heard.filter((line) => line.startsWith('orderStateUpdatedInDetails'));

describe('the state of an order after its details have arrived', () => {
  const replay = (state: string) => [`orderStateUpdatedInDetails a ${state}`];

  test.each([
    { device: undefined, server: '1', is: DISPATCHED },
    { device: undefined, server: '2', is: UNACKNOWLEDGED },
    { device: undefined, server: '3', is: DISPATCHED, hears: replay('enroute') },
    { device: undefined, server: '5', is: DISPATCHED },
    { device: DISPATCHED, server: '2', is: UNACKNOWLEDGED },
    { device: UNACKNOWLEDGED, server: '1', is: DISPATCHED },
    { device: UNACKNOWLEDGED, server: '4', is: UNACKNOWLEDGED, hears: replay('onsite') },
    { device: ENROUTE, server: '1', is: ENROUTE },
    { device: ENROUTE, server: '3', is: ENROUTE },
    { device: ENROUTE, server: '4', is: ENROUTE, hears: replay('onsite') },
    { device: COMPLETED, server: '1', is: COMPLETED },
  ])('is $is.name where the device has $device.name and the server $server', ({ device, server, is, hears = [] }) => {
    // What a restart leaves is a copy of the state.
    if (device) bring('a').set({ MyOrderState: { ...device } });
    answerDetails(details('a', { state: server }));
    expect(Task.getOrderRecord('a')!.data.MyOrderState).toEqual(is);
    expect(replayed()).toEqual(hears);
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
    for (const [order, state] of Object.entries({ left: '4', next: '1', emergency: '2' })) {
      answerDetails(details(order, { state }));
    }
    expect([left, next, emergency].map(({ data }) => data.MyOrderState)).toEqual([DISPATCHED, ENROUTE, DISPATCHED]);
    expect([replayed(), Task.getActiveOrderRecord()]).toEqual([[], next]);
  });
});

describe('an order that has changed', () => {
  test('keeps what the crew did with it, and the activity that it has until the new one arrives', () => {
    const order = bring('a', { data: { JobCode: 'old', OrderCode: 'gone' } });
    Task.enroute(order, false);
    order.set({ numberOfStepsBeforeActive: 3, MyIsReadFlag: true });
    Task.loadTaskDetails('a', true);
    expect(order.data.MyIsOrderModified).toBe(true);
    answerDetails(details('a', { data: { JobCode: 'new' } }));
    expect(heard.at(-1)).toBe('taskDetailsLoaded a true -1 1');
    expect(Task.getOrderRecord('a')).toBe(order);
    expect(order.data).toMatchObject({
      JobCode: 'new',
      OrderCode: null,
      MyOrderState: ENROUTE,
      numberOfStepsBeforeActive: 3,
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
    answerDetails(details('a', { activities: 2 }));
    expect(order.data).toMatchObject({ ActivityType: null, MyActivityCount: 2 });
  });

  test('is told of once', () => {
    const order = bring('a', { activities: 2 });
    Task.createActivityRecords(order);
    let count = 0;
    const release = getStore('TaskDetailStore').on('update', () => count++);
    answerDetails(details('a', { activities: 3 }));
    release();
    expect([count, Task.getActivitiesStore('a')]).toEqual([1, undefined]);
  });
});

test('only an order that the server had removed and added back begins anew, however often it is answered', () => {
  const reviews = getStore('ActivityStateStore');
  const order = bring('a');
  Task.enroute(order, false);
  reviews.getActivityStateRecord('a', '1', true);
  for (let i = 0; i < 2; i++) answerDetails(details('a'));
  expect([Task.getOrderRecord('a'), reviews.count, Task.getActiveOrderRecord()]).toEqual([order, 1, order]);
  Task.loadTaskDetails('a', false);
  answerDetails(details('a'));
  const renewed = Task.getOrderRecord('a')!;
  expect([renewed === order, renewed.data.MyOrderState, reviews.count]).toEqual([false, DISPATCHED, 0]);
  expect(heard).toContain('orderRemoved a true false false false');
  answerDetails(details('a'));
  expect(Task.getOrderRecord('a')).toBe(renewed);
});

test('an order that the crew has referred does not come back before the server knows of it', () => {
  Comm.queuePutRequest(`${getHostUrl()}orders/a%2F1/state`, '{"Refer":{}}');
  Task.orderDetailRequestCount = 1;
  answerDetails(details('a/1'));
  Task.activityDetailRequestCount = 1;
  answerActivities(activities('a/1', activity(1)));
  Task.onLoadTaskResponse({
    status: 200,
    statusText: '',
    responseText: '{"CurrentOrders":{"Order":{"OrderNumber":"a/1"}}}',
  });
  expect(heard).toEqual([
    'taskDetailsLoaded  false 0 0',
    'taskRefreshComplete false',
    'activityDetailsReceived 0',
    'taskRefreshComplete false',
    'taskListLoaded 0',
    'taskRefreshComplete false',
  ]);
  expect([Task.getOrderRecord('a/1'), Task.refreshHasErrors, queued().length]).toEqual([null, false, 1]);
});

test('activities of an order that has left the device change nothing', () => {
  expectError('Order does not exist: gone');
  answerActivities(activities('gone', activity(1)));
  expect([getStore('TaskDetailStore').getAllCount(), Task.refreshHasErrors]).toEqual([0, true]);
  expect(lines.some(({ level }) => level === 'ERROR')).toBe(true);
});
