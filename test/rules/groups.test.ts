/*
 * Tests how rules work with repeating groups: walking through items, copying, summing, and finding
 * the item that a path without an index means. The item types are defined as the module loads, so
 * they exist before a test runs a script. Scripts address groups by names such as Parts, while the
 * tests look for the results in fields such as G7 and in findings that carry indexes. Several
 * tests run the rules again on the same record, to see what is carried over from one run to the
 * next.
 */
import { Engine } from 'Morlan/common/validation/Engine';
import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import { Navigator } from 'Morlan/common/validation/Navigator';
import type { FieldDefinition } from 'framework/data/fields';
import { RecordType } from 'framework/data/RecordType';
import { expect, test } from 'vitest';
import { check, findings, loadRules } from './support';

/** The items of the groups `Parts`, `Parts.Bins` and `Spares`. */
const ITEMS: { [group: string]: FieldDefinition[] } = {
  G7: [
    { name: 'U1', type: 'date', mapping: 'MadeOn', dateFormat: 'Y-m-d' },
    { name: 'U3', mapping: 'Size.Count' },
    { name: 'U4', mapping: 'Bins' },
  ],
  U4: [{ name: 'U5', type: 'date', mapping: 'MadeOn', dateFormat: 'Y-m-d' }],
  G8: [{ name: 'U6', mapping: 'Qty' }],
};
// The name is built from the group's field, so the items of G7 are described by
// Morlan.model.G7Model.
for (const [group, fields] of Object.entries(ITEMS)) {
  RecordType.define({ name: `Morlan.model.${group}Model`, fields });
}

const bins = (...codes: string[]) => codes.map((Code) => ({ Code }));

// The inner loop is started anew for each part. Each error takes the code as it was before the
// exclamation mark is added.
test('rules walk through groups and the groups in them', async () => {
  const name = await loadRules({
    all: `var parts = group.getCount(NAME, 'Parts');
      group.startLoop(NAME, 'Parts');
      for (var i = 0; i < parts; i++) {
        var bins = group.getCount(NAME, 'Parts.Bins');
        group.startLoop(NAME, 'Parts.Bins');
        for (var j = 0; j < bins; j++) {
          var code = get('String', 'Parts.Bins.Code');
          events.raiseError(code, code.value());
          code.setValue(code.value() + '!');
          group.incrementLoop(NAME, 'Parts.Bins');
        }
        group.incrementLoop(NAME, 'Parts');
      }`,
  });
  // The second part has no bins and is passed over. The third holds a single object instead of a
  // list and is treated as a group of one.
  const record = check(name, { G7: [{ Bins: bins('a', 'b') }, {}, { Bins: { Code: 'c' } }] });
  expect(findings(record)).toEqual([
    'G7[0].Bins[0].Code error: a',
    'G7[0].Bins[1].Code error: b',
    'G7[2].Bins[0].Code error: c',
  ]);
  expect(record.data.G7[0].Bins).toEqual(bins('a!', 'b!'));
});

// The calls without a group neither fail nor disturb the loop over Parts, which stays on its first
// item with the quantity 2.
test('a loop over no group moves nothing', async () => {
  const name = await loadRules({
    all: `group.startLoop(NAME, 'Parts');
      group.startLoop(NAME);
      group.incrementLoop(NAME);
      group.incrementLoop(NAME, null);
      get('Integer', 'Pole.Height').setValue(get('Integer', 'Parts.Qty').value());`,
  });
  expect(check(name, { G7: [{ Qty: 2 }, { Qty: 3 }] }).data.F1).toBe(2);
});

test('a group is copied item by item into an emptied one, and summed up', async () => {
  const name = await loadRules({
    all: `group.clone(NAME, 'Parts', NAME, 'Spares', function () {
        get('Integer', 'Spares.Count').copyFrom(get('Integer', 'Parts.Qty'));
      });
      get('Integer', 'Pole.Height').setValue(get('Integer', 'Parts.Qty').sum());
      get('Integer', 'Pole.Result').setValue(get('String', 'Parts.Qty').sum());`,
  });
  // This item must be gone afterwards: the target group is emptied before the copy and not merged
  // with it.
  const G8 = [{ Count: 9, Old: true }];
  const { data } = check(name, { G7: [{ Qty: 2 }, { Qty: { content: '3' } }, { Qty: 'x' }], G8 });
  // The content object is copied as its plain value '3', and 'x' is copied as it is. The sum takes
  // 2 and 3 and passes over 'x', which makes 5; the same sum asked for as String gives 0.
  expect([data.G8, data.F1, data.F3]).toEqual([[{ Count: 2 }, { Count: '3' }, { Count: 'x' }], 5, 0]);
  // A single object in place of a list is summed as one item.
  expect(check(name, { G7: { Qty: 4 } }).data.F1).toBe(4);
  // With no source group the target becomes null and not an empty list.
  expect(check(name, { G7: null, G8 }).data.G8).toBeNull();
});

// The first sum runs outside a loop: 7 and 1 make 8. The second runs while the loop stands on the
// first part and still covers all parts: 2 and 3 make 5.
test('rules write a date into a group as the crew does, and add up what stands deeper in the items', async () => {
  const name = await loadRules({
    all: `get('Integer', 'Pole.Result').setValue(get('Integer', 'Parts.Qty').sum());
      group.startLoop(NAME, 'Parts');
      get('Integer', 'Pole.Height').setValue(get('Integer', 'Parts.Size.Count').sum());
      group.startLoop(NAME, 'Parts.Bins');
      get('Date', 'Parts.Bins.MadeOn').setValue(val.util.getDate(2026, 5, 14));
      get('Date', 'Pole.CheckedAt').setValue(get('Date', 'Parts.Bins.MadeOn').value());`,
  });
  const { data } = check(name, {
    G7: [
      { Qty: 7, Bins: [{}], Size: { Count: 2 } },
      { Qty: 1, Size: { Count: 3 } },
    ],
  });
  // The group keeps the date as text in the format of its item type, while F2, which was filled
  // from it, holds a real Date. The script's getDate counts months from 1, so its 5 is the 4 of
  // the Date below.
  expect(data.G7[0].Bins).toEqual([{ MadeOn: '2026-05-14' }]);
  expect([data.F2, data.F1, data.F3]).toEqual([new Date(2026, 4, 14), 5, 8]);
});

// Writing outside of a loop creates the first item where there is none, and turns a single object
// into a list. Later items are left alone.
test.for([null, [], { Qty: 1 }, [{ Qty: 1 }, { Qty: 2 }]])(
  'outside of a loop rules mean the first item, whether it is there or not: %j',
  async (G7) => {
    const name = await loadRules({
      all: `var made = get('Date', 'Parts.MadeOn'), day = val.util.getDate(2026, 5, 14);
        made.setValue(day);
        get('Date', 'Spares.MadeOn').setValue(new Date(NaN));
        events.raiseError(made, 'Too old');
        events.raiseError(get('Integer', 'Parts.Qty'), 'Too few');
        events.raiseError(get('Date', 'Parts.Bins.MadeOn'), 'Of no item');
        group.startLoop(NAME, 'Parts');
        events.raiseClearErrors(get('Integer', 'Parts.Qty'));
        get('Date', 'Parts.Bins.MadeOn').setValue(day);`,
    });
    const record = check(name, { G7 });
    // Brings all four shapes to a list: null and the empty list give no first item, and a single
    // object becomes the first.
    const [first, ...others] = [G7 ?? []].flat();
    const MadeOn = '2026-05-14';
    expect(record.data.G7).toEqual([{ ...first, MadeOn, Bins: [{ MadeOn }] }, ...others]);
    // An invalid date is written as null, and the item for it is created all the same.
    expect(record.data.G8).toEqual([{ MadeOn: null }]);
    // The error on the quantity was raised outside the loop and cleared inside it, so both mean
    // the first item. The one on the bins is dropped, as there was no bin to hold it yet.
    expect(findings(record)).toEqual(['G7[0].MadeOn error: Too old']);
  },
);

test('each run writes into one copy of a group, and everybody hears of it', async () => {
  const name = await loadRules({
    all: `group.startLoop(NAME, 'Parts');
      for (var i = 0; i < 2; i++) {
        get('Integer', 'Parts.Qty').setValue(get('Integer', 'Parts.Qty').value() + 1);
        group.incrementLoop(NAME, 'Parts');
      }`,
  });
  const record = check(name, { G7: [{ Qty: 1 }, { Qty: 5 }] });
  // Keeps the list from the first run, which must still read 2 and 6 after the second run has
  // written 3 and 7 to its copy.
  const before = record.data.G7;
  const heard: unknown[] = [];
  // Joins after the first run, so only the second is heard: two items are written, yet there is
  // one message, for the whole group.
  record.join({ recordChanged: (_, names) => heard.push(names), recordReleased() {} });
  Engine.revalidateRecord(record);
  expect([before, record.data.G7, heard]).toEqual([[{ Qty: 2 }, { Qty: 6 }], [{ Qty: 3 }, { Qty: 7 }], [['G7']]]);
});

test('a path without indexes means the items that are open, and in the rules those where they are', async () => {
  const name = await loadRules({
    all: `function at(path) { return get('String', path).fieldName; }
      var walk = [at('Parts.Bins.Code'), at('Spares.Qty')];
      group.startLoop(NAME, 'Parts');
      for (var i = 0; i < 3; i++) { walk.push(at('Parts.Bins.Code')); group.incrementLoop(NAME, 'Parts'); }
      get('String', 'Pole.Result').setValue(walk);`,
  });
  const record = check(name, { G7: [{}, {}] });
  const at = (path: string) => FieldMaps.getFieldName(record, path, false);
  const found = () => ['Parts.Qty', 'Parts.Bins.Code', 'Parts', 'Parts[1].Qty'].map(at);
  // With no item open, a field directly in a group is named without an index, and one in a group
  // inside it has no name at all.
  expect(found()).toEqual(['G7.Qty', undefined, 'G7', 'G7[1].Qty']);
  Navigator.setCurrentPath(record, 'Parts[2].Bins[4]');
  // The second round shows that the loops in the rules leave the open items as they were.
  for (let run = 0; run < 2; run++) {
    Engine.revalidateRecord(record);
    expect(found()).toEqual(['G7[2].Qty', 'G7[2].Bins[4].Code', 'G7', 'G7[1].Qty']);
    // Before its loop the script sees the open items, and the first item of Spares, where none is
    // open. Starting the loop replaces the open part and resets its bins to the first. There are
    // two parts, so the second step forward leads back to the first.
    expect(record.data.F3).toEqual([
      'G7[2].Bins[4].Code',
      'G8[0].Qty',
      'G7[0].Bins[0].Code',
      'G7[1].Bins[0].Code',
      'G7[0].Bins[0].Code',
    ]);
  }
});

test('two records under one name don’t get in each other’s way', async () => {
  const name = await loadRules({
    all: `get('Integer', 'Parts.Qty').setValue(val.util.getRecord('UserRecord') ? 7 : 1);
      events.raiseError(get('Integer', 'Parts.Qty'), 'Too many');`,
    field: "get('Integer', 'Pole.Height').setValue(get('Integer', 'Parts.Qty').sum());",
  });
  const first = check(name, { G7: [{ Qty: 2 }, { Qty: 3 }] });
  // Opens the second part. The edit below then concerns that item, so the error on the first part
  // stays.
  Navigator.setCurrentPath(first, 'Parts[1]');
  // The first record is passed along merely as UserRecord, which makes the script write 7. That
  // must go into the second record's own group.
  const second = check(name, {}, 'Open', { UserRecord: first });
  Engine.validateRGField(first, `${name}.Parts.Qty`, false);
  // The field rules work on the first record although the second was checked last: 1 and 3 make 4,
  // and the second record's F1 stays null.
  expect([first.data.G7, first.data.F1, findings(first)]).toEqual([
    [{ Qty: 1 }, { Qty: 3 }],
    4,
    ['G7[0].Qty error: Too many'],
  ]);
  expect([second.data.G7, second.data.F1]).toEqual([[{ Qty: 7 }], null]);
});
