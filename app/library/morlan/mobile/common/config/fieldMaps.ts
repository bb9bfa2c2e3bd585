import { FieldMaps, type FieldPath } from 'Morlan/common/validation/FieldMaps';
import { RecordType } from 'framework/data/RecordType';

interface RecordPaths {
  type: string;
  /** Prefixes of the fields' mappings. The first one that matches is cut off. */
  begin: readonly string[];
  /** The name of the record in rules, where its path doesn't begin with it. */
  record?: string;
}

const RECORDS: readonly RecordPaths[] = [
  {
    type: 'Mobile.model.TaskDetailModel',
    begin: [
      'Order.OrderData.ExtendedData.',
      'Order.WorkOrderData.ExtendedData.',
      'Order.Activities.Activity[0].ActivityData.ExtendedData.',
    ],
  },
  {
    type: 'Mobile.model.TaskUpdateModel',
    begin: ['OrderUpdate.ActivityUpdateData.UpdateData.', 'OrderUpdate.ActivityUpdateData.'],
  },
  {
    type: 'Mobile.model.SuspendModel',
    begin: ['Suspend.SuspendData.SuspendData.', 'Suspend.SuspendData.'],
    record: 'SuspendRecord',
  },
  {
    type: 'Mobile.model.ReferModel',
    begin: ['Refer.ReferData.ReferData.', 'Refer.ReferData.'],
    record: 'ReferRecord',
  },
  {
    type: 'Mobile.model.UnavailableModel',
    begin: ['Unavailable.ExtendedData.', 'Unavailable.'],
    record: 'UnavailableRecord',
  },
  {
    type: 'Mobile.model.HostRequestModel',
    begin: ['HostRequest.HostRequestData.HostData.', 'HostRequest.HostRequestData.'],
  },
  { type: 'Mobile.model.HostResponseCfgModel', begin: ['HostResponse.HostResponseData.HostData.'] },
  { type: 'Mobile.model.LogOnModel', begin: ['LogOn.LogOnData.LogOnData.'], record: 'LogOnRecord' },
  { type: 'Mobile.model.LogOffModel', begin: ['LogOff.LogOffData.LogOffData.'], record: 'LogOffRecord' },
  { type: 'Mobile.model.UserModel', begin: ['User.UserData.UserData.'], record: 'UserRecord' },
  { type: 'Mobile.model.TimesheetEntryModel', begin: ['TimeEntryData.'], record: 'TimesheetRecord' },
  { type: 'Mobile.model.InlineTimesheetEntryModel', begin: ['TimeEntryData.'], record: 'TimesheetRecord' },
];

/** Gives the validation engine the field for each path that rules use, and the path for each field. */
export function setupValInterface(): void {
  const pathNameMap = new Map<string, string>();
  const namePathMap = new Map<string, FieldPath>();
  for (const { type, begin, record } of RECORDS) {
    for (const { name, mapping, isBaseline = false } of RecordType.find(type)?.fields ?? []) {
      // What lists sort by has the mapping of another field, which is the one that rules mean.
      if (!mapping || name === '_taskSortField') continue;
      const path = pathInRecord(mapping, begin, record);
      namePathMap.set(isBaseline ? `${type}_${name}` : name, { path, isBaseline });
      if (!isBaseline) pathNameMap.set(path, name);
    }
  }
  FieldMaps.initialize(pathNameMap, namePathMap);
}

function pathInRecord(mapping: string, begin: readonly string[], record: string | undefined): string {
  const path = mapping.slice(begin.find((text) => mapping.startsWith(text))?.length ?? 0);
  return record && path.includes('.') ? record + path.slice(path.indexOf('.')) : path;
}
