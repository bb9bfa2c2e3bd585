import { type AttachmentsData, AttachmentsModel } from 'Mobile/model/AttachmentsModel';
import { Store } from 'framework/data/Store';

/** The attachments that a screen shows. Records use the listed entries as their data, so a change shows in both. */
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
