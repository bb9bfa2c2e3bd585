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

/**
 * A scan in black and white, each page all of one colour. Its last page can lead back to the first one, as in a damaged
 * file.
 */
export function scan(
  pages: readonly ('black' | 'white')[],
  { size: [width, height] = [8, 1] as readonly [number, number], whiteIsZero = true, isEndless = false } = {},
): Uint8Array<ArrayBuffer> {
  const length = 2 + 9 * 12 + 4;
  const bytes = (width / 8) * height;
  const first = 8 + pages.length * length;
  const file = new DataView(new ArrayBuffer(first + pages.length * bytes));
  file.setUint32(0, 0x49492a00);
  file.setUint32(4, 8, true);
  for (const [index, page] of pages.entries()) {
    const start = 8 + index * length;
    const pixels = first + index * bytes;
    const meaning = whiteIsZero ? 0 : 1;
    const tags = {
      256: width,
      257: height,
      258: 1,
      259: 1,
      262: meaning,
      273: pixels,
      277: 1,
      278: height,
      279: bytes,
    };
    file.setUint16(start, 9, true);
    for (const [at, [tag, value]] of Object.entries(tags).entries()) {
      const place = start + 2 + at * 12;
      file.setUint16(place, Number(tag), true);
      file.setUint16(place + 2, 4, true);
      file.setUint32(place + 4, 1, true);
      file.setUint32(place + 8, value, true);
    }
    const next = index < pages.length - 1 ? start + length : isEndless ? 8 : 0;
    file.setUint32(start + length - 4, next, true);
    new Uint8Array(file.buffer, pixels, bytes).fill((page === 'black') === whiteIsZero ? 255 : 0);
  }
  return new Uint8Array(file.buffer);
}
