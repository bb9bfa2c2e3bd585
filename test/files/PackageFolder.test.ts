/*
 * Checks that `PackageFolder` replaces its content by a downloaded zip as a whole or not at all.
 * Before each test the folder gets an old package; the tests then put another one at `PACKAGE`,
 * call `replaceBy`, and compare the texts, and also the names in the storage, which would show
 * leftovers. `FileUtil` and `device` are started before any of this.
 */
import { FileUtil } from 'Morlan/common/FileUtil';
import { PackageFolder } from 'Morlan/common/PackageFolder';
import { strToU8, zipSync } from 'fflate';
import { device } from 'platform/Device';
import { FileFailure, files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { outcome } from '../support/outcome';

const PACKAGE = 'Temp/package.zip';

const folder = new PackageFolder('Lists');
const content = async () => Object.fromEntries(await folder.readTexts());
const inAll = async () => [(await files.list('')).sort(), await files.list('Temp')];

/** Puts a package there as a download does. */
async function download(texts: Record<string, string>, change = (bytes: Uint8Array) => bytes): Promise<void> {
  const entries = Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, strToU8(text)]));
  // Packed without compression, so that `damage` can change one byte of a text and nothing else.
  await files.write(PACKAGE, change(zipSync(entries, { level: 0 })) as Uint8Array<ArrayBuffer>);
}

beforeAll(async () => {
  FileUtil.start();
  await device.start();
});
beforeEach(async () => {
  await folder.remove();
  await download({ 'A.json': 'old', 'B.json': 'old' });
  await folder.replaceBy(PACKAGE);
});
afterEach(() => vi.restoreAllMocks());

test('a package takes the place of the one before, and has the files at its top, but for those with unsafe names', async () => {
  // Only `A.json` lies at the top under a plain name. Nothing is merged, so `B.json` of the
  // earlier package is gone afterwards.
  await download({ 'A.json': 'Şalter', 'sub/b.json': '', '..': '', '..\\c.json': '' });
  expect([await folder.replaceBy(PACKAGE), await content(), await inAll()]).toEqual([
    true,
    { 'A.json': 'Şalter' },
    [['Lists.zip', 'Temp'], []],
  ]);
  expect(await outcome(folder.readText('B.json'))).toBe('NOT_FOUND_ERR');
});

function damage(bytes: Uint8Array): Uint8Array {
  // Latin-1 gives one character per byte, so the index fits the bytes. The first match is in the
  // header right before the content: the "n" of "new" becomes 1, and the checksum no longer
  // agrees.
  bytes[new TextDecoder('latin1').decode(bytes).indexOf('B.json') + 'B.json'.length] = 1;
  return bytes;
}

const full = () => Promise.reject(new FileFailure('QUOTA_EXCEEDED_ERR', 'full'));

test.each([
  ['is missing', 'NOT_FOUND_ERR', () => files.remove(PACKAGE)],
  ['is cut off', 'invalid zip data', () => download({ 'A.json': 'new' }, (bytes) => bytes.slice(0, -1))],
  ['has a damaged file', 'B.json is damaged', () => download({ 'A.json': 'new', 'B.json': 'new' }, damage)],
  ['has no room', 'QUOTA_EXCEEDED_ERR', async () => void vi.spyOn(files, 'move').mockImplementation(full)],
])('a package that %s changes nothing, and leaves nothing behind', async (_, text, spoil) => {
  // Each case starts from a good package; the last one leaves it good and lets only the move fail.
  await download({ 'A.json': 'new' });
  await spoil();
  const ending = await folder.replaceBy(PACKAGE).catch(({ message }) => message);
  expect([ending, await content(), await inAll()]).toEqual([
    text,
    { 'A.json': 'old', 'B.json': 'old' },
    [['Lists.zip', 'Temp'], []],
  ]);
});

test('nothing stays when all is removed, not even what the version before wrote file by file', async () => {
  await files.write('Lists/1/A.json', 'older');
  await files.write('Lists/current', 'Lists/1');
  // The older files lie beside `Lists.zip` and are not read, or this would give "older"; `remove`
  // has to erase them too.
  expect(await folder.readText('A.json')).toBe('old');
  await folder.remove();
  expect([await outcome(folder.readTexts()), await inAll()]).toEqual(['NOT_FOUND_ERR', [['Temp'], []]]);
});
