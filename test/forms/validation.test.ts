/*
 * Runs the checks of a form when it opens, with each edit and when it is sent, and looks at the
 * marks, the messages, the page dots and the local database. A test calls open, which puts a
 * record into the store and builds the form on it, then check for an event, and reads the result
 * with marks. These work on the shared report and form, so open has to come first. Configuration,
 * rules and listeners are set up once for all tests. Where the outcome depends on the user's
 * answer, a test keeps the promise, answers the message and awaits the promise only then.
 */
import { getStore } from 'Mobile/store/getStore';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { FileUtil } from 'Morlan/common/FileUtil';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { RuleContext } from 'Morlan/common/validation/RuleContext';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { getConfigValue, loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { synchronizeValidation } from 'Morlan/mobile/logic/ValidationDownload';
import { generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import type { FormEvent, FormSubject, InputForm } from 'Morlan/ux/InputForm';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Carousel } from 'framework/ui/Carousel';
import { Root } from 'framework/ui/Root';
import { device } from 'platform/Device';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { configure, downloadConfiguration } from '../configuration/sample';

const FORM: string = 'JobReport';
/**
 * With these values the form has no marks, and tests override single ones to bring about what they
 * need. Month 4 is May, as Date counts months from 0.
 */
const READY = { WorkDoneCode: 'REPAIR', WorkFinishedAt: new Date(2026, 4, 14), IsSupplyOn: true, IsSiteSafe: true };

let root: Root;
let report: DataRecord;
let form: InputForm;
let updated: string[];

/** What the form says of its fields and groups: "IsSiteSafe error: …". */
const marks = () => {
  // A group shows its mark on its button. Only the first button is looked at, so the mark of a
  // second group would not be listed.
  const buttons = [form.down('button')!];
  return [...form.fields, ...buttons].flatMap(({ name, mark }) => (mark ? `${name} ${mark.kind}: ${mark.text}` : []));
};

const check = (event: FormEvent) => Validation.validateForm(form, event);

/**
 * What is in more goes into the subject of the form, which is how tests add mandatory fields,
 * related records or a check of their own.
 */
function open(values: object, more: Partial<FormSubject> = {}): void {
  report = getStore('TaskUpdateStore').add({ FormName: 'JobReport', ...values })[0]!;
  const { formPanel, repeatingGroup } = getConfigValue(FORM)!;
  form = FormPanelBuilder.buildInputFormPanel({
    panel: generateUpdateFormPanelConfig(formPanel),
    record: report,
    subject: { formName: FORM, ...more },
    repeatingGroup,
    // An edit passes the name of its field, while check passes none and so asks about the whole
    // form.
    onEdit: (owner, field) => Validation.validateForm(owner, 'Edit', field.name),
  })!;
  root.add(form);
}

beforeAll(async () => {
  root = new Root();
  configure(await downloadConfiguration());
  loadLocalizedStrings();
  loadConfigs();
  FileUtil.start();
  await device.start();
  setHostUrl(location.hostname, location.port, 'http');
  Comm.saveAuthentication({ Authorization: `Basic ${btoa('crew1:crew1')}` });
  await synchronizeValidation();
  RepeatingGroupValidation.start();
  Validation.start();
  TaskPersist.listenToStore();
  // The listener stays for all tests and adds to the array that beforeEach has put in place last.
  // The names of one event are joined, so each entry stands for one event.
  Validation.on('fieldsupdatedbyval', (_, names) => updated.push(names.join(' ')));
});
beforeEach(() => {
  updated = [];
});
afterEach(() => {
  vi.restoreAllMocks();
  root.removeAll({ destroy: true });
});

test('a form that opens is filled in and says what is missing, and an edit is checked at once', async () => {
  open({ Materials: [{ MaterialCode: 'FUSE', MaterialQuantity: 60 }] });
  // The outcome can tell of more than the marks do: a field or group has a single mark, and here
  // the warning is not among them.
  expect(await check('Open')).toEqual({ isValid: false, hasErrors: true, hasWarnings: true });
  // No such value was given to open, so it comes from the check on opening.
  expect(form.values.WorkFinishedAt).toBeInstanceOf(Date);
  expect(marks()).toEqual([
    'WorkDoneCode error: Choose what was done',
    'Materials error: Please check the entries in this group.',
  ]);
  // Nothing is awaited between the edit and the next line, so the check of an edit has to be done
  // before the assignment returns.
  form.field('WorkDoneCode')!.value = 'REPAIR';
  expect(marks()).toEqual(['Materials error: Please check the entries in this group.']);
  expect(updated).toEqual(['WorkFinishedAt', 'WorkDoneCode']);
});

test('once its rules were stopped, a form is checked when it shows again, but not with each edit', async () => {
  open({ ...READY, WorkDoneCode: '' });
  await check('Open');
  RuleContext.of(report).wasStopped = true;
  // The edit is passed on to the validation as usual, but the old mark stays. Only the check of
  // the whole form below takes it away.
  form.field('WorkDoneCode')!.value = 'REPAIR';
  expect(marks()).toEqual(['WorkDoneCode error: Choose what was done']);
  await check('Edit');
  expect(marks()).toEqual([]);
});

test('a form with errors is not sent, and its pages lead to them', async () => {
  // Just one of the three leads to a mark: the notes are empty, the code is filled in by READY,
  // and the form has no field for the last.
  const mandatoryFields = ['WorkDoneNotes', 'WorkDoneCode', 'Unknown'];
  open({ ...READY, IsSiteSafe: false, IsSupplyOn: false }, { mandatoryFields });
  const outcome = await check('Submit');
  expect(outcome).toEqual({ isValid: false, hasErrors: true, hasWarnings: true });
  expect(marks()).toEqual([
    'IsSupplyOn warning: The supply is still off',
    'IsSiteSafe error: Make the site safe before you send the report',
    'WorkDoneNotes error: Required',
  ]);
  await userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: 'OK' }));
  const pages = form.down('carousel') as Carousel;
  // A dot counts as marked when it has a colour of its own in its style.
  const dots = () =>
    Array.from(pages.element.querySelectorAll<HTMLElement>('.ui-dots > *'), ({ style }) => !!style.color);
  expect(dots()).toEqual([true, true]);
  // The values go into the record and not into the fields, and the next check has to find them
  // there and clear marks and dots alike.
  report.set({ IsSiteSafe: true, IsSupplyOn: true, WorkDoneNotes: 'Done' });
  expect(await check('Submit')).toEqual({ isValid: true, hasErrors: false, hasWarnings: false });
  expect([marks(), dots()]).toEqual([[], [false, false]]);
});

test.each<[where: string, values: object, mandatoryFields: string[], name: string]>([
  ['in a field', {}, ['WorkDoneNotes'], 'WorkDoneNotes'],
  ['in a group', { Materials: [{ MaterialCode: 'FUSE' }] }, [], 'Materials'],
])('the message about an error %s leads to it from another page', async (_, values, mandatoryFields, name) => {
  open({ ...READY, ...values }, { mandatoryFields });
  // In a low form the right page alone is not enough, as the field may still be below the visible
  // part.
  form.height = 230;
  const pages = form.down('carousel')!;
  // A group has no field of its name, so its button is taken instead.
  const [{ element }] = [form.field(name) ?? form.down(`button[name=${name}]`)!];
  // Four separate answers show in a failure which side is out of view. Vertically it is enough
  // that the top edge is visible, but sideways the whole element has to fit into the window.
  const isInView = () => {
    const [field, view] = [element, form.element].map((one) => one.getBoundingClientRect());
    return [field!.top >= view!.top, field!.top < view!.bottom, field!.left >= 0, field!.right <= innerWidth];
  };
  // It doesn't wait for the message.
  expect(await check('Submit')).toMatchObject({ hasErrors: true });
  expect(pages.activeIndex).toBe(0);
  await userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: 'OK' }));
  // Moving there may take time, so the position is asked for until it is right, and the page index
  // is read only afterwards.
  await expect.poll(isInView).toEqual([true, true, true, true]);
  expect([pages.activeIndex, form.element.contains(document.activeElement)]).toEqual([1, false]);
  const dots = Array.from(pages.element.querySelectorAll('.ui-dots > *'), ({ ariaLabel }) => ariaLabel);
  expect(dots).toEqual(['Page 1 of 2', 'Page 2 of 2, To be corrected']);
});

test.each<['errors' | 'warnings', string, string]>([
  ['errors', 'Some entries need to be corrected before you can send this form.', 'OK'],
  ['warnings', 'There are warnings on this form. Do you want to send it anyway?', 'No'],
])('the message about %s says those that the form has no place for', async (kind, message, answer) => {
  // The form has a place for the first and the third, so only the second and the fourth belong in
  // the message. The angle brackets show that the texts are escaped and not taken as markup.
  const fields = ['WorkDoneNotes', 'Elsewhere', 'Materials[0].MaterialCode', 'Materials[0].Weight'];
  const found = fields.map((field) => ({ field, message: `<${field}>` }));
  const Materials = [{ MaterialCode: 'FUSE', MaterialQuantity: 1 }];
  open({ ...READY, Materials }, { check: (findings) => findings[kind].push(...found) });
  // It isn't awaited here, since with warnings the outcome comes only after the answer, and
  // awaiting it would block the test for good.
  const outcome = check('Submit');
  const box = page.getByRole('alertdialog');
  await expect.element(box).toBeVisible();
  expect(box.element().querySelector('p')!.innerHTML).toBe(
    `${message}<br>&lt;Elsewhere&gt;<br>&lt;Materials[0].Weight&gt;`,
  );
  await userEvent.click(box.getByRole('button', { name: answer }));
  expect(await outcome).toMatchObject({ isValid: false });
});

test('what others make of the changes counts when the form is sent', async () => {
  open(READY);
  // This runs while the form is being sent, after the rules have made their changes. The error it
  // causes has to be part of the outcome, although the form was in order before.
  Validation.once('fieldsupdatedbyval', () => {
    report.set('WorkDoneCode', '');
    Validation.validateField(form, 'WorkDoneCode');
  });
  expect(await check('Submit')).toMatchObject({ isValid: false, hasErrors: true });
  expect(marks()).toEqual(['WorkDoneCode error: Choose what was done']);
  await userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: 'OK' }));
});

test('a check that fails stops neither the form nor other records from being stored', async () => {
  const other: DataRecord = getStore('TaskUpdateStore').add({ FormName: 'Other', WorkDoneNotes: 'own' })[0]!;
  // The change comes before the error, so there is something to be undone when the check breaks
  // off.
  const fail = () => {
    other.set('WorkDoneNotes', 'filled in');
    throw new Error('broken');
  };
  open(READY, { relatedRecords: () => ({ Other: other }), check: fail });
  await expect(check('Submit')).rejects.toThrow('broken');
  expect(other.data.WorkDoneNotes).toBe('own');
  const stored = vi.fn();
  // The listener looks at what would be stored, not at the current data. If the failed check still
  // held the records back, "later" would not be in it.
  getStore('TaskUpdateStore').on('update', (_, record: DataRecord) => stored(record.dataToStore.WorkDoneNotes));
  for (const record of [report, other]) record.set('WorkDoneNotes', 'later');
  expect(stored.mock.calls).toEqual([['later'], ['later']]);
});

describe('when a form with warnings is to be sent', () => {
  let other: DataRecord;
  let order: DataRecord;
  // It runs as part of the check and stands for rules that change records other than the form's
  // own.
  const fillIn = () => {
    other.set('WorkDoneNotes', 'filled in');
    order.set('JobCode', 'filled in');
  };
  const answer = (name: string) => userEvent.click(page.getByRole('alertdialog').getByRole('button', { name }));
  // It reads the database through a connection of its own, so it sees what is really stored and
  // not what the stores have in memory. The order is kept there as JSON text in a row under its
  // id.
  const stored = async () => {
    const database = await new LocalDatabase().open();
    const rows = await database.getAll('TaskUpdateModel');
    const mirrored = await database.get('TaskDetailPersistModel', order.id);
    return [rows.find(({ FormId }) => FormId === other.id)?.WorkDoneNotes, JSON.parse(mirrored.data).JobCode];
  };
  // The two records are written in different ways: the update by its store, the order by
  // TaskPersist.
  const storeAll = () => Promise.all([getStore('TaskUpdateStore').sync(), TaskPersist.flush()]);

  beforeEach(() => {
    // It has to be a function, because other and order are added only after open. The order goes
    // by two names here, and both lead to the same record.
    const relatedRecords = () => ({ Other: other, OrderRecord: order, WorkOrderRecord: order, JobReport: report });
    open({ ...READY, IsSupplyOn: false }, { relatedRecords, check: fillIn });
    other = getStore('TaskUpdateStore').add({ FormName: 'Other', WorkDoneNotes: 'own' })[0]!;
    order = getStore('TaskDetailStore').add({ OrderNumber: 'A1', JobCode: 'own' })[0]!;
  });

  test('nothing that rules have filled in elsewhere is stored before the user agrees', async () => {
    const outcome = check('Submit');
    await expect.element(page.getByRole('alertdialog')).toBeVisible();
    // While the question is open, one change concerns a field that the rules left alone, and the
    // other the very field that they filled in.
    other.set('WorkDoneCode', 'by others');
    order.set('JobCode', 'by the server');
    await storeAll();
    // In memory the rules' value is there, but the database still has both old values, so even the
    // change by the server waits for the answer.
    expect([other.data.WorkDoneNotes, ...(await stored())]).toEqual(['filled in', 'own', 'own']);
    await answer('No');
    expect(await outcome).toEqual({ isValid: false, hasErrors: false, hasWarnings: true });
    // Only what the rules filled in is taken back. The code set by others stays, and JobCode keeps
    // "by the server" instead of returning to "own".
    expect(other.data).toMatchObject({ WorkDoneNotes: 'own', WorkDoneCode: 'by others' });
    await storeAll();
    expect(await stored()).toEqual(['own', 'by the server']);
    expect(marks()).toEqual(['IsSupplyOn warning: The supply is still off']);
  });

  test('then it is stored in one go with what its owner changes to send it', async () => {
    const message = {};
    const transactions = new Map<unknown, IDBTransaction>();
    // The real method is taken before the spy replaces it, as the mock would otherwise call
    // itself.
    const { put } = IDBObjectStore.prototype;
    // It has to be a function with its own this, which is the object store that the row goes into.
    // A later put of the same record replaces the entry, so the last transaction counts.
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, row) {
      transactions.set(row.FormId ?? row.key, this.transaction);
      return put.call(this, row);
    });
    const send = async () => {
      const outcome = await check('Submit');
      const source = 'OrderUpdate.ActivityUpdateData.UpdateData.JobReport';
      // It follows the outcome without another wait, so these changes can still join the
      // transaction that stores what the rules filled in.
      Validation.addPostFillData(message, other, source, 'Sent.JobReport', { namespace: 'urn:report' });
      report.set('WorkDoneNotes', 'sent');
      return outcome;
    };
    const outcome = send();
    await storeAll();
    await answer('Yes');
    expect(await outcome).toEqual({ isValid: true, hasErrors: false, hasWarnings: false });
    expect(message).toMatchObject({ Sent: { JobReport: { WorkDoneNotes: 'filled in', '@xmlns': 'urn:report' } } });
    await storeAll();
    expect([...(await stored()), other.isDirty]).toEqual(['filled in', 'filled in', false]);
    // Three equal transactions leave one entry in the set. A record that was not written would add
    // undefined and fail the comparison.
    const used = new Set([report, other, order].map(({ id }) => transactions.get(id)));
    expect([...used]).toEqual([expect.any(IDBTransaction)]);
  });
});
