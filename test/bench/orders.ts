import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { TaskDetailViewStore } from 'Mobile/store/TaskDetailViewStore';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { configureTaskList } from 'Morlan/ux/configured/templates';
import { converterOf } from 'framework/data/fields';
import { pathReader } from 'framework/data/paths';
import { List } from 'framework/ui/List';
import { Root } from 'framework/ui/Root';
import { desk, downloadConfiguration } from '../configuration/sample';

const COUNT = 5000;
/** In milliseconds. */
const LONGEST_WAIT = 300;
const FRAME = 16;

type Row = Record<string, any>;

/** What the server says of the orders, once the sample deployment has so many for one crew member. */
let orderText: Promise<string> | undefined;
let root: Root | undefined;

async function prepare(): Promise<string> {
  createStores();
  getStore('ConfigStore').add(await downloadConfiguration());
  loadConfigs();
  await desk.reset(COUNT);
  return JSON.stringify(await desk.orders('crew1'));
}

function time(work: () => unknown): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

async function readOrders() {
  orderText ??= prepare();
  const text = await orderText;
  const orders = getStore('TaskDetailStore');
  const type = orders.type!;
  orders.removeAll();
  const ours = time(() => orders.add(JSON.parse(text).map((order: Row) => type.read(order))));
  const plain = time(() => {
    const fields = type.fields.map((field) => ({
      name: field.name,
      find: pathReader(field.mapping!),
      convert: converterOf(field),
    }));
    return JSON.parse(text).map((order: Row) => {
      const object: Row = {};
      for (const { name, find, convert } of fields) object[name] = convert(find(order));
      return object;
    });
  });
  return { ours, plain };
}

/** An empty list of orders on the screen, and what fills it. */
async function makeList() {
  orderText ??= prepare();
  const text = await orderText;
  const orders = getStore('TaskDetailStore');
  orders.removeAll();
  root ??= new Root();
  const list: List = root.add(new List({ store: new TaskDetailViewStore(), grouped: true }));
  configureTaskList(list);
  await nextFrame();
  const fill = () => orders.add(JSON.parse(text).map((order: Row) => orders.type!.read(order)));
  return { orders, list, fill };
}

function removeList(list: List): void {
  const { store } = list;
  list.destroy();
  store!.destroy();
}

/** Gives the time that the list takes for `ours` and the longest that it may take for `plain`. */
async function showOrders() {
  const { orders, list, fill } = await makeList();
  const end = orders.beginBatch();
  fill();
  const start = performance.now();
  end();
  await nextFrame();
  const ours = performance.now() - start;
  removeList(list);
  return { ours, plain: LONGEST_WAIT };
}

/** The script, style and layout that bring the change of one order onto the screen, against what a frame has for it. */
async function changeOrder() {
  const { list, fill } = await makeList();
  fill();
  await nextFrame();
  const [order] = list.store!.records;
  const row = list.rowOf(order!)!;
  const times = Array.from({ length: 15 }, (_, count) => {
    const JobDescription = `Wait for ${count} fitters`;
    const duration = time(() => {
      order!.set({ JobDescription });
      row.getBoundingClientRect();
    });
    if (!row.textContent.includes(JobDescription)) throw new Error('The row still shows the order as it was.');
    return duration;
  });
  const ours = times.sort((a, b) => a - b)[7]!;
  removeList(list);
  return { ours, plain: FRAME };
}

/** Fulfilled once a frame has been painted. */
const nextFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

export const orderBenchmarks = [
  { name: '5000 orders from the server into the store', limit: 2, run: readOrders },
  { name: 'the list of 5000 orders on the screen', limit: 1, run: showOrders },
  { name: 'one of 5000 orders changed on the screen', limit: 1, run: changeOrder },
];
