import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Batch } from 'Morlan/mobile/logic/notification/Batch';
import { expect, test } from 'vitest';
import { startOrders } from '../mirror/orders';

const { DISPATCHED, UNACKNOWLEDGED, ENROUTE, ONSITE, COMPLETED } = ORDER_STATE;

/** Orders by their number. After a restart each has a copy of its state. */
const STATES = { dispatched: DISPATCHED, urgent: UNACKNOWLEDGED, enroute: ENROUTE, onsite: ONSITE, done: COMPLETED };

test.for([
  ['REM', 'dispatched urgent enroute onsite'],
  ['ADD', 'dispatched urgent enroute onsite done absent'],
  ['MOD', 'dispatched urgent enroute onsite done absent'],
  ['ENR', 'dispatched urgent'],
  ['ONS', 'dispatched urgent enroute'],
  ['STD', 'enroute onsite'],
] as const)('%s is news of orders that are %s', ([action, news]) => {
  const orders = startOrders();
  for (const [OrderNumber, state] of Object.entries(STATES)) {
    orders.add({ OrderNumber, MyOrderState: structuredClone(state) });
  }
  const batch = new Batch();
  expect([...Object.keys(STATES), 'absent'].filter((number) => batch.takeOrder(number, action)).join(' ')).toBe(news);
});

test.for([
  ['ENR dispatched', 'enroute'],
  ['STD enroute', 'enroute'],
  ['ONS enroute', undefined],
  ['STD dispatched', undefined],
  ['ENR absent', undefined],
  ['STD enroute, REM enroute', undefined],
] as const)('%s takes the crew off the order %s', ([news, left]) => {
  const orders = startOrders();
  for (const [OrderNumber, MyOrderState] of Object.entries(STATES)) orders.add({ OrderNumber, MyOrderState });
  getStore('CurrentOrderStateStore').updateCurrentOrderState('enroute', ENROUTE);
  const batch = new Batch();
  for (const entry of news.split(', ')) {
    const [action, orderNumber] = entry.split(' ') as [string, string];
    batch.takeOrder(orderNumber, action);
  }
  expect(batch.findLeftOrder()).toBe(left);
});
