/*
 * Encodes a raster of three bytes a pixel as PNG, JPEG or TIFF, wholly in memory. PNG and TIFF are
 * put together here byte by byte around data that zlib has deflated, while JPEG is left to a
 * library. The three share only the raster, which they read and do not change.
 */
import { crc32, deflateSync } from 'node:zlib';
import { encode } from 'jpeg-js';
import type { Raster } from './raster.ts';

export function png({ width, height, pixels }: Raster): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // 8 bits for each of three colours.
  header.set([8, 2], 8);
  // Each row starts with a filter byte, left at 0 for none. At width 2 a row takes 7 bytes, so row
  // 1 is copied from byte 6 to byte 8.
  const rows = Buffer.alloc(height * (width * 3 + 1));
  for (let row = 0; row < height; row++) {
    pixels.copy(rows, row * (width * 3 + 1) + 1, row * width * 3, (row + 1) * width * 3);
  }
  const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', deflateSync(rows)), chunk('IEND')]);
}

function chunk(type: string, content = Buffer.alloc(0)): Buffer {
  // The checksum covers type and content, the length only the content.
  const body = Buffer.concat([Buffer.from(type), content]);
  return Buffer.concat([uint32(content.length), body, uint32(crc32(body))]);
}

function uint32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}

export function jpeg({ width, height, pixels }: Raster): Buffer {
  // The encoder takes four bytes a pixel; the fill leaves the fourth, the opacity, at 255.
  const data = Buffer.alloc(width * height * 4, 255);
  for (let pixel = 0; pixel < width * height; pixel++) {
    pixels.copy(data, pixel * 4, pixel * 3, pixel * 3 + 3);
  }
  return encode({ width, height, data }, 75).data;
}

const SHORT = 3;
const LONG = 4;

/** Black and white, as an office scanner stores a page. */
export function tiff({ width, height, pixels }: Raster): Buffer {
  const rowLength = Math.ceil(width / 8);
  const rows = Array.from({ length: height }, (_, row) => {
    const bits = Buffer.alloc(rowLength);
    for (let x = 0; x < width; x++) {
      // Red alone decides between black and white. The leftmost pixel is the highest bit: x = 10
      // sets 0x20 in byte 1.
      if (pixels[(row * width + x) * 3]! < 128) bits[x >> 3]! |= 0x80 >> (x & 7);
    }
    return bits;
  });
  const strip = deflateSync(Buffer.concat(rows));
  // TIFF wants the tags in rising order. The strip's place is 8 because it follows the head
  // directly.
  const tags = [
    [256, LONG, width],
    [257, LONG, height],
    [258, SHORT, 1],
    // Deflate; 0 is white.
    [259, SHORT, 8],
    [262, SHORT, 0],
    [273, LONG, 8],
    [277, SHORT, 1],
    [278, LONG, height],
    [279, LONG, strip.length],
  ] as const;
  // The directory must begin at an even byte: after a strip of 1001 bytes it lies at 1010.
  const padding = strip.length % 2;
  const head = Buffer.from([0x49, 0x49, 42, 0, 0, 0, 0, 0]);
  head.writeUInt32LE(8 + strip.length + padding, 4);
  const directory = Buffer.alloc(2 + tags.length * 12 + 4);
  directory.writeUInt16LE(tags.length);
  for (const [index, [tag, type, value]] of tags.entries()) {
    const at = 2 + index * 12;
    directory.writeUInt16LE(tag, at);
    directory.writeUInt16LE(type, at + 2);
    directory.writeUInt32LE(1, at + 4);
    directory.writeUInt32LE(value, at + 8);
  }
  return Buffer.concat([head, strip, Buffer.alloc(padding), directory]);
}
