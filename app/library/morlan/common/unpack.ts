import { gzipSync, unzipSync } from 'fflate';

type Bytes = Uint8Array<ArrayBuffer>;

/** Begins the record that tells where the directory of the package is. */
const DIRECTORY_RECORD = 0x06054b50;

/** The name of a file, without any path. */
const FILE_AT_TOP = /^[^/\\]+\.[^/\\.]+$/;

/**
 * The texts at the top of a zip package by the names of their files, or the one with this name. Fails when one isn't what
 * was packed.
 */
export function unpack(content: Bytes, only?: string): Map<string, string> {
  const packed = checksumsIn(content);
  const checksums = new Map<string, number>();
  const entries = unzipSync(content, {
    filter: ({ name }) => {
      checksums.set(name, packed.next().value);
      return FILE_AT_TOP.test(name) && (!only || name === only);
    },
  });
  const decoder = new TextDecoder();
  return new Map(
    Object.entries(entries).map(([name, data]) => {
      if (checksumOf(data) !== checksums.get(name)) throw new Error(`${name} is damaged`);
      return [name, decoder.decode(data)];
    }),
  );
}

/** One for each entry, in the order of the directory. */
function* checksumsIn({ buffer, byteOffset, byteLength }: Bytes): Generator<number, never> {
  const view = new DataView(buffer, byteOffset, byteLength);
  let end = byteLength - 22;
  while (view.getUint32(end, true) !== DIRECTORY_RECORD) end--;
  let entry = view.getUint32(end + 16, true);
  for (;;) {
    yield view.getUint32(entry + 16, true);
    const [name, extra, comment] = [28, 30, 32].map((field) => view.getUint16(entry + field, true));
    entry += 46 + name! + extra! + comment!;
  }
}

/** A gzip file ends in the same checksum and the length. */
function checksumOf(data: Bytes): number {
  const { buffer, byteLength } = gzipSync(data, { level: 0 });
  return new DataView(buffer).getUint32(byteLength - 8, true);
}
