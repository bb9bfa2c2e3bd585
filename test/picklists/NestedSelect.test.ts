/*
 * Tests the select field whose entries lie in levels, used as the crew does: open the panel, go
 * down or back, tap, clear or cancel. Each test gets a new form in a shared root, and the form's
 * edit events are gathered to see what would be stored. The entries come from a list set once for
 * all tests. Values reach the field from its configuration, from the form's record or by a silent
 * call.
 */
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import type { NestedSelect, NestedSelectConfig } from 'Morlan/ux/NestedSelect';
import { RecordType } from 'framework/data/RecordType';
import type { FormPanel } from 'framework/ui/FormPanel';
import { Root } from 'framework/ui/Root';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import 'resources/styles/theme.css';
import { PARTS } from './support';

/**
 * Part is the field under test. Kind has no field on the form and only serves as the value to
 * filter by.
 */
const type = new RecordType({ name: 'Test.Check', fields: [{ name: 'Part' }, { name: 'Kind' }] });

let root: Root;
let form: FormPanel;
let heard: unknown[];

beforeAll(() => {
  root = new Root();
  PickListUtil.setEntries('Parts', PARTS);
});
beforeEach(() => {
  heard = [];
  form = root.add({ xtype: 'formpanel' });
  // Only the values are kept, so an empty list means that the form reported no edit at all.
  form.on('edit', (_, { value }) => heard.push(value));
});
// Destroys the form too, so that the next test finds one combobox named Part and not several.
afterEach(() => root.removeAll({ destroy: true }));

/**
 * The given settings come last and so win over the defaults, for example another list or display
 * field.
 */
function add(config: NestedSelectConfig = {}): NestedSelect {
  return form.add({
    xtype: 'nestedselectlist',
    name: 'Part',
    label: 'Part',
    picklist: 'Parts',
    displayField: 'CodeAndDescription',
    ...config,
  });
}

const panel = () => page.getByRole('dialog');
/**
 * Exact, because by default a part of the text in any letter case is enough, and "B" would then
 * also fit "D - Nothing below".
 */
const tap = (name: string) => userEvent.click(panel().getByText(name, { exact: true }));
const open = () => userEvent.click(page.getByRole('combobox', { name: 'Part' }));
const rows = () =>
  panel()
    .getByRole('row')
    .elements()
    .map((row) => row.textContent);
/**
 * The first button carries the title of the level and is also the way back: below, tapping B while
 * B is the title goes up to A - Line.
 */
const title = () => panel().getByRole('button').first().element().textContent;

test('the crew goes down to an entry and back, and the one tapped counts, whoever has the same code', async () => {
  const field = add();
  await open();
  expect([title(), rows()]).toEqual(['Part', ['A - Line', 'X', 'C - Clamp', 'D - Nothing below']]);
  await tap('A - Line');
  await tap('B');
  expect([title(), rows()]).toEqual(['B', ['X']]);
  await tap('B');
  expect([title(), rows()]).toEqual(['A - Line', ['B']]);
  await userEvent.click(panel().getByRole('button', { name: 'Cancel' }));
  // After cancelling, the panel begins at the top again and not at the level that was left.
  await open();
  expect(title()).toBe('Part');
  // X exists at the top and below B. The column Aux1 tells them apart, so "upper" shows that the
  // tapped entry is kept and not looked up again by its code.
  await tap('X');
  expect([field.value, field.selection!.Aux1, field.input.textContent, heard]).toEqual(['X', 'upper', 'X', ['X']]);
  await open();
  await userEvent.click(panel().getByRole('button', { name: 'Clear' }));
  expect([field.value, field.input.textContent, heard]).toEqual([null, '', ['X', null]]);
  expect(panel().elements()).toEqual([]);
});

// The key is compared by its text and letter case: the number 7 finds the key '7', but k does not
// find K. An empty filter value hides nothing.
test.each([
  ['K', ['A - Line']],
  [7, ['C - Clamp']],
  ['k', []],
  ['', ['A - Line', 'X', 'C - Clamp', 'D - Nothing below']],
])('with %j in the filter field the top level offers %j', async (Kind, offered) => {
  add({ filterBy: 'Kind' });
  form.record = type.create({ Kind });
  await open();
  expect(rows()).toEqual(offered);
  if (Kind !== 'K') return;
  // With the filter still set, the level below A - Line offers its entry.
  await tap('A - Line');
  expect(rows()).toEqual(['B']);
});

test('another record closes the panel, so that the choice cannot land in it', async () => {
  add();
  form.record = type.create({ Part: 'C' });
  await open();
  // Were the panel to stay open, a tap would write a choice meant for the first record into the
  // second one. Changing the record reports no edit.
  form.record = type.create({ Part: 'X' });
  expect([panel().elements(), heard]).toEqual([[], []]);
});

test('a stored code shows, also before its list is there', () => {
  // As long as the list is missing, the field cannot know whether C is right, so it keeps the code
  // and shows it as it is. Once the list is there, C gets its description, and a code that is not
  // in it becomes null.
  const field = add({ picklist: 'Later', value: 'C' });
  expect([field.value, field.input.textContent]).toEqual(['C', 'C']);
  PickListUtil.setEntries('Later', PARTS);
  field.setSilently('C');
  expect([field.value, field.input.textContent]).toEqual(['C', 'C - Clamp']);
  field.setSilently('unknown');
  expect([field.value, field.input.textContent]).toEqual([null, '']);
});

test('a code that the list no longer has does not show, and can be cleared from the record', async () => {
  add();
  const record = type.create({ Part: 'gone' });
  form.record = record;
  // The test writes each edit back to the record, as the field itself shows nothing for this code.
  form.on('edit', (_, { name, value }) => record.set(name as 'Part', value));
  // In the first round the record still holds 'gone', and clearing it reports null. In the second
  // it is null already, so clearing again reports nothing and a single edit is heard.
  for (const left of ['gone', null]) {
    expect(record.data.Part).toBe(left);
    await open();
    await userEvent.click(panel().getByRole('button', { name: 'Clear' }));
  }
  expect(heard).toEqual([null]);
});

test('the title of a level says what its row said', async () => {
  add({ displayField: 'Description' });
  await open();
  await tap('Line');
  // The title follows the display field; with the code and description of the default it would be
  // "A - Line".
  expect(title()).toBe('Line');
});

test('a screen can offer entries by their values', () => {
  // The value is matched against the column Value and not the code: 'inch' belongs to the entry
  // with the code C, which is what shows.
  const field = add({ valueField: 'Value', displayField: 'Code', value: 'inch' });
  expect([field.value, field.input.textContent]).toEqual(['inch', 'C']);
});
