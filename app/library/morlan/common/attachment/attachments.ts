import type { AttachedFileData } from 'Mobile/model/AttachedFileModel';
import type { Attachment } from 'Mobile/model/AttachmentsModel';
import type { ActivityDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';
import type { DataRecord } from 'framework/data/DataRecord';
import { elementsOf, textOf, unwrap } from 'framework/data/fields';

/** Where records list their documents, by the names of their types; all others are orders. */
const FIELDS: { [type: string]: string } = {
  'Mobile.model.ActivityDetailModel': 'ActivityAttachment',
  'Mobile.model.WorkHistoryDetailModel': 'Attachments',
};
const ORDER_FIELD = 'OrderAttachment';

/** The documents of an order, an activity or an earlier form. */
export function getAttachments({ type, data }: DataRecord): Attachment[] {
  return listed(data.OrderNumber, data[FIELDS[type.name] ?? ORDER_FIELD]);
}

/** The documents of an activity, for those who draw it from its values. */
export function getActivityAttachments({ OrderNumber, ActivityAttachment }: ActivityDetailData): Attachment[] {
  return listed(OrderNumber, ActivityAttachment);
}

/** The photos of a form that the crew fills in, in the same shape. */
export function getPhotos({ data }: DataRecord): Attachment[] {
  return listed(data.OrderNumber ?? '', data.LocalFileUrls);
}

/** An entry without a name and an address is none. */
function listed(OrderNumber: string, entries: unknown): Attachment[] {
  const all = elementsOf(entries).map((entry) => ({
    OrderNumber,
    FileName: textOf(entry?.FileName),
    Url: textOf(entry?.Url),
    Description: textOf(entry?.Description),
    Size: Number(unwrap(entry?.Size)) || 0,
  }));
  return all.filter(({ FileName, Url }) => FileName || Url);
}

/** What the crew reads, and whose ending tells the type. */
export function produceValidAttachmentName({ FileName, Url }: Pick<Attachment, 'FileName' | 'Url'>): string {
  return FileName || Url;
}

/** What its file is called, without the way there. */
export function fileNameOf(attachment: Pick<Attachment, 'FileName' | 'Url'>): string {
  return produceValidAttachmentName(attachment).split('/').at(-1)!;
}

/** Where the server has the document. With a name and an address it lies at that address; any other is looked up. */
export function addressOf({ FileName, Url }: Attachment): string {
  if (Url && FileName) return Url;
  const wanted = Url ? `url=${encodeURIComponent(Url)}` : `file=${encodeURIComponent(FileName)}`;
  return `${getHostServer()}/Vuv/download?${wanted}`;
}

/** By which the index knows the document. */
export function keyOf(attachment: Attachment): string {
  return attachment.OrderNumber + addressOf(attachment);
}

/** What the index says of the document, if it is on the device. */
export function rowOf(attachment: Attachment): DataRecord<AttachedFileData> | undefined {
  return getStore('AttachedFileStore').getById(keyOf(attachment));
}
