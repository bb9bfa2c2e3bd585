/*
 * Tests the forms in which a crew gives its reason for referring or suspending an order, and what
 * then becomes of the order, the events and the queue; a last test covers the time that an order
 * will take. Before each test the desk is reset and its orders are read into TaskDetailStore as
 * dispatched. refer or suspend opens a form in container, fill writes its fields, and the send
 * call queues a message that sent lets through to the server. Where a dialog comes up, the send
 * call stays pending until answer has closed it.
 */
import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { ETC } from 'Morlan/mobile/logic/ETC';
import { synchronizePickList } from 'Morlan/mobile/logic/PicklistDownload';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskRefer } from 'Morlan/mobile/logic/TaskRefer';
import { TaskSuspend } from 'Morlan/mobile/logic/TaskSuspend';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { synchronizeValidation } from 'Morlan/mobile/logic/ValidationDownload';
import type { Release } from 'framework/events/Observable';
import type { Container } from 'framework/ui/Container';
import { busyMask } from 'framework/ui/masks';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { connect, desk } from '../configuration/sample';
import { emptyDevice, heard, queued, startOrders } from '../orders/support';
import { expectError, lines } from '../support/setup';

const { DISPATCHED } = Task.ORDER_STATE;

let root: Root;
let container: Container;
let release: Release;

beforeAll(async () => {
  root = new Root();
  await startOrders();
  await connect();
  loadLocalizedStrings();
  await Promise.all([synchronizeValidation(), synchronizePickList()]);
  for (const singleton of [RepeatingGroupValidation, Validation, TaskRefer, TaskSuspend, ETC]) singleton.start();
  app.on('orderRejected', ({ data }) => heard.push(`orderRejected ${data.ReferReasonCode}`));
  app.on('orderSuspended', ({ data }) => {
    // Asked while the event fires, so heard tells whether the order was still the active one at
    // that moment.
    const isActive = getStore('CurrentOrderStateStore').isActiveOrder(data.OrderNumber);
    heard.push(`orderSuspended ${data.OrderNumber} ${isActive ? 'active' : 'inactive'}`);
  });
});
beforeEach(async () => {
  await desk.reset();
  release = await emptyDevice();
  // The store outlives the test, and refer and suspend go by the selected order when they are
  // given none. A selection left over would hand them the wrong one.
  getStore('TaskDetailStore').clearSelectedOrder();
  getStore('TaskDetailStore').filters = [({ data }) => !isState(data.MyOrderState, Task.ORDER_STATE.COMPLETED)];
  // A new container for each test, so that form can't find the form of the test before.
  container = root.add({ xtype: 'container', layout: 'card' });
  const type = getStore('TaskDetailStore').type!;
  const orders = (await desk.orders('crew1')).map((order) => type.read(order) as Order);
  // Whatever state the desk gives them, the orders begin as dispatched.
  for (const order of orders) order.set({ MyOrderState: DISPATCHED });
  getStore('TaskDetailStore').add(orders);
});
afterEach(() => {
  // The server would get it in the middle of the next test.
  getStore('MessageLoStore').removeAll();
  // Only after the queue has been emptied, or the leftovers would still go out.
  release();
});

const [FIRST, SECOND] = ['4170001', '4170002'] as const;
/**
 * The exclamation mark checks nothing: once an order has left the device, this gives null.
 */
const order = (number: string = FIRST) => Task.getOrderRecord(number)!;
const form = () => container.down('inputform')!;
/**
 * The click waits for the dialog to appear, so it can directly follow a send call that isn't
 * awaited.
 */
const answer = (name: string) => userEvent.click(page.getByRole('alertdialog').getByRole('button', { name }));

function fill(values: object): void {
  for (const [name, value] of Object.entries(values)) form().field(name)!.value = value;
}

/** Opens the panel, as far as the forms are concerned. */
const refer = (given?: Order) => TaskRefer.buildReferForm(container, given);
const suspend = (given?: Order) => TaskSuspend.buildSuspendForm(container, given);

const REFER = { ReferReasonCode: 'SKILL', ReferReasonNotes: 'Needs somebody who can climb' };
const SUSPEND = { SuspendReasonCode: 'PARTS', SuspendReasonNotes: 'The transformer comes on Monday' };
/** The rules of the sample ask about this one. */
const DOUBTFUL = { ...SUSPEND, SuspendReasonCode: 'CUSTOMER' };

/** Lets the queue go, and gives what the desk knows of the order when the server has all of it. */
async function sent(number: string = FIRST) {
  release();
  Comm.restartTimer();
  await vi.waitFor(() => expect(queued()).toEqual([]));
  return desk.order(number);
}

test('an order that is referred leaves the device at once, and the desk gets it back with the reason', async () => {
  await refer(order());
  // With these notes the form is refused: an alert comes up, nothing is queued and the order
  // stays. The same form can then be filled again and sent.
  fill({ ...REFER, ReferReasonNotes: 'No' });
  const refused = TaskRefer.sendRefer();
  await answer('OK');
  await refused;
  expect([queued(), Task.getOrderRecord(FIRST)]).toEqual([[], order()]);
  fill(REFER);
  // Two calls at the same time and a third after them must lead to one message and one pair of
  // events, as when a button is pressed repeatedly.
  await Promise.all([TaskRefer.sendRefer(), TaskRefer.sendRefer()]);
  await TaskRefer.sendRefer();
  expect(heard).toEqual(['orderRejected SKILL', `orderRemoved ${FIRST} false false true false`]);
  expect([queued(), Task.getOrderRecord(FIRST)]).toEqual([[`PUT orders/${FIRST}/state Refer`], null]);
  expect(await sent()).toMatchObject({ user: null, Refer: REFER });
  expect(lines.map(({ message }) => message)).toContain('Reject form submitted successfully');
});

test('an order that is suspended stays, as one that waits to be taken up again', async () => {
  // Makes this the active order. That is why the suspension is heard as active, and why
  // clearActiveOrder follows it.
  Task.enroute(order(), false);
  getStore('TaskDetailStore').setSelectedOrder(FIRST);
  await suspend();
  fill(SUSPEND);
  heard.length = 0;
  await TaskSuspend.sendSuspend();
  expect(heard).toEqual([`orderSuspended ${FIRST} active`, 'clearActiveOrder']);
  expect(order().data).toMatchObject({ WasSuspended: true, MyOrderState: DISPATCHED });
  expect(await sent()).toMatchObject({ user: 'crew1', Suspend: SUSPEND });
});

test('a message and what becomes of its order are stored in one go, with what rules have changed in it', async () => {
  // Holds the transaction of the latest put under each name: an order goes by the name of its
  // state, any other row by its object store.
  const written = new Map<string, IDBTransaction>();
  const { put } = IDBObjectStore.prototype;
  // Has to be a function of its own and not an arrow function, as it needs the object store that
  // put is called on as this.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, row) {
    const isOrder = this.name === 'TaskDetailPersistModel';
    written.set(isOrder ? JSON.parse(row.data).MyOrderState.name : this.name, this.transaction);
    return put.call(this, row);
  });
  Task.enroute(order(), false);
  await suspend(order());
  fill(DOUBTFUL);
  form().settle();
  // Plays a rule that changes the order while it is being suspended. The change has to reach the
  // server along with the reason.
  const stop = Validation.on('fieldsupdatedbyval', () => order().set({ AccessNotes: 'Beware of the dog' } as object));
  const isSent = TaskSuspend.sendSuspend();
  await answer('Yes');
  await isSent;
  stop();
  // The row of the order must be written before the spy goes, or the map would lack it.
  await TaskPersist.flush();
  vi.restoreAllMocks();
  // Compares the transaction objects themselves. With one transaction for both rows, either both
  // are stored or neither is.
  expect(written.get('MessageQueueLowPriorityModel')).toBe(written.get('dispatched'));
  const { Order } = await sent();
  expect(Order.OrderData.ExtendedData.OrderRecord.AccessNotes).toEqual('Beware of the dog');
});

test.for([
  { title: 'gone', leave: () => Task.removeTasks([FIRST], true) },
  { title: 'completed', leave: () => order().set({ MyOrderState: Task.ORDER_STATE.COMPLETED }) },
])('an order that has $title while the crew was asked about it is not suspended', async ({ leave }) => {
  await suspend(order());
  fill(DOUBTFUL);
  const isEnded = TaskSuspend.sendSuspend();
  // The order may change only once the question is open, as the test is about what happens between
  // question and answer.
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  leave();
  await answer('Yes');
  await isEnded;
  // A second attempt doesn't queue anything either, and the session stays ready.
  await TaskSuspend.sendSuspend();
  expect([queued(), TaskSuspend.session.isReady]).toEqual([[], true]);
  // No order is given and none is selected, so the session has no subject and the container shows
  // no form.
  await suspend();
  expect([TaskSuspend.session.subject, container.activeItem]).toEqual([undefined, undefined]);
});

test('an answer to a question is for the order that it was asked about', async () => {
  await suspend(order(FIRST));
  fill(DOUBTFUL);
  const isSent = TaskSuspend.sendSuspend();
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  // Another order becomes active and selected while the question is open. The answer still
  // suspends the first one, which is inactive by now, and leaves the second enroute.
  Task.enroute(order(SECOND), false);
  getStore('TaskDetailStore').setSelectedOrder(SECOND);
  heard.length = 0;
  await answer('Yes');
  await isSent;
  expect([heard, queued()]).toEqual([[`orderSuspended ${FIRST} inactive`], [`PUT orders/${FIRST}/state Suspend`]]);
  expect(order(SECOND).data.MyOrderState).toEqual(Task.ORDER_STATE.ENROUTE);
});

test('an order that the device refers by itself says why, and one that the crew chose says nothing yet', async () => {
  const notes = () => form().record!.data.ReferReasonNotes;
  const several = getStore('TaskDetailStore').allRecords.find(Task.isMultiActivity)!;
  // Passed as an argument, the order counts as referred by the device, and the notes are filled
  // in. Taken from the selection further down, the same order leaves them null.
  await refer(several);
  expect(notes()).toBe('This order has several activities and cannot be worked on a phone.');
  getStore('TaskDetailStore').setSelectedOrder(several.data.OrderNumber);
  await refer();
  expect(notes()).toBeNull();
});

test('without a form in the configuration the panel stays empty, and can be closed', async () => {
  expectError('Cannot find form definition for Reject Form');
  const configuration = getStore('ConfigStore').allRecords.find(({ data }) => data.obj === 'Refer')!;
  const { value } = configuration.data;
  // Takes the form definition away. The old value is put back at the end, because the
  // configuration is loaded once for all tests here.
  configuration.set({ value: null });
  await refer(order());
  // No mask may be left on the container, or the empty panel could not be closed.
  expect([TaskRefer.session.isReady, busyMask(container), container.items]).toEqual([false, undefined, []]);
  configuration.set({ value });
});

test('the desk learns how long an order will take', async () => {
  // The call reports success while the message is still in the queue; the desk has the 45 only
  // after sent.
  expect(ETC.updateETC(FIRST, order().data.ActivityNumber, 45)).toEqual({ commAccepted: true, commMsg: 'success' });
  expect(await sent()).toMatchObject({ EstimatedToComplete: 45 });
});
