import { app } from 'Mobile/app';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { Phone } from 'Mobile/profile/Phone';
import { getStore } from 'Mobile/store/getStore';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import type { InputForm } from 'Morlan/ux/InputForm';
import { paintedFrame } from 'framework/ui/frames';
import type { Root } from 'framework/ui/Root';
import { find } from 'framework/ui/registry';
import { downloadOrders, openForm, startWork } from '../updates/filling';

const FIELDS = 5000;
const OTHER_FORMS = 1000;
const EDITS = 8;
const FORM = 'SubstationCheck';

let preparation: Promise<InputForm[]> | undefined;

/** Opens a form of several orders, whose activities ask for so many forms each. */
async function prepare(counts: number[]): Promise<InputForm[]> {
  await startWork();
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
  updates.add(Array.from({ length: OTHER_FORMS }, (_, index) => ({ OrderNumber: `Other${index}`, FormName: FORM })));
  await updates.sync();
  const orders = getStore('TaskDetailStore').allRecords.filter(({ data }) => data.ActivityName === 'Meter');
  const forms: InputForm[] = [];
  for (const [index, count] of counts.entries()) {
    const { OrderNumber, ActivityNumber } = orders[index]!.data;
    const rows = Array.from({ length: count }, (_, row) => ({
      OrderNumber,
      ActivityNumber: ActivityNumber!,
      FormName: row ? `Form${row}` : FORM,
    }));
    getStore('SubmittedUpdateStore').add(rows);
    forms.push(await openForm(orders[index]!, FORM));
  }
  return forms;
}

/** How long an edit takes until its marks are set. */
async function timeEdit(form: InputForm, value: number): Promise<number> {
  const field = form.field('S1')!;
  field.setSilently(value);
  const start = performance.now();
  await TaskUpdate.onFormFieldChange(field, form.record!, FORM, form);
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
  for (let value = 1; value <= EDITS; value++) {
    times.plain += await timeEdit(one!, value);
    times.ours += await timeEdit(twenty!, value);
  }
  return times;
}

class AnyPhone extends Phone {
  override isActive = () => true;
}

let phone: Promise<Order[]> | undefined;

/** Shows the phone's screens with two orders on site, which ask for the same form, and builds it. */
async function startPhone(): Promise<Order[]> {
  await prepare([1, 1]);
  const orders = getStore('SubmittedUpdateStore').allRecords.map(({ data }) => Task.getOrderRecord(data.OrderNumber)!);
  app.start({ profiles: [new AnyPhone()], controllers: [] });
  const root = find('#root') as Root;
  root.removeAll({ destroy: true });
  const mainPane = root.add({ xtype: 'mainPane' });
  mainPane.activeItem = mainPane.add({ xtype: 'taskPane' });
  for (const order of orders) order.set({ MyOrderState: ORDER_STATE.ONSITE });
  await tapForm(orders[0]!);
  return orders;
}

/** How long it takes from the tap on the order's form until the form shows and has no mask. */
async function tapForm(order: Order): Promise<number> {
  getStore('TaskDetailStore').setSelectedOrder(order.data.OrderNumber);
  app.fire('showTaskInfo', order);
  const findRow = () => find('#updateFormList')!.element.querySelector<HTMLElement>('.ui-list-row');
  while (!findRow()) await paintedFrame();
  const start = performance.now();
  findRow()!.click();
  while (document.querySelector('.ui-mask')) await new Promise(requestAnimationFrame);
  const end = performance.now();
  if (!find('#taskUpdatePane')?.isReady) throw new Error('The form has not come');
  find('#taskUpdatePane #backButton')!.element.click();
  return end - start;
}

/** Each time the form is bound to new records, once by itself and once by the tap. */
async function openBuiltForm() {
  phone ??= startPhone();
  const [tapped, bound] = await phone;
  const updates = getStore('TaskUpdateStore');
  updates.remove(updates.allRecords.filter(({ data }) => data.ActivityNumber));
  const all = await tapForm(tapped!);
  const { form } = find('#taskUpdatePane')!;
  const start = performance.now();
  await openForm(bound!, FORM, form);
  form!.element.getBoundingClientRect();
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
