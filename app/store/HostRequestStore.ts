import { type HostRequestData, HostRequestModel } from 'Mobile/model/HostRequestModel';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import type { DataRecord } from 'framework/data/DataRecord';
import type { StoreEvents } from 'framework/data/StoreBase';
import { TaskStoreBase } from './TaskStoreBase';

/** The requests to the customer's own systems. It is loaded once the configuration has given them their fields. */
export class HostRequestStore extends TaskStoreBase<HostRequestData> {
  declare readonly events: StoreEvents<HostRequestData> & {
    /** A request was changed by another application. */
    recordUpdated: [record: DataRecord<HostRequestData>];
  };

  constructor() {
    super({ storeId: 'HostRequestStore', type: HostRequestModel, proxy: new LocalDatabase(), autoSync: true });
  }
}
