/*
 * Measures what checking rules and growing groups cost in a form, each time with layout included.
 * `prepared` sets up configuration, connection and rules once, `open` puts a form on the page, and
 * `time` runs a piece of work up to its layout. Each benchmark gives `ours` beside a `plain`
 * value: the same form without checks, a smaller group, or just 1. Forms are destroyed after each
 * run, so that they do not add to the layout of the next.
 */
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { Engine } from 'Morlan/common/validation/Engine';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { synchronizeValidation } from 'Morlan/mobile/logic/ValidationDownload';
import { generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { List } from 'Morlan/ux/repeatinggroup/List';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import { RecordType } from 'framework/data/RecordType';
import { Root } from 'framework/ui/Root';
import { find } from 'framework/ui/registry';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { setLogSink } from 'platform/log';
import { configure, connect, downloadConfiguration } from '../configuration/sample';

/** It has 200 fields, and a rule for each. */
const LARGE = 'SubstationCheck';

let preparation: Promise<void> | undefined;

function prepared(): Promise<void> {
  // Whoever calls while the preparation is still going on waits for the same promise, so nothing
  // is set up twice.
  preparation ??= prepare();
  return preparation;
}

async function prepare(): Promise<void> {
  if (!find('#root')) new Root();
  // In a browser that is driven, each line on the console takes time, on a device none.
  setLogSink(() => {});
  configure(await downloadConfiguration());
  loadConfigs();
  await connect();
  // The rules are fetched once there is a connection, and the three parts started below come last,
  // when configuration and rules are there.
  await synchronizeValidation();
  RepeatingGroupValidation.start();
  Validation.start();
  Logic.start();
}

/**
 * Gives a form with a new record, already on the page, since only there does it have a layout to
 * measure. The caller has to destroy it. A form name without configuration makes this throw.
 */
function open(formName: string, values: object = {}): InputForm {
  const { formPanel, repeatingGroup } = getConfigValue(formName)!;
  const record = RecordType.find('Mobile.model.TaskUpdateModel')!.create({ FormName: formName, ...values });
  const panel = generateUpdateFormPanelConfig(formPanel);
  const form = FormPanelBuilder.buildInputFormPanel({ panel, record, subject: { formName }, repeatingGroup })!;
  (find('#root') as Root).add(form);
  return form;
}

/** Up to where the browser knows the place of each field. */
function time(work: () => InputForm): [number, InputForm] {
  const start = performance.now();
  const form = work();
  form.element.getBoundingClientRect();
  return [performance.now() - start, form];
}

async function openForm() {
  await prepared();
  // The first form shows what opening costs without rules. It is gone before the second is built,
  // so the two never share the page.
  const [plain, unchecked] = time(() => open(LARGE));
  unchecked.destroy();
  const [ours, checked] = time(() => {
    const form = open(LARGE);
    // Not awaited, as `time` measures only what happens before its work returns. The marks looked
    // at below prove that the rules ran within that time.
    Validation.validateForm(form, 'Open');
    return form;
  });
  // In an empty form every field gets a mark from its rule, so one without a mark means that its
  // rule did not run.
  if (checked.fields.some(({ mark }) => !mark)) throw new Error('The rules have not run');
  checked.destroy();
  return { ours, plain };
}

async function editField() {
  await prepared();
  const form = open(LARGE);
  // Awaited and laid out beforehand, so that only the edit is measured.
  await Validation.validateForm(form, 'Open');
  form.element.getBoundingClientRect();
  const [ours] = time(() => {
    // With 12 the field meets its rule, so the mark that opening gave it has to be gone
    // afterwards.
    form.record!.set({ S1: 12 });
    Validation.validateForm(form, 'Edit', 'S1');
    return form;
  });
  if (form.field('S1')!.mark) throw new Error('The rules have not run');
  form.destroy();
  return { ours, plain: 1 };
}

/** How long it takes to add an item to a group of so many, without the time that the rules take. */
async function addItem(count: number): Promise<number> {
  const Materials = Array.from({ length: count }, () => ({ MaterialCode: 'FUSE-63', MaterialQuantity: 2 }));
  const form = open('JobReport', { Materials });
  await Validation.validateForm(form, 'Open');
  // Opens the view of the group, which `Logic` then offers as `repeatingGroupPane`.
  form.fire('opengroup', form, 'Materials', 'JobReport.Materials');
  const list = Logic.repeatingGroupPane!.activeView as List;
  list.element.getBoundingClientRect();
  let inRules = 0;
  const { revalidateRecord } = Engine;
  // Stands in for the original while the item is added, to sum up the time spent in rules. `apply`
  // hands over `Engine`, because the function taken out of it would lose its `this`.
  Engine.revalidateRecord = (...record) => {
    const start = performance.now();
    revalidateRecord.apply(Engine, record);
    inRules += performance.now() - start;
  };
  const [all] = time(() => {
    list.addRepeatingGroupItem();
    return form;
  });
  // Put back before the check below, which may throw.
  Engine.revalidateRecord = revalidateRecord;
  if (form.record!.get('Materials').length !== count + 1) throw new Error('There is no new item');
  Logic.repeatingGroupPane!.destroy();
  form.destroy();
  // What remains is the cost of the list itself: 30 ms in all with 12 in the rules would give 18.
  return all - inRules;
}

async function growGroup() {
  await prepared();
  // The two run one after the other: adding to 9 makes the tenth item, adding to 100 the 101st. If
  // the cost does not depend on the size of the group, both take about as long.
  return { plain: await addItem(9), ours: await addItem(100) };
}

/**
 * The first and the last limit are ratios of `ours` to `plain`. The middle one is in milliseconds,
 * since `plain` is 1 there.
 */
export const checkedFormBenchmarks = [
  { name: 'a form of 200 rules opened and checked, to one without', limit: 3, runs: 40, warmUps: 5, run: openForm },
  { name: 'an edit checked in that form, slowed four times, in ms', limit: 100, slowdown: 4, runs: 20, run: editField },
  { name: 'an item added to a group of 100, to the tenth', limit: 2, runs: 40, warmUps: 5, run: growGroup },
];
