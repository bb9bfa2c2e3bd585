/*
 * Puts the file store through reading, writing, moving and removing, and through bad paths, full
 * storage, closed windows and failing workers. The files lie in the private file system of the
 * origin, which all windows share, so each test begins by emptying it. Content is first written as
 * a draft, in a folder for each window that `files.list` does not show. `outcome` turns each call
 * into `done` or the code of its error, so that many calls can be compared at once.
 */
import { files } from 'platform/Files';
import { beforeEach, expect, test, vi } from 'vitest';
import { openClient } from '../support/openClient';
import { outcome } from '../support/outcome';
import { browser } from './browser';

// Not every browser has these.
Reflect.deleteProperty(FileSystemHandle.prototype, 'remove');
// Only this page loses them, as other windows and workers have prototypes of their own.
Reflect.deleteProperty(FileSystemFileHandle.prototype, 'createWritable');

/** The unfinished files of each window. */
async function findDrafts(): Promise<string[][]> {
  // Read past the `files` module, which does not list the drafts. The folder has to exist, so a
  // write must have come before. `[[]]` stands for one window with nothing unfinished.
  const origin = await navigator.storage.getDirectory();
  const drafts: string[][] = [];
  for await (const folder of (await origin.getDirectoryHandle('drafts')).values()) {
    const names: string[] = [];
    for await (const name of (folder as FileSystemDirectoryHandle).keys()) names.push(name);
    drafts.push(names);
  }
  return drafts;
}

/** Opens a window whose first worker runs this script, which is given the address of the one that it stands in for. */
function openWithWorker(script: (address: string | URL) => string) {
  return openClient('platform', {
    prepare: (window) => {
      const { Worker } = window;
      window.Worker = class extends Worker {
        constructor(address: string | URL, options?: WorkerOptions) {
          // The options are passed on because a script with an `import` runs only in a module
          // worker.
          super(URL.createObjectURL(new Blob([script(address)], { type: 'text/javascript' })), options);
          // The real class returns with the first use, so the next worker that the client starts
          // is a working one.
          window.Worker = Worker;
        }
      };
    },
  });
}

beforeEach(async () => {
  for (const name of await files.list('')) await files.remove(name);
});

test('a file comes back as it was written, by its path and by its full address', async () => {
  await files.write('Picklist/full/manifest.json', 'longer than what replaces it');
  // The slashes at both ends do not count, so this replaces the same file. The new text is
  // shorter, and nothing of the old one may remain behind it.
  await files.write('/Picklist/full/manifest.json/', '{"ü":1}');
  const address = `${files.address}Picklist/full/manifest.json`;
  expect(await files.readText(address)).toBe('{"ü":1}');
  // Seven characters, but `ü` takes two bytes in UTF-8.
  expect(await files.size(address)).toBe(8);
  await files.write('UploadAttachment/4711/a.jpg', new Uint8Array([0, 255]));
  expect(await files.readBytes('UploadAttachment/4711/a.jpg')).toEqual(new Uint8Array([0, 255]));
  expect(await files.readDataAddress('UploadAttachment/4711/a.jpg')).toBe('data:image/jpeg;base64,AP8=');
  // The order of a listing is not fixed, hence the sorting.
  expect((await files.list('/')).sort()).toEqual(['Picklist', 'UploadAttachment']);
});

// Paths such as `a//b` and `./a` are refused rather than tidied up, although they would stay
// inside the store.
test.each(['a//b', './a', 'a/..', 'a/../../b', 'a\\b', '..', 'https://server/a', 'appdata:///../a'])(
  'refuses the path "%s"',
  async (path) => {
    await files.write('a/b', 'kept');
    // The path serves as the source in some calls and as the target in others, since each must be
    // checked.
    const calls = [
      files.readText(path),
      files.write(path, ''),
      files.append(path, ''),
      files.list(path),
      files.createFolder(path),
      files.move('a/b', path),
      files.copy(path, 'c'),
      files.remove(path),
    ];
    expect(await Promise.all(calls.map(outcome))).toEqual(calls.map(() => 'SECURITY_ERR'));
    expect(await files.readText('a/b')).toBe('kept');
  },
);

// `UploadAttachment/` is what remains of a path when the name behind the slash is empty, and
// removing it would take everything in the folder. A top folder is therefore refused when written
// with a slash, while `beforeEach` removes it by its bare name. The root is refused in every form.
test.each([
  { path: 'UploadAttachment/', is: 'SECURITY_ERR' },
  { path: '/UploadAttachment', is: 'SECURITY_ERR' },
  { path: `${files.address}UploadAttachment/`, is: 'SECURITY_ERR' },
  { path: '', is: 'SECURITY_ERR' },
  { path: '/', is: 'SECURITY_ERR' },
  { path: files.address, is: 'SECURITY_ERR' },
  { path: 'UploadAttachment/4712', is: 'NOT_FOUND_ERR' },
  { path: 'UploadAttachment/4711', is: 'done' },
  { path: `${files.address}UploadAttachment/4711/a.jpg`, is: 'done' },
])('removal of "$path": $is', async ({ path, is }) => {
  await files.write('UploadAttachment/4711/a.jpg', 'photo');
  expect(await outcome(files.remove(path))).toBe(is);
  // After a refusal, or when another folder was not found, the photo must still be there.
  expect(await outcome(files.readText('UploadAttachment/4711/a.jpg'))).toBe(is === 'done' ? 'NOT_FOUND_ERR' : 'done');
});

test('files and folders are moved and copied with all that is in them', async () => {
  await files.write('Temp/plan._part', 'new');
  await files.write('Download/4711/plan.pdf', 'old');
  // A file takes the place of an existing file, while a folder in the way is an error, as the
  // cases below show.
  await files.move('Temp/plan._part', 'Download/4711/plan.pdf');
  await files.copy('Download', 'Copy');
  await files.move('Copy/4711', 'Moved/4712');
  expect(await files.readText('Download/4711/plan.pdf')).toBe('new');
  expect(await files.readText('Moved/4712/plan.pdf')).toBe('new');
  // The folders that were moved out of stay behind, empty.
  expect([await files.list('Temp'), await files.list('Copy')]).toEqual([[], []]);
  expect(await outcome(files.move('Temp/none', 'a'))).toBe('NOT_FOUND_ERR');
  // A folder cannot go into itself, and nothing may be put over an existing folder. The last check
  // shows that the refused calls left its content alone.
  expect(await outcome(files.move('Moved', 'Moved/4712/inside'))).toBe('INVALID_MODIFICATION_ERR');
  expect(await outcome(files.copy('Moved', 'Download'))).toBe('INVALID_MODIFICATION_ERR');
  expect(await outcome(files.write('Moved/4712', 'file'))).toBe('INVALID_MODIFICATION_ERR');
  expect(await outcome(files.move('Download/4711/plan.pdf', 'Moved'))).toBe('INVALID_MODIFICATION_ERR');
  expect(await files.readText('Moved/4712/plan.pdf')).toBe('new');
});

test('a full device changes nothing that is stored', async () => {
  await files.write('a', 'old');
  await browser('Storage.overrideQuotaForOrigin', { origin: location.origin, quotaSize: 200_000 });
  try {
    expect([await files.hasSpace(100_000), await files.hasSpace(300_000)]).toEqual([true, false]);
    const tooMuch = 'x'.repeat(300_000);
    // Replacing, creating and appending each need more than the 200,000 bytes allowed. None may
    // leave a shortened file, an empty `b` or a draft.
    const calls = [files.write('a', tooMuch), files.write('b', tooMuch), files.append('a', tooMuch)];
    expect(await Promise.all(calls.map(outcome))).toEqual(calls.map(() => 'QUOTA_EXCEEDED_ERR'));
    expect([await files.list(''), await files.readText('a')]).toEqual([['a'], 'old']);
    expect(await findDrafts()).toEqual([[]]);
    await files.write('b', 'fits');
    // The quota is now below what is already stored, so the space left must count as none.
    await browser('Storage.overrideQuotaForOrigin', { origin: location.origin, quotaSize: 1 });
    expect(await files.hasSpace(1)).toBe(false);
  } finally {
    // Without a size the limit is lifted. It holds for the origin, so later tests would run into
    // it otherwise.
    await browser('Storage.overrideQuotaForOrigin', { origin: location.origin });
  }
});

test('a folder that found no room goes to the same place once there is some', async () => {
  for (const name of ['1', '2', '3']) await files.write(`Temp/${name}`, 'x'.repeat(50_000));
  // The three files take 150,000 bytes, so one more copy fits but not all three. The move fails
  // halfway, and the half-made `Picklist` must not show while `Temp` stays complete for the second
  // try.
  await browser('Storage.overrideQuotaForOrigin', { origin: location.origin, quotaSize: 220_000 });
  try {
    expect(await outcome(files.move('Temp', 'Picklist'))).toBe('QUOTA_EXCEEDED_ERR');
    expect(await files.list('')).toEqual(['Temp']);
  } finally {
    await browser('Storage.overrideQuotaForOrigin', { origin: location.origin });
  }
  await files.move('Temp', 'Picklist');
  expect([await files.list(''), (await files.list('Picklist')).sort()]).toEqual([['Picklist'], ['1', '2', '3']]);
});

test('of several writes to a file the last one stays, however long the others take', async () => {
  // The contents get shorter, so writes running side by side would finish in reverse and leave the
  // longest one.
  const contents = ['x'.repeat(2_000_000), 'y'.repeat(200_000), 'last'];
  await Promise.all(contents.map((content) => files.write('a', content)));
  expect(await files.readText('a')).toBe('last');
});

test('windows that write at once lose none of each other’s lines, and a reader sees whole ones', async () => {
  const { window, close } = await openClient('platform');
  const writers = [files, window.client.files];
  const lines = Array.from({ length: 20 }, (_, index) => `line ${index}\n`);
  const writing = lines.map((line, index) => writers[index % 2]!.append('log.txt', line));
  const seen = await Promise.all(lines.map(() => files.readText('log.txt')));
  await Promise.all(writing);
  // The order of lines from two windows is open, so both sides are sorted.
  expect((await files.readText('log.txt')).split('\n').sort()).toEqual(lines.join('').split('\n').sort());
  // An empty text would fail here and a missing file would reject, so reads that start after the
  // writes must wait for the first line.
  expect(seen.filter((text) => !text.endsWith('\n'))).toEqual([]);
  close();
});

test('a window that is closed while it writes leaves the old file or the new one', async () => {
  const content = (letter: string) => letter.repeat(500_000);
  const start = performance.now();
  await files.write('old', content('0'));
  const duration = performance.now() - start;
  const rounds = 8;
  for (let round = 1; round <= rounds; round++) {
    const { window, close } = await openClient('platform');
    // Not awaited, as the window is to close in the middle of it.
    window.client.files.write(`new${round}`, content(`${round}`));
    window.client.files.write('old', content(`${round}`));
    // One write took `duration` and two are under way, so the eight rounds close the window after
    // a quarter of that time up to twice that time.
    await new Promise((resolve) => setTimeout(resolve, (2 * duration * round) / rounds));
    close();
    // One digit and 499,999 repeats make the full 500,000, so a cut or mixed file does not match.
    for (const name of await files.list('')) expect(await files.readText(name)).toMatch(/^(\d)\1{499999}$/);
  }
  // What they leave unfinished goes when another one writes.
  await vi.waitFor(async () => {
    // Tried again until it passes, as the browser may need a moment to let go of a closed window.
    // The two empty folders left are those of this page and of the new window.
    const { window, close } = await openClient('platform');
    await window.client.files.write('old', 'new');
    const drafts = await findDrafts();
    close();
    expect(drafts).toEqual([[], []]);
  });
});

test('a worker that fails takes along what it was writing, and nothing after that', async () => {
  const { window, close } = await openWithWorker(
    () => 'let orders = 0; onmessage = () => { if (++orders === 2) throw new Error("broken"); };',
  );
  const { files } = window.client;
  // The script throws on its second order and has not answered the first, so both writes must fail
  // instead of waiting forever.
  const failed = await Promise.all([files.write('a', 'new'), files.write('b', 'new')].map(outcome));
  expect(failed).toEqual(['Unknown Error', 'Unknown Error']);
  // This needs a new worker, which is the real one by now.
  await files.write('c', 'new');
  expect(await files.list('')).toEqual(['c']);
  close();
});

test('files are written also while a browser is short of memory', async () => {
  // The real worker runs, but large buffers dropped at once make the engine collect garbage again
  // and again. Each of the 100 writes has to come through that.
  const { window, close } = await openWithWorker(
    (address) => `import '${address}'; setInterval(() => new ArrayBuffer(100_000_000));`,
  );
  const names = Array.from({ length: 100 }, (_, index) => `${index}`);
  await Promise.all(names.map((name) => window.client.files.write(name, name)));
  expect(await files.list('')).toHaveLength(names.length);
  close();
});
