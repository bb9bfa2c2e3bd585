/*
 * Times how `TaskPersist` writes 1000 changed orders, against putting the same orders into
 * IndexedDB by hand in one transaction. The orders come from the sample deployment through the
 * order store. In each of five rounds both sides take their turn on an emptied table, and the
 * shortest time of each is the result.
 */
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { unwrap } from 'idb';
import { configure, desk, downloadConfiguration } from '../configuration/sample';

const COUNT = 1000;
const ROUNDS = 5;
const TABLE = 'TaskDetailPersistModel';

async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** Fills the order store with orders of the sample deployment. */
async function prepare() {
  configure(await downloadConfiguration());
  loadConfigs();
  await desk.reset(COUNT);
  const orders = getStore('TaskDetailStore');
  orders.add((await desk.orders('crew1')).map((order) => orders.type!.read(order)));
  return orders.records.slice(0, COUNT);
}

/** Gives the shortest of several times each: the disk and other programs have a part in them. */
async function writeChangedOrders() {
  const orders = await prepare();
  const table = new LocalDatabase({ table: TABLE });
  const database = unwrap(await table.open());
  // Listening starts after the store has been filled and before the orders are changed, so the
  // changes below are the ones it hears of.
  TaskPersist.listenToStore();
  const ours: number[] = [];
  const plain: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await table.clear();
    // The flag goes true, false, true and so on, so that each later round changes the orders
    // again. With a fixed value the second round would have nothing new to write.
    for (const order of orders) order.set('MyIsReadFlag', round % 2 === 0);
    ours.push(await time(() => TaskPersist.flush()));
    await table.clear();
    plain.push(await time(() => writeByHand(database, orders)));
  }
  return { ours: Math.min(...ours), plain: Math.min(...plain) };
}

function writeByHand(database: IDBDatabase, orders: readonly Order[]): Promise<unknown> {
  return new Promise((done, failed) => {
    const transaction = database.transaction(TABLE, 'readwrite');
    const table = transaction.objectStore(TABLE);
    // The text is made within the timed work, so `plain` includes the cost of serialising.
    for (const { data } of orders) table.put({ key: data.OrderNumber, data: toMessageText(data) });
    transaction.oncomplete = done;
    transaction.onabort = failed;
    transaction.commit();
  });
}

export const mirrorBenchmarks = [
  { name: '1000 changed orders written by the mirror', limit: 1.5, run: writeChangedOrders },
];
