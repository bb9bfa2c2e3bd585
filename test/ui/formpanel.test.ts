/*
 * Drives a form panel in a real browser and checks how values travel between a record, the fields
 * that show it and the listeners of the form. Before each test the shared root gets a new form
 * showing the record first, with fields nested in a carousel and a fieldset; after it, the root is
 * emptied again. Change events collect field names in changes, while the edit tests keep a list of
 * their own and write each edit back into the record, as an owner would. Those tests run on fake
 * timers, because an edit waits for typing to rest.
 */
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import type { Side } from 'framework/ui/Component';
import type { Container } from 'framework/ui/Container';
import type { FormPanel } from 'framework/ui/FormPanel';
import type { ItemConfig } from 'framework/ui/factory';
import type { NumberField } from 'framework/ui/NumberField';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

/**
 * Street is not declared here, yet the tests give it to a record and expect the form to show it,
 * so undeclared values have to work as well.
 */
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

const fieldOf = (name: string) => form.field(name)!;

/** Types at the end of a field, as a key does. */
function type(text: string, name = 'Meter'): void {
  // The focus has to come first, since the browser inserts the text where the focus is.
  fieldOf(name).focus();
  document.execCommand('insertText', false, text);
}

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
              { xtype: 'numberfield', name: 'Reading', max: 5000 },
              { xtype: 'togglefield', name: 'Safe' },
              { xtype: 'stranger', name: 'Street' } as never,
            ],
          },
        ],
      },
    ],
  });
  // Registered after the form has its first record, so changes holds only what is told later.
  // Tests that expect it empty prove that records fill fields silently.
  form.on('change', (_, field) => changes.push(field.name!));
});
afterEach(() => root.removeAll({ destroy: true }));

test('A form shows a record in fields at any depth, and another one later, without a word', () => {
  expect(form.values).toEqual({ Meter: 'E-204', Reading: 0, Safe: true, Street: 'Elm' });
  expect(fieldOf('Street').element.textContent).toBe('Elm');
  // The new record names neither Safe nor Street. The declared boolean then reads false, while the
  // undeclared Street reads undefined.
  form.record = visits.create({ Meter: 'E-205', Reading: 7 });
  expect(form.values).toEqual({ Meter: 'E-205', Reading: 7, Safe: false, Street: undefined });
  // The first record is no longer shown, so its 8 must not replace the 7 in the form.
  first.set('Reading', 8);
  expect([fieldOf('Reading').value, changes]).toEqual([7, []]);
});

test('A form follows its record until that is released', () => {
  first.set({ Reading: 12, Safe: false });
  expect(form.values).toEqual({ Meter: 'E-204', Reading: 12, Safe: false, Street: 'Elm' });
  // A released record leaves the form by itself, and its fields turn empty: '' for text and null
  // for a number.
  first.release();
  expect([form.record, form.values.Meter, form.values.Reading, changes]).toEqual([undefined, '', null, []]);
});

test('A form fills a field that is added later, once', async () => {
  const late = form.add({ xtype: 'fieldset' }).add({ xtype: 'textfield', name: 'Street' });
  expect(late.value).toBe('Elm');
  // The typed letter makes the field differ from the record. If either move below filled the field
  // again, it would read Elm instead of Elms.
  await userEvent.type(late.input, 's');
  form.add(late.parent!);
  form.insert(0, late);
  expect(late.value).toBe('Elms');
});

test('A form leaves a field as the user types it while the owner writes the record', async () => {
  const reading = fieldOf('Reading');
  form.record = visits.create({ Reading: 5 });
  // Writing the emptied field stores null, which the int field of the record turns into 0. That 0
  // must not come back into the input while the user is still typing there.
  reading.on('change', (_, value) => form.record!.set('Reading', value));
  await userEvent.click(reading.input);
  await userEvent.keyboard('{Backspace}');
  expect([reading.value, form.record.get('Reading')]).toEqual([null, 0]);
  await userEvent.keyboard('31');
  expect([reading.value, form.record.get('Reading')]).toEqual([31, 31]);
});

test('What was said of the values of one record goes with it', () => {
  // A button is no field, but its mark counts in form.marked and goes with the record all the
  // same.
  const parts = form.down('fieldset')!.add({ xtype: 'button', name: 'Parts' });
  const marks = () => [fieldOf('Reading').mark?.text, parts.mark?.text, form.marked.length];
  fieldOf('Reading').mark = { kind: 'warning', text: 'Unusual' };
  parts.mark = { kind: 'error', text: 'Check the parts' };
  // A new value in the same record keeps both marks; only another record clears them.
  first.set('Reading', 9);
  expect(marks()).toEqual(['Unusual', 'Check the parts', 2]);
  form.record = visits.create();
  expect(marks()).toEqual([undefined, undefined, 0]);
});

test('A form finds its fields by name, and no others', () => {
  const reading = fieldOf('Reading');
  // The id equals the name of the toggle field, so a lookup by id would find the wrong component.
  // Its own name, Parts, finds nothing because a button is not a field.
  form.add({ xtype: 'button', id: 'Safe', name: 'Parts' });
  root.add({ xtype: 'formpanel', items: [{ xtype: 'textfield', name: 'Elsewhere' }] });
  const found = ['Reading', 'Safe', 'Parts', 'Elsewhere'].map((name) => form.field(name)?.xtype);
  expect(found).toEqual(['numberfield', 'togglefield', undefined, undefined]);
  reading.destroy();
  expect(form.field('Reading')).toBe(undefined);
});

describe('An edit', () => {
  let edits: unknown[];

  beforeEach(() => {
    // Only these two functions are faked. Animation frames and the other clocks of the browser go
    // on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    edits = [];
    // Writes to the record the form has at the moment of the event. An edit told only after the
    // form had taken another record would therefore end up in the wrong one.
    form.on('edit', (from, field) => {
      edits.push([field.name, field.value]);
      from.record!.set(field.name!, field.value);
    });
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  test('is told once typing has come to rest, or the field was left', () => {
    type('a');
    // The b comes after 499 ms and starts the wait anew. After another 499 ms nothing is told yet,
    // and 1 ms more completes the 500. The blur that follows must not tell the same edit twice.
    vi.advanceTimersByTime(499);
    type('b');
    vi.advanceTimersByTime(499);
    expect(edits).toEqual([]);
    vi.advanceTimersByTime(1);
    fieldOf('Meter').blur();
    expect(edits.splice(0)).toEqual([['Meter', 'E-204ab']]);
    type('c');
    fieldOf('Meter').blur();
    expect(edits.splice(0)).toEqual([['Meter', 'E-204abc']]);
    // Leaving the field told the edit at once, so no timer may be left to repeat it.
    vi.advanceTimersByTime(1000);
    expect(edits).toEqual([]);
  });

  test('is told at once of what is chosen, and never of what is set silently', () => {
    // The silent false makes the click below turn the toggle to true. After 500 ms that is the
    // only edit, so the silent text has started no wait.
    fieldOf('Meter').setSilently('E-1');
    fieldOf('Safe').setSilently(false);
    fieldOf('Safe').input.click();
    vi.advanceTimersByTime(500);
    expect(edits).toEqual([['Safe', true]]);
  });

  const hidePage = () => {
    // The getter is replaced because a test cannot hide its page. Restoring the mocks after each
    // test makes the page visible again.
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
    document.dispatchEvent(new Event('visibilitychange'));
  };

  // In each case the form, its record or the page changes while an edit is waiting. The edit has
  // to be told before the old record is out of reach.
  test.each<[what: string, happens: () => void]>([
    ['the form takes another record', () => (form.record = visits.create({ Meter: 'E-205' }))],
    ['the record is shown anew', () => (form.record = first)],
    ['the record is released', () => first.release()],
    ['the screen of the form ends', () => root.removeAll({ destroy: true })],
    ['the field leaves the form', () => (fieldOf('Meter').parent as Container).remove(fieldOf('Meter'))],
    ['the field ends', () => fieldOf('Meter').destroy()],
    ['the page is hidden', hidePage],
    ['the form is sent', () => form.settle()],
  ])('reaches its record when %s within that time', (_, happens) => {
    type('a');
    happens();
    // Checked before the clock moves, so the write was caused by the event itself. The 500 ms
    // afterwards show that it is not told a second time.
    expect(first.get('Meter')).toBe('E-204a');
    vi.advanceTimersByTime(500);
    expect(edits).toEqual([['Meter', 'E-204a']]);
  });

  test('of a number goes on after a call, and ends when the form is sent', () => {
    const { input } = fieldOf('Reading') as NumberField;
    // Empties the field first, so that the typed digits do not follow the 0 of the record.
    fieldOf('Reading').setSilently(null);
    type('1,500', 'Reading');
    // What the browser tells of a field that has the focus when its window loses it.
    input.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
    hidePage();
    type('.', 'Reading');
    // The comma is dropped, and 1500 is told when the page hides. The input keeps the point typed
    // after it, so the number was not rewritten under the user's hands.
    expect([input.value, edits.splice(0)]).toEqual(['1500.', [['Reading', 1500]]]);
    type('5', 'Reading');
    // 7000 is above the maximum of 5000. Settling the form limits it, shows 5000 and tells that as
    // the one edit; the digit typed just before is not told separately.
    fieldOf('Reading').value = 7000;
    form.settle();
    expect([input.value, edits]).toEqual(['5000', [['Reading', 5000]]]);
  });

  test('is not undone by a change of the record while the user types', () => {
    type('a');
    // Meter has an edit waiting and keeps its text, while Reading follows the record. Once the
    // edit is settled, Meter follows the record again, as E-207 shows.
    first.set({ Meter: 'E-206', Reading: 9 });
    expect(form.values).toMatchObject({ Meter: 'E-204a', Reading: 9 });
    form.settle();
    first.set('Meter', 'E-207');
    expect([edits, form.values.Meter]).toEqual([[['Meter', 'E-204a']], 'E-207']);
  });
});

test('The Enter key in the only field of a form sends nothing anywhere', async () => {
  // Browsers submit an HTML form with a single text field on Enter. That the b still arrives in
  // the field shows that the page and the focus stayed.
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
  // Of 300 pixels, 60% makes 180 and 40% makes 120, so the two sets fill the form exactly and
  // neither has to give way.
  const { element, items } = root.add({
    xtype: 'formpanel',
    width: 300,
    items: [set('left', '60%'), set('right', '40%')],
  });
  expect([element.offsetWidth, ...items.map(({ width }) => width)]).toEqual([300, 180, 120]);
});

test('Columns that are longer than their page scroll with it', () => {
  const column = (docked: Side): ItemConfig => ({
    xtype: 'fieldset',
    docked,
    width: '50%',
    items: Array.from({ length: 9 }, () => ({ xtype: 'textfield' })),
  });
  const page = root.add({
    xtype: 'container',
    height: 200,
    scrollable: 'vertical',
    items: [column('left'), column('right')],
  });
  const { element } = page;
  // The browser limits 9999 to the furthest possible position. There the lower edge of a column
  // has to meet that of the page, to within half a pixel.
  element.scrollTop = 9999;
  expect(page.items[1]!.element.getBoundingClientRect().bottom).toBeCloseTo(element.getBoundingClientRect().bottom, 0);
  page.scrollToTop();
  expect(element.scrollTop).toBe(0);
});
