/*
 * Builds forms around a record and checks how typed text becomes values, which events the form
 * sends, and how it copes with missing records, empty settings and failing fields. The helper show
 * makes a new form for the current record, while build with an existing form fills that form
 * again, often with another record. What is typed reaches the record when the field is left or the
 * form is settled. Each test starts with a new record and ends with the features off and the forms
 * destroyed.
 */
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import { Features } from 'Morlan/mobile/logic/Features';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import type { Carousel } from 'framework/ui/Carousel';
import type { ItemConfig } from 'framework/ui/factory';
import { hideMask, showMask } from 'framework/ui/masks';
import type { NumberField } from 'framework/ui/NumberField';
import { Root } from 'framework/ui/Root';
import { otherApps } from 'platform/Apps';
import { device } from 'platform/Device';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { configure } from '../configuration/sample';
import { expectError } from '../support/setup';
import { build, type } from './support';

const checks = new RecordType({
  name: 'Test.PoleCheck',
  fields: [
    { name: 'F1', type: 'int', allowNull: true },
    { name: 'F2', type: 'float', allowNull: true },
    { name: 'F3', type: 'string' },
    { name: 'F4', type: 'date' },
    { name: 'F5', type: 'boolean' },
    { name: 'G7' },
  ],
});

let root: Root;
let record: DataRecord;

const show = (...items: ItemConfig[]): InputForm => root.add(build(record, items));

beforeAll(() => {
  root = new Root();
  configure({});
  // Links the group button G7 to the path that the opengroup event passes on. G9 has no such
  // entry.
  FieldMaps.initialize(new Map(), new Map([['G7', { path: 'PoleCheck.Parts', isBaseline: false }]]));
});
beforeEach(() => {
  record = checks.create();
});
afterEach(() => {
  vi.restoreAllMocks();
  Features.disableAllFeatures();
  root.removeAll({ destroy: true });
});

// An int goes down to the next whole number, so -2.5 becomes -3, but decimals are cut off towards
// zero, so -1.239 becomes -1.23. The comma in 12,500 separates thousands. Limits of 0 and 1 don't
// change a value.
test.each([
  ['F1', undefined, '12.75', 12, '12'],
  ['F1', undefined, '-2.5', -3, '-3'],
  ['F2', 2, '1.239', 1.23, '1.23'],
  ['F2', 2, '-1.239', -1.23, '-1.23'],
  ['F2', 0, '12,500', 12500, '12500'],
  ['F2', undefined, '1.239', 1.239, '1.239'],
])(
  'the number field %s with %s decimals makes of %s the number %s, whatever its limits',
  (name, precision, text, value, written) => {
    const field = show({ xtype: 'numberfield', name, precision, min: 0, max: 1 }).field(name) as NumberField;
    type(field, text);
    // The text stays as typed while the user is in the field, and is rewritten only when the field
    // is left.
    expect(field.text).toBe(text);
    field.blur();
    expect([record.get(name), field.value, field.text]).toEqual([value, value, written]);
  },
);

test('a field that fails costs neither the others their values nor the form its edits', () => {
  const next = checks.create({ F1: 7, F3: 'next' });
  record.set({ F1: 5, F3: 'first' });
  const form = show({ xtype: 'numberfield', name: 'F1' }, { xtype: 'textfield', name: 'F3' });
  // Fails once, when the form is filled with the next record; the first filling is already done.
  vi.spyOn(form.field('F1')!, 'setSilently').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  expectError("The field F1 can't show its value");
  build(next, form);
  // F1 shows nothing instead of the 5 from the record before, and F3 is filled although it comes
  // after the failure.
  expect(form.values).toEqual({ F1: null, F3: 'next' });
  type(form.field('F3')!, '!');
  form.settle();
  // The emptied F1 must not be written back: the next record keeps its 7, and the first one gets
  // none of the edits.
  expect([record.data, next.data]).toMatchObject([
    { F1: 5, F3: 'first' },
    { F1: 7, F3: 'next!' },
  ]);
});

test('settings that the server leaves empty cost the form nothing', () => {
  // Signs of host validation appear only on a tablet with the feature on, so both are needed for
  // the null list of fields to matter.
  vi.spyOn(device, 'type', 'get').mockReturnValue('Tablet');
  Features.enableFeature('HostValidation');
  configure([{ obj: 'PoleCheck', op: { hostValidationFields: null }, value: {} }]);
  const notes = { xtype: 'textfield', name: 'F3', maxLength: null, placeholder: null };
  // The list of items has a null in it too, and the form must pass over it.
  const form = show(...([null, notes] as ItemConfig[]));
  type(form.field('F3')!, 'typed');
  form.settle();
  expect(record.data.F3).toBe('typed');
});

test('without a record the form stays as it is', () => {
  record.set('F3', 'kept');
  const form = show({ xtype: 'textfield', name: 'F3' });
  expectError('Input record is undefined.');
  const settings = { panel: { xtype: 'formpanel' }, built: form, subject: { formName: 'Other' } } as const;
  // The existing form is handed in, yet neither its record nor its name may change: Other is not
  // taken over.
  expect(FormPanelBuilder.buildInputFormPanel({ ...settings, record: undefined })).toBe(undefined);
  expect([form.record, form.formName, form.values.F3]).toEqual([record, 'PoleCheck', 'kept']);
});

test('the form says when the user begins to fill it in', () => {
  const form = show(
    { xtype: 'textfield', name: 'F3' },
    { xtype: 'dateonlypickerfield', name: 'F4' },
    { xtype: 'togglefield', name: 'F5' },
    { xtype: 'dateonlypickerfield', name: 'read', readOnly: true },
    { xtype: 'passwordfield', name: 'shown' },
  );
  // Counts the inputFieldTap events during one action, and stops listening afterwards so that the
  // actions don't add up.
  const begun = (happens: () => void) => {
    let count = 0;
    const end = form.on('inputFieldTap', () => count++);
    happens();
    end();
    return count;
  };
  // The actions run in this order and build on each other. A text field reports when its typed
  // text is settled, not on focus; a date field reports on focus and a toggle on its click. A
  // read-only field reports nothing.
  expect([
    begun(() => form.field('F3')!.focus()),
    begun(() => type(form.field('F3')!, 'a')),
    begun(() => form.settle()),
    begun(() => form.field('F4')!.focus()),
    begun(() => {
      // Something has covered the form, and then another window.
      showMask(form);
      hideMask(form);
      const { input } = form.field('F4')!;
      // Imitates a change of windows: the events say that the focus left and came back, but the
      // input has been the active element throughout. That is no new beginning, unlike the later
      // return from another field.
      for (const event of ['focusout', 'focusin']) input.dispatchEvent(new FocusEvent(event, { bubbles: true }));
      expect(document.activeElement).toBe(input);
    }),
    begun(() => form.field('read')!.focus()),
    begun(() => form.field('F4')!.focus()),
    begun(() => form.field('F5')!.input.click()),
  ]).toEqual([0, 0, 1, 1, 0, 0, 1, 1]);
  // The record has no field of this name, so what is typed here is neither reported nor stored.
  type(form.field('shown')!, 'secret');
  expect(begun(() => form.settle())).toBe(0);
  expect(record.data).not.toHaveProperty('shown');
});

test('pages stay where they are while the user is in a text, and begin anew with each record', () => {
  const pages: ItemConfig[] = [
    { xtype: 'container', items: [{ xtype: 'togglefield', name: 'F5' }] },
    { xtype: 'container', items: [{ xtype: 'textfield', name: 'F3' }] },
  ];
  const form = show({ xtype: 'carousel', items: pages });
  const carousel = form.down('carousel') as Carousel;
  carousel.activeIndex = 1;
  form.field('F3')!.focus();
  // While the user is in a text the pages are locked, and leaving the field frees them.
  expect(carousel.locked).toBe(true);
  form.field('F3')!.blur();
  expect(carousel.locked).toBe(false);
  form.field('F3')!.focus();
  // The form gets its new record while the text still has the focus, so the lock must also go
  // without the field being left.
  build(checks.create(), form);
  expect([carousel.locked, carousel.activeIndex]).toEqual([false, 0]);
});

test('a group opens once, for the record that shows, after what was typed has reached it', async () => {
  const form = show(
    { xtype: 'textfield', name: 'F3' },
    { xtype: 'button', cls: 'md-rg big', name: 'G7', text: 'Parts' },
  );
  const next = checks.create();
  const groups = [{ name: 'G7', title: 'Parts', header: '', detail: [] }];
  const opened = vi.fn();
  // The value is read at the moment of the event, so it proves that the text was in the record by
  // then.
  form.on('opengroup', ({ record, formName, repeatingGroup }, ...group) =>
    opened(record === next && record.get('F3'), formName, repeatingGroup, ...group),
  );
  // Filling the same form three times must not add up listeners, and the latest name and groups
  // are the ones that count.
  for (let times = 0; times < 3; times++) build(next, form, { formName: 'Latest', repeatingGroup: groups });
  type(form.field('F3')!, 'typed');
  // A click from code doesn't move the focus, so the typed text reaches the record only if the
  // button sees to it.
  form.down('button')!.element.click();
  expect(opened.mock.calls).toEqual([['typed', 'Latest', groups, 'G7', 'PoleCheck.Parts']]);
});

test('a group that no record has does not open', async () => {
  const form = show({ xtype: 'button', cls: 'md-rg', name: 'G9', text: 'Parts' });
  const heard = vi.fn();
  form.on('opengroup', heard);
  form.on('inputFieldTap', heard);
  // The missing field is logged when the button is tapped, and neither event is sent.
  expectError('There is no field for the group G9');
  await userEvent.click(page.getByRole('button', { name: 'Parts' }));
  expect(heard).not.toHaveBeenCalled();
});

test('a button opens another application, which is told of the form as it stands', async () => {
  const openLink = vi.spyOn(otherApps, 'openLink').mockResolvedValue(true);
  record.set({ FormName: 'PoleCheck', FormId: 'f 1' });
  const form = show({ xtype: 'button', cls: 'tov-mei', text: 'Measure', urlScheme: 'gauge://pole' } as ItemConfig);
  // The record type of this test can't be exported, so the link carries an empty object as its
  // data, but it is still opened.
  expectError('Unknown record type.');
  // A second filling of the form must not make one tap open the application twice.
  build(record, form);
  await userEvent.click(page.getByRole('button', { name: 'Measure' }));
  const facts = 'ordernumber=&orderstate=&activitynumber=&latitude=&longitude=&data=%7B%7D';
  expect(openLink.mock.calls).toEqual([[`gauge://pole?formname=PoleCheck&formid=f%201&${facts}`]]);
});

test.each([
  ['Tablet', true, 1],
  ['Tablet', false, 0],
  ['Phone', true, 0],
])('on a %s, with host validation %s, the label of a field has %s signs of it', (deviceType, isOn, count) => {
  vi.spyOn(device, 'type', 'get').mockReturnValue(deviceType as any);
  if (isOn) Features.enableFeature('HostValidation');
  // The list also names a field that the form doesn't have, which must do no harm. F1 is not in
  // the list and gets no sign.
  configure([{ obj: 'PoleCheck', op: { hostValidationFields: ['F3', 'missing'] }, value: {} }]);
  const form = show(
    { xtype: 'textfield', name: 'F3', label: 'Result' },
    { xtype: 'textfield', name: 'F1', label: 'Height' },
  );
  // Filled again, the form must still show one sign and not two.
  build(record, form);
  expect(form.element.querySelectorAll('.kep-icon-host-validate-pass')).toHaveLength(count);
});
