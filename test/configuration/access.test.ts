/*
 * Checks how configuration objects are found by name, how the server's texts are taken over, and
 * how forms of two columns are folded into one on phones. The tests put their data into the
 * ConfigStore through `configure`, which makes the stores anew, and then call the functions that
 * read it. The column tests pass their elements straight to the functions instead, and these
 * change them in place. There the device is chosen by replacing the getter `app.profile`, which is
 * restored after each test.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import {
  getConfigValue,
  getOpValue,
  isResumeLoginEnabled,
  loadLocalizedStrings,
} from 'Morlan/mobile/common/config/access';
import { processConfigJSON, removeTwoColumnConfig } from 'Morlan/mobile/common/config/oneColumn';
import { Localization } from 'Morlan/mobile/common/Localization';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { configure } from './sample';

test('an object is found by its whole name in any letter case; the default is for a missing one only', () => {
  // `Features` matches both `features` and `FEATURES`, and the first one wins. `Task` must not
  // find `TaskList`, and `aXb` must not find `a.b`, as it would if names were used as patterns.
  // `Empty` exists without a value, so it gives null and not the default.
  configure({ features: { a: 1 }, TaskList: 'rows', 'a.b': 2, Empty: undefined, FEATURES: 'second' });
  const form = { details: [] };
  const names = ['Features', 'Task', 'aXb', 'Empty'];
  expect(names.map((name) => getConfigValue(name, form))).toEqual([{ a: 1 }, form, form, null]);
  expect(names.map((name) => getOpValue(name))).toEqual([null, null, null, null]);
  // @ts-expect-error A name that is written out has to be a known one.
  expect(getConfigValue('Task')).toBeNull();
  // The next lookup has to see a value that is changed in the stored record, so values can't be
  // kept from an earlier lookup.
  getStore('ConfigStore').first!.set('value', 'new');
  expect(getConfigValue('features')).toBe('new');
});

test('texts of the server replace the built-in ones', () => {
  configure({ localizedStrings: { ButtonNew: 'Fresh' } });
  loadLocalizedStrings();
  // The second configuration has no texts, and loading it must leave those of the first in place.
  configure({});
  loadLocalizedStrings();
  expect(Localization.get('ButtonNew')).toBe('Fresh');
});

test.each([
  [{}, false],
  [{ features: { Timesheet: {} } }, false],
  [{ features: { ResumeLogin: true } }, true],
])('with %j a session can be resumed without signing in: %s', (objects, expected) => {
  configure(objects);
  expect(isResumeLoginEnabled()).toBe(expected);
});

describe('two columns of a form', () => {
  afterEach(() => vi.restoreAllMocks());

  const field = (name: string) => ({ xtype: 'textfield', name });
  // Splitting an empty string gives no names, so `<` alone makes a left column without fields.
  const column = (docked: string, names: string) => ({
    xtype: 'fieldset',
    docked,
    width: '50%',
    items: names.split('').map(field),
  });
  const columns = (text: string) =>
    text.split(' ').map((part) => column(part.startsWith('<') ? 'left' : 'right', part.slice(1)));
  /** The fields of each column, with the side that it still stands on. */
  const read = (items: any[]): string =>
    items
      .map(({ docked = '', items: fields = [] }) => {
        // A column that was merged has lost its `docked`, so it is written without a sign in
        // front.
        const side = { left: '<', right: '>', '': '' }[docked as string];
        return side + fields.map(({ name }: { name: string }) => name).join('');
      })
      .join(' ');
  const onPhone = (isPhone: boolean) =>
    vi.spyOn(app, 'profile', 'get').mockReturnValue({ name: isPhone ? 'Phone' : 'Tablet' } as any);

  // A left column merges with the right one directly after it, taking fields in turn: `<ab >cd`
  // gives a, c, b, d. What the longer column has left over follows at the end. A right column
  // before a left one stays, and so does a column without a partner.
  test.each([
    ['<ab >cd', 'acbd'],
    ['<a >bcd', 'abcd'],
    ['<abc >d', 'adbc'],
    ['< >ab', 'ab'],
    ['<ab >', 'ab'],
    ['>a <b', '>a <b'],
    ['<a >b >c', 'ab >c'],
    ['<a <b >c', '<a bc'],
  ])('%s become %s on a phone', (before, after) => {
    onPhone(true);
    const formPanel = columns(before);
    processConfigJSON([{ value: { formPanel } }]);
    expect(read(formPanel)).toBe(after);
  });

  test.each([
    [null, null, null],
    [null, [], null],
    [null, [field('b')], [field('b')]],
    [[field('a')], null, [field('a')]],
  ])('with the items %j and %j become one with %j', (left, right, items) => {
    const columns = [
      { ...column('left', ''), items: left },
      { ...column('right', ''), items: right },
    ];
    removeTwoColumnConfig(columns);
    expect(columns).toEqual([{ xtype: 'fieldset', items }]);
  });

  test('become one at any depth, in groups too, and stay as they are on a tablet', () => {
    // Builds new objects at each call, so that the elements that were processed can be compared
    // with untouched ones.
    const make = () => [
      {
        value: {
          formPanel: {
            xtype: 'panel',
            items: [{ ...column('left', ''), items: columns('<a >b') }, column('right', 'c')],
          },
        },
      },
      { value: { formPanel: 'text', repeatingGroup: [{ detail: '<p>{a}</p>' }, { detail: columns('<a >b') }] } },
      { value: null },
      { value: 'text' },
    ];
    const elements: any[] = make();
    onPhone(false);
    processConfigJSON(elements);
    expect(elements).toEqual(make());
    onPhone(true);
    processConfigJSON(elements);
    // The left column holds two columns itself. These become one fieldset, and then the outer pair
    // merges too, which puts `c` behind that fieldset.
    const [outer] = elements[0].value.formPanel.items;
    expect(outer.items).toEqual([{ xtype: 'fieldset', items: [field('a'), field('b')] }, field('c')]);
    expect(read(elements[1].value.repeatingGroup[1].detail)).toBe('ab');
  });
});
