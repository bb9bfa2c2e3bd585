/*
 * Checks that scans in TIFF files are turned into pictures the browser can show, by drawing the
 * result and reading its colours back. Files are written to the device first and then read by
 * path, under a signal that tells whether the picture is still wanted. Besides the look of the
 * pages, the tests cover files that must be refused and the order in which several waiting scans
 * are drawn.
 */
import { readPicture } from 'Morlan/common/attachment/readPicture';
import { files } from 'platform/Files';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { scan } from './support';

const PATH = 'DownloadAttachment/a/scan.tiff';

/** 48 by 32 points, the left half black. */
const HALF_BLACK =
  'SUkqAEQAAAD/2P/AAAsIACAAMAEBEQD/2gAIAQEAAD8A+f6KK+/6KK+AKKK+/wCiivgCiivv+iivgCiivv8Aoor/2QAKAAABAwABAAAAMAAA' +
  'AAEBAwABAAAAIAAAAAIBAwABAAAACAAAAAMBAwABAAAABwAAAAYBAwABAAAAAQAAABEBBAABAAAACAAAABYBAwABAAAAIAAAABcBBAABAAAA' +
  'OwAAABwBAwABAAAAAQAAAFsBBwAhAQAAwgAAAAAAAAD/2P/bAEMACAYGBwYFCAcHBwkJCAoMFA0MCwsMGRITDxQdGh8eHRocHCAkLicgIiwj' +
  'HBwoNyksMDE0NDQfJzk9ODI8LjM0Mv/EAB8AAAEFAQEBAQEBAAAAAAAAAAABAgMEBQYHCAkKC//EALUQAAIBAwMCBAMFBQQEAAABfQECAwAE' +
  'EQUSITFBBhNRYQcicRQygZGhCCNCscEVUtHwJDNicoIJChYXGBkaJSYnKCkqNDU2Nzg5OkNERUZHSElKU1RVVldYWVpjZGVmZ2hpanN0dXZ3' +
  'eHl6g4SFhoeIiYqSk5SVlpeYmZqio6Slpqeoqaqys7S1tre4ubrCw8TFxsfIycrS09TV1tfY2drh4uPk5ebn6Onq8fLz9PX29/j5+v/Z';

let place: AbortController;

beforeEach(() => {
  // An aborted signal can not be used again, so each test gets a controller of its own.
  place = new AbortController();
});
afterEach(() => place.abort());

/** Size of the picture, and the colours in the middle of each of its three pages. */
async function look(address: string) {
  const image = new Image();
  image.src = address;
  await image.decode();
  const { naturalWidth: width, naturalHeight: height } = image;
  // Each page has a single colour, so one column of points over the full height tells enough.
  const pen = new OffscreenCanvas(1, height).getContext('2d')!;
  pen.drawImage(image, 0, 0);
  const page = height / 3;
  // Leaves out a hundredth of the page at both ends, where scaling may mix neighbouring pages. At
  // a height of 4239 a page has 1413 rows and the edge 14, so 1385 rows are read.
  const edge = Math.floor(page / 100);
  const colours = [0, 1, 2].map((index) => {
    const { data } = pen.getImageData(0, Math.ceil(index * page) + edge, 1, Math.floor(page) - 2 * edge);
    // A seam anywhere between the rows would add a second colour to the set. The bytes are read in
    // reverse, so ff000000 is opaque black.
    return [...new Set(new Uint32Array(data.buffer))].map((colour) => colour.toString(16));
  });
  return { width, height, colours };
}

// Three pages are stacked, so 8 by 1 becomes 8 by 3. The large scan would be 4104 by 4611; both
// sides shrink by about 0.919, to 3773 by 4239.
test.each([
  { what: 'small', size: [8, 1], whiteIsZero: true, seen: [8, 3] },
  // Too large for a picture, so it is made smaller while it is drawn part by part.
  { what: 'large', size: [4104, 1537], whiteIsZero: true, seen: [3773, 4239] },
  { what: 'large, where 0 stands for black,', size: [4104, 1537], whiteIsZero: false, seen: [3773, 4239] },
] as const)('the pages of a scan that is $what are one picture without a seam', async ({ size, whiteIsZero, seen }) => {
  await files.write(PATH, scan(['black', 'white', 'black'], { size, whiteIsZero }));
  expect(await look(await readPicture(PATH, place.signal))).toEqual({
    width: seen[0],
    height: seen[1],
    colours: [['ff000000'], ['ffffffff'], ['ff000000']],
  });
});

test('a grey scan that is compressed as JPEG has its own width', async () => {
  // Fetching a data address is a short way to turn the base64 text into bytes.
  const scan = await fetch(`data:;base64,${HALF_BLACK}`);
  await files.write(PATH, await scan.arrayBuffer());
  const image = new Image();
  image.src = await readPicture(PATH, place.signal);
  await image.decode();
  const pen = new OffscreenCanvas(48, 32).getContext('2d')!;
  pen.drawImage(image, 0, 0);
  const coloursAt = (x: number) => [...new Set(new Uint32Array(pen.getImageData(x, 0, 1, 32).data.buffer))];
  // Columns 8 and 40 lie well inside the two halves, away from the border at 24 where JPEG may
  // blur the colours.
  expect([8, 40].map(coloursAt)).toEqual([[0xff000000], [0xffffffff]]);
});

// Pages that lead back to the first would be followed without end, so that scan has to be refused
// instead of waited for.
test.each([
  { what: 'a file without a picture in it', content: 'broken' },
  { what: 'a scan whose last page leads back to the first', content: scan(['black', 'white'], { isEndless: true }) },
])('$what is a failure', async ({ content }) => {
  await files.write(PATH, content);
  await expect(readPicture(PATH, place.signal)).rejects.toThrow();
});

test('scans come one after the other, first those that the crew has opened, and none that was left', async () => {
  const left = new AbortController();
  const drawn: string[] = [];
  // The last argument is asked whether the scan is urgent, and says yes for 'opened' alone.
  const show = (name: string, { signal } = place) =>
    readPicture(`scans/${name}.tiff`, signal, () => name === 'opened').then(() => drawn.push(name));
  for (const name of ['left', 'first', 'second', 'opened']) await files.write(`scans/${name}.tiff`, scan(['black']));
  // Its promise is not awaited: the scan is given up below, before anything is drawn, and must not
  // turn up in the list.
  show('left', left);
  const others = ['first', 'second', 'opened', 'first'].map((name) => show(name));
  left.abort();
  await Promise.all(others);
  // 'opened' overtakes those that were asked for earlier. Both requests for 'first' are answered
  // together, ahead of 'second', although one of them came last.
  expect(drawn).toEqual(['opened', 'first', 'first', 'second']);
});
