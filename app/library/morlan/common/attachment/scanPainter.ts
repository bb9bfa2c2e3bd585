/** Runs as a worker, since a large plan takes many seconds. Gets the bytes of a scan, and answers with its picture. */

import reader, { type IFD } from 'utif2';

export interface Answer {
  picture?: Blob;
  /** Why there is none. */
  failure?: string;
}

/** More pixels than this some browsers don't draw. */
const MOST_PIXELS = 16_000_000;

/** So many rows get their colours at a time: those of a whole plan would fill half a gigabyte. */
const BAND = 256;
/** So many rows are drawn once more with the next band, for the edges of a band that is made smaller are blurred. */
const OVERLAP = 16;

/** Tags of a page, and a value of the first one. */
const COMPRESSION = 259;
const COLOURS = 277;
const JPEG = 7;

// The reader asks there for a library that it can do without.
Object.assign(self, { window: self });

self.onmessage = async ({ data }: MessageEvent<ArrayBuffer>) => {
  const answer: Answer = await paint(data).then(
    (picture) => ({ picture }),
    (failure) => ({ failure: String(failure) }),
  );
  self.postMessage(answer);
};

/** The pages come one below the other. */
async function paint(scan: ArrayBuffer): Promise<Blob> {
  if (isEndless(new Uint8Array(scan))) throw new Error('The list of pages leads back to itself');
  const pages = reader.decode(scan);
  for (const page of pages) decode(scan, page);
  const width = Math.max(...pages.map((page) => page.width));
  const height = pages.reduce((sum, page) => sum + page.height, 0);
  const scale = Math.min(1, Math.sqrt(MOST_PIXELS / (width * height)));
  const canvas = new OffscreenCanvas(width * scale, height * scale);
  const pen = canvas.getContext('2d')!;
  let top = 0;
  for (const page of pages) {
    for (let row = 0; row < page.height; row += BAND) {
      const first = Math.max(0, row - OVERLAP);
      const band = rowsOf(page, first, Math.min(row + BAND, page.height));
      const part = new OffscreenCanvas(band.width, band.height);
      const pixels = new Uint8ClampedArray(reader.toRGBA8(band).buffer as ArrayBuffer);
      part.getContext('2d')!.putImageData(new ImageData(pixels, band.width), 0, 0);
      pen.drawImage(part, 0, (top + first) * scale, band.width * scale, band.height * scale);
      // Its memory is free at once.
      part.width = 0;
    }
    top += page.height;
  }
  return canvas.convertToBlob();
}

/**
 * The reader gives three equal colours for each point of a grey JPEG. So such a page needs room for three, and keeps one.
 */
function decode(scan: ArrayBuffer, page: IFD): void {
  const first = (tag: number, usual: number) => (page[`t${tag}`] as number[] | undefined)?.[0] ?? usual;
  const isGreyJpeg = first(COMPRESSION, 1) === JPEG && first(COLOURS, 1) === 1;
  if (isGreyJpeg) page[`t${COLOURS}`] = [3];
  reader.decodeImage(scan, page);
  if (!isGreyJpeg) return;
  page[`t${COLOURS}`] = [1];
  const grey = new Uint8Array(page.data.length / 3);
  for (let point = 0; point < grey.length; point++) grey[point] = page.data[point * 3]!;
  page.data = grey;
}

/** Each page says where the next one is. The reader would follow a list that leads back to itself for ever. */
function isEndless(scan: Uint8Array): boolean {
  const isLittleEndian = scan[0] === 0x49;
  // Beyond the end, a damaged scan counts as empty.
  const read = (place: number, length: number) => {
    const bytes = [...scan.subarray(place, place + length)];
    return (isLittleEndian ? bytes.toReversed() : bytes).reduce((value, byte) => value * 256 + byte, 0);
  };
  const seen = new Set<number>();
  let page = read(4, 4);
  while (page && !seen.has(page)) {
    seen.add(page);
    page = read(page + 2 + read(page, 2) * 12, 4);
  }
  return page !== 0;
}

/** Some of a page's rows, as a page. The reader wants them in a buffer of their own. */
function rowsOf(page: IFD, first: number, end: number): IFD {
  const length = page.data.buffer.byteLength / page.height;
  return { ...page, height: end - first, data: page.data.slice(first * length, end * length) };
}
