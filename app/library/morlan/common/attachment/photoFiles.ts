import { app } from 'Mobile/app';
import type { FormAttachment } from 'Mobile/model/formFields';
import { type AttachmentDescriptor, MESSAGE_TYPE } from 'Mobile/model/MessageQueueLowPriorityModel';
import { getStore } from 'Mobile/store/getStore';
import { getFileNameTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { formsBeingSent } from 'Morlan/mobile/logic/forms/formsBeingSent';
import { files } from 'platform/Files';
import { folderOf, pathPart, removeFiles, tidy, writeFile } from './localFiles';

/** Which form a photo is for. */
export interface PhotoPurpose {
  OrderNumber?: string | null;
  ActivityNumber?: string | null;
  formName: string;
}

/** Photos of forms that are about no order lie together. */
const NO_ORDER = 'Host';

/** Puts a picture into its place, and gives how a form names it. */
export async function storePicture(purpose: PhotoPurpose, picture: Blob): Promise<FormAttachment> {
  const { OrderNumber, ActivityNumber, formName } = purpose;
  const order = OrderNumber || NO_ORDER;
  const folder = folderOf('photos', order);
  const parts = [order, ActivityNumber || [], formName, getFileNameTimestamp()].flat();
  const name = pathPart(parts.join('-'));
  const FileName = freeName(name, await files.list(folder).catch(() => []));
  const Url = `${folder}/${FileName}`;
  await writeFile(Url, picture);
  return { FileName, Url, Size: picture.size, Downloaded: true };
}

/** Two pictures can be taken within a second. */
function freeName(name: string, taken: readonly string[]): string {
  let free = `${name}.jpg`;
  for (let count = 2; taken.includes(free); count++) free = `${name}-${count}.jpg`;
  return free;
}

/**
 * Removes these photos, unless something still names them, once the device has stored that nothing does. A full one can
 * only store that when they have gone: a client that is ended in between finds a form with a photo that isn't there.
 */
export async function removePhotos(places: readonly string[]): Promise<void> {
  await storeForms();
  const named = namedPhotos();
  await Promise.all(places.filter((place) => !named.includes(place)).map(removeFiles));
}

/** Removes all photos of an order that has left the device. On a full one they stay until there is room again. */
export async function removePhotosOfOrder(orderNumber: string): Promise<void> {
  while (!(await storeForms())) await new Promise((resolve) => app.once('allStored', resolve));
  if (getStore('TaskDetailStore').getById(orderNumber)) return;
  await tidy(folderOf('photos', orderNumber), namedPhotos);
}

/** The photos of forms, of those also that are being sent while their orders have left, and those that are queued. */
function namedPhotos(): string[] {
  const forms = [
    ...getStore('TaskUpdateStore').allRecords,
    ...getStore('HostRequestStore').allRecords,
    ...formsBeingSent,
  ].map(({ data }) => data as { LocalFileUrls?: FormAttachment[] | null });
  const queued = getStore('MessageLoStore').findAllRecords('messageType', MESSAGE_TYPE.formAttachment);
  return [
    ...forms.flatMap(({ LocalFileUrls }) => (LocalFileUrls ?? []).map(({ Url }) => Url)),
    ...queued.map(({ data }) => (data.params as AttachmentDescriptor).FilePath),
  ];
}

/** Gives whether the device has all forms as they are. */
async function storeForms(): Promise<boolean> {
  // What is being done at the moment belongs to it.
  await undefined;
  const areStored = await Promise.all([getStore('TaskUpdateStore').sync(), getStore('HostRequestStore').sync()]);
  return areStored.every(Boolean);
}
