/*
 * Gets a picture into the app through its file chooser, and compares the photos that the tablet
 * holds with those that the server has. Both sides come down to sorted SHA-256 hashes, so two
 * lists are equal when their contents are, whatever the names and the order of the files.
 */
import { createHash } from 'node:crypto';
import type { Page } from 'playwright';
import { SURPRISE, tap, unmasked } from '../../../scripts/browser.js';
import type { Desk } from '../../backoffice/Desk.ts';

/** A picture that the album could have. */
export async function samplePhoto(origin: string): Promise<Buffer> {
  const photo = await fetch(new URL('/Vuv/download?file=remote-control.jpg', origin));
  return Buffer.from(await photo.arrayBuffer());
}

/** Chooses a picture of the album. */
export async function choosePhoto(page: Page, buffer: Buffer): Promise<void> {
  // The wait has to be in place before the tap, or the event could come with nobody listening.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, 'Choose photo')]);
  await chooser.setFiles({ name: 'a.jpg', mimeType: 'image/jpeg', buffer });
  await unmasked(page);
  await page.waitForTimeout(SURPRISE);
}

export const hashOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

/** The photos of an order that the server has. */
export async function photosSent(desk: Desk, origin: string, orderNumber: string): Promise<string[]> {
  const { photos } = await desk.order(orderNumber);
  const answers = photos.map((place: string) => fetch(new URL(`/Vuv/Attachment/${place}`, origin)));
  const hashes = (await Promise.all(answers)).map(async (photo) => hashOf(await photo.bytes()));
  return (await Promise.all(hashes)).sort();
}

/** The photos of an order that wait on the device. */
export async function photosOn(page: Page, orderNumber: string): Promise<string[]> {
  const photos = await page.evaluate(async (name) => {
    let folder = await navigator.storage.getDirectory();
    // Without the create option this rejects if a folder is missing, so an order with no folder
    // here fails instead of giving an empty list.
    for (const part of ['data', 'UploadAttachment', name]) folder = await folder.getDirectoryHandle(part);
    const contents: number[][] = [];
    for await (const file of folder.values()) {
      const content = await (file as FileSystemFileHandle).getFile();
      // Plain numbers get through the serialisation between page and test; the bytes are put
      // together again outside.
      contents.push([...new Uint8Array(await content.arrayBuffer())]);
    }
    return contents;
  }, orderNumber);
  return photos.map((bytes) => hashOf(new Uint8Array(bytes))).sort();
}
