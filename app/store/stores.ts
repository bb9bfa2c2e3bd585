/*
 * Makes the long-lived stores from one table of factories, and derives the type behind each id
 * from what its factory returns. `createStores` runs the factories from top to bottom; from then
 * on `getStore` finds each store by its id, here as elsewhere. A view asks for its source while it
 * is being made, so the source has to stand above it in the table. At the end a few record types
 * are pointed at the store that keeps their records. `getTaskStores` picks from the same table the
 * stores that can drop records by order number.
 */
import { ApplicationModel } from 'Mobile/model/ApplicationModel';
import { AttachedFileModel } from 'Mobile/model/AttachedFileModel';
import { CompletionModelModel } from 'Mobile/model/CompletionModelModel';
import { CurrentTimesheetEntryModel } from 'Mobile/model/CurrentTimesheetEntryModel';
import { FeatureModel } from 'Mobile/model/FeatureModel';
import { HostRequestListModel } from 'Mobile/model/HostRequestListModel';
import { HostResponseListModel } from 'Mobile/model/HostResponseListModel';
import { HostResponsePersistModel } from 'Mobile/model/HostResponsePersistModel';
import { InlineTimesheetEntryModel } from 'Mobile/model/InlineTimesheetEntryModel';
import { MapPropertiesModel } from 'Mobile/model/MapPropertiesModel';
import { MessageQueueHighPriorityModel } from 'Mobile/model/MessageQueueHighPriorityModel';
import { MessageQueueLowPriorityModel } from 'Mobile/model/MessageQueueLowPriorityModel';
import { type SubmittedUpdateData, SubmittedUpdateModel } from 'Mobile/model/SubmittedUpdateModel';
import type { StepDetailData, TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { TimesheetModel } from 'Mobile/model/TimesheetModel';
import { UserModel } from 'Mobile/model/UserModel';
import { SESSION_STORAGE, UserSessionModel } from 'Mobile/model/UserSessionModel';
import { UserSettingsModel } from 'Mobile/model/UserSettingsModel';
import { WorkHistoryDetailModel } from 'Mobile/model/WorkHistoryDetailModel';
import type { WorkHistorySummaryData } from 'Mobile/model/WorkHistorySummaryModel';
import { DurableKeyValueProxy } from 'Morlan/common/data/proxy/DurableKeyValueProxy';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { KeyValueProxy } from 'framework/data/KeyValueProxy';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import type { StoreBase } from 'framework/data/StoreBase';
import { StoreView } from 'framework/data/StoreView';
import { ActivityStateStore } from './ActivityStateStore';
import { AttachmentsStore } from './AttachmentsStore';
import { ConfigStore } from './ConfigStore';
import { CurrentOrderStateStore } from './CurrentOrderStateStore';
import { CurrentUserStore } from './CurrentUserStore';
import { getStore } from './getStore';
import { HostRequestStore } from './HostRequestStore';
import { MapSelfDispatchTaskViewStore } from './MapSelfDispatchTaskViewStore';
import { PersistBaseStore } from './PersistBaseStore';
import { SwitchingOrderStepStore } from './SwitchingOrderStepStore';
import { TaskDetailStore } from './TaskDetailStore';
import { TaskStoreBase } from './TaskStoreBase';
import { TaskUpdateStore } from './TaskUpdateStore';
import { byTime, TimesheetEntryStore } from './TimesheetEntryStore';
import { WorkHistorySummaryStore } from './WorkHistorySummaryStore';

/**
 * A function, not a constant, so that each store gets a `LocalDatabase` of its own. The callers
 * spread it last, so these three options win over the same ones written before it.
 */
const inDatabase = () => ({ proxy: new LocalDatabase(), autoLoad: true, autoSync: true });
const bySequence = [{ property: 'sequence' } as const];

/** Every store that lives as long as the application, by its id, in the order in which they are made. */
const STORES = {
  // A factory that ignores the id relies on its class to pass a storeId equal to the key here. If
  // the two differed, `getStore` would throw for that key.
  CurrentUserStore: () => new CurrentUserStore(),
  CurrentOrderStateStore: () => new CurrentOrderStateStore(),
  // Without `autoSync`, changes wait for a call of `sync`; `removePersistStoreData` makes that
  // call itself for such a store.
  UserSessionStore: (storeId) =>
    new PersistBaseStore({
      storeId,
      type: UserSessionModel,
      proxy: new DurableKeyValueProxy(SESSION_STORAGE),
      autoLoad: true,
    }),
  TaskDetailStore: () => new TaskDetailStore(),
  ConfigStore: () => new ConfigStore(),
  ApplicationStore: (storeId) => new Store({ storeId, type: ApplicationModel }),
  // Being a `TaskStoreBase` is what brings a store into `getTaskStores`; as a `PersistBaseStore`
  // it would keep the records of removed orders.
  SubmittedUpdateStore: (storeId) => new TaskStoreBase({ storeId, type: SubmittedUpdateModel, ...inDatabase() }),
  // Its class leaves out `autoLoad`, so it has no rows just from being made, and `clearAllData`
  // reads it before emptying it.
  TaskUpdateStore: () => new TaskUpdateStore(),
  SwitchingOrderStepStore: () => new SwitchingOrderStepStore(),
  CompletionModelStore: (storeId) => new PersistBaseStore({ storeId, type: CompletionModelModel, ...inDatabase() }),
  // `getStore` runs at once here: above `TaskDetailStore`, this entry would throw and end
  // `createStores` halfway. The return type is written out because the type of `getStore` is
  // itself derived from this table, and inferring it would go round in a circle.
  MapTaskDetailViewStore: (storeId): StoreView<TaskDetailData> =>
    new StoreView({ storeId, source: getStore('TaskDetailStore') }),
  MapSwitchingOrderStepViewStore: (storeId): StoreView<StepDetailData> =>
    new StoreView({ storeId, source: getStore('SwitchingOrderStepStore') }),
  HostRequestListStore: (storeId) =>
    new Store({ storeId, type: HostRequestListModel, sorters: [{ property: 'extName' }] }),
  HostRequestStore: () => new HostRequestStore(),
  HostResponseListStore: (storeId) =>
    new TaskStoreBase({
      storeId,
      type: HostResponseListModel,
      sorters: [{ property: 'SubmittedAt', direction: 'DESC' }],
    }),
  HostResponsePersistStore: (storeId) =>
    new TaskStoreBase({ storeId, type: HostResponsePersistModel, ...inDatabase() }),
  // A record has to pass every filter, so the one below must be replaced, not joined by another,
  // before a form appears.
  SubmittedUpdateViewStore: (storeId): StoreView<SubmittedUpdateData> =>
    new StoreView({
      storeId,
      source: getStore('SubmittedUpdateStore'),
      // Whoever shows the forms of an activity puts its own filter here.
      filters: [() => false],
      sorters: [{ property: 'Ordinal' }],
    }),
  // A plain `Store` although it has a proxy, so it has no `clearAllData`.
  MapPropertiesStore: (storeId) =>
    new Store({ storeId, type: MapPropertiesModel, proxy: new KeyValueProxy('mapproperties'), autoLoad: true }),
  ChartStore: (storeId) =>
    new Store({
      storeId,
      type: new RecordType<{ name: string; count: number }>({
        name: storeId,
        fields: [{ name: 'name' }, { name: 'count' }],
      }),
    }),
  BarChartStore: (storeId) =>
    new Store({
      storeId,
      type: new RecordType<{ date: string; good: number; issue: number }>({
        name: storeId,
        fields: [{ name: 'date' }, { name: 'good' }, { name: 'issue' }],
      }),
    }),
  ActivityStateStore: () => new ActivityStateStore(),
  AttachmentsStore: () => new AttachmentsStore(),
  AttachedFileStore: (storeId) => new TaskStoreBase({ storeId, type: AttachedFileModel, ...inDatabase() }),
  UserRecordStore: (storeId) => new PersistBaseStore({ storeId, type: UserModel, ...inDatabase() }),
  MapSelfDispatchTaskViewStore: () => new MapSelfDispatchTaskViewStore(),
  FeatureListStore: (storeId) =>
    new PersistBaseStore({ storeId, type: FeatureModel, proxy: new LocalDatabase(), autoLoad: true }),
  TimesheetStore: (storeId) => new PersistBaseStore({ storeId, type: TimesheetModel, ...inDatabase() }),
  TimesheetEntryStore: () => new TimesheetEntryStore(),
  CurrentTimesheetEntryStore: (storeId) =>
    new PersistBaseStore({ storeId, type: CurrentTimesheetEntryModel, ...inDatabase() }),
  InlineTimesheetEntryStore: (storeId) =>
    new PersistBaseStore({ storeId, type: InlineTimesheetEntryModel, sorters: byTime, ...inDatabase() }),
  UserSettingsStore: (storeId) =>
    new PersistBaseStore({
      storeId,
      type: UserSettingsModel,
      proxy: new DurableKeyValueProxy('usersettingstorage'),
      autoLoad: true,
    }),
  MessageHiStore: (storeId) =>
    new PersistBaseStore({ storeId, type: MessageQueueHighPriorityModel, sorters: bySequence, ...inDatabase() }),
  MessageLoStore: (storeId) =>
    new PersistBaseStore({ storeId, type: MessageQueueLowPriorityModel, sorters: bySequence, ...inDatabase() }),
  // Its `removeAllRecords` uses `WorkHistoryDetailStore`, which is made further down. That works
  // because the look-up happens at the removal, not in the constructor.
  WorkHistorySummaryStore: () => new WorkHistorySummaryStore(),
  WorkHistorySummaryViewStore: (storeId): StoreView<WorkHistorySummaryData> =>
    new StoreView({
      storeId,
      source: getStore('WorkHistorySummaryStore'),
      grouper: { group: (form) => form.data.ActivityNumber },
    }),
  // Code that goes over `getTaskStores` reaches these records twice, here and through
  // `WorkHistorySummaryStore`; the second removal finds nothing left.
  WorkHistoryDetailStore: (storeId) =>
    new TaskStoreBase({ storeId, type: WorkHistoryDetailModel, proxy: new LocalDatabase(), autoLoad: true }),
} satisfies Record<string, (storeId: string) => StoreBase>;

/**
 * For example, `Stores['ConfigStore']` is `ConfigStore`, so callers of `getStore` need no cast.
 * `satisfies` checks the table without widening it, which keeps the ids exact.
 */
export type Stores = { [Id in keyof typeof STORES]: ReturnType<(typeof STORES)[Id]> };

/** The stores whose records go with their orders. */
export function getTaskStores(): TaskStoreBase[] {
  // Throws when a store of the table has not been made, so it can be called only after
  // `createStores`.
  const stores = Object.keys(STORES).map((storeId) => getStore(storeId as keyof Stores));
  // Subclasses count too, `TaskDetailStore` among them. `SwitchingOrderStepStore` extends plain
  // `Store` and is left out: its steps are removed by work order number, through its own methods.
  return stores.filter((store) => store instanceof TaskStoreBase);
}

/** These keep records of their types that are saved while they are in no store. */
const KEEPERS = ['FeatureListStore', 'WorkHistoryDetailStore', 'SubmittedUpdateStore', 'UserRecordStore'] as const;

export function createStores(): void {
  // Keys that are not integers come in the order in which they are written, so the table's order
  // is the order of creation.
  for (const [storeId, create] of Object.entries(STORES)) create(storeId);
  // A second loop, since `getStore` needs the stores to exist already.
  for (const storeId of KEEPERS) {
    const store: Store = getStore(storeId);
    // The `!` holds because the four keepers are given a type in the table. A type names one store
    // here, so of two keepers with the same type the later would replace the earlier.
    store.type!.store = store;
  }
}
