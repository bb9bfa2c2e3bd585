/*
 * Runs rules against a form with a repeating group and against the views that open from it. The
 * rules are loaded once, together with the models that tie each field to a path in them. Before
 * each test a record with three parts is checked, a form is built on it and its group is opened,
 * so a test begins at the list of parts. From there an edit passes through a field into the
 * record, the rules judge it, and the test reads values, marks and open levels back.
 */
import { GroupItem } from 'Morlan/common/model/GroupItem';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { defineModel } from 'Morlan/mobile/common/config/defineModel';
import { text } from 'Morlan/mobile/common/Localization';
import { Validation } from 'Morlan/mobile/logic/Validation';
import type { InputForm } from 'Morlan/ux/InputForm';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import type { DataRecord } from 'framework/data/DataRecord';
import type { FormPanel } from 'framework/ui/FormPanel';
import type { NumberField } from 'framework/ui/NumberField';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { configure } from '../configuration/sample';
import { check, loadRules } from '../rules/support';
import { build, type } from './support';

/** Parts need a quantity, their bolts a size. The quantities add up to the height, which every part knows. */
const RULES = `
  function each(path, work) {
    var count = group.getCount(NAME, path);
    group.startLoop(NAME, path);
    for (var i = 0; i < count; i++) { work(); group.incrementLoop(NAME, path); }
  }
  function checkPart() {
    var quantity = get('Integer', 'Parts.Qty');
    events.raiseClearErrors(quantity);
    if (!quantity.hasData()) events.raiseError(quantity, 'How many?');
    else if (quantity.value() > 50) events.raiseWarning(quantity, 'So many?');
    if (quantity.value() === 7) events.raiseError(get('String', 'Parts.Bolts.Size'), 'Seven need bolts');
  }
  function checkBolt() {
    var size = get('String', 'Parts.Bolts.Size');
    events.raiseClearErrors(size);
    if (!size.hasData()) events.raiseError(size, 'Which size?');
  }
  function addUp() {
    var total = get('Integer', 'Parts.Qty').sum();
    get('Integer', 'Pole.Height').setValue(total);
    each('Parts', function () { get('Integer', 'Parts.Total').setValue(total); });
  }`;
const ALL = `if (!group.getCount(NAME, 'Parts')) events.raiseError(get('Integer', 'Parts.Qty'), 'Which parts?');
  each('Parts', function () { checkPart(); each('Parts.Bolts', checkBolt); }); addUp();`;
/**
 * `path` is the field that was edited. A size can't change the total, so its own check is enough.
 * A quantity of 0 in one part empties the whole group, not just that part.
 */
const FIELD = `if (/Size$/.test(path)) { checkBolt(); return; }
  if (get('Integer', 'Parts.Qty').value() === 0) get('String', 'Parts').setValue(null);
  checkPart();
  addUp();`;

/**
 * The button U4 inside a part has the name of the second group, which is the one it opens. The
 * maximum of U1 is also the value above which the rules warn.
 */
const GROUPS = [
  {
    name: 'G7',
    title: 'Parts',
    header: '{U1}',
    detail: [
      { xtype: 'numberfield', name: 'U1', min: 1, max: 50 },
      { xtype: 'numberfield', name: 'U2' },
      { xtype: 'button', cls: 'md-rg', name: 'U4' },
    ],
  },
  { name: 'U4', title: 'Bolts', header: '{U5}', detail: [{ xtype: 'textfield', name: 'U5' }] },
];

let root: Root;
let formName: string;
let record: DataRecord;
let form: InputForm;
/**
 * One entry for each `fieldsupdatedbyval`, with its names joined by spaces.
 */
let updated: string[] = [];

/**
 * The open groups from the outermost inwards, each with its list and, while one is shown, its
 * item. `level` is the innermost.
 */
const levels = () => Logic.repeatingGroupPane!.levels;
const level = () => levels().at(-1)!;
const faulty = () => [...level().list.element.querySelectorAll('.m-val-error')].map(({ textContent }) => textContent);
/**
 * The name may be that of a field or of a nested group's button. Without a mark the result is
 * undefined.
 */
const markOf = (name: string) => {
  const { mark } = level().item!.field(name) ?? level().item!.down(`button[name=${name}]`)!;
  return mark && `${mark.kind}: ${mark.text}`;
};

const openGroup = (owner: FormPanel) => owner.down('button')!.element.click();

/**
 * The index counts within the innermost open list, so the same call opens a part or, one level
 * further in, a bolt.
 */
function openItem(index: number): void {
  const { list } = level();
  Logic.showRepeatingGroupDetail(list.group.name, list.itemStore.getAt(index)!, false, index);
}

/**
 * Tests compare right after this, so the edit must have reached the record and the rules by the
 * time it returns.
 */
function enter(name: string, value: unknown): void {
  level().item!.field(name)!.value = value;
  level().item!.settle();
}

beforeAll(async () => {
  root = new Root();
  configure({});
  // The paths of the models begin with the name returned here, so the rules have to be loaded
  // before any model is defined.
  formName = await loadRules({ all: ALL, field: FIELD, text: RULES });
  const field = (name: string, mapping: string, path: string, type?: 'int' | 'string' | 'boolean') => ({
    name,
    mapping,
    type,
    allowNull: type !== 'boolean',
    path: `${formName}.${path}.${mapping}`,
  });
  const define = (name: string, ...fields: ReturnType<typeof field>[]) =>
    defineModel({ name: `Morlan.model.${name}Model`, recordClass: GroupItem, fields });
  define(
    'G7',
    field('U1', 'Qty', 'Parts', 'int'),
    field('U2', 'Total', 'Parts', 'int'),
    field('U3', 'IsOld', 'Parts', 'boolean'),
    field('U4', 'Bolts', 'Parts'),
  );
  define('U4', field('U5', 'Size', 'Parts.Bolts', 'string'));
  for (const singleton of [Logic, RepeatingGroupValidation, Validation]) singleton.start();
  Validation.on('fieldsupdatedbyval', (_, names) => updated.push(names.join(' ')));
});

beforeEach(() => {
  // The quantities add up to 9. The second part holds its only bolt as a bare object instead of a
  // list, and the last bolt of the third part lacks its size.
  record = check(formName, {
    G7: [{ Qty: 2 }, { Qty: 3, Bolts: { Size: 'M12' } }, { Qty: 4, Bolts: [{ Size: 'M8' }, {}] }],
  });
  const items = [
    { xtype: 'numberfield', name: 'F1' },
    { xtype: 'button', cls: 'md-rg', name: 'G7', text: 'Parts' },
  ] as const;
  form = root.add(build(record, [...items], { formName, repeatingGroup: GROUPS as any }));
  Validation.validateForm(form, 'Open');
  // Emptied after the opening validation, so that a test finds only what its own edits cause.
  updated = [];
  openGroup(form);
});
afterEach(() => root.removeAll({ destroy: true }));

test('a new item asks to be filled in until it is, and a button says how many items its group has', () => {
  const state = () => ({
    last: [...level().list.element.querySelectorAll('.ui-list-row')].at(-1)?.textContent,
    count: form.down('button')!.badgeText,
  });
  level().list.addRepeatingGroupItem();
  // The rules have written the total into it.
  expect([record.data.G7[3].Total, state()]).toEqual([9, { last: 'Tap to fill in', count: 4 }]);
  Logic.repeatingGroupPane!.hide();
  openGroup(form);
  expect(state()).toEqual({ last: 'Tap to fill in', count: 4 });
  openItem(2);
  expect(level().item!.down('button')!.badgeText).toBe(2);
  Logic.repeatingGroupPane!.returnTo(level().list);
  openItem(3);
  enter('U1', 5);
  expect(state()).toEqual({ last: '5', count: 4 });
  // Now the rules empty the group.
  enter('U1', 0);
  expect(state()).toEqual({ last: undefined, count: 0 });
  expect(level().list.element.textContent).toBe('Nothing entered yet');
});

test('an edit in an item reaches the record, and what the rules make of it every item and the form', () => {
  // 2 + 3 + 4 make the 9 in F1. The faulty row is the third part, because of its bolt without a
  // size.
  expect([form.values.F1, faulty().length]).toEqual([9, 1]);
  openItem(0);
  enter('U1', 60);
  // 60 + 3 + 4 make 67, which the rules write into the parts that aren't open as well.
  expect(record.data.G7.map(({ Qty, Total }: any) => [Qty, Total])).toEqual([
    [60, 67],
    [3, 67],
    [4, 67],
  ]);
  expect(levels()[0]!.list.itemStore.records.map((item) => item.get('U2'))).toEqual([67, 67, 67]);
  expect([level().item!.field('U2')!.value, form.values.F1]).toEqual([67, 67]);
  expect([markOf('U1'), markOf('U4')]).toEqual(['warning: So many?', undefined]);
  // A part without a quantity adds nothing, so 3 + 4 leave 7.
  enter('U1', null);
  expect([markOf('U1'), form.values.F1]).toEqual(['error: How many?', 7]);
  // Each edit is told once, beginning with the edited path. Names after the second are left out of
  // the comparison.
  expect(updated.map((names) => names.split(' ').slice(0, 2))).toEqual([
    ['G7[0].Qty', 'F1'],
    ['G7[0].Qty', 'F1'],
  ]);
  // The record already holds null here, so a change to null is no change and tells nothing more.
  level().item!.fire('fieldchange', level().item!, `${formName}.Parts.Qty`, null);
  expect(updated).toHaveLength(2);
});

test('a number typed beyond its limit stays, and the rules judge it', () => {
  openItem(0);
  const field = level().item!.field('U1') as NumberField;
  field.select();
  // Replaces the selected 2 as keys would. The maximum of 50 neither cuts nor refuses the 125.
  document.execCommand('insertText', false, '125');
  field.blur();
  expect([field.text, record.data.G7[0].Qty, markOf('U1')]).toEqual(['125', 125, 'warning: So many?']);
});

test('what is wrong in a nested group leads from the form down to the field', async () => {
  expect(form.down('button')!.mark?.kind).toBe('error');
  openItem(2);
  expect([markOf('U1'), markOf('U4')?.slice(0, 6)]).toEqual([undefined, 'error:']);
  openGroup(level().item!);
  // The nested list may mark its row a little later than it opens.
  await expect.poll(faulty).toHaveLength(1);
  openItem(1);
  expect(markOf('U5')).toBe('error: Which size?');
  enter('U5', 'M10');
  expect(record.data.G7[2].Bolts).toEqual([{ Size: 'M8' }, { Size: 'M10' }]);
  expect([markOf('U5'), form.down('button')!.mark]).toEqual([undefined, undefined]);
});

test('what rules say of a group without items stands at its button', () => {
  const button = form.down('button')!;
  openItem(0);
  // The rules put this error on the size of a bolt, but the first part has no bolts. It therefore
  // stands at the button U4, while the form's button shows the general text for a fault further
  // in.
  enter('U1', 7);
  expect([markOf('U4'), button.mark?.text]).toEqual(['error: Seven need bolts', text('InvalidGroupData')]);
  // With no parts left, an error on their quantity has no item to stand in, so the form's button
  // shows it in its own words.
  record.set('G7', null);
  Validation.validateForm(form, 'Refresh');
  expect(button.mark).toEqual({ kind: 'error', text: 'Which parts?' });
});

test('items that come and go do so in the record, and everything is checked anew', () => {
  const { list } = level();
  list.addRepeatingGroupItem();
  expect(record.data.G7[3]).toEqual({ IsOld: false, Total: 9 });
  // The new part has no quantity yet, which makes a second faulty row beside the third part.
  expect([faulty().length, list.itemStore.getAt(3)!.get('U2')]).toEqual([2, 9]);
  // Without the part of 3, 2 + 4 leave 6.
  list.deleteRepeatingGroupItem(list.itemStore.getAt(1)!);
  expect(record.data.G7.map(({ Qty, Total }: any) => [Qty, Total])).toEqual([
    [2, 6],
    [4, 6],
    [undefined, 6],
  ]);
  expect([form.values.F1, faulty().length]).toEqual([6, 2]);
});

test('the only item of a group can be deleted where it has no list around it', () => {
  openItem(1);
  openGroup(level().item!);
  const { list } = level();
  list.deleteRepeatingGroupItem(list.itemStore.getAt(0)!);
  // The bare object has become an empty list.
  expect(record.data.G7[1].Bolts).toEqual([]);
});

test('groups close when the record of their form goes, whatever is being typed', () => {
  openItem(0);
  // The typing isn't finished when the record goes, and must not keep the pane open.
  type(level().item!.field('U1')!, '5');
  record.destroy();
  expect([Logic.repeatingGroupPane, form.record]).toEqual([undefined, undefined]);
});

test('an item that rules remove while it is open closes', () => {
  openItem(1);
  // The 0 empties the group, so the item closes while the list around it stays open without rows.
  enter('U1', 0);
  expect([record.data.G7, levels().length, level().item, level().list.itemStore.records]).toEqual([
    null,
    1,
    undefined,
    [],
  ]);
});
