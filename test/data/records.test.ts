/*
 * Covers how records take in values and report changes, without any storage. A record type
 * converts what it is given by its field definitions, and reads nested server data along their
 * mappings. The record keeps the committed values beside the current ones, and tells its holders,
 * stores among them, when an edit ends or it is released. Conversions are tried a second time
 * through restore(), since stored data passes through the type again.
 */
import { DataRecord, type RecordHolder } from 'framework/data/DataRecord';
import { elementsOf } from 'framework/data/fields';
import { type FieldDefinition, RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { describe, expect, test } from 'vitest';
import { expectError } from '../support/setup';

const LIST: unknown[] = [];
/**
 * A server may wrap a value in an object with a content member. Typed fields take the value out,
 * an untyped one keeps the object whole.
 */
const WRAPPED = { content: '5' };

/**
 * Each row gives a field, the value put in and the value held. Unusable input falls back to the
 * empty value of the type, such as 0 for 'none', unless null is allowed or is the default. A date
 * without a time means local midnight, whereas the Date constructor would read it as UTC and shift
 * the day in some time zones.
 */
const FIELD_VALUES: [Omit<FieldDefinition, 'name'>, given: unknown, held: unknown][] = [
  [{ type: 'string' }, undefined, ''],
  [{ type: 'string' }, false, 'false'],
  [{ type: 'string', allowNull: true }, null, null],
  [{ type: 'string', defaultValue: null }, null, null],
  [{ type: 'int' }, undefined, 0],
  [{ type: 'int' }, '12.7', 12],
  [{ type: 'int' }, 'none', 0],
  [{ type: 'int' }, true, 1],
  [{ type: 'int', defaultValue: '' }, '', ''],
  [{ type: 'int', allowNull: true }, '', null],
  [{ type: 'float' }, '-0.25', -0.25],
  [{ type: 'boolean' }, 'false', false],
  [{ type: 'boolean' }, 1, true],
  [{ type: 'date' }, undefined, null],
  [{ type: 'date' }, '2024-03-05T08:30:00Z', new Date(Date.UTC(2024, 2, 5, 8, 30))],
  [{ type: 'date' }, '2024-03-05', new Date(2024, 2, 5)],
  [{ type: 'date' }, 'soon', null],
  [{}, undefined, null],
  [{}, LIST, LIST],
  [{}, WRAPPED, WRAPPED],
  [{ type: 'string' }, WRAPPED, '5'],
  [{ type: 'int' }, WRAPPED, 5],
  [{ type: 'boolean' }, { content: 'false' }, false],
  [{ type: 'date' }, { content: '2024-03-05' }, new Date(2024, 2, 5)],
  [{ type: 'string' }, {}, ''],
  [{ type: 'string', allowNull: true }, { nil: true }, null],
  [{ type: 'boolean' }, {}, false],
  [{ type: 'date' }, {}, null],
];

test.each(FIELD_VALUES)('a field %o given %o holds %o, also after a restart', (field, given, held) => {
  const type = new RecordType({ name: 'Value', fields: [{ ...field, name: 'value' }] });
  const record = type.create({ value: given });
  expect(record.get('value')).toEqual(held);
  // Held values must survive a second conversion unchanged: a null may not turn into 0 or an empty
  // string, nor a Date into something else.
  expect(type.restore({ ...record.data }).get('value')).toEqual(held);
});

test.each([
  [undefined, 0],
  [null, 0],
  ['', 0],
  [{}, 0],
  [{ Name: 'a' }, 1],
  [WRAPPED, 1],
  ['a', 1],
  [['a', {}], 2],
])('what a server writes as %j lists %i elements', (list, count) => {
  // An empty object counts as nothing when it comes alone, but as an element inside an array. A
  // lone value becomes a list of one.
  expect(elementsOf(list)).toEqual(count ? [list].flat() : []);
});

describe('a record type', () => {
  test('reads nested data along its mappings and keeps members that it does not declare', () => {
    const type = new RecordType({
      name: 'Order',
      idField: 'Number',
      fields: [
        { name: 'Number', type: 'string', mapping: 'Order.Number' },
        { name: 'Version', type: 'int', mapping: 'Order.Activities.Activity[0].Version' },
        { name: 'Second', mapping: 'Order.Activities.Activity[1].Version' },
      ],
    });
    const list = { Order: { Number: 7, Activities: { Activity: [{ Version: '3' }, { Version: 4 }] } }, Extra: 'kept' };
    // Order is left out because mappings have used it up, while Extra has no field and is kept.
    // Version is converted to a number; Second has no type and stays as it came.
    expect(type.read(list).data).toEqual({ Number: '7', Version: 3, Second: 4, Extra: 'kept' });
    // A single element arrives as an object instead of an array. Index 0 then means the object
    // itself, and index 1 finds nothing, which gives null.
    const loneActivity = { Order: { Activities: { Activity: { Version: '3' } } } };
    expect(type.read(loneActivity).data).toEqual({ Number: '', Version: 3, Second: null });
    // Once a field of that name is declared, the nested object is kept too, by reference.
    type.extend([{ name: 'Order' }]);
    expect(type.read(list).get('Order')).toBe(list.Order);
  });

  test('gives each new record a key and a list of its own', () => {
    const type = new RecordType({ name: 'Form', identifier: 'uuid', fields: [{ name: 'Changed', defaultValue: [] }] });
    const [first, second] = [type.create(), type.create()];
    expect(first.id).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4/);
    expect(first.id).not.toBe(second.id);
    // If records shared the array of the default value, this would show up in the second one.
    first.get('Changed').push('Notes');
    expect(second.get('Changed')).toEqual([]);
    expect(type.create({ id: 'given' }).id).toBe('given');
  });

  test('can get fields when records exist, which then have them too', () => {
    const type = RecordType.define({ name: 'Mobile.model.UserModel' });
    const store = new Store({ type });
    const [record] = store.add({ id: 1, Since: '2024-03-05' });
    // Searching before the field exists matters: an answer remembered from here would be wrong
    // after the extension, when the record has Name with null.
    expect(store.findAllRecords('Name', null)).toEqual([]);
    RecordType.find('Mobile.model.UserModel')!.extend([
      { name: 'Since', type: 'date' },
      { name: 'Name', type: 'string', allowNull: true },
    ]);
    expect(record!.data).toEqual({ id: 1, Since: new Date(2024, 2, 5), Name: null });
    expect(store.findAllRecords('Name', null)).toEqual([record]);
    // Declaring a known field again replaces it in its place and adds no second one.
    type.extend([{ name: 'Since', type: 'string' }]);
    expect(type.fields.map((field) => field.name)).toEqual(['Since', 'Name']);
  });
});

describe('a record', () => {
  const type = new RecordType({ name: 'Order', fields: [{ name: 'id' }, { name: 'State', type: 'int' }] });

  function follow(record: DataRecord) {
    const heard: unknown[] = [];
    const holder: RecordHolder = {
      recordChanged: (_record, _names, previous) => heard.push(previous),
      recordReleased: () => heard.push('released'),
    };
    record.join(holder);
    return heard;
  }

  test('knows what changed since the last commit, and can take it back', () => {
    const record = type.create({ State: 1, Note: 'a' });
    // The text is converted to 2 and then overwritten by 3, yet changes() reports 1, the value at
    // the last commit.
    record.set({ State: '2', Note: 'b' });
    record.set('State', 3);
    expect([...record.changes()]).toEqual([
      ['State', 1],
      ['Note', 'a'],
    ]);
    // Going back to the committed value removes the entry.
    record.set('Note', 'a');
    expect([...record.changes().keys()]).toEqual(['State']);
    record.reject();
    expect([record.get('State'), record.isDirty]).toEqual([1, false]);
    record.set('State', 5);
    record.commit();
    record.reject();
    expect(record.get('State')).toBe(5);
  });

  test('tells its holders once for an edit, and of a value changed in place', () => {
    const record = type.create({ State: 1, Times: [1] });
    const heard = follow(record);
    record.beginEdit();
    record.set('State', 2);
    // Edits nest: the inner endEdit() must stay silent, and the notice comes with the outer one.
    record.beginEdit();
    record.set('State', 3);
    record.endEdit();
    record.get('Times').push(2);
    record.touch('Times');
    expect(heard).toEqual([]);
    record.endEdit();
    // State gives the value from before the whole edit. Times was changed in place, so its
    // previous value is the same array with the 2 in it.
    expect(heard).toEqual([{ State: 1, Times: [1, 2] }]);
    expect(record.isDirty).toBe(true);
    // Setting an equal value tells nobody.
    record.set('State', 3);
    expect(heard).toHaveLength(1);
  });

  test('that is released leaves everybody who holds it and lives on', () => {
    expectError('Broken.recordReleased - caught with following exception: Error: stuck');
    const record = type.create({ id: 1 });
    // This holder joins first and throws, so the others are let go only if the failure is caught
    // for each holder separately.
    record.join({
      className: 'Broken',
      recordChanged() {},
      recordReleased() {
        throw new Error('stuck');
      },
    });
    const heard = follow(record);
    const stores = [new Store({ type }), new Store({ type })];
    for (const store of stores) store.add(record);
    expect(record.stores).toEqual(stores);
    record.release();
    expect(stores.map((store) => store.count)).toEqual([0, 0]);
    expect(heard).toEqual(['released']);
    // The record stays usable, but those who were released hear no more of it.
    record.set('State', 9);
    expect(record.get('State')).toBe(9);
    expect(heard).toHaveLength(1);
    expect(record).toBeInstanceOf(DataRecord);
  });
});
