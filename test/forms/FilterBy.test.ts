/*
 * Checks that an entry chosen from a picklist is cleared once the field that filters the list no
 * longer lets it be offered. filterFields maps a filtering field to the fields it narrows, and the
 * FilterKey of each entry says for which value it is offered. A change comes in through
 * validateForm, through the event fieldsupdatedbyval or by calling FilterBy directly. The
 * configuration, the entries and the controller are set up once, and the forms are removed after
 * each test.
 */
import { FilterByController } from 'Mobile/controller/FilterByController';
import { getStore } from 'Mobile/store/getStore';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { FilterBy } from 'Morlan/logic/FilterBy';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Validation } from 'Morlan/mobile/logic/Validation';
import type { InputForm } from 'Morlan/ux/InputForm';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { configure, downloadConfiguration } from '../configuration/sample';
import { build } from './support';

const DEFECT = { picklistName: 'Defects', elementFieldPath: 'F9', isBaseline: true };

let root: Root;

beforeAll(async () => {
  root = new Root();
  const configuration = await downloadConfiguration();
  const poleCheck = configuration.find(({ obj }) => obj === 'PoleCheck');
  // A filtering field may name a list of targets, as F8 does, or a single one, as F12 does. Paths
  // lead into groups: G1.Insulators.Type is the type of each insulator within each item of G1.
  poleCheck.op.filterFields = {
    F8: [DEFECT, { picklistName: 'Defects', elementFieldPath: 'G1.Insulators.Type' }],
    F12: { ...DEFECT, picklistName: 'Missing' },
    'G1.DefectClass': [
      { picklistName: 'Defects', elementFieldPath: 'G1.DefectCode' },
      { picklistName: 'Defects', elementFieldPath: 'G1.Insulators.Type' },
    ],
  };
  configure(configuration);
  loadConfigs();
  // ROT is offered while the filter is POLE, and HOT while it is 7. No entry belongs to WIRE, so
  // that value clears both.
  PickListUtil.setEntries('Defects', [
    { Code: 'ROT', FilterKey: 'POLE' },
    { Code: 'HOT', FilterKey: '7' },
  ]);
  new FilterByController().init();
});
afterEach(() => {
  vi.restoreAllMocks();
  root.removeAll({ destroy: true });
});

const open = (values: object): InputForm => {
  const record = getStore('TaskUpdateStore').add({ FormName: 'PoleCheck', ...values })[0]!;
  return root.add(build(record, [{ xtype: 'textfield', name: 'F9' }]));
};

const insulators = (...codes: (string | null)[]) => codes.map((Type) => ({ Type }));

// The number 7 matches the key '7'. GONE is in no list and is cleared even under POLE. A change of
// F12 clears nothing, as its list has no entries here, and a change of F3 doesn't apply the filter
// of F8, though WIRE stands there.
test.each([
  { F8: 'POLE', kept: true },
  { F8: 'WIRE', kept: false },
  { F8: '', kept: true },
  { F8: 7, F9: 'HOT', kept: true },
  { F8: 'POLE', F9: 'GONE', kept: false },
  { changed: 'F12', F12: 'WIRE', kept: true },
  { changed: 'F3', F8: 'WIRE', kept: true },
])('a chosen entry stays only while it is offered: %o', async ({ kept, changed = 'F8', F9 = 'ROT', ...values }) => {
  const form = open({ F9, ...values });
  await Validation.validateForm(form, 'Edit', changed);
  // The record and the field are both compared, since a cleared entry must also vanish from what
  // the user sees.
  expect([form.record!.get('F9'), form.values.F9]).toEqual(kept ? [F9, F9] : [null, '']);
});

test('the filters of a form may be configured under another name than its rules', () => {
  const form = open({ F8: 'WIRE', F9: 'ROT' });
  // Fills the same form again, with one name for its rules and another under which its filters are
  // looked up.
  build(form.record!, form, { formName: 'PoleCheckRecord', configName: 'PoleCheck' });
  Validation.fire('fieldsupdatedbyval', form, ['F8'], 'Edit');
  expect(form.record!.get('F9')).toBeNull();
});

test('entries chosen in groups go with the field that filters them, and the record has changed', async () => {
  // Insulators comes as a list, as a single object and not at all; clearing keeps each of these
  // shapes.
  const G1 = [{ Insulators: insulators('ROT', 'HOT') }, { Insulators: { Type: 'ROT' } }, {}];
  const { record } = open({ G1, F8: '7' });
  // Makes the present values the starting point, so that changes() lists only what the clearing
  // did.
  record!.commit();
  // F9 is reported as filtered by F8 although no value was given for it, and so it is missing from
  // the changes below.
  expect(FilterBy.clearPicklistsOnFieldChange('F8', record!, 'PoleCheck')).toEqual(['G1.Insulators.Type', 'F9']);
  expect(record!.get('G1')).toEqual([{ Insulators: insulators(null, 'HOT') }, { Insulators: { Type: null } }, {}]);
  expect([...record!.changes()]).toEqual([['G1', G1]]);
});

test('a filter in an item of a group concerns that item alone, and its fields are checked again', async () => {
  const item = { DefectClass: 'WIRE', DefectCode: 'ROT', Insulators: insulators('ROT') };
  // The second item is a copy, not the same object, or clearing one would show in both.
  const form = open({ G1: [item, structuredClone(item)] });
  const check = vi.spyOn(RepeatingGroupValidation, 'validateRepeatingGroupRecord').mockReturnValue();
  Validation.fire('fieldsupdatedbyval', form, ['G1[1].DefectClass'], 'Edit');
  const cleared = { DefectClass: 'WIRE', DefectCode: null, Insulators: insulators(null) };
  expect(form.record!.get('G1')).toEqual([item, cleared]);
  // The fields are checked under the path of their group in the form's model, where G1 is
  // Crossarms.
  expect(check.mock.calls.map(([, path]) => path)).toEqual([
    'PoleCheck.Crossarms.Insulators.Type',
    'PoleCheck.Crossarms.DefectCode',
  ]);
});

test('rules that change the filter whenever the field is checked come to an end', () => {
  const form = open({ F8: 'WIRE', F9: 'ROT' });
  // Stands for a rule that flips F8 between WIRE and POLE and reports the change at once, which
  // would call itself without end if nothing stopped it.
  const check = vi.spyOn(Validation, 'validateField').mockImplementation((checked, name) => {
    checked.record!.set({ F8: checked.record!.get('F8') === 'WIRE' ? 'POLE' : 'WIRE' });
    Validation.fire('fieldsupdatedbyval', checked, [name, 'F8'], 'Edit');
  });
  for (let edit = 0; edit < 2; edit++) Validation.fire('fieldsupdatedbyval', form, ['F8'], 'Edit');
  // One check for each of the two edits: the nested event starts no further check, and the stop is
  // lifted again before the next edit.
  expect(check).toHaveBeenCalledTimes(2);
});
