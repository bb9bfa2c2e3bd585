import type { Attachment } from 'Mobile/model/AttachmentsModel';
import { getAttachments, getPhotos } from 'Morlan/common/attachment/attachments';
import { followPhotos, type PhotoSubject } from 'Morlan/mobile/logic/forms/photos';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Release } from 'framework/events/Observable';

/** What a screen of attachments shows, for as long as it is open. */
export interface AttachmentList {
  /** The list goes with this order, if it is about one. */
  readonly orderNumber: string | null | undefined;
  /** The activity that it belongs to. */
  readonly activityNumber?: string | null;
  /** The form whose photos these are. Documents have none. */
  readonly subject?: PhotoSubject;
  read(): Attachment[];
  /** Calls back when there may be others. */
  follow(listener: () => void): Release;
}

const ACTIVITY = 'Mobile.model.ActivityDetailModel';

/** The documents of an order, an activity or an earlier form. */
export const documentsOf = (record: DataRecord): AttachmentList => ({
  orderNumber: record.data.OrderNumber,
  activityNumber: record.type.name === ACTIVITY ? record.data.ActivityNumber : undefined,
  read: () => getAttachments(record),
  follow(listener) {
    const holder = { recordChanged: listener, recordReleased: () => {} };
    record.join(holder);
    return () => record.leave(holder);
  },
});

/** The photos of a form, whichever record of it the crew works on. */
export const photosOf = (subject: PhotoSubject): AttachmentList => ({
  orderNumber: subject.owner.data.OrderNumber,
  activityNumber: subject.owner.data.ActivityNumber,
  subject,
  read() {
    const record = subject.findRecord();
    return record ? getPhotos(record) : [];
  },
  follow: followPhotos,
});
