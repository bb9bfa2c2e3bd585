/*
 * Fills in each sample form as a crew would, then shows a second record in the same form and fills
 * it in again. What was entered must end up in the record that was shown at the time and in no
 * other. The setup resets the desk, loads its configuration and connects before it fetches the
 * pick lists, which the forms need for their choices.
 */
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { getConfigValue, getOpValue } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { synchronizePickList } from 'Morlan/mobile/logic/PicklistDownload';
import { generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import { RecordType } from 'framework/data/RecordType';
import type { Field } from 'framework/ui/Field';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, expect, test } from 'vitest';
import { configure, connect, desk, downloadConfiguration } from '../configuration/sample';
import { SAMPLE_FORMS } from '../support/sampleForms';
import { type } from './support';

const MOMENT = new Date(2026, 4, 14, 8, 5);

const choose = (field: Field) => {
  field.value = MOMENT;
};

/** How the crew fills in each kind of field. Typing doesn't come to rest. */
const ENTER: { [xtype: string]: (field: Field) => void } = {
  textfield: (field) => type(field, 'E-204'),
  textareafield: (field) => type(field, 'Bracket bent'),
  numberfield: (field) => type(field, '12'),
  togglefield: (field) => field.input.click(),
  barcode: (field) => type(field, 'TB-0118'),
  geofield: (field) => {
    field.value = '54.52,-1.55,12,';
  },
  datetimepickerfield: choose,
  dateonlypickerfield: choose,
  timeonlypickerfield: choose,
  nestedselectlist: (field) => {
    // Takes the first entry that is a leaf, so the field's pick list has to be loaded and contain
    // one.
    field.value = PickListUtil.entriesOf((field as any).picklist).find(({ leaf }) => leaf)!.Code;
  },
};

let root: Root;

beforeAll(async () => {
  root = new Root();
  await desk.resetWithSignOnForms();
  configure(await downloadConfiguration());
  loadConfigs();
  await connect();
  await synchronizePickList();
});
afterEach(() => root.removeAll({ destroy: true }));

test.each(SAMPLE_FORMS)(
  'the form %s keeps all that is entered for one record, and out of the next',
  async (formName, typeName) => {
    await Picklist.loadFormPickLists(formName);
    const { formPanel, repeatingGroup } = getConfigValue(formName)!;
    const settings = { panel: generateUpdateFormPanelConfig(formPanel), repeatingGroup, subject: { formName } };
    const [first, second] = [1, 2].map(() => RecordType.find(`Mobile.model.${typeName}`)!.create());
    const form = root.add(FormPanelBuilder.buildInputFormPanel({ ...settings, record: first })!);
    const fields = form.fields.filter(({ readOnly }) => !readOnly);
    // Copied before the form has shown the second record, to prove later that nothing of the first
    // got into it.
    const untouched = { ...second!.data };
    const empty = form.values;
    expect(fields.length).toBeGreaterThan(1);
    expect(fields.filter(({ name }) => !(name! in first!.data))).toEqual([]);
    expect((getOpValue(formName)?.picklist ?? []).filter((name) => !PickListUtil.isLoaded(name))).toEqual([]);

    // Each kind of field that can be edited needs an entry in ENTER, or this call throws.
    for (const field of fields) ENTER[field.xtype]!(field);
    const entered = Object.fromEntries(fields.map(({ name, value }) => [name, value]));
    expect(fields.filter(({ name, value }) => value === empty[name!])).toEqual([]);
    // Nothing is settled before the records change places, so text still being typed must go to
    // the first record.
    FormPanelBuilder.buildInputFormPanel({ ...settings, record: second, built: form });
    expect(first!.data).toMatchObject(entered);
    expect([second!.data, form.values]).toEqual([untouched, empty]);

    const before = { ...first!.data };
    // The form is back at its empty values, so the same steps, even a click on a toggle, give the
    // same result as before.
    for (const field of fields) ENTER[field.xtype]!(field);
    form.settle();
    expect(second!.data).toMatchObject(entered);
    expect(first!.data).toEqual(before);
  },
);
