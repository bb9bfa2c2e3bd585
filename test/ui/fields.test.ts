/*
 * Checks the input fields in a real browser, using its pointer, keyboard and clipboard, for their
 * values, the events they tell and what they show. Before each test a fresh scrollable pane is put
 * into the one root and the list of events is started anew. Fields that come through the local add
 * function write each change into that list as a pair of old and new value, so that a test
 * compares the whole history at once. Some tests switch the language, which is set back
 * afterwards.
 */
import { language, setLanguage } from 'framework/language';
import type { Button } from 'framework/ui/Button';
import type { ChoiceField, Option } from 'framework/ui/ChoiceField';
import type { Container } from 'framework/ui/Container';
import type { Field } from 'framework/ui/Field';
import type { ItemConfig } from 'framework/ui/factory';
import type { NumberField, NumberFieldConfig } from 'framework/ui/NumberField';
import { Root } from 'framework/ui/Root';
import { findById } from 'framework/ui/registry';
import type { TextField } from 'framework/ui/TextField';
import type { TypedField } from 'framework/ui/TypedField';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import { FieldSelect } from 'Morlan/ux/FieldSelect';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

/**
 * An import follows its module's variable, so the name language may stand for another object after
 * setLanguage. This constant holds on to the first one, as the base for the altered languages and
 * to return to after each test.
 */
const english = language;

let root: Root;
let pane: Container;
let heard: unknown[];

/** Adds a field that notes each change as its value before and after it. */
function add<F extends Field = Field>(config: ItemConfig): F {
  const field = pane.add(config) as F;
  // The listener comes after the field is made, so the first value from the config isn't noted.
  // Should the event name another sender, false lands in the list and the comparison fails.
  field.on('change', (from, value, previous) => heard.push(from === field && [previous, value]));
  return field;
}

beforeAll(() => {
  root = new Root();
});
beforeEach(() => {
  heard = [];
  pane = root.add({ xtype: 'container', scrollable: 'vertical' });
});
afterEach(() => {
  root.removeAll({ destroy: true });
  setLanguage(english);
});

describe('every field', () => {
  test.each([
    ['textfield', 'textbox', 'a'],
    ['textareafield', 'textbox', 'a'],
    ['numberfield', 'textbox', 7],
    ['checkboxfield', 'checkbox', true],
    ['togglefield', 'switch', true],
    ['fieldselect', 'combobox', 2],
  ] as const)('%s: the name belongs to the %s, and only the user is reported', async (xtype, role, value) => {
    const options = [{ text: 'Two', value: 2 }];
    const field = add({ xtype, label: 'Meter', options } as ItemConfig);
    const before = field.value;
    const input = page.getByRole(role, { name: 'Meter' }).element();
    field.setSilently(value);
    // Undefined stands for the empty value of the field, whichever that is, so the field is back
    // at its first value. Neither silent call may leave a trace in the list.
    field.setSilently(undefined);
    expect([input, field.value, heard]).toEqual([field.input, before, []]);
    field.value = value;
    // An assignment is reported, unlike a silent one, but this second one changes nothing and must
    // not add another entry.
    field.value = value;
    expect([field.value, heard]).toEqual([value, [[before, value]]]);
  });

  test('has a label to tap, which counts once', async () => {
    const photo = add({ xtype: 'checkboxfield', label: 'Photo taken' });
    const meter = add({ xtype: 'textfield', label: 'Meter' });
    // The browser follows a click on a label with a click on its input. Just one of the two may
    // count as a tap: the list has INPUT once for each label, and the checkbox changes once, after
    // its tap.
    pane.on('tap', (_, { target }) => heard.push(target.tagName));
    await userEvent.click(page.getByText('Photo taken'));
    await userEvent.click(page.getByText('Meter'));
    expect([photo.value, document.activeElement]).toEqual([true, meter.input]);
    expect(heard).toEqual(['INPUT', [false, true], 'INPUT']);
  });

  test.each([
    ['textfield', 'textbox', 'error', true],
    ['fieldselect', 'combobox', 'warning', false],
    ['button', 'button', 'error', false],
  ] as const)(
    '%s: says what is the matter with it, in a line that opens and closes gradually',
    async (xtype, role, kind, invalid) => {
      const marked = pane.add({ xtype, label: 'Meter', text: 'Meter' } as ItemConfig) as Field | Button;
      const input = page.getByRole(role, { name: 'Meter', exact: true });
      const { element } = marked;
      const height = element.offsetHeight;
      marked.mark = { kind: 'warning', text: 'Read it again.' };
      // Replaces the first mark before it could be seen. Only an error on a field makes the input
      // invalid: a warning doesn't, nor does an error on a button.
      marked.mark = { kind, text: 'Enter the whole number.' };
      // Right after the mark is set the height is still the old one, which shows that the line
      // opens gradually; the poll then waits until it has grown.
      expect(element.offsetHeight).toBe(height);
      await expect.poll(() => element.offsetHeight).toBeGreaterThan(height + 20);
      expect(input).toHaveAccessibleDescription('Enter the whole number.');
      expect(input.element().ariaInvalid === 'true').toBe(invalid);
      marked.mark = undefined;
      expect(input).toHaveAccessibleDescription('');
      // The description is gone at once for assistive software, while the line is still closing on
      // the screen.
      expect([input.element().ariaInvalid === 'true', element.offsetHeight > height]).toEqual([false, true]);
      const text = page.getByText('Enter the whole number.').element();
      // Without this option an element that is hidden by its visibility style, and still has a
      // box, would count as seen.
      const isSeen = () => text.checkVisibility({ visibilityProperty: true });
      await expect.poll(() => [element.offsetHeight, isSeen()]).toEqual([height, false]);
    },
  );

  test('looks up its first value once it is made whole', () => {
    class Street extends FieldSelect {
      /**
       * A private field is set up only after the constructor of the base class has returned. If
       * that constructor looked up the value, the override below would read the map too early and
       * throw.
       */
      #abbreviations = new Map([['St', 'Street']]);

      protected override findOption(value: unknown): Option | undefined {
        return super.findOption(this.#abbreviations.get(value as string) ?? value);
      }
    }
    const options = [{ text: 'Elm Street', value: 'Street' }];
    const street = new Street({ value: 'St', options });
    expect(pane.add(street).element.textContent).toBe('Elm Street');
    const other = new Street({ value: 'St', options });
    // Emptied before its first value was looked up, the field must stay empty. The pending St may
    // not turn up later, so the value is null after adding and not Street.
    other.setSilently(undefined);
    expect([street.value, pane.add<Street>(other).value]).toEqual(['Street', null]);
  });

  test('can be read but not changed while it is read-only or disabled', async () => {
    for (const state of [{ readOnly: true }, { disabled: true }]) {
      const text = add({ xtype: 'textfield', label: 'Host', value: 'a', ...state });
      const toggle = add({ xtype: 'togglefield', label: 'Secure', value: true, ...state });
      const choice = add({ xtype: 'fieldselect', label: 'Sort', ...state });
      // Forced because a disabled input would otherwise hold up the click. The keys that follow go
      // to whichever input has the focus, a letter for the text and a space for the switch or the
      // list.
      for (const { input } of [text, toggle, choice]) await userEvent.click(input, { force: true });
      await userEvent.keyboard('b ');
      // In the first round the state has no disabled entry, so the query isn't narrowed by it; in
      // the second it must find the input as disabled.
      expect(page.getByRole('textbox', { name: 'Host', disabled: state.disabled }).element()).toBe(text.input);
      expect([text.value, toggle.value, (toggle.input as HTMLInputElement).checked]).toEqual(['a', true, true]);
      expect(page.getByRole('listbox').elements()).toEqual([]);
      // Clears the pane so that the second round finds its own fields by the same labels.
      pane.removeAll({ destroy: true });
    }
    expect(heard).toEqual([]);
  });

  test('can have classes of their own on its label and its input', () => {
    const field = add({ xtype: 'textfield', label: 'Meter', labelCls: 'm-a', inputCls: 'm-b m-c' });
    expect([field.labelElement!.className, field.input.className]).toEqual(['ui-label m-a', 'ui-input m-b m-c']);
  });
});

test('a switch goes to the side that it is dragged to, and over at a tap', async () => {
  const field = add({ xtype: 'togglefield', label: 'Secure' });
  const drag = (from: number, to: number) =>
    userEvent.dragAndDrop(field.input, field.input, {
      sourcePosition: { x: from, y: 20 },
      targetPosition: { x: to, y: 20 },
    });
  // The first drag to the right switches it on, and the same drag again leaves it on, since the
  // side decides and not the number of drags. Then come a drag back and a tap, which makes three
  // changes in all.
  await drag(10, 40);
  await drag(10, 40);
  expect(field.value).toBe(true);
  await drag(40, 10);
  await userEvent.click(field.input);
  expect([heard, (field.input as HTMLInputElement).checked]).toEqual([
    [
      [false, true],
      [true, false],
      [false, true],
    ],
    true,
  ]);
});

test('a date that is only shown is written as the application writes dates', () => {
  setLanguage({ ...english, writeDate: (date) => `Day ${date.getDate()}` });
  // Months count from 0, so this is the second of February in local time.
  const field = add({ xtype: 'displayfield', value: new Date(2024, 1, 2) });
  expect(field.element.textContent).toBe('Day 2');
});

describe('typing', () => {
  test('is reported key by key, between focus and blur', async () => {
    const field = add<TextField>({ xtype: 'textfield' });
    field.on('focus', () => heard.push('focus'));
    field.on('blur', () => heard.push('blur'));
    field.on('keyup', (_, { key }) => heard.push(key));
    field.focus();
    await userEvent.keyboard('ab');
    field.blur();
    // For each key the change comes before its keyup, so a handler for keyup already finds the new
    // value.
    expect(heard).toEqual(['focus', ['', 'a'], 'a', ['a', 'ab'], 'b', 'blur']);
  });

  test('does not begin with a key that was pressed elsewhere, as on the button of a message', async () => {
    const field = add<TextField>({ xtype: 'textfield' });
    field.on('keyup', (_, { key }) => heard.push(key));
    const button = pane.add({ xtype: 'button' });
    // Enter taps the button when it is pressed, and the tap moves the focus. The key is then
    // released over the field, which gets a keyup for a press that it never had and must not pass
    // it on.
    button.on('tap', () => field.focus());
    button.element.focus();
    await userEvent.keyboard('{Enter}');
    expect([document.activeElement, heard]).toEqual([field.input, []]);
  });

  test('can be refused, and replaces a text that was selected', async () => {
    const field = add<TextField>({ xtype: 'textfield', value: 'old' });
    field.on('beforeinput', (_, event) => {
      if (event.data === 'x') event.preventDefault();
    });
    field.focus();
    field.select();
    await userEvent.keyboard('axb');
    // The a replaces the selected text, the x is refused before it is written, and the b follows
    // the a.
    expect(field.value).toBe('ab');
  });

  test('a password that was removed is not brought back by undoing that, nor by doing it again', async () => {
    const field = add<TextField>({ xtype: 'passwordfield', value: 'filled in' });
    field.focus();
    field.select();
    // The browser's own undo would bring the deleted password back here.
    await userEvent.keyboard('{Delete}{Control>}z{/Control}');
    expect(field.text).toBe('');
    await userEvent.keyboard('typed');
    // This time the program empties the field, not the user. Neither undo nor the redo after it
    // may return what was typed.
    field.value = '';
    await userEvent.keyboard('{Control>}z{Shift>}z{/Shift}{/Control}');
    expect(field.text).toBe('');
  });

  test.each([
    ['textfield', 'E-204', ''],
    ['numberfield', 0, null],
  ] as const)('is undone by the icon in a %s, which keeps the focus there', async (xtype, value, none) => {
    const field = add<TypedField<unknown>>({ xtype, value } as ItemConfig);
    const icon = field.element.querySelector('.ui-clear')!;
    field.focus();
    // Registered after the focus was set, so a blur in the list could only come from the click on
    // the icon. The zero of the number field counts as content, too: it can be cleared, which
    // gives null.
    field.on('blur', () => heard.push('blur'));
    await userEvent.click(icon);
    expect([field.value, field.text, heard]).toEqual([none, '', [[value, none]]]);
    expect(document.activeElement).toBe(field.input);
    expect(icon).not.toBeVisible();
  });
});

describe('a number', () => {
  test.each<[typed: string, value: number | null, left: string, config?: NumberFieldConfig]>([
    ['0', 0, '0'],
    ['-.5', -0.5, '-0.5'],
    ['5.', 5, '5'],
    ['1a2e3', 123, '123'],
    ['1.2.3', 1.23, '1.23'],
    ['-', null, ''],
    ['-7', 7, '7', { min: 0 }],
    ['1,5', 1.5, '1.5'],
    ['1,234.5', 1234.5, '1234.5'],
    ['1,234,567', 1234567, '1234567'],
    ['.0000001', 1e-7, '0.0000001'],
    ['1230000000000000000000', 1.23e21, '1230000000000000000000'],
  ])('typed as %s is %s, and %s once it is left', async (typed, value, left, config) => {
    const field = add<NumberField>({ xtype: 'numberfield', ...config });
    await userEvent.type(field.input, typed);
    // The value is right while the typing goes on; leaving the field tidies the text and keeps the
    // number. So -.5 is -0.5 at once and is written that way later. The e in 1a2e3 is dropped like
    // any letter, and very large or small numbers are written without an exponent.
    expect(field.value).toBe(value);
    field.blur();
    expect([field.value, field.text]).toEqual([value, left]);
  });

  test('typed with a comma before three last digits has thousands', async () => {
    const field = add<NumberField>({ xtype: 'numberfield' });
    // While this is typed, the comma could still belong to a decimal such as 12,5. With exactly
    // three digits after it once the field is left, it separates thousands: 12500 and not 12.5.
    await userEvent.type(field.input, '12,500');
    field.blur();
    expect([field.value, field.text]).toEqual([12500, '12500']);
  });

  test.each([
    [' 12.5 ', '.', 12.5],
    ['1,234', '.', 1234],
    ['1 234 567.5', '.', 1234567.5],
    ['1.234,5', ',', 1234.5],
    ['12 34', '.', null],
    ['12 kWh', '.', null],
  ])('pasted as "%s" where the decimal symbol is "%s" is %s', async (text, decimalSymbol, value) => {
    setLanguage({ ...english, decimalSymbol });
    // A text field serves as the source, so that the text goes through the real clipboard. Blanks
    // around a number and between groups of three digits are accepted; 12 34 has a group of two
    // and 12 kWh a unit, so both give null.
    const source = add<TextField>({ xtype: 'textfield', value: text });
    const field = add<NumberField>({ xtype: 'numberfield' });
    source.focus();
    source.select();
    await userEvent.copy();
    field.focus();
    await userEvent.paste();
    expect(field.value).toBe(value);
  });

  test.each([
    [2.3, 1, 1.3],
    [0.3, 0.1, 0.2],
    [1e-7, 1, -0.9999999],
    [null, 5, -5],
  ])('of %s less a step of %s is %s', async (value, step, next) => {
    const field = add<NumberField>({ xtype: 'numberfield', value, step });
    field.focus();
    // Plain subtraction would give 1.2999999999999998 for 2.3 less 1 and 0.19999999999999998 for
    // 0.3 less 0.1, so the result has to be rounded to the decimals in use. An empty field counts
    // from 0.
    await userEvent.keyboard('{ArrowDown}');
    expect([field.value, field.text]).toEqual([next, String(next)]);
  });

  test('can be typed through what is out of its limits; left there, it becomes the limit and says so', async () => {
    const field = add<NumberField>({ xtype: 'numberfield', min: 10, max: 100, value: 500 });
    field.focus();
    // Passing through without an edit leaves even a value of 500 alone, though the maximum is 100.
    // The limits are applied on leaving only after something was typed.
    field.blur();
    expect([field.value, heard]).toEqual([500, []]);
    field.select();
    await userEvent.keyboard('504');
    // The 5 is below the minimum and 504 above the maximum, yet both are reported. Were the limits
    // applied at each key, 50 could not be typed at all.
    expect(heard.splice(0)).toEqual([
      [500, 5],
      [5, 50],
      [50, 504],
    ]);
    field.blur();
    expect([field.text, heard]).toEqual(['100', [[504, 100]]]);
  });

  test('tells of no edit that is out of its limits, and of each edit once', async () => {
    const edits: unknown[] = [];
    const field = add<NumberField>({ xtype: 'numberfield', max: 100 });
    field.on('edit', (_, value) => edits.push(value));
    await userEvent.type(field.input, '504');
    // Three keys in quick succession give a single edit, which comes some time later and carries
    // the limit instead of 504. The text is left alone until the blur, which doesn't tell the same
    // 100 again.
    await expect.poll(() => edits).toEqual([100]);
    expect(field.text).toBe('504');
    field.blur();
    expect([field.text, edits]).toEqual(['100', [100]]);
  });

  test('is written with the decimal symbol of the device', async () => {
    setLanguage({ ...english, decimalSymbol: ',' });
    const field = add<NumberField>({ xtype: 'numberfield', value: 1.5 });
    expect(field.text).toBe('1,5');
    await userEvent.type(field.input, '7');
    expect(field.value).toBe(1.57);
    field.select();
    // A point is understood as well where the device uses a comma, and is written as a comma once
    // the field is left.
    await userEvent.keyboard('2.25');
    field.blur();
    expect([field.value, field.text]).toEqual([2.25, '2,25']);
  });

  test('keeps the cursor in its place while its owner corrects it', async () => {
    const field = add<NumberField>({ xtype: 'numberfield', value: 15 });
    // Sets the value again in the middle of each key, as an owner would that rounds it. The check
    // in front leaves null as it is.
    field.on('change', (_, value) => field.setSilently(value && Math.floor(value)));
    field.focus();
    field.input.setSelectionRange(1, 1);
    await userEvent.keyboard('23');
    // The cursor stood after the 1. If the correction sent it to the end, the 3 would land behind
    // the 5 and give 1253.
    expect([field.text, field.input.selectionStart]).toEqual(['1235', 3]);
  });
});

describe('a text area', () => {
  test.each([
    ['keeps the page in its place at the end of a long text', 20, false],
    ['leaves a drag to the page while all of the text is in view', 1, true],
  ])('%s', async (_, lines, scrolls) => {
    const { input } = add({ xtype: 'textareafield', height: 150, value: 'Gate code at the office.\n'.repeat(lines) });
    pane.add({ xtype: 'component', height: 1500 });
    // Starts at the end of the text, where the browser would by default hand further scrolling on
    // to the page. Twenty lines overflow the field and must hold the page still; a single line
    // doesn't, so the page scrolls.
    input.scrollTop = input.scrollHeight;
    await userEvent.wheel(input, { delta: { y: 300 } });
    // A fixed wait, since one of the two cases expects that nothing moves, and polling would be
    // satisfied too early.
    await new Promise((done) => setTimeout(done, 300));
    expect(pane.element.scrollTop > 0).toBe(scrolls);
  });

  test('grows with its text up to a third of the screen, and further where it can only be read', async () => {
    const notes = add({ xtype: 'textareafield' });
    const { input } = notes;
    const { height } = input.getBoundingClientRect();
    const shows = () => [Math.round(input.getBoundingClientRect().height), input.scrollHeight <= input.clientHeight];
    await userEvent.fill(input, 'Gate code at the office.\n'.repeat(7));
    // Seven lines that each end in a line break make eight rows. The height grows by five rows of
    // 1.4 times 16 pixels, 112 in all, so three of them had room before.
    expect(shows()).toEqual([Math.round(height + 5 * 1.4 * 16), true]);
    notes.value = 'Gate code at the office.\n'.repeat(40);
    expect(shows()).toEqual([Math.round(innerHeight / 3), false]);
    // Lifts the limit of a third of the screen without a new value being set, so that all forty
    // lines are in view.
    notes.readOnly = true;
    expect(shows()[1]).toBe(true);
  });
});

describe('a choice', () => {
  const options = (count: number) => Array.from({ length: count }, (_, n) => ({ name: n, label: `Order ${n}` }));
  const addSelect = (count: number) =>
    add<ChoiceField>({
      xtype: 'fieldselect',
      id: 'sort',
      label: 'Sort',
      displayField: 'label',
      valueField: 'name',
      value: 1,
      options: options(count),
    });

  // A row is 45 pixels high. An empty list still opens at the height of one, three options take
  // 135, and from eight on show there are never more than five rows at once.
  test.each([
    [0, 45],
    [3, 135],
    [8, 225],
  ])('of %i opens %i pixels high right under the field', async (count, height) => {
    const field = addSelect(count);
    await userEvent.click(field.input);
    const box = field.input.getBoundingClientRect();
    // The list takes its id from that of the field, which is sort.
    const list = findById('sort_overlay')!.element.getBoundingClientRect();
    expect([list.left, list.top, list.width, list.height]).toEqual([box.left, box.bottom, box.width, height]);
  });

  test('is made by a tap or by keys, and given up by a tap elsewhere', async () => {
    const field = addSelect(3);
    const behind = pane.add({ xtype: 'button', text: 'Behind' });
    behind.on('tap', () => heard.push('behind'));
    await userEvent.click(field.input);
    await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent('Order 1');
    await userEvent.click(page.getByText('Order 2'));
    expect([field.value, field.selection, field.input.textContent]).toEqual([2, field.options[2], 'Order 2']);
    // Enter opens the list, two steps up lead from Order 2 to Order 0, and Enter takes it. The
    // option passed on the way isn't reported, so the list has one change from 2 to 0.
    await userEvent.keyboard('{Enter}{ArrowUp}{ArrowUp}{Enter}');
    await userEvent.click(field.input);
    // Forced because the open list may keep the button from being reached. The tap closes the list
    // and goes no further: the button's handler stays silent and the value is unchanged.
    await userEvent.click(behind.element, { force: true });
    expect(page.getByRole('listbox').elements()).toEqual([]);
    expect(heard).toEqual([
      [1, 2],
      [2, 0],
    ]);
  });

  test('stays while the options change, as long as it is among them', () => {
    const field = addSelect(3);
    field.options = options(2);
    expect([field.value, field.input.textContent]).toEqual([1, 'Order 1']);
    // Order 1 is no longer offered, so the field falls back to null and reports that once. The
    // change of options before it kept the value and reported nothing.
    field.options = options(1);
    expect([field.value, field.selection, heard]).toEqual([null, undefined, [[1, null]]]);
  });

  test('waits for the options that it is among', () => {
    const field = addSelect(0);
    expect([field.value, field.selection]).toEqual([1, undefined]);
    // With no options at all the value 1 was kept, merely without a selection. Once the options
    // arrive it finds its text, and as the value is the same, no change is told.
    field.options = options(2);
    expect([field.value, field.input.textContent, heard]).toEqual([1, 'Order 1', []]);
  });
});
