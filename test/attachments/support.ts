import type { Attachment } from 'Mobile/model/AttachmentsModel';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { files } from 'platform/Files';
import { desk } from '../configuration/sample';

/** A document as orders list it: "plan.pdf", "plan.pdf at /a/b" or "at /a/b". */
export function document(text: string, OrderNumber = 'a'): Attachment {
  const [FileName = '', path] = text.split(/ ?\bat /);
  return { OrderNumber, FileName, Url: path ? location.origin + path : '', Description: '', Size: 0 };
}

/** What the server answers next when it is asked for this document: its text after some time, or a failure. */
export const serve = (path: string, fault: { body?: string; status?: number; delay?: number } = {}) =>
  desk.fault({ method: 'GET', path, status: 200, body: `text of ${path}`, ...fault });

export const lookUp = (name: string) => `/Vuv/download?file=${encodeURIComponent(name)}`;

export async function read(attachment: Attachment): Promise<string | undefined> {
  const path = await AttachmentManager.cacheAndGetFile(attachment);
  return path && files.readText(path);
}

/** All files below a folder of the device. */
export async function filesIn(folder: string): Promise<string[]> {
  const names = await files.list(folder).catch(() => []);
  const paths = names.map((name) => `${folder}/${name}`);
  return (await Promise.all(paths.map((path) => (/\.\w+$/.test(path) ? path : filesIn(path))))).flat();
}

/** A picture that is one colour. */
export async function paint(colour: string): Promise<Blob> {
  const canvas = new OffscreenCanvas(8, 8);
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = colour;
  pen.fillRect(0, 0, 8, 8);
  return canvas.convertToBlob({ type: 'image/jpeg' });
}
