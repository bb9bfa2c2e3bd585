/*
 * Measures two things about update forms in a model widened to 5000 fields: whether an edit slows
 * down when its activity asks for 20 forms, and what a tap on a built form costs beyond binding
 * and checking it. Both prepare orders and submitted rows through `prepare`, each behind a promise
 * of its own, so the set-up isn't repeated by later runs. The tap benchmark also needs the phone's
 * screens and one untimed tap that builds the form.
 */
import { app } from 'Mobile/app';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { Phone } from 'Mobile/profile/Phone';
import { getStore } from 'Mobile/store/getStore';
import { openForm as session, UpdateSubject } from 'Morlan/mobile/logic/update/openForm';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { paintedFrame } from 'framework/ui/frames';
import type { Root } from 'framework/ui/Root';
import { find } from 'framework/ui/registry';
import { downloadOrders, openForm, startWork } from '../updates/filling';

const FIELDS = 5000;
const OTHER_FORMS = 1000;
const EDITS = 8;
const FORM = 'SubstationCheck';

let preparation: Promise<Order[]> | undefined;

/** Finds several orders, whose activities ask for so many forms each. */
async function prepare(counts: number[]): Promise<Order[]> {
  await startWork();
  // Tops the model up to 5000 fields, spread over 50 forms: field 123 goes to Form23. If the model
  // has that many already, the length isn't positive and nothing is added.
  const missing = FIELDS - TaskUpdateModel.fields.length;
  TaskUpdateModel.extend(
    Array.from({ length: missing }, (_, index) => ({
      name: `Field${index}`,
      type: 'string' as const,
      mapping: `OrderUpdate.ActivityUpdateData.UpdateData.Form${index % 50}.Field${index}`,
    })),
  );
  await downloadOrders();
  const updates = getStore('TaskUpdateStore');
  // These records carry no ActivityNumber, which is what keeps them in the store when
  // `openBuiltForm` clears the others away.
  updates.add(Array.from({ length: OTHER_FORMS }, (_, index) => ({ OrderNumber: `Other${index}`, FormName: FORM })));
  await updates.sync();
  const orders = getStore('TaskDetailStore').allRecords.filter(({ data }) => data.ActivityName === 'Meter');
  // The order at each index gets as many rows as its count. With [1, 20] the first has one row for
  // SubstationCheck, the second that row and Form1 to Form19.
  for (const [index, count] of counts.entries()) {
    const { OrderNumber, ActivityNumber } = orders[index]!.data;
    const rows = Array.from({ length: count }, (_, row) => ({
      OrderNumber,
      ActivityNumber: ActivityNumber!,
      FormName: row ? `Form${row}` : FORM,
    }));
    getStore('SubmittedUpdateStore').add(rows);
  }
  return orders.slice(0, counts.length);
}

/** How long an edit takes until its marks are set. */
async function timeEdit(order: Order, value: number): Promise<number> {
  const form = await openForm(order, FORM);
  const field = form.field('S1')!;
  const start = performance.now();
  field.value = value;
  // The clock covers settling and layout as well as the assignment, since the marks are part of
  // what is measured.
  form.settle();
  form.element.getBoundingClientRect();
  const time = performance.now() - start;
  if (field.mark) throw new Error('The rules have not run');
  return time;
}

/** Takes turns, so that what else the machine does slows both alike. */
async function editAmongForms() {
  preparation ??= prepare([1, 20]);
  const [one, twenty] = await preparation;
  const times = { plain: 0, ours: 0 };
  // The value differs from pass to pass, 1 to 8, and is the same for both orders within a pass.
  // The sums of eight edits are compared.
  for (let value = 1; value <= EDITS; value++) {
    times.plain += await timeEdit(one!, value);
    times.ours += await timeEdit(twenty!, value);
  }
  return times;
}

let phone: Promise<Order[]> | undefined;

/** Shows the phone's screens with two orders on site, which ask for the same form, and builds it. */
async function startPhone(): Promise<Order[]> {
  const orders = await prepare([1, 1]);
  app.start({ profile: new Phone(), controllers: [] });
  const root = find('#root') as Root;
  root.removeAll({ destroy: true });
  const mainPane = root.add({ xtype: 'mainPane' });
  mainPane.activeItem = mainPane.add({ xtype: 'taskPane' });
  for (const order of orders) order.set({ MyOrderState: ORDER_STATE.ONSITE });
  // This tap isn't timed by the benchmark: it has the form built, so that the measured taps find
  // it ready.
  await tapForm(orders[0]!);
  return orders;
}

/** How long it takes from the tap on the order's form until the form shows and has no mask. */
async function tapForm(order: Order): Promise<number> {
  getStore('TaskDetailStore').setSelectedOrder(order.data.OrderNumber);
  app.fire('showTaskInfo', order);
  const findRow = () => find('#updateFormList')!.element.querySelector<HTMLElement>('.ui-list-row');
  // The list has to show its row before the clock starts, or drawing the list would count as part
  // of the tap.
  while (!findRow()) await paintedFrame();
  const start = performance.now();
  findRow()!.click();
  while (document.querySelector('.ui-mask')) await new Promise(requestAnimationFrame);
  const end = performance.now();
  if (!session.isReady) throw new Error('The form has not come');
  // Leaves the form again once the end is taken, so that going back isn't in the time and the next
  // tap starts from the list.
  find('#taskUpdatePane #backButton')!.element.click();
  return end - start;
}

/** Each time the form is bound to new records, once by itself and once by the tap. */
async function openBuiltForm() {
  phone ??= startPhone();
  const [tapped, bound] = await phone;
  const updates = getStore('TaskUpdateStore');
  // Takes out the records of earlier runs, so that both orders begin with new ones. The 1000
  // others stay.
  updates.remove(updates.allRecords.filter(({ data }) => data.ActivityNumber));
  const all = await tapForm(tapped!);
  const form = session.form!;
  // The second order does by hand what the tap did for the first, on the same form.
  const subject = new UpdateSubject(bound!, FORM);
  const start = performance.now();
  const { record, event } = subject.begin();
  form.bind({ subject, record });
  await Validation.validateForm(form, event);
  form.element.getBoundingClientRect();
  // With 130 ms for the tap and 50 ms for binding and checking, 80 ms remain, below the limit of
  // 100.
  return { ours: all - (performance.now() - start), plain: 1 };
}

export const updateBenchmarks = [
  {
    name: 'an edit where an activity asks for 20 forms, to one that asks for one',
    limit: 1.3,
    runs: 20,
    warmUps: 3,
    run: editAmongForms,
  },
  {
    name: 'a tap on a form built before, beyond binding and checking it, in ms',
    limit: 100,
    runs: 20,
    warmUps: 3,
    run: openBuiltForm,
  },
];
