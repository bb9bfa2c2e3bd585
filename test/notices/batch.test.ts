/*
 * Feeds order notices to a batch and checks what it decides. The first table asks which actions
 * are news for an order in a given state, the second what several notices add up to. The batch
 * judges each notice by the order store and, in one case, by the queue of messages, and its three
 * collections are compared in the order in which they were filled.
 */
import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Batch } from 'Morlan/mobile/logic/notification/Batch';
import { expect, test } from 'vitest';
import { startOrders } from '../mirror/orders';

const { DISPATCHED, UNACKNOWLEDGED, ENROUTE, ONSITE, COMPLETED } = ORDER_STATE;

/** Orders by their number. After a restart each has a copy of its state. */
const STATES = { dispatched: DISPATCHED, urgent: UNACKNOWLEDGED, enroute: ENROUTE, onsite: ONSITE, done: COMPLETED };

// The result of `takeOrder` says whether a notice is news, not whether it has an effect: REM of
// `done` is no news, yet the second table expects that order to be removed.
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
    // The clone equals the constant in content but is another object, so comparing states by
    // identity would fail here.
    orders.add({ OrderNumber, MyOrderState: structuredClone(state) });
  }
  const batch = new Batch();
  expect([...Object.keys(STATES), 'absent'].filter((number) => batch.takeOrder(number, action)).join(' ')).toBe(news);
});

// Later notices correct earlier ones: REM after MOD drops the fetch, and ADD after REM drops the
// removal of an open order.
test.for([
  { news: ['MOD onsite', 'ADD onsite', 'MOD absent'], fetched: ['onsite', 'absent'] },
  { news: ['MOD onsite', 'REM onsite'], removed: ['onsite'] },
  { news: ['REM onsite', 'ADD onsite'], fetched: ['onsite'] },
  { news: ['REM done', 'ADD done'], removed: ['done'], fetched: ['done'] },
  { news: ['REM sending', 'MOD sending'], fetched: ['sending'] },
  { news: ['ENR dispatched', 'ONS enroute', 'ENR onsite', 'ONS absent'], fetched: ['dispatched', 'enroute'] },
  { news: ['STD enroute', 'STD dispatched'], fetched: ['enroute'], followed: ['enroute', 'dispatched'] },
  { news: ['STD enroute', 'REM enroute'], removed: ['enroute'], followed: ['enroute'] },
])('$news removes $removed and fetches $fetched', ({ news, removed = [], fetched = [], followed = [] }) => {
  const orders = startOrders();
  for (const [OrderNumber, MyOrderState] of Object.entries({ ...STATES, sending: COMPLETED })) {
    orders.add({ OrderNumber, MyOrderState });
  }
  // `sending` is completed like `done`, but its completion still waits in the queue, so REM leaves
  // it on the device.
  getStore('MessageLoStore').add({ method: 'PUT', url: '/orders/sending/state', params: '{"Complete":{}}' });
  const batch = new Batch();
  for (const entry of news) {
    const [action, orderNumber] = entry.split(' ') as [string, string];
    batch.takeOrder(orderNumber, action);
  }
  expect([...batch.ordersToRemove]).toEqual(removed);
  expect([...batch.orderDetailsToRequest]).toEqual(fetched);
  expect(batch.orderStateUpdates.map(({ orderNumber }) => orderNumber)).toEqual(followed);
});
