import type { FormAttachment } from 'Mobile/model/formFields';
import { getStore } from 'Mobile/store/getStore';
import { type PhotoPurpose, removePhotos, storePicture } from 'Morlan/common/attachment/photoFiles';
import { Globals } from 'Morlan/mobile/common/Globals';
import type { DataRecord } from 'framework/data/DataRecord';
import { followRecords } from 'framework/data/followRecords';
import type { Release } from 'framework/events/Observable';

/**
 * What photos are taken for: a form of an order or an activity, not a record of it. While the camera is open the form can
 * be sent, come back or go, and then another record is the one that the crew works on.
 */
export interface PhotoSubject {
  /** What the form is about. One about nothing in particular has no order. */
  readonly owner: { data: Pick<PhotoPurpose, 'OrderNumber' | 'ActivityNumber'> };
  readonly formName: string;
  findRecord(): DataRecord | undefined;
  edited(record: DataRecord): void;
}

const MOST = Globals.systemParameters.MAX_ATTACHED_PICTURES_PER_UPDATE;

export const hasRoomForPhoto = ({ data }: DataRecord) => (data.LocalFileUrls ?? []).length < MOST;

/** Keeps a picture with the form. Rejected when the device can't store it. */
export async function addPhoto(subject: PhotoSubject, picture: Blob): Promise<void> {
  const { OrderNumber, ActivityNumber } = subject.owner.data;
  const photo = await storePicture({ OrderNumber, ActivityNumber, formName: subject.formName }, picture);
  const record = subject.findRecord();
  if (!record || !hasRoomForPhoto(record)) {
    await removePhotos([photo.Url]);
    return;
  }
  record.set({ LocalFileUrls: [...(record.data.LocalFileUrls ?? []), photo] });
  subject.edited(record);
}

/** Takes photos away from the form again, by their places on the device. */
export async function removePhotosOfForm(subject: PhotoSubject, places: readonly string[]): Promise<void> {
  const record = subject.findRecord();
  if (!record) return;
  const photos: FormAttachment[] = record.data.LocalFileUrls ?? [];
  record.set({ LocalFileUrls: photos.filter(({ Url }) => !places.includes(Url)) });
  subject.edited(record);
  await removePhotos(places);
}

/** Calls back when a form may have other photos: those of its record, or of another one that the crew works on now. */
export function followPhotos(listener: () => void): Release {
  const stores = [getStore('TaskUpdateStore'), getStore('HostRequestStore')];
  const releases = stores.flatMap((forms) => [followRecords(forms, listener), forms.on('update', listener)]);
  return () => {
    for (const release of releases) release();
  };
}
