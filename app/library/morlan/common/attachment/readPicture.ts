import { files } from 'platform/Files';

/** More pixels than this some browsers don't draw. */
const MOST_PIXELS = 16_000_000;

/** The picture in a file, as an image takes it. Rejected when there is none. */
export async function readPicture(path: string): Promise<string> {
  return /\.tiff$/i.test(path) ? drawScan(await files.readBytes(path)) : files.readDataAddress(path);
}

/** Browsers show no TIFF. The pages of a scan come one below the other. */
async function drawScan({ buffer }: Uint8Array<ArrayBuffer>): Promise<string> {
  const { default: reader } = await import('utif2');
  const pages = reader.decode(buffer);
  for (const page of pages) reader.decodeImage(buffer, page);
  const width = Math.max(...pages.map((page) => page.width));
  const height = pages.reduce((sum, page) => sum + page.height, 0);
  const scale = Math.min(1, Math.sqrt(MOST_PIXELS / (width * height)));
  const canvas = Object.assign(document.createElement('canvas'), { width: width * scale, height: height * scale });
  const pen = canvas.getContext('2d')!;
  let top = 0;
  for (const page of pages) {
    const pixels = new ImageData(new Uint8ClampedArray(reader.toRGBA8(page)), page.width, page.height);
    const picture = await createImageBitmap(pixels);
    pen.drawImage(picture, 0, top * scale, page.width * scale, page.height * scale);
    top += page.height;
  }
  return canvas.toDataURL();
}
