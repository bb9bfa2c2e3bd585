import { type TaskUpdateData, TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import type { DataRecord } from 'framework/data/DataRecord';
import type { StoreEvents } from 'framework/data/StoreBase';
import { TaskStoreBase } from './TaskStoreBase';

/** The update forms that the crew fills in. It is loaded once the configuration has given them their fields. */
export class TaskUpdateStore extends TaskStoreBase<TaskUpdateData> {
  declare readonly events: StoreEvents<TaskUpdateData> & {
    /** A form was changed by another application. */
    recordUpdated: [record: DataRecord<TaskUpdateData>];
  };

  constructor() {
    super({ storeId: 'TaskUpdateStore', type: TaskUpdateModel, proxy: new LocalDatabase(), autoSync: true });
  }
}
