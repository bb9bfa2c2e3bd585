/*
 * Exercises the engine with small rule scripts written inside the tests. loadRules files a script
 * under a name of its own and returns that name, and check runs it on a new record and returns the
 * record. Scripts report back by writing values, which the tests read from the record, or by
 * raising errors and warnings, which findings lists. Log lines are compared too, and a failure the
 * engine is meant to log is announced with expectError.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { Engine } from 'Morlan/common/validation/Engine';
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { expect, test, vi } from 'vitest';
import { outcome } from '../support/outcome';
import { expectError, lines } from '../support/setup';
import { check, findings, loadRules } from './support';

// The height starts out empty and gives the error; 45 is above 40 and gives two warnings, which
// are joined for the one field.
test('rules check a record, and what they found before is gone when they run again', async () => {
  const name = await loadRules({
    all: `var height = get('Decimal', 'Pole.Height');
      if (!height.hasData()) events.raiseError(height, 'Height is required');
      else if (height.value() > 40) { events.raiseWarning(height, 'Unusual'); events.raiseWarning(height, 'Very'); }`,
  });
  const record = check(name);
  const { errors } = Engine.getValidationErrors(record);
  expect(findings(record)).toEqual(['F1 error: Height is required']);
  record.set({ F1: 45 });
  Engine.revalidateRecord(record);
  expect(findings(record)).toEqual(['F1 warning: Unusual, Very']);
  // The collection of errors fetched before the second run has itself been emptied, so code that
  // holds on to it sees the current state.
  expect([errors.size, Engine.getValidationErrors(record).errors]).toEqual([0, errors]);
  expect(Engine.pickListsOf(name)).toEqual(['PoleParts']);
});

test('each event runs the rules in its mode', async () => {
  const name = await loadRules({ all: "get('String', 'Pole.Result').setValue(mode);" });
  // The first five events give the modes 1 to 5. Names are matched by case, so 'open' gives 0 like
  // an unknown or an empty event.
  const events = ['Open', 'Submit', 'Refresh', 'HostValidateRequest', 'HostValidateResponse', 'TsSelect', 'open', ''];
  expect(events.map((event) => check(name, {}, event).data.F3)).toEqual([1, 2, 3, 4, 5, 0, 0, 0]);
  expect(check(name).data.F3).toBe(0);
});

test('an edit runs the rules of its field, and leaves what was said of others', async () => {
  const name = await loadRules({
    all: "events.raiseError(get('String', 'Pole.Result'), 'Missing');",
    field: "events.raiseWarning(get('String', 'Pole.Height'), [path, isBaseline, currentItemOnly].join(' '));",
  });
  // Takes only the type from the checked record: the new record has not been through a run, so
  // validating a field of it logs a line and does nothing.
  const record = check(name).type.create();
  Engine.validateField(record, 'F1');
  expect([lines.at(-1)!.message, findings(record)]).toEqual([
    `Record has not be validated yet: ${record.type.name}`,
    [],
  ]);
  Engine.validateRecord(record, name);
  Engine.validateField(record, 'F1');
  // This field belongs to the order and not to the form, so its path starts with Order instead of
  // the rule name, and isBaseline is true.
  Engine.validateField(record, 'OrderNumber');
  // The last argument arrives in the script the other way round: true here gives currentItemOnly
  // false, and false gives true.
  Engine.validateRGField(record, `${name}.Parts.Qty`, true);
  Engine.validateRGField(record, `${name}.Parts.Qty`, false);
  // All four calls warn on F1. The last three are edits of other fields, so they add to what
  // stands there instead of replacing it, and the error on F3 from the full run stays throughout.
  const calls = [
    `${name}.Pole.Height false false`,
    'Order.OrderNumber true false',
    `${name}.Parts.Qty false false`,
    `${name}.Parts.Qty false true`,
  ];
  expect(findings(record)).toEqual(['F3 error: Missing', `F1 warning: ${calls.join(', ')}`]);
  // A field that the record does not have is logged as an error and not thrown to the caller.
  expectError(/Error while performing field rules for record: PoleCheck\d+\. Field: Unknown:/);
  Engine.validateField(record, 'Unknown');
});

test('rules reach the records of their run by name, and no others', async () => {
  const name = await loadRules({
    all: `var names = [NAME, 'OrderRecord', 'TimesheetRecord', 'constructor', 'toString'];
      get('String', 'Pole.Result').setValue(names.filter(function (name) { return !!val.util.getRecord(name); }));
      ZVHE.util.getString(val.util.getRecord('OrderRecord'), NAME, 'Pole.Height', false).setValue('seen');`,
  });
  const order = check(name, {}, '', { OrderRecord: check('none') });
  // The entry under the rule's own name does not replace the record being checked, since F3 is
  // still written to that one. A null entry counts as absent, and so do names that every object
  // inherits, such as constructor.
  const related = { [name]: order, OrderRecord: order, TimesheetRecord: null };
  expect([check(name, {}, '', related).data.F3, order.data.F1]).toEqual([[name, 'OrderRecord'], 'seen']);
});

test('a record that is made for the rules is there when they use it, and new in each run', async () => {
  const name = await loadRules({
    all: `if (!val.util.getRecord('Draft')) return;
      var height = ZVHE.util.getString(val.util.getRecord('Draft'), NAME, 'Pole.Height', false);
      if (get('Decimal', 'Pole.Height').hasData()) { get('String', 'Pole.Result').setValue(height.value()); height.setValue('kept'); }`,
  });
  // Passed as a function in place of a record. getRecord already answers with something usable,
  // but the function is called only when a value is read or written.
  const make = vi.fn(() => RecordType.find('Mobile.model.PoleCheckModel')!.create());
  const record = check(name, {}, '', { Draft: make });
  expect(make).not.toHaveBeenCalled();
  record.set('F1', 12);
  // F1 now has data, so both runs use the draft. Each run makes it once, for reading and writing
  // alike, which gives two calls. The value 'kept' from the first run is not found in the second,
  // so F3 ends as null.
  for (let run = 0; run < 2; run++) Engine.revalidateRecord(record, { Draft: make });
  expect([make.mock.calls.length, record.data.F3]).toEqual([2, null]);
});

test('rules that run because of what others write wait until those are through', async () => {
  const entry = await loadRules({ all: "events.raiseError(get('String', 'Pole.Result'), 'Too long');" });
  const name = await loadRules({
    all: `var other = ZVHE.util.getString(val.util.getRecord('TimesheetRecord'), NAME, 'Pole.Height', false);
      other.setValue('8:00');
      get('String', 'Pole.Result').setValue('seen');
      events.raiseError(get('String', 'Pole.Height'), 'Too high');`,
  });
  const TimesheetRecord = check(entry);
  // The store turns a write to the time entry into an update event, whose listener asks for the
  // entry's rules while the other rules are still running.
  const entries = new Store({ type: TimesheetRecord.type });
  entries.add(TimesheetRecord);
  entries.on('update', () => Engine.revalidateRecord(TimesheetRecord));
  const record = check(name, {}, '', { TimesheetRecord });
  expect(record.data.F3).toBe('seen');
  // Each finding lands on its own record, which shows that the waiting run did not mix with the
  // one that caused it.
  expect([findings(record), findings(TimesheetRecord)]).toEqual([['F1 error: Too high'], ['F3 error: Too long']]);
});

test('without rules for a record nothing happens', () => {
  const record = check('Unruly', {}, 'Open');
  expect([lines.at(-1)!.message, findings(record)]).toEqual(['No validation rules for: Unruly', []]);
});

// Two failures are caught inside the script and become warnings. The last statement fails uncaught
// and ends the run, but the findings raised before it remain.
test('a rule that fails keeps what it did before, and one that handled its failure goes on', async () => {
  const name = await loadRules({
    all: `var height = get('String', 'Pole.Height');
      try { ZVHE.util.getString(null, NAME, 'Pole.Height', false); }
      catch (ex) { events.raiseWarning(height, ex); val.global.exceptionHandler(ex, 'Pole.Height', false); }
      try { get('String', 5); } catch (ex) { events.raiseWarning(height, ex); }
      events.raiseError(height, 'Too high');
      nothing.there;`,
  });
  expectError(new RegExp(`Error while performing rules for ${name}: ReferenceError`));
  expect(findings(check(name))).toEqual([
    'F1 error: Too high',
    'F1 warning: get value invalid record: null, get value invalid path: 5',
  ]);
  // Written by the script's own call of exceptionHandler, as a warning and not an error.
  expect(lines.find(({ level }) => level === 'WARN')!.message).toBe(
    'Gracefully handled validation rule exception -> path: Pole.Height isBaseline: false ex: get value invalid record: null',
  );
});

test('endless rules are stopped after ten seconds, also inside of a copied group, and the next ones run', async () => {
  const endless = await loadRules({
    all: "group.clone(NAME, 'Parts', NAME, 'Spares', function () { for (;;) {} }); for (;;) {}",
  });
  const name = await loadRules({ all: "events.raiseError(get('String', 'Pole.Height'), 'Too high');" });
  expectError('Error cloning repeating group');
  expectError(`Error while performing rules for ${endless}: InternalError: interrupted`);
  // Each reading of the clock moves it on by a second, so the limit is reached after about ten
  // readings without any real waiting.
  let now = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 1000));
  // The group needs an item, otherwise the endless function would not be called at all.
  check(endless, { G7: [{ Qty: 1 }] });
  clock.mockRestore();
  // Below twenty seconds means that both endless loops share one limit: the loop after the copied
  // group does not get another ten seconds.
  expect(now).toBeLessThan(20_000);
  expect(findings(check(name))).toEqual(['F1 error: Too high']);
});

test.for([
  ['time', 'for (;;) {}'],
  ['time in a copied group', "group.clone(NAME, 'Parts', NAME, 'Spares', function () { for (;;) {} });"],
  ['memory', "for (var all = []; ; ) all.push('x'.repeat(1e6) + all.length);"],
] as const)(
  'rules that were stopped for their %s run again when a form is opened or sent, but not with each edit',
  async ([, endless]) => {
    // Counts runs in F1: both the full rules and the field rules add 1 each time they are carried
    // out.
    const count = "get('Integer', 'Pole.Height').setValue(get('Integer', 'Pole.Height').value() + 1);";
    const name = await loadRules({
      all: `${count} if (get('String', 'Pole.Result').hasData()) return;
        events.raiseError(get('String', 'Pole.Result'), 'Missing');
        ${endless}`,
      field: count,
    });
    // The three ways in which an edit can start rules; each adds 1 to F1 unless the rules are held
    // back.
    const edit = (record: DataRecord) => {
      Engine.revalidateRecord(record);
      Engine.validateField(record, 'F1');
      Engine.validateRGField(record, `${name}.Parts.Qty`, false);
    };
    expectError(/InternalError: (interrupted|out of memory)/);
    let now = 0;
    const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 100));
    const record = check(name, { F1: 0, G7: [{}] });
    clock.mockRestore();
    // Lets the script return before its endless part, so from here on a run would end normally if
    // it were started.
    record.set('F3', 'Good');
    edit(record);
    // F1 is still 1 from the first check, so none of the three edits ran anything, and the old
    // error stays as well.
    expect([record.data.F1, findings(record)]).toEqual([1, ['F3 error: Missing']]);
    // Submitting runs the rules in spite of the earlier stop and takes F1 to 2. As that run ends
    // normally, edits count again: three more make 5.
    Engine.validateRecord(record, name, 'Submit');
    edit(record);
    expect([record.data.F1, findings(record)]).toEqual([5, []]);
  },
);

test('a script that fails is no set of rules, and its wishes are not carried out with the next one', async () => {
  expectError(/Error while requesting validation rule for PoleCheck\d+: SyntaxError/);
  expectError(/Error while requesting validation rule for PoleCheck\d+: no wish/);
  expect(await outcome(loadRules({ text: 'var = 5;' }))).toMatch('SyntaxError');
  // The first wish throws and the second would leave a mark in ZVHE.wishes, by which a later
  // script can tell whether it was carried out.
  const text = `ZVHE.initializers.push(function () { throw 'no wish'; }, function () { ZVHE.wishes = 1; });`;
  expect(await outcome(loadRules({ text }))).toBe('no wish');
  // The name given by loadRules is lost when it rejects, so it is taken from the log. Loading
  // under the same name fails again, so the failed script was not kept as a set of rules.
  const [failed = ''] = /PoleCheck\d+/.exec(lines.at(-1)!.message) ?? [];
  expect(await outcome(Engine.cacheRule(failed, text))).toBe('no wish');
  expectError(/Error while requesting validation rule for PoleCheck\d+: broken/);
  // Here the script itself throws after it has queued its wishes, so they are still waiting when
  // the next script loads.
  expect(await outcome(loadRules({ text: `${text} throw 'broken';` }))).toBe('broken');
  const name = await loadRules({
    text: "ZVHE.initializers.push(function () { ZVHE.namespace('ZVHE.a.b').c = 7; });",
    all: "get('String', 'Pole.Result').setValue([ZVHE.namespace('a').b.c, ZVHE.wishes]);",
  });
  // The 7 shows that the script's own wish was carried out, and that namespace finds the same
  // object with or without the leading ZVHE. The null shows that the wishes left over were
  // dropped.
  expect(check(name).data.F3).toEqual([7, null]);
});

test('rules know which forms the crew has sent for the activity', async () => {
  createStores();
  const form = { OrderNumber: '17', ActivityNumber: '2', FormName: 'JobReport' };
  // Only the first entry counts: the second has no submitted data, and the third belongs to
  // activity 3 instead of 2.
  getStore('SubmittedUpdateStore').add([
    { ...form, SubmittedData: [{ TimeStamp: new Date() }] },
    { ...form, FormName: 'Draft' },
    { ...form, FormName: 'Other', ActivityNumber: '3', SubmittedData: [{ TimeStamp: new Date() }] },
  ]);
  const name = await loadRules({
    all: "get('String', 'Pole.Result').setValue(['JobReport', 'Draft', 'Other'].map(val.util.wasRecordSubmitted));",
  });
  expect(check(name, form).data.F3).toEqual([true, false, false]);
});

test('rules look codes up in pick lists', async () => {
  // The code b1 lies one level down, below A, and is still found.
  PickListUtil.setEntries('PoleParts', [{ Code: 'A', children: [{ Code: 'b1', Description: 'Bolt', leaf: true }] }]);
  const name = await loadRules({
    all: `var lists = pickListDataManager;
      get('String', 'Pole.Result').setValue([
        lists.getPickListData('PoleParts', 'b1', 'Description'), lists.getPickListData('PoleParts', 'B1', 'Description'),
        lists.getPickListData('PoleParts', 'b1', 'constructor'),
        lists.getPickListData('PoleParts', 'b1', 'leaf'), lists.getPickListData('PoleParts', 'A', 'leaf'),
        lists.checkColumnData('PoleParts', 'Code', 'B1'), lists.checkColumnData('PoleParts', 'Code', 'B1', true)
      ]);`,
  });
  // getPickListData compares codes by case and gives null for an inherited name such as
  // constructor. checkColumnData ignores case unless its last argument is true. A has no leaf of
  // its own and is reported as false.
  expect(check(name).data.F3).toEqual(['Bolt', null, null, true, false, true, false]);
});
