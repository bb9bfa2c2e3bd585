import { readPicture } from 'Morlan/common/attachment/readPicture';
import { files } from 'platform/Files';
import { expect, test } from 'vitest';

const PATH = 'DownloadAttachment/a/scan.tiff';

/** A scan whose pages are each one row of 8 pixels, black or white. */
function scan(...pages: ('black' | 'white')[]): Uint8Array<ArrayBuffer> {
  const length = 2 + 9 * 12 + 4;
  const pixels = 8 + pages.length * length;
  const file = new DataView(new ArrayBuffer(pixels + pages.length));
  file.setUint32(0, 0x49492a00);
  file.setUint32(4, 8, true);
  for (const [index, page] of pages.entries()) {
    const start = 8 + index * length;
    const tags = { 256: 8, 257: 1, 258: 1, 259: 1, 262: 0, 273: pixels + index, 277: 1, 278: 1, 279: 1 };
    file.setUint16(start, 9, true);
    for (const [at, [tag, value]] of Object.entries(tags).entries()) {
      const place = start + 2 + at * 12;
      file.setUint16(place, Number(tag), true);
      file.setUint16(place + 2, 4, true);
      file.setUint32(place + 4, 1, true);
      file.setUint32(place + 8, value, true);
    }
    if (index < pages.length - 1) file.setUint32(start + length - 4, start + length, true);
    file.setUint8(pixels + index, page === 'black' ? 255 : 0);
  }
  return new Uint8Array(file.buffer);
}

test('the pages of a scan are one picture, from top to bottom', async () => {
  await files.write(PATH, scan('black', 'white', 'black'));
  const image = new Image();
  image.src = await readPicture(PATH);
  await image.decode();
  const pen = new OffscreenCanvas(8, 3).getContext('2d')!;
  pen.drawImage(image, 0, 0);
  const rows = [0, 1, 2].map((row) => pen.getImageData(0, row, 1, 1).data[0]);
  expect([image.naturalWidth, image.naturalHeight, rows]).toEqual([8, 3, [0, 255, 0]]);
});

test('a file without a picture in it is a failure', async () => {
  await files.write(PATH, 'broken');
  await expect(readPicture(PATH)).rejects.toThrow();
});
