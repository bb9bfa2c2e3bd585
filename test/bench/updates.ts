import { TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import type { InputForm } from 'Morlan/ux/InputForm';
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

export const updateBenchmarks = [
  {
    name: 'an edit where an activity asks for 20 forms, to one that asks for one',
    limit: 1.3,
    runs: 20,
    warmUps: 3,
    run: editAmongForms,
  },
];
