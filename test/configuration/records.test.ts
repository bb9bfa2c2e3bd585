/*
 * Checks what `loadConfigs` makes of the configuration that the sample deployment really delivers.
 * The configuration is downloaded once, put into new stores before each test, and then loaded,
 * which sets up the record types that the tests look up by name. These types are registered
 * globally and are not made anew with the stores. The last group leaves out some objects to tell
 * the required ones from those that can be missing.
 */
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { RecordType } from 'framework/data/RecordType';
import { beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { lines } from '../support/setup';
import { configure, desk, downloadConfiguration } from './sample';

const { jsonGet, modelToJsonObject, setData } = ModelUtilities;

/**
 * Shared by the tests and compared with the store later on, so nothing may change it.
 */
let configuration: any[];

beforeAll(async () => {
  await desk.reset(5);
  configuration = await downloadConfiguration();
});

const typeOf = (name: string) => RecordType.find(`Mobile.model.${name}`)!;
const namesOf = (type: string) => typeOf(type).fields.map(({ name }) => name);

describe('the configuration of the deployment', () => {
  beforeEach(() => {
    // The clone lets a test edit stored values without changing the configuration for the tests
    // after it.
    configure(structuredClone(configuration));
    loadConfigs();
  });

  test.each(['TaskDetailModel', 'StepDetailModel'])('says what a %s holds, however servers write it', (name) => {
    // Servers may wrap a value as `{ content: … }` and write an empty object for no value. So the
    // number 5 is read as the text 5, `AddressLine2` as null and `HasMedicalDevice` as false.
    // `Activity` is a single object here and not a list.
    const order = typeOf(name).read({
      Order: {
        OrderNumber: '17',
        OrderData: {
          BusinessRuleData: { EarliestOnSiteAt: { content: '2026-05-14T08:00:00Z' }, AddressLine2: {} },
          ExtendedData: {
            OrderRecord: {
              JobDescription: { content: 5 },
              ReportedAt: { content: '2026-05-13T08:00:00Z' },
              HasMedicalDevice: {},
            },
          },
          OrderStateData: { NumberOfStepsBeforeActive: null },
        },
        Activities: { Activity: { ActivityNumber: '1' } },
      },
    });
    expect(order.data).toMatchObject({
      OrderNumber: '17',
      EarliestOnSiteAt: new Date('2026-05-14T08:00:00Z'),
      JobDescription: '5',
      ReportedAt: new Date('2026-05-13T08:00:00Z'),
      HasMedicalDevice: false,
      AddressLine1: null,
      AddressLine2: null,
      NumberOfActivities: null,
      ActivityNumber: '1',
      Activities: { ActivityNumber: '1' },
      numberOfStepsBeforeActive: null,
      _taskSortField: new Date('2026-05-14T08:00:00Z'),
    });
    // A null that the server sent stays null, as seen above; a record that is created without the
    // value has an empty text instead.
    expect(typeOf(name).create().data.numberOfStepsBeforeActive).toBe('');
  });

  test('lets lists sort by a value that rules change', () => {
    // The mapping comes from the loaded type, and the sort of `TaskListOrder` is pointed at it.
    // After loading again, `_taskSortField` has to follow `ReportedAt` instead of
    // `EarliestOnSiteAt`.
    const { mapping } = typeOf('TaskDetailModel').fields.find(({ name }) => name === 'ReportedAt')!;
    getStore('ConfigStore')
      .getById('TaskListOrder')!
      .set('op', { sort: [{ type: 'date', mapping }] });
    loadConfigs();
    const [before, after] = [new Date(2026, 4, 13), new Date(2026, 4, 14)];
    const [order, activity] = ['TaskDetailModel', 'ActivityDetailModel'].map((type) =>
      typeOf(type).create({ ReportedAt: before, _taskSortField: before }),
    );
    for (const record of [order, activity]) {
      // The change goes through `setData` with a field name from `FieldMaps`, the way from a
      // rule's path to a record. The value must then be found in the field, in the message at the
      // mapping and, for an order, in `_taskSortField`.
      setData(record, FieldMaps.getFieldName('OrderRecord', 'ReportedAt', false), after);
      expect([record!.data.ReportedAt, jsonGet(modelToJsonObject(record), mapping!)]).toEqual([after, after]);
    }
    expect(order!.data._taskSortField).toEqual(after);
  });

  test('has each field once, also one that it lists itself', () => {
    // `loadConfigs` adds fields with these names by itself, so listing them in the layout could
    // double them.
    const own = ['SimpleWorkflow', 'CompletionModelVersion', 'isActiveStep'].map((name) => ({ name }));
    const layout = getStore('ConfigStore').getById('TaskDetailModel')!;
    layout.set('value', { fields: [...layout.data.value.fields, ...own] });
    loadConfigs();
    for (const type of ['TaskDetailModel', 'StepDetailModel', 'ActivityDetailModel']) {
      expect(namesOf(type)).toEqual([...new Set(namesOf(type))]);
    }
    // The layout above gives just the name, yet the field still has its default of false.
    expect(typeOf('ActivityDetailModel').create().data.SimpleWorkflow).toBe(false);
  });

  test('gives steps and activities what orders have and more', () => {
    const order = namesOf('TaskDetailModel');
    expect(order.slice(-5)).toEqual([
      'CompletionModelVersion',
      'Activities',
      'numberOfStepsBeforeActive',
      'SimpleWorkflow',
      '_taskSortField',
    ]);
    // The order counts too: steps append their fields to those of orders, and activities append
    // theirs to those of steps.
    const step = [...order, 'isActiveStep', 'stepSequenceNumber'];
    expect(namesOf('StepDetailModel')).toEqual(step);
    expect(namesOf('ActivityDetailModel')).toEqual([
      ...step,
      'ReviewState',
      'ActivityPositionLatitude',
      'ActivityPositionLongitude',
    ]);
    expect(typeOf('ActivityDetailModel').create().data.ReviewState).toBe('Pending');
  });

  test('can be loaded twice and stays as it is stored', () => {
    // Objects that aren't the layout of a registered type contribute no fields.
    const fields = () => configuration.flatMap(({ obj }) => RecordType.find(`Mobile.model.${obj}`)?.fields ?? []);
    // The configuration has already been loaded once before this test, so the call below is the
    // second time.
    const before = JSON.stringify(fields());
    loadConfigs();
    expect(JSON.stringify(fields())).toBe(before);
    // The stored objects must equal the download after both loads, so `loadConfigs` may not add
    // its own fields to them in place.
    expect(getStore('ConfigStore').records.map(({ data }) => data)).toEqual(configuration);
    expect(getStore('HostRequestListStore').records.map(({ id }) => id)).toEqual(['WorkRequest', 'PartRequest']);
  });

  test('makes forms with a key of their own, and groups that know how many items they may have', () => {
    const form = typeOf('SuspendModel').create();
    expect(form.data).toMatchObject({ FormId: expect.stringMatching(/^[\da-f-]{36}$/), SuspendReasonCode: null });
    // The record that is read carries `maxCount` beside its data, and the wrapped number 7 becomes
    // text.
    const item = RecordType.find('Morlan.model.MaterialsModel')!.read({ MaterialCode: { content: 7 } });
    expect(item).toMatchObject({ maxCount: 20, data: { MaterialCode: '7' } });
  });

  // Groups may be an empty object, an empty text or a single group that isn't in a list.
  test.each([{}, '', { name: 'PartsModel', fields: [{ name: 'Kind' }] }])(
    'may have groups that are written as %j',
    (groups) => {
      getStore('ConfigStore').getById('RepeatingGroupModels')!.set('value', groups);
      expect(loadConfigs).not.toThrow();
    },
  );

  test('tells rules which field a path means, and back', () => {
    // Each row is a section, a path in it and whether the path belongs to the baseline. The
    // baseline row ignores its section and gives the last part of the path. An index is kept in
    // the result, and a path that no field has gives undefined.
    const names: [string, string, boolean][] = [
      ['JobReport', 'WorkDoneCode', false],
      ['JobReport', 'Materials[2].MaterialCode', false],
      ['JobReport', 'Materials.MaterialCode', false],
      ['SuspendRecord', 'SuspendReasonCode', false],
      ['TimesheetRecord', 'TimeEntryNotes', false],
      ['Anything', 'OrderData.JobCode', true],
      ['JobReport', 'Unknown', false],
    ];
    expect(names.map((name) => FieldMaps.getFieldName(...name))).toEqual([
      'WorkDoneCode',
      'Materials[2].MaterialCode',
      'Materials.MaterialCode',
      'SuspendReasonCode',
      'TimeEntryNotes',
      'JobCode',
      undefined,
    ]);
    expect(FieldMaps.getFieldPath('SuspendReasonCode', 'Mobile.model.SuspendModel')).toEqual({
      path: 'SuspendRecord.SuspendReasonCode',
      isBaseline: false,
    });
    // The same call gives a baseline path without a section for `OrderNumber`. Without the name of
    // a type, as below, there is no result.
    expect(FieldMaps.getFieldPath('OrderNumber', 'Mobile.model.SuspendModel')).toEqual({
      path: 'OrderNumber',
      isBaseline: true,
    });
    expect(FieldMaps.getFieldPath('OrderNumber')).toBeUndefined();
  });
});

describe('a configuration without', () => {
  const load = (...missing: string[]) => {
    // The elements that remain are the same objects as in `configuration`, not clones, so tests
    // that use this must not edit them.
    configure(configuration.filter(({ obj }) => !missing.includes(obj)));
    loadConfigs();
  };

  test.each(['TaskDetailModel', 'TaskListOrder'])('%s fails', (name) => {
    expect(() => load(name)).toThrow();
  });

  test('other layouts leaves those records as they are, and says so', () => {
    // Six objects are missing, but a warning is expected for just two of them.
    load('UserModel', 'ReferModel', 'TaskUpdateModel', 'HostResponseModel', 'HostRequestList', 'RepeatingGroupModels');
    expect(lines.filter(({ level }) => level === 'WARN').map(({ message }) => message)).toEqual([
      'Cannot find user model definition',
      'Cannot retrieve the Refer model definition',
    ]);
    expect(namesOf('HostResponseCfgModel')).toEqual([
      'IsHighPriority',
      'SubjectLine',
      'OrderNumber',
      'ActivityNumber',
      'SubmittedAt',
      'FormId',
      'FormName',
    ]);
  });
});
