/*
 * Types into the fields of a form in pieces with pauses, and compares the text that the field
 * shows with the value in the record. The rules work on the record during the pauses, while the
 * field keeps the text as typed until the entry ends in one of three ways. Root, rules and model
 * serve all cases, whereas the record and the form are new for each. The field of the group is in
 * a panel of its own, which openItem has to open before it can be typed in.
 */
import { GroupItem } from 'Morlan/common/model/GroupItem';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { defineModel } from 'Morlan/mobile/common/config/defineModel';
import { Validation } from 'Morlan/mobile/logic/Validation';
import type { InputForm } from 'Morlan/ux/InputForm';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import type { DataRecord } from 'framework/data/DataRecord';
import type { FormPanel } from 'framework/ui/FormPanel';
import { Root } from 'framework/ui/Root';
import type { TypedField } from 'framework/ui/TypedField';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { configure } from '../configuration/sample';
import { check, loadRules } from '../rules/support';
import { build, type } from './support';

/** They write heights in whole numbers, results without blanks around them, and the codes of parts in capitals. */
const RULES = `
  var height = get('Decimal', 'Pole.Height'), result = get('String', 'Pole.Result');
  if (height.hasData()) height.setValue(height.value().moRound(0));
  if (result.hasData()) result.setValue(result.value().moTrim());`;
const GROUP_RULES = `var code = get('String', 'Parts.Code'); code.setValue(code.value().moUpperCase());`;

/**
 * The name G7 ties the parts together: the list in the record, the button in the form, the model
 * and the call that opens an item have to use the same one.
 */
const GROUP = { name: 'G7', title: 'Parts', header: '{U1}', detail: [{ xtype: 'textfield', name: 'U1' }] };

let root: Root;
let formName: string;
let record: DataRecord;
let form: InputForm;

/**
 * It has to be a function, as formName gets its value only in beforeAll, after this line has run.
 */
const settings = () => ({
  formName,
  repeatingGroup: [GROUP] as any,
  onEdit: (owner: InputForm) => Validation.validateForm(owner, 'Edit'),
});

/** The form of the group's only item. */
function openItem(): FormPanel {
  // The click comes first, because the pane and its first level are read right after it.
  form.down('button')!.element.click();
  const { list } = Logic.repeatingGroupPane!.levels[0]!;
  Logic.showRepeatingGroupDetail('G7', list.itemStore.getAt(0)!, false, 0);
  return Logic.repeatingGroupPane!.levels[0]!.item!;
}

beforeAll(async () => {
  root = new Root();
  configure({});
  formName = await loadRules({ all: RULES, field: GROUP_RULES });
  const code = { name: 'U1', mapping: 'Code', type: 'string', path: `${formName}.Parts.Code` } as const;
  defineModel({ name: 'Morlan.model.G7Model', recordClass: GroupItem, fields: [code] });
  for (const singleton of [Logic, RepeatingGroupValidation, Validation]) singleton.start();
});
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  record = check(formName, { G7: [{ Code: '' }] });
  const items = [
    { xtype: 'numberfield', name: 'F1' },
    { xtype: 'textfield', name: 'F3' },
    { xtype: 'button', cls: 'md-rg', name: 'G7', text: 'Parts' },
  ] as const;
  form = root.add(build(record, [...items], settings()));
});
afterEach(() => {
  vi.useRealTimers();
  root.removeAll({ destroy: true });
});

/**
 * The last two act on the whole form and read form and record only when they are called, so they
 * get those of the current case.
 */
const ENDS: { [what: string]: (field: TypedField<unknown>) => void } = {
  'the field is left': (field) => field.blur(),
  'the form is sent': () => form.settle(),
  'the form takes its record anew': () => build(record, form, settings()),
};

test.each([
  { what: 'a number', name: 'F1', pieces: ['12.6', '4'], typed: '12.64', kept: '13' },
  { what: 'a text', name: 'F3', pieces: ['Behind ', 'the red ', 'door '], typed: 'Behind the red door ' },
  // From the second piece on it is typed in the middle.
  { what: 'a text in a group', name: 'U1', pieces: ['fuse80', 'a', 'b'], at: 4, typed: 'fuseab80', kept: 'FUSEAB80' },
])('$what stays as it is typed with pauses, and then shows what rules have made of it', (typing) => {
  const { name, pieces, at, typed, kept = typed.trim() } = typing;
  const isInGroup = name === 'U1';
  const inRecord = () => String(isInGroup ? record.data.G7[0].Code : record.data[name]);
  for (const [what, end] of Object.entries(ENDS)) {
    const field = (isInGroup ? openItem() : form).field(name) as TypedField<unknown>;
    // All three endings run on the same form, so what the previous one left has to go first.
    field.value = null;
    field.settle();
    for (const [index, piece] of pieces.entries()) {
      // The caret is set only once. In "fuse80" it goes to 4, "a" makes "fusea80", and "b" lands
      // behind the "a" only if nothing has rewritten the text and moved the caret meanwhile.
      if (index === 1 && at) field.input.setSelectionRange(at, at);
      type(field, piece);
      vi.advanceTimersByTime(500);
    }
    expect([field.text, inRecord()], what).toEqual([typed, kept]);
    end(field);
    expect([field.text, inRecord()], what).toEqual([kept, kept]);
  }
});
