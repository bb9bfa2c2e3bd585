/*
 * Downloads one configuration file from the test server and checks that the target either takes
 * the new content or keeps what it held. Before each test the server is reset and Temp/package
 * gets a known text, so a failed download shows in that text surviving. Failures come from a fault
 * posted for the path, from a window.fetch whose body breaks off, or from an abort while the
 * answer is held back.
 */
import { FileTransfer } from 'Morlan/common/FileTransfer';
import { FileUtil } from 'Morlan/common/FileUtil';
import { Globals } from 'Morlan/mobile/common/Globals';
import { device } from 'platform/Device';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { outcome } from '../support/outcome';
import { expectError, lines } from '../support/setup';

const SOURCE = '/ZVWeb/resources/config/0/14';
const headers = { Authorization: `Basic ${btoa('crew1:crew1')}` };

/** The next download meets this instead of the server's answer. */
const spoil = (fault: object) =>
  fetch('/backoffice/faults', { method: 'POST', body: JSON.stringify({ path: SOURCE, ...fault }) });

beforeAll(async () => {
  FileUtil.start();
  await device.start();
});
beforeEach(async () => {
  await fetch('/backoffice/reset', { method: 'POST' });
  await FileUtil.writeFileContentAsText('the one before', 'Temp/package');
});
afterEach(() => vi.restoreAllMocks());

test('a download goes with its credential, and to a path or a full location', async () => {
  const { length } = await (await fetch(SOURCE, { headers })).json();
  // Reading back uses the target without its APPDATA_PATH prefix, so the first two targets must
  // end up in the same file.
  for (const target of ['Temp/package', `${Globals.APPDATA_PATH}Temp/package`, `${Globals.APPDATA_PATH}package`]) {
    await new FileTransfer().download(SOURCE, target, { headers });
    const path = target.replace(Globals.APPDATA_PATH, '');
    expect(JSON.parse(await FileUtil.getFileContentAsText(path))).toHaveLength(length);
  }
  expect(lines.at(-1)!.message).toBe(`${SOURCE} downloaded.`);
});

test.each([
  { answer: 'a refusal', fault: { status: 404, body: 'none' } },
  { answer: 'no content', fault: { status: 204 } },
  { answer: 'an empty file', fault: { status: 200, body: '' } },
  { answer: 'a cut connection', fault: { status: 0 }, error: 'not downloaded' },
])('$answer leaves the file from before', async ({ fault, error }) => {
  // Of the four answers only the cut connection names an error to expect.
  if (error) expectError(error);
  await spoil(fault);
  expect(await outcome(new FileTransfer().download(SOURCE, 'Temp/package', { headers }))).toBe('');
  expect(await FileUtil.getFileContentAsText('Temp/package')).toBe('the one before');
});

test('a download that ends midway leaves the file from before', async () => {
  expectError('not downloaded');
  const halfway = new ReadableStream({
    start(stream) {
      // The response starts well and hands over 1000 bytes before it fails 10 ms later, so a
      // target written piece by piece would already have lost its old text.
      stream.enqueue(new Uint8Array(1000));
      setTimeout(() => stream.error(new Error()), 10);
    },
  });
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response(halfway));
  expect(await outcome(new FileTransfer().download(SOURCE, 'Temp/package'))).toBe('');
  expect(await FileUtil.getFileContentAsText('Temp/package')).toBe('the one before');
});

test('only a download under way can be aborted', async () => {
  const transfer = new FileTransfer();
  transfer.abort();
  await spoil({ delay: 5000 });
  // Not awaited here: the answer is held back for 5000 ms, and the abort has to come while the
  // download is still running.
  const download = outcome(transfer.download(SOURCE, 'Temp/package', { headers }));
  transfer.abort();
  expect(await download).toBe('');
  transfer.abort();
  expect(lines.map(({ message }) => message)).toEqual([
    'Nothing to abort!',
    `${SOURCE} is being downloaded. Aborting.`,
    'XHR is already done.  Nothing to abort.',
  ]);
});
