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
const LONGEST_WAIT = 300;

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
      for (const { name, find, convert } of fields) object[name] = convert(find(order), undefined as any);
      return object;
    });
  });
  return { ours, plain };
}

/** Gives the time that the list takes for `ours` and the longest that it may take for `plain`. */
async function showOrders() {
  orderText ??= prepare();
  const text = await orderText;
  const orders = getStore('TaskDetailStore');
  orders.removeAll();
  root ??= new Root();
  const list: List = root.add(new List({ store: new TaskDetailViewStore(), grouped: true }));
  configureTaskList(list);
  await nextFrame();
  const end = orders.beginBatch();
  orders.add(JSON.parse(text).map((order: Row) => orders.type!.read(order)));
  const start = performance.now();
  end();
  await nextFrame();
  const ours = performance.now() - start;
  list.destroy();
  return { ours, plain: LONGEST_WAIT };
}

/** Fulfilled once a frame has been painted. */
const nextFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

export const orderBenchmarks = [
  { name: '5000 orders from the server into the store', limit: 2, run: readOrders },
  { name: 'the list of 5000 orders on the screen', limit: 1, run: showOrders },
];
