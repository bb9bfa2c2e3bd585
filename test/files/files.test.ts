/*
 * Writes, reads, lists, copies, moves and removes files through FileUtil and compares the results
 * or the texts of the failures. FileUtil and the device are started once, and the store is emptied
 * before each test, so that listings can be compared whole. Paths may be relative or begin with
 * APPDATA_PATH, and both forms are mixed on purpose within a test.
 */
import { FileUtil } from 'Morlan/common/FileUtil';
import { Globals } from 'Morlan/mobile/common/Globals';
import { device } from 'platform/Device';
import { files } from 'platform/Files';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { outcome } from '../support/outcome';

beforeAll(async () => {
  // Has to stay ahead of FileUtil.start(), since it checks how a read fails before the start.
  expect(await outcome(FileUtil.getFileContentAsText('a'))).toBe('INVALID_STATE_ERR');
  FileUtil.start();
  await device.start();
});

beforeEach(async () => {
  for (const name of await files.list('')) await files.remove(name);
});

test('a file is written with its folders, read, listed and replaced', async () => {
  await FileUtil.writeFileContentAsText('first and longer', 'MapCache/scripts/map.v1.script');
  // The second text is shorter than the first, so a rewrite that left the old tail in place would
  // show when the file is read.
  await FileUtil.writeFileContentAsText('second', 'MapCache/scripts/map.v1.script');
  expect(await FileUtil.getFileContentAsText('MapCache/scripts/map.v1.script')).toBe('second');
  await FileUtil.writeFileContentAsText('', `${Globals.APPDATA_PATH}camera.jpg`);
  expect((await FileUtil.getFileList('')).sort()).toEqual(['MapCache', 'camera.jpg']);
  // Slashes at both ends of the path are accepted, and the new folder joins the file that is
  // already there.
  await FileUtil.getCreateDirectory('/MapCache/scripts/old/');
  expect((await FileUtil.getFileList('MapCache/scripts')).sort()).toEqual(['map.v1.script', 'old']);
  // With true the names lose their last extension only: map.v1.script becomes map.v1, and the
  // folder old stays as it is.
  expect((await FileUtil.getFileList('MapCache/scripts', true)).sort()).toEqual(['map.v1', 'old']);
});

test('a photo is taken into the folder of its order, and reported with name, location and size', async () => {
  await FileUtil.writeFileContentAsText(new Uint8Array(5), 'camera.jpg');
  const copied = await FileUtil.copyFile(`${Globals.APPDATA_PATH}camera.jpg`, 'UploadAttachment/4711/1.jpg');
  const localFileUrl = `${Globals.APPDATA_PATH}UploadAttachment/4711/2.jpg`;
  // The location that copyFile reports goes straight into moveFile, so it must be usable as a
  // path. The five bytes written at first are still the size after both steps.
  const moved = await FileUtil.moveFile(copied.localFileUrl, localFileUrl);
  expect(moved).toEqual({ fileName: '2.jpg', localFileUrl, fileSize: 5 });
  // Only 2.jpg is left, which shows that the move took 1.jpg away.
  expect(await FileUtil.getFileList('UploadAttachment/4711')).toEqual(['2.jpg']);
  await FileUtil.removeFileOrFolder(localFileUrl);
  expect(await FileUtil.getFileList('UploadAttachment/4711')).toEqual([]);
});

test('what cannot be done fails with the text that callers know, and changes nothing', async () => {
  await FileUtil.writeFileContentAsText('photo', 'UploadAttachment/4711/1.jpg');
  const noOrder = '';
  // The six calls run together, but Promise.all keeps their order, so each text lines up with its
  // call. The last one writes to a path that is already a folder; only the beginning of its
  // message is fixed.
  expect(
    await Promise.all(
      [
        FileUtil.getFileContentAsText('Picklist/none.json'),
        FileUtil.removeFileOrFolder('UploadAttachment/4712'),
        FileUtil.removeFileOrFolder(`UploadAttachment/${noOrder}`),
        FileUtil.removeFileOrFolder(noOrder),
        FileUtil.writeFileContentAsText('', '../outside'),
        FileUtil.writeFileContentAsText('', 'UploadAttachment/4711'),
      ].map(outcome),
    ),
  ).toEqual([
    'NOT_FOUND_ERR',
    'NOT_FOUND_ERR',
    'SECURITY_ERR',
    'SECURITY_ERR',
    'SECURITY_ERR',
    expect.stringMatching('^writeFileContentAsText failed: '),
  ]);
  expect(await FileUtil.getFileContentAsText('UploadAttachment/4711/1.jpg')).toBe('photo');
});

test('paths are taken apart', () => {
  // The functions are handed to map without their object, so they must not depend on this.
  expect(['a/b/c.jpg', 'c.jpg'].map(FileUtil.popFileName)).toEqual(['c.jpg', 'c.jpg']);
  expect(['a/b/c.jpg', 'c.jpg'].map(FileUtil.popFilePath)).toEqual(['a/b', '']);
  const tile = 'appdata:///offlineTiles/x/1.jpg';
  // The result begins where the folder stands in the location. A folder that doesn't occur there,
  // such as Temp, gives no path.
  expect(['offlineTiles', 'Temp'].map((folder) => FileUtil.getAbsolutePath(folder, tile))).toEqual([
    'offlineTiles/x/1.jpg',
    '',
  ]);
});
