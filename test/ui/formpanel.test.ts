import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import type { Side } from 'framework/ui/Component';
import type { FormPanel } from 'framework/ui/FormPanel';
import type { ItemConfig } from 'framework/ui/factory';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

const visits = new RecordType({
  name: 'Test.Visit',
  fields: [
    { name: 'Meter', type: 'string' },
    { name: 'Reading', type: 'int' },
    { name: 'Safe', type: 'boolean' },
  ],
});

let root: Root;
let form: FormPanel;
let first: DataRecord;
let changes: string[];

const fieldOf = (name: string) => form.fields.find((field) => field.name === name)!;

beforeAll(() => {
  root = new Root();
});
beforeEach(() => {
  changes = [];
  first = visits.create({ Meter: 'E-204', Reading: 0, Safe: true, Street: 'Elm' });
  form = root.add({
    xtype: 'formpanel',
    record: first,
    items: [
      { xtype: 'textfield', name: 'Meter' },
      {
        xtype: 'carousel',
        items: [
          {
            xtype: 'fieldset',
            items: [
              { xtype: 'numberfield', name: 'Reading' },
              { xtype: 'togglefield', name: 'Safe' },
              { xtype: 'stranger', name: 'Street' } as never,
            ],
          },
        ],
      },
    ],
  });
  for (const field of form.fields) field.on('change', () => changes.push(field.name!));
});
afterEach(() => root.removeAll({ destroy: true }));

test('A form shows a record in fields at any depth, and another one later, without a word', () => {
  expect(form.values).toEqual({ Meter: 'E-204', Reading: 0, Safe: true, Street: 'Elm' });
  expect(fieldOf('Street').element.textContent).toBe('Elm');
  form.record = visits.create({ Meter: 'E-205', Reading: 7 });
  expect(form.values).toEqual({ Meter: 'E-205', Reading: 7, Safe: false, Street: undefined });
  first.set('Reading', 8);
  expect([fieldOf('Reading').value, changes]).toEqual([7, []]);
});

test('A form follows its record until that is released', () => {
  first.set({ Reading: 12, Safe: false });
  expect(form.values).toEqual({ Meter: 'E-204', Reading: 12, Safe: false, Street: 'Elm' });
  first.release();
  expect([form.record, form.values.Meter, form.values.Reading, changes]).toEqual([undefined, '', null, []]);
});

test('A form fills a field that is added later, once', async () => {
  const late = form.add({ xtype: 'fieldset' }).add({ xtype: 'textfield', name: 'Street' });
  expect(late.value).toBe('Elm');
  await userEvent.type(late.input, 's');
  form.add(late.parent!);
  form.insert(0, late);
  expect(late.value).toBe('Elms');
});

test('A form leaves a field as the user types it while the owner writes the record', async () => {
  const reading = fieldOf('Reading');
  form.record = visits.create({ Reading: 5 });
  reading.on('change', (_, value) => form.record!.set('Reading', value));
  await userEvent.click(reading.input);
  await userEvent.keyboard('{Backspace}');
  expect([reading.value, form.record.get('Reading')]).toEqual([null, 0]);
  await userEvent.keyboard('31');
  expect([reading.value, form.record.get('Reading')]).toEqual([31, 31]);
});

test('The Enter key in the only field of a form sends nothing anywhere', async () => {
  const only = root.add({ xtype: 'formpanel', items: [{ xtype: 'textfield' }] }).fields[0]!;
  only.focus();
  await userEvent.keyboard('a{Enter}b');
  expect(only.value).toBe('ab');
});

test('Field sets docked left and right share the width of the form as they ask to', () => {
  const set = (docked: Side, width: string): ItemConfig => ({
    xtype: 'fieldset',
    docked,
    width,
    items: [{ xtype: 'textfield', label: 'Meter' }],
  });
  const { element, items } = root.add({
    xtype: 'formpanel',
    width: 300,
    items: [set('left', '60%'), set('right', '40%')],
  });
  expect([element.offsetWidth, ...items.map(({ width }) => width)]).toEqual([300, 180, 120]);
});
