/*
 * Checks how records become nested messages and how values are read and written by paths such as
 * `A[1].B`, in plain objects and in records. The mapping of a field is such a path, and it decides
 * where the value stands in the message. Functions that work on records leave the values they were
 * given untouched and report a new value under the name of its top field. Operations that can't be
 * carried out return nothing and write a line to the log, which the tests announce with
 * `expectError` beforehand.
 */
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { RecordType } from 'framework/data/RecordType';
import { describe, expect, test } from 'vitest';
import { expectError } from '../support/setup';

const { copyRecordData, getData, jsonGet, jsonSet, modelToJsonObject, setData, trimUpdateData } = ModelUtilities;

describe('a record as a message', () => {
  const type = new RecordType({
    name: 'Report',
    fields: [
      { name: 'Id', type: 'string', mapping: 'Msg.Head.Id' },
      { name: 'Urgent', type: 'boolean', mapping: 'Msg.Head.Urgent' },
      { name: 'Note', type: 'string', allowNull: true, mapping: 'Msg.Body.Note' },
      { name: 'Part', type: 'string', mapping: 'Msg.Body.Items[0].Name' },
      { name: 'Quantity', type: 'int', mapping: 'Msg.Body.Items[0].Quantity' },
      { name: 'Photo', mapping: 'Msg.Body.Items[1]' },
      { name: 'Day', type: 'date', dateFormat: 'Y-m-d' },
      { name: 'Local' },
    ],
  });

  test('has each value where its mapping leads, and every section, if only an empty one', () => {
    // `Urgent` isn't given and is sent as false, while `Note`, which may be null, and `Local` are
    // left out. `Day` has no mapping, so it stands at the top under its own name, written in its
    // `dateFormat`; month 4 is May.
    const record = type.create({ Id: '17', Part: 'pole', Quantity: 3, Photo: 'a.jpg', Day: new Date(2026, 4, 14) });
    expect(modelToJsonObject(record)).toEqual({
      Msg: {
        Head: { Id: '17', Urgent: false },
        Body: { Items: [{ Name: 'pole', Quantity: 3 }, 'a.jpg'] },
      },
      Day: '2026-05-14',
    });
    // These names are the fields to leave out. `Note` and `Photo` remain without values, so their
    // section `Body` appears empty, and `Head` doesn't appear.
    const names = ['Id', 'Urgent', 'Part', 'Quantity', 'Day'];
    expect(modelToJsonObject(type.create(), names)).toEqual({ Msg: { Body: {} } });
    expect(modelToJsonObject(undefined)).toEqual({});
  });

  test('goes without a value that something else is in the way of', () => {
    expectError('Msg.Id.Part');
    const fields = [
      { name: 'Id', mapping: 'Msg.Id' },
      { name: 'Part', mapping: 'Msg.Id.Part' },
    ];
    // `Msg.Id` already holds the text 17 when `Part` would need an object there, so `x` is
    // dropped.
    const record = new RecordType({ name: 'Report', fields }).create({ Id: '17', Part: 'x' });
    expect(modelToJsonObject(record)).toEqual({ Msg: { Id: '17' } });
  });

  test('shares no list or object with the record', () => {
    const fields = [
      { name: 'Activities', mapping: 'Order.Activity' },
      { name: 'State', mapping: 'Order.Activity[0].State' },
    ];
    const day = new Date(2026, 4, 14);
    // `State` is written into the first activity of the message, the very object that came from
    // the list in `Activities`. Without a copy, both this and the `jsonSet` below would show up in
    // the record.
    const record = new RecordType({ name: 'Report', fields }).create({ Activities: [{ day }], State: 'Good' });
    const message = modelToJsonObject(record, null);
    jsonSet(message, 'Order.Activity[0].Name', 'x');
    expect(message).toEqual({ Order: { Activity: [{ day, State: 'Good', Name: 'x' }] } });
    expect(record.data).toEqual({ Activities: [{ day }], State: 'Good' });
  });

  test('keeps the section of the form that is sent', () => {
    const sections = { JobReport: { Code: 1 }, Checkup: {} };
    trimUpdateData(sections, 'JobReport');
    expect(sections).toEqual({ JobReport: { Code: 1 } });
  });
});

describe('a value deep inside', () => {
  const list = { A: [{ B: 1 }, { B: 2 }], Zeros: [0], Zero: 0 };
  const lone = { A: { B: 1 } };
  const type = new RecordType({ name: 'Groups', fields: [{ name: 'A' }, { name: 'Zeros' }, { name: 'Zero' }] });

  // The last two columns differ on purpose. `jsonGet` wants an index for a list, so `A.B` finds
  // nothing, while `getData` takes the first item and gives 1. Both treat a lone object as a list
  // of one, so `A[0].B` works on `lone`. Inherited members such as `toString` are not found.
  test.each([
    ['A[1].B', list, 2, 2],
    ['A.B', list, undefined, 1],
    ['A[2].B', list, undefined, undefined],
    ['A[0].B', lone, 1, 1],
    ['A[1].B', lone, undefined, undefined],
    ['Zeros[0]', list, undefined, 0],
    ['Zero', list, 0, 0],
    ['Zero.B', list, undefined, 0],
    ['A.toString', lone, undefined, undefined],
  ])('is read at %s of %j', (path, data, fromJson, fromRecord) => {
    expect(jsonGet(data, path)).toBe(fromJson);
    expect(getData(type.create(data), path)).toBe(fromRecord);
  });

  test('is written, with whatever is missing on the way', () => {
    const json: any = { List: { Name: 'first' } };
    // Index 1 of a list that doesn't exist yet makes the list and fills index 0 with null.
    jsonSet(json, 'New.List[1].Name', 'x');
    // An object that is addressed with an index becomes the first item of a list and keeps what it
    // has.
    jsonSet(json, 'List[0].Code', null);
    expect(json).toEqual({ New: { List: [null, { Name: 'x' }] }, List: [{ Name: 'first', Code: null }] });
  });

  test('gives the field of a record a new value, so that everybody hears of it', () => {
    const day = new Date('2026-05-14T08:00:00Z');
    const before = [{ B: 1, day }];
    const record = type.create({ A: before });
    const changes: unknown[] = [];
    record.join({ recordChanged: (_, names) => changes.push(names), recordReleased() {} });
    // The list has one item, so index 1 is filled with null. The write goes to a copy: `before`
    // stays as it is, and in the copy the date has become its ISO text.
    setData(record, 'A[2].B', 3);
    setData(record, 'A.B', 4);
    setData(record, 'Zero', 5);
    expect(changes).toEqual([['A'], ['A'], ['Zero']]);
    expect(before).toEqual([{ B: 1, day }]);
    expect(record.data).toMatchObject({ A: [{ B: 4, day: '2026-05-14T08:00:00.000Z' }, null, { B: 3 }], Zero: 5 });
  });

  // The number 5 is no path, so it makes the functions fail inside. Deleting from a frozen object
  // throws in a module, which is how `trimUpdateData` is made to fail.
  test.each([
    ['Error getting data. path: 5 ex: TypeError', () => getData(type.create(), 5 as any)],
    ['Error setting data. path: 5 value: x ex: TypeError', () => setData(type.create(), 5 as any, 'x')],
    ['Fail in trimActivityUpdateData. Exception: TypeError', () => trimUpdateData(Object.freeze({ A: 1 }), 'B')],
    ['Error copying record data. ex: TypeError', () => copyRecordData(undefined as any, type.create())],
  ])('fails for the log only: %s', (line, operation) => {
    expectError(line);
    expect(operation()).toBeUndefined();
  });

  test('is left alone where the way there ends', () => {
    expectError('Error setting data. path: A.B value: 3 ex: ');
    // Without an index the first item is meant, and an empty list has none. Unlike `A[2].B` above,
    // this adds no item.
    const record = type.create({ A: [] });
    setData(record, 'A.B', 3);
    expect(record.isDirty).toBe(false);
  });

  test.each(['__proto__.B', 'A.constructor.prototype.B', 'A[10000]', '__proto__'])(
    'is neither read nor written at %s',
    (path) => {
      expectError(`The path ${path} is refused`);
      const record = type.create({ A: {} });
      jsonSet(record.data, path, 'x');
      setData(record, path, 'x');
      expect([jsonGet(record.data, path), getData(record, path)]).toEqual([undefined, undefined]);
      expect(record.data).toEqual({ A: {}, Zeros: null, Zero: null });
      // The refused names lead to `Object.prototype`, which ordinary objects share. A write there
      // would give `B` to every one of them, and this would show it.
      expect('B' in {}).toBe(false);
    },
  );
});

test('one record can share values with another of a different type', () => {
  const fields = [
    { name: 'Notes', mapping: 'Order.Record.Notes' },
    { name: 'Number', mapping: 'Order.Number' },
  ];
  const order = new RecordType({ name: 'Order', fields }).create({ Notes: ['a'], Number: 7 });
  const activity = new RecordType({ name: 'Activity' }).create();
  // The last argument limits the copy to fields whose mapping lies below that path, so `Number`
  // waits for the second call. Values arrive under their field names, although the type `Activity`
  // declares no fields.
  copyRecordData(order, activity, 'Order.Record');
  expect(activity.data).toEqual({ Notes: ['a'] });
  copyRecordData(order, activity);
  expect(activity.data).toEqual({ Notes: ['a'], Number: 7 });
});
