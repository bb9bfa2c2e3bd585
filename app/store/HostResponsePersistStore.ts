import { type HostResponsePersistData, HostResponsePersistModel } from 'Mobile/model/HostResponsePersistModel';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { TaskStoreBase } from './TaskStoreBase';

/** The answers of the customer's own systems, whole. */
export class HostResponsePersistStore extends TaskStoreBase<HostResponsePersistData> {
  constructor() {
    super({
      storeId: 'HostResponsePersistStore',
      type: HostResponsePersistModel,
      proxy: new LocalDatabase(),
      autoLoad: true,
    });
  }

  /** Removes the answer about an update form. */
  removeHVRecords(id: string): void {
    this.remove(this.findAllRecords('id', id));
  }
}
