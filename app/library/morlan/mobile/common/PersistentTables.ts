import { SESSION_STORAGE } from 'Mobile/model/UserSessionModel';
import type { PersistBaseStore } from 'Mobile/store/PersistBaseStore';
import type { Stores } from 'Mobile/store/stores';

/** Stores that can be emptied together with their tables. That of the orders is emptied through its mirror. */
type StoreId = { [Id in keyof Stores]: Stores[Id] extends PersistBaseStore ? Id : never }[keyof Stores];

export interface PersistentTable {
  /** None for what belongs to the device: neither another user nor another server empties that table. */
  storeId?: StoreId | 'TaskDetailStore';
  /** Short name of the record type, which is also the name of the table. */
  model: string;
  /** The key field of the record type. */
  keyPath: string;
  /** Kept when another user signs in; only a change of server empties it. */
  isSystemData?: true;
  /** The id in the local storage under which the table's one record can be read before the application runs. */
  storageId?: string;
}

/** Every table of the local database. */
export const PERSISTENT_TABLES: readonly PersistentTable[] = [
  { storeId: 'UserSettingsStore', model: 'UserSettingsModel', keyPath: 'id', storageId: 'usersettingstorage' },
  { storeId: 'TimesheetStore', model: 'TimesheetModel', keyPath: 'id' },
  { storeId: 'TimesheetEntryStore', model: 'TimesheetEntryModel', keyPath: 'id' },
  { storeId: 'InlineTimesheetEntryStore', model: 'InlineTimesheetEntryModel', keyPath: 'id' },
  { storeId: 'CurrentTimesheetEntryStore', model: 'CurrentTimesheetEntryModel', keyPath: 'id' },
  { storeId: 'UserSessionStore', model: 'UserSessionModel', keyPath: 'id', storageId: SESSION_STORAGE },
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
  { storeId: 'WorkHistorySummaryStore', model: 'WorkHistorySummaryModel', keyPath: 'id' },
  { storeId: 'WorkHistoryDetailStore', model: 'WorkHistoryDetailModel', keyPath: 'FormId' },
  { storeId: 'AttachedFileStore', model: 'AttachedFileModel', keyPath: 'url' },
  { model: 'LocalValue', keyPath: 'key' },
];

/** Each table that joins the list makes a new version of the local database, so none may leave it. Version 11 had 20. */
export const DB_VERSION = 11 + PERSISTENT_TABLES.length - 20;
