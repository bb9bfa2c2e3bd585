import { type AttachmentsData, AttachmentsModel } from 'Mobile/model/AttachmentsModel';
import { Store } from 'framework/data/Store';

/** The attachments that a screen shows. Its records stand on the listed entries themselves, so both tell the same. */
export class AttachmentsStore extends Store<AttachmentsData> {
  constructor() {
    super({ storeId: 'AttachmentsStore', type: AttachmentsModel });
  }

  /** Shows these entries in place of those before. */
  setData(entries: readonly AttachmentsData[]): void {
    this.batch(() => {
      this.removeAll();
      this.add(entries.map((entry) => AttachmentsModel.restore(entry)));
    });
  }
}
