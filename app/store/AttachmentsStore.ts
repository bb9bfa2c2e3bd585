import { type AttachmentsData, AttachmentsModel } from 'Mobile/model/AttachmentsModel';
import { Store } from 'framework/data/Store';

/** The attachments that a screen shows: copies of what is listed on an order or a form. */
export class AttachmentsStore extends Store<AttachmentsData> {
  constructor() {
    super({ storeId: 'AttachmentsStore', type: AttachmentsModel });
  }

  /** Shows these entries in place of those before. The records of entries that stay do so too. */
  setData(entries: readonly Partial<AttachmentsData>[]): void {
    const records = entries.map((entry) => {
      // Orders can name the same document, and each has a copy of its own.
      const id = `${entry.OrderNumber}/${entry.Url || entry.FileName}`;
      const present = this.getById(id);
      present?.set(entry);
      return present ?? AttachmentsModel.create({ ...entry, id });
    });
    this.batch(() => {
      this.removeAll();
      this.add(records);
    });
  }
}
