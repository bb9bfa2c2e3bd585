/*
 * Checks how pick lists are loaded from files and how single entries are looked up, shown and
 * copied. The look-ups work on a list that is set directly, while the loading tests put a package
 * of JSON files into the pick list folder and read from there. Loaded lists stay in PickListUtil
 * between tests, so the loading tests use list names of their own.
 */
import { FileUtil } from 'Morlan/common/FileUtil';
import { Internationalization } from 'Morlan/common/Internationalization';
import { PickListUtil, pickListFolder } from 'Morlan/common/PickListUtil';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { NestedSelect } from 'Morlan/ux/NestedSelect';
import { device } from 'platform/Device';
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { configure } from '../configuration/sample';
import { expectError, lines } from '../support/setup';
import { PARTS, putPackage } from './support';

/**
 * Replaces the whole folder, so files of an earlier call are gone. The key Own becomes the file
 * Own.json.
 */
const put = async (lists: Record<string, string>) => {
  const files = Object.entries(lists).map(([name, text]) => [`${name}.json`, text]);
  await pickListFolder.replaceBy(await putPackage(Object.fromEntries(files)));
};

beforeAll(async () => {
  FileUtil.start();
  await device.start();
  PickListUtil.setEntries('Parts', PARTS);
});
afterEach(() => vi.restoreAllMocks());

describe('a look-up finds the first entry that fits, at any level', () => {
  // The search goes down before it goes on: X is found below A first, with 'deep', although
  // another X stands at the top. It compares codes only and minds the letter case, so 'inch' and
  // 'c' find nothing. Names that are no columns, such as children or the inherited constructor,
  // give null.
  test.each([
    ['X', 'Aux1', 'deep'],
    ['C', 'FilterKey', '7'],
    ['A', 'Aux1', null],
    ['X', 'leaf', true],
    ['A', 'leaf', false],
    ['inch', 'Code', null],
    ['c', 'Code', null],
    ['', 'Code', null],
    ['A', 'children', null],
    ['A', 'constructor', null],
  ])('of %s the column %s holds %s', (code, column, value) => {
    expect(PickListUtil.getPickListData('Parts', code, column)).toBe(value);
  });

  // Modes 0 and 'CodeAndDescription' give both parts, 1 and no mode the code alone. Here a value
  // finds its entry as well, so 'inch' becomes C - Clamp. Without a description the code stands
  // alone, and an unknown code comes back as it is.
  test.each([
    ['C', 0, 'C - Clamp'],
    ['C', 'CodeAndDescription', 'C - Clamp'],
    ['C', 1, 'C'],
    ['C', undefined, 'C'],
    ['inch', 0, 'C - Clamp'],
    ['X', 0, 'X'],
    ['none', 0, 'none'],
    ['', 0, ''],
  ] as const)('%s is shown in the mode %s as "%s"', (code, mode, shown) => {
    expect(PickListUtil.getPickListRecord('Parts', code, mode)).toBe(shown);
  });

  test('a value exists in whatever letter case, by the rules of the language, unless that counts', () => {
    const exists = (value: string, caseSensitive?: boolean) =>
      PickListUtil.pickListDataExist('Parts', 'Value', value, caseSensitive);
    expect([exists('INCH'), exists('INCH', true), exists('inch', true)]).toEqual([true, false, true]);
    Internationalization.setLocale('tr');
    expect([exists('INCH'), exists('İNCH')]).toEqual([false, true]);
    Internationalization.setLocale('en');
  });

  test('a number is a code, 0 too', () => {
    PickListUtil.setEntries('Counts', [{ Code: '0', Description: 'None' }]);
    // 0 counts as false in a condition and must still be found as the code '0'. The unknown 5
    // comes back as text.
    const [known, unknown] = [0, 5].map((code) => PickListUtil.getPickListRecord('Counts', code, 0));
    const field = new NestedSelect({ picklist: 'Counts', displayField: 'Description', value: 0 });
    // The field is in no container here, so the test itself calls the step that fills its input.
    field.built();
    expect([known, unknown, field.input.textContent]).toEqual(['0 - None', '5', 'None']);
  });

  test('what a rule gets is a copy without the entries below', () => {
    const model = PickListUtil.getPickListModel('Parts', 'A')!;
    expect(model).toMatchObject({ Code: 'A', Description: 'Line', Value: null, leaf: false });
    expect(model).not.toHaveProperty('children');
    // A change to the copy must not reach the list, which the last line reads again.
    Object.assign(model, { Description: 'changed' });
    expect(PickListUtil.getPickListData('Parts', 'A', 'Description')).toBe('Line');
  });
});

test('a form gets all lists that it and its rules name, each read once', async () => {
  configure([{ obj: 'Refer', op: { picklist: ['Own', 'Missing', 'Own'] } }]);
  // The rules add Ruled and name Own once more. With the form's two mentions and the direct load
  // below, Own is asked for four times but may be read only once.
  vi.spyOn(Picklist, 'listsOfRules').mockImplementation((record) =>
    record === 'ReferRecord' ? ['Ruled', 'Own'] : null,
  );
  await put({ Own: '[{"Code": "1"}]', Ruled: '[]' });
  // A list without a file is logged and stays unloaded, but does not keep the others from loading.
  expectError('Error loading pick list: Missing error: NOT_FOUND_ERR');
  await Promise.all([Picklist.loadFormPickLists('Refer'), PickListUtil.load('Own')]);
  expect(['Own', 'Missing', 'Ruled'].map((name) => PickListUtil.isLoaded(name))).toEqual([true, false, true]);
  expect(lines.filter(({ message }) => message.endsWith('retrieved: Own'))).toHaveLength(1);
  // The file gives only a code; leaf and children are filled in as false and an empty list.
  expect(PickListUtil.entriesOf('Own')).toMatchObject([{ Code: '1', leaf: false, children: [] }]);
});

test.each([
  ['no JSON', '[{'],
  ['no list', '{}'],
  ['an entry that is none', '[null]'],
])('a file with %s can be read again once it is right', async (name, content) => {
  // Each content fails at another step: parsing, the check for a list, the check of an entry. A
  // failure must not be remembered as loaded, or the corrected file would never be read.
  await put({ [name]: content });
  expectError(`Error while requesting pick list ${name}`);
  expect([await PickListUtil.load(name), PickListUtil.getPickListData(name, '1', 'Code')]).toEqual([false, null]);
  await put({ [name]: '[{"Code": "1"}]' });
  expect([await PickListUtil.load(name), PickListUtil.getPickListData(name, '1', 'Code')]).toEqual([true, '1']);
});

test('the name of a list leads to no other folder', async () => {
  // The file exists and holds a proper list, so the refusal comes from the name and not from a
  // missing file.
  await FileUtil.writeFileContentAsText('[]', 'Other/Secret.json');
  expect(await PickListUtil.load('../Other/Secret')).toBe(false);
  // Asking for a list that was not loaded is logged, and the code comes back unchanged instead of
  // an exception.
  expectError('Error pick list store, Never asked for, not found.');
  expect(PickListUtil.getPickListRecord('Never asked for', '1', 0)).toBe('1');
});
