/** The version of the local database. */
export const DB_VERSION = 10;

export interface PersistentTable {
  storeId: string;
  /** Short name of the record type, which is also the name of the table. */
  model: string;
  /** The key field of the record type. */
  keyPath: string;
  /** Kept when another user signs in; only a change of server empties it. */
  isSystemData?: true;
  /** The version of the database that brought the table; version 8 made all others anew. */
  since?: number;
}

/** Every table of the local database. */
export const PERSISTENT_TABLES: readonly PersistentTable[] = [
  { storeId: 'UserSettingsStore', model: 'UserSettingsModel', keyPath: 'id' },
  { storeId: 'TimesheetStore', model: 'TimesheetModel', keyPath: 'id', since: 9 },
  { storeId: 'TimesheetEntryStore', model: 'TimesheetEntryModel', keyPath: 'id', since: 9 },
  { storeId: 'InlineTimesheetEntryStore', model: 'InlineTimesheetEntryModel', keyPath: 'id', since: 9 },
  { storeId: 'CurrentTimesheetEntryStore', model: 'CurrentTimesheetEntryModel', keyPath: 'id', since: 9 },
  { storeId: 'UserSessionStore', model: 'UserSessionModel', keyPath: 'id' },
  { storeId: 'TaskDetailStore', model: 'TaskDetailPersistModel', keyPath: 'key' },
  { storeId: 'HostResponsePersistStore', model: 'HostResponsePersistModel', keyPath: 'id' },
  { storeId: 'HostRequestStore', model: 'HostRequestModel', keyPath: 'FormId' },
  { storeId: 'MessageHiStore', model: 'MessageQueueHighPriorityModel', keyPath: 'id' },
  { storeId: 'MessageLoStore', model: 'MessageQueueLowPriorityModel', keyPath: 'id' },
  { storeId: 'SubmittedUpdateStore', model: 'SubmittedUpdateModel', keyPath: 'id' },
  { storeId: 'TaskUpdateStore', model: 'TaskUpdateModel', keyPath: 'FormId' },
  { storeId: 'ActivityStateStore', model: 'ActivityStateModel', keyPath: 'id' },
  { storeId: 'UserRecordStore', model: 'UserModel', keyPath: 'id' },
  { storeId: 'ConfigStore', model: 'ConfigModel', keyPath: 'obj', isSystemData: true },
  { storeId: 'CompletionModelStore', model: 'CompletionModelModel', keyPath: 'id', isSystemData: true },
  { storeId: 'FeatureListStore', model: 'FeatureModel', keyPath: 'id', isSystemData: true },
  { storeId: 'WorkHistorySummaryStore', model: 'WorkHistorySummaryModel', keyPath: 'id', since: 10 },
  { storeId: 'WorkHistoryDetailStore', model: 'WorkHistoryDetailModel', keyPath: 'FormId', since: 10 },
];
