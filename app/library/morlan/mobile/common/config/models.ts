/*
 * Turns the field lists of the stored configuration into the fields of the application's record
 * types. A table of layouts pairs each configuration object with a function that either extends a
 * built-in type or defines one by name. One loop walks the table in order, reads each object's
 * fields, prepares copies of them and hands these to the build function. The types for repeating
 * groups follow, and last the path maps for validation, which are computed from the finished
 * types.
 */
import { CurrentTimesheetEntryModel } from 'Mobile/model/CurrentTimesheetEntryModel';
import { baselineTexts } from 'Mobile/model/formFields';
import { HostRequestModel } from 'Mobile/model/HostRequestModel';
import { InlineTimesheetEntryModel } from 'Mobile/model/InlineTimesheetEntryModel';
import { MapSelfDispatchTaskModel } from 'Mobile/model/MapSelfDispatchTaskModel';
import { TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { TimesheetEntryModel } from 'Mobile/model/TimesheetEntryModel';
import { UserModel } from 'Mobile/model/UserModel';
import { WorkHistoryDetailModel } from 'Mobile/model/WorkHistoryDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { GroupItem, maxCounts, NO_KEY } from 'Morlan/common/model/GroupItem';
import { Logger } from 'Morlan/mobile/common/Logger';
import { elementsOf, type FieldDefinition } from 'framework/data/fields';
import { getConfigValue } from './access';
import type { LayoutName } from './ConfigValues';
import { defineModel, updateModelFields } from './defineModel';
import { setupValInterface } from './fieldMaps';
import { createOrderModels } from './orderModels';

interface Layout {
  /** The configuration object that lists the fields. */
  object: LayoutName;
  /** Is built also when there is no such object, then without configured fields. */
  isAlwaysBuilt?: true;
  /** The log line before the build. */
  start: string;
  /** The warning when there is no such object. */
  missing?: string;
  /**
   * Receives copies made by updateModelFields, so it may keep or change them without touching the
   * configuration. The list can be empty.
   */
  build(fields: FieldDefinition[]): void;
}

/** The fields of an answer of the customer's own systems where the configuration lists none. */
const HOST_RESPONSE_FIELDS: readonly FieldDefinition[] = [
  { name: 'IsHighPriority', type: 'boolean', mapping: 'HostResponse.IsHighPriority', isBaseline: true },
  ...baselineTexts('HostResponse', 'SubjectLine', 'OrderNumber', 'ActivityNumber'),
  { name: 'SubmittedAt', type: 'date', mapping: 'HostResponse.SubmittedAt', dateFormat: 'c', isBaseline: true },
  ...baselineTexts('HostResponse.HostResponseData', 'FormId', 'FormName'),
];

/** The layout of a form that only the configuration defines. */
const form = (object: LayoutName, start: string, missing: string): Layout => ({
  object,
  start,
  missing,
  // LogOnModel becomes "Mobile.model.LogOnModel", the name under which setupValInterface looks it
  // up. When the type exists from an earlier sign-in, defineModel uses only the name and the
  // fields, and the new fields replace the old.
  build: (fields) =>
    defineModel({
      name: `Mobile.model.${object}`,
      idField: 'FormId',
      identifier: 'uuid',
      fields,
    }),
});

/** In the order in which they are built. */
const LAYOUTS: readonly Layout[] = [
  {
    object: 'UserModel',
    start: 'Created User Record model',
    missing: 'Cannot find user model definition',
    build: (fields) => UserModel.extend(fields),
  },
  form('LogOnModel', 'Creating log on model', 'Cannot find log on model definition'),
  form('LogOffModel', 'Creating log off model', 'Cannot find log off model definition'),
  {
    object: 'TaskDetailModel',
    isAlwaysBuilt: true,
    start: 'Create task detail model...',
    build: createOrderModels,
  },
  {
    object: 'TaskUpdateModel',
    isAlwaysBuilt: true,
    start: 'Create task update model...',
    build: (fields) => TaskUpdateModel.extend(fields),
  },
  form('SuspendModel', 'Create suspend model...', 'Cannot retrieve suspend model definition'),
  form('UnavailableModel', 'Create unavailable model...', 'Cannot retrieve the Unavailable model definition'),
  form('ReferModel', 'Create refer model...', 'Cannot retrieve the Refer model definition'),
  {
    object: 'HostResponseModel',
    isAlwaysBuilt: true,
    start: 'Create host responses Cfg model...',
    // An empty list counts like a missing one here, and both lead to the built-in fields. Those
    // bypass updateModelFields, so they keep their own defaults.
    build: (fields) =>
      defineModel({
        name: 'Mobile.model.HostResponseCfgModel',
        idField: 'FormId',
        fields: fields.length ? fields : HOST_RESPONSE_FIELDS,
      }),
  },
  {
    object: 'HostRequestModel',
    isAlwaysBuilt: true,
    start: 'Create host request model...',
    build(fields) {
      HostRequestModel.extend(fields);
      // Has to follow the extension, so that the store loads with the configured fields already on
      // its type.
      getStore('HostRequestStore').load();
    },
  },
  {
    object: 'SelfDispatchModel',
    start: 'Creating the Self Dispatch Model',
    missing: 'Cannot retrieve the self dispatch model definition',
    build: (fields) => MapSelfDispatchTaskModel.extend(fields),
  },
  {
    object: 'TimesheetEntryModel',
    start: 'Create Timesheet Entry model...',
    missing: 'Cannot retrieve timesheet entry model definition',
    build(fields) {
      // The three types take the same field objects, so an entry has the same configured fields in
      // each of them.
      for (const type of [TimesheetEntryModel, CurrentTimesheetEntryModel, InlineTimesheetEntryModel]) {
        type.extend(fields);
      }
    },
  },
  {
    object: 'WorkHistoryDetailModel',
    start: 'Create Work History Detail Model',
    missing: 'Cannot retrieve the work history detail model definition',
    build: (fields) => WorkHistoryDetailModel.extend(fields),
  },
];

/** Gives every kind of record the fields that the configuration lists for it. */
export function createModels(): void {
  for (const { object, isAlwaysBuilt, start, missing, build } of LAYOUTS) {
    Logger.verbose(start);
    const fields = getConfigValue(object)?.fields;
    if (!fields && missing) Logger.warn(missing);
    // An object without a field list is treated like a missing object, while an empty list still
    // builds and gives no warning. A text field without a default arrives with null as its default
    // and allowNull set; a boolean is copied as it is.
    if (fields || isAlwaysBuilt) build(updateModelFields(fields ?? []));
  }
  createRepeatingGroupModels();
  // Reads the fields of the types built above, so it must run after the loop. A type that has not
  // been defined adds no paths.
  setupValInterface();
}

function createRepeatingGroupModels(): void {
  for (const { name, fields, maxCount } of elementsOf(getConfigValue('RepeatingGroupModels'))) {
    const type = defineModel({
      name: `Morlan.model.${name}`,
      recordClass: GroupItem,
      idField: NO_KEY,
      fields: updateModelFields(fields),
    });
    // Set even when maxCount is undefined: defineModel returns the same type at the next sign-in,
    // and a limit from the earlier configuration would otherwise stay.
    maxCounts.set(type, maxCount);
  }
}
