/*
 * Tests how documents of orders get onto the device, stay there and leave again. Answers are laid
 * out on a test server with serve, the attachment manager fetches them, and the tests compare
 * states, file contents and the paths the server was asked for. Downloads come in two ways, a
 * queued run over a list and a single document that someone taps, and several tests let the two
 * overlap. Order a is brought before each test and removed after it, together with the downloads.
 */
import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { getAttachments } from 'Morlan/common/attachment/attachments';
import { clearAllPersistData } from 'Morlan/mobile/logic/login/clearAllPersistData';
import { Task } from 'Morlan/mobile/logic/Task';
import { RecordType } from 'framework/data/RecordType';
import { files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { connect, desk } from '../configuration/sample';
import { bring, startOrders } from '../orders/support';
import { expectError } from '../support/setup';
import { document, filesIn, lookUp, read, serve } from './support';

const states = (...names: string[]) => names.map((name) => AttachmentManager.stateOf(document(name)));
/**
 * Paths of the document requests in the order they came in. A trailing question mark with digits
 * is cut off, since such a number would differ from run to run.
 */
const asked = async () =>
  (await desk.requests()).filter(({ path }) => path.startsWith('/Vuv/')).map(({ path }) => path.replace(/\?\d+$/, ''));

beforeAll(async () => {
  await startOrders();
  await connect();
});
beforeEach(async () => {
  await desk.reset(0);
  bring('a');
});
afterEach(async () => {
  Task.removeTasks(['a'], true);
  await AttachmentManager.removeAllDownloads();
});

test.each([
  {
    type: 'TaskDetailModel',
    field: 'OrderAttachment',
    value: [{ FileName: 'plan.pdf' }, { Url: 'x/y.png' }],
    count: 2,
  },
  { type: 'TaskDetailModel', field: 'OrderAttachment', value: { FileName: 'plan.pdf' }, count: 1 },
  { type: 'ActivityDetailModel', field: 'ActivityAttachment', value: { FileName: 'plan.pdf' }, count: 1 },
  { type: 'WorkHistoryDetailModel', field: 'Attachments', value: { FileName: 'plan.pdf' }, count: 1 },
  { type: 'TaskDetailModel', field: 'OrderAttachment', value: null, count: 0 },
  {
    type: 'ActivityDetailModel',
    field: 'ActivityAttachment',
    value: [{}, { FileName: {}, Url: {} }, { FileName: 'plan.pdf', Url: {} }, { FileName: { content: 'map.pdf' } }],
    count: 2,
  },
])('the documents of a record are a list: $type $value', ({ type, field, value, count }) => {
  const record = RecordType.find(`Mobile.model.${type}`)!.create({ OrderNumber: 'a', [field]: value });
  expect(getAttachments(record)).toHaveLength(count);
});

test('each document has its own content, wherever the server has it and whatever it is called', async () => {
  // Three ways to be found: by name alone, by name with an address, and by address alone. Two
  // share the name plan.pdf, so a file kept under its name only would give the second the text of
  // the first.
  const listed = ['plan & über.pdf', 'plan.pdf at /Vuv/a/plan.pdf', 'plan.pdf at /Vuv/b/plan.pdf', 'at /Vuv/c.png'];
  const byAddress = `/Vuv/download?url=${encodeURIComponent(`${location.origin}/Vuv/c.png`)}`;
  const paths = [lookUp('plan & über.pdf'), '/Vuv/a/plan.pdf', '/Vuv/b/plan.pdf', byAddress];
  for (const path of paths) await serve(path);
  for (const [index, name] of listed.entries()) {
    expect(await read(document(name))).toBe(`text of ${paths[index]}`);
  }
  // One request for each document, so none was answered with the file of another.
  expect(await asked()).toEqual(paths);
});

test('a document that is on the device is not asked for again, also after a restart, unless its file is lost', async () => {
  await serve(lookUp('plan.pdf'), { body: 'first' });
  // Answers for one path are used up in turn, so reading "second" later proves that a new request
  // was made.
  await serve(lookUp('plan.pdf'), { body: 'second' });
  const plan = document('plan.pdf');
  // Both reads begin before either has ended and must share one request; otherwise one of them
  // would get "second".
  expect(await Promise.all([read(plan), read(plan)])).toEqual(['first', 'first']);
  const index = getStore('AttachedFileStore');
  await index.sync();
  // Plays a restart: the index is saved, emptied in memory and loaded from storage again.
  index.removeAllSilently();
  await index.load();
  expect([states('plan.pdf'), await read(plan)]).toEqual([['downloaded'], 'first']);
  // The same document of another order is another file.
  expect(AttachmentManager.stateOf(document('plan.pdf', 'b'))).toBe('missing');
  // Removes the files behind the back of the index, which still lists the document. Reading has to
  // notice that and fetch it again, the second request in all.
  await files.remove('DownloadAttachment');
  expect([await read(plan), (await asked()).length]).toEqual(['second', 2]);
});

// A login page can arrive as a successful answer, so its being HTML has to count as a failure.
test('what a hotspot sends in place of a document is not kept', async () => {
  expect([await read(document('plan.pdf at /Vuv/index.html')), states('plan.pdf at /Vuv/index.html')]).toEqual([
    undefined,
    ['failed'],
  ]);
  expect(await filesIn('DownloadAttachment')).toEqual([]);
});

describe('a run', () => {
  const names = ['a.pdf', 'lost.png', 'notes.docx', 'b.pdf'];
  const list = names.map((name) => document(name));

  test('fetches what is missing, passes over what can not be had, and tells of each step', async () => {
    // A set keeps the order of first appearance and drops repeats, so several events without a
    // visible change don't disturb the comparison.
    const seen = new Set<string>();
    const release = AttachmentManager.on('changed', () => seen.add(states(...names).join(' ')));
    await serve(lookUp('a.pdf'));
    await serve(lookUp('lost.png'), { status: 404 });
    await serve(lookUp('b.pdf'));
    // One document that can't be had makes the whole run fail, although b.pdf after it is still
    // fetched.
    expect(await AttachmentManager.queueDownloads(list)).toBe('failed');
    release();
    expect([...seen]).toEqual([
      'loading missing unsupported missing',
      'downloaded missing unsupported missing',
      'downloaded loading unsupported missing',
      'downloaded failed unsupported missing',
      'downloaded failed unsupported loading',
      'downloaded failed unsupported downloaded',
    ]);
    expect(AttachmentManager.isListAllDownloaded(list)).toBe(false);
    await serve(lookUp('lost.png'));
    // The list counts as complete although notes.docx was never fetched: an unsupported document
    // doesn't hold it back.
    expect([await AttachmentManager.queueDownloads(list), AttachmentManager.isListAllDownloaded(list)]).toEqual([
      'done',
      true,
    ]);
    // Each run first asks for index.html to see whether the server is there. The second run asks
    // for lost.png alone, as the other two are already on the device.
    expect(await asked()).toEqual(
      ['index.html', 'a.pdf', 'lost.png', 'b.pdf', 'index.html', 'lost.png'].map((name) =>
        name === 'index.html' ? '/Vuv/index.html' : lookUp(name),
      ),
    );
  });

  test('does not begin while the server is away', async () => {
    await desk.fault({ path: '/Vuv/index.html', status: 503 });
    expect(await AttachmentManager.queueDownloads(list)).toBe('unavailable');
    expect(await asked()).toEqual(['/Vuv/index.html']);
  });

  test('leaves the last room to the work of the crew, who can still fetch what they tap', async () => {
    for (const name of ['a.pdf', 'b.pdf']) await serve(lookUp(name));
    // There is room for the first document and none from then on, so the run stops before b.pdf.
    const hasSpace = vi.spyOn(files, 'hasSpace').mockResolvedValueOnce(true).mockResolvedValue(false);
    expect(await AttachmentManager.queueDownloads([list[0]!, list[3]!])).toBe('full');
    expect(states('a.pdf', 'b.pdf')).toEqual(['downloaded', 'missing']);
    // The replaced check still says that there is no room, and the tapped document comes
    // nevertheless.
    expect(await read(list[3]!)).toBe(`text of ${lookUp('b.pdf')}`);
    hasSpace.mockRestore();
  });

  test.each([
    { what: 'ends with the document that it waits for', isTapped: false, left: ['missing', 'missing'] },
    { what: 'leaves a document to who has tapped it', isTapped: true, left: ['downloaded', 'missing'] },
  ])('that is stopped $what', async ({ isTapped, left }) => {
    // The delay keeps a.pdf on its way long enough to be stopped in the middle.
    await serve(lookUp('a.pdf'), { delay: 500 });
    const run = AttachmentManager.queueDownloads(list);
    await expect.poll(() => states('a.pdf')).toEqual(['loading']);
    // The tap joins the download that the run has begun. Stopping the run then may not break off
    // a.pdf, while b.pdf, which nobody tapped, stays missing.
    const tapped = isTapped && AttachmentManager.cacheAndGetFile(list[0]!);
    AttachmentManager.cancelQueuedDownloads();
    expect(await run).toBe('stopped');
    await tapped;
    expect(states('a.pdf', 'b.pdf')).toEqual(left);
  });

  test('that is stopped and begun again goes on with its own documents', async () => {
    // This answer belongs to the first run and arrives late, if at all. It may neither end up as
    // the file of the second run nor stop that run.
    await serve(lookUp('a.pdf'), { delay: 500, body: 'old' });
    const run = AttachmentManager.queueDownloads(list);
    await expect.poll(() => states('a.pdf')).toEqual(['loading']);
    for (const name of ['a.pdf', 'lost.png', 'b.pdf']) await serve(lookUp(name), { body: 'new' });
    expect(await Promise.all([AttachmentManager.queueDownloads(list), run])).toEqual(['done', 'stopped']);
    expect(await Promise.all([read(list[0]!), read(list[3]!)])).toEqual(['new', 'new']);
  });
});

test('an order takes its documents along, also those on their way, and may come back', async () => {
  // One order number is the beginning of the other and contains a slash, so removing a by a
  // careless path or prefix would take the files of a/1 too.
  bring('a/1');
  for (const OrderNumber of ['a', 'a/1']) {
    await serve(lookUp('plan.pdf'));
    await read(document('plan.pdf', OrderNumber));
  }
  await serve(lookUp('slow.pdf'), { delay: 500 });
  const tapped = AttachmentManager.cacheAndGetFile(document('slow.pdf'));
  const run = AttachmentManager.queueDownloads([document('slow.pdf'), document('next.pdf')]);
  // Waits until the server has been asked, so that the order is removed during the transfer and
  // not before it.
  await expect.poll(asked).toContain(lookUp('slow.pdf'));
  Task.removeTasks(['a'], true);
  expect(await Promise.all([tapped, run])).toEqual([undefined, 'stopped']);
  bring('a');
  await serve(lookUp('slow.pdf'), { body: 'new' });
  expect(await read(document('slow.pdf'))).toBe('new');
  // What is left is the new slow.pdf of a and the plan.pdf of a/1.
  await expect.poll(() => filesIn('DownloadAttachment')).toHaveLength(2);
  expect([states('plan.pdf', 'next.pdf'), await read(document('plan.pdf', 'a/1'))]).toEqual([
    ['missing', 'missing'],
    `text of ${lookUp('plan.pdf')}`,
  ]);
  // The cleanup after each test removes only order a.
  Task.removeTasks(['a/1'], true);
});

test('nothing of one user is left to the next, and what can not be removed is told', async () => {
  await serve(lookUp('plan.pdf'));
  await read(document('plan.pdf'));
  await files.write('UploadAttachment/a/photo.jpg', 'photo');
  expectError('stays on the device');
  // With removal failing, clearing has to give false and report the error. The second call, with
  // the real method back, shows that it can be tried again.
  const remove = vi.spyOn(files, 'remove').mockRejectedValue(new Error('locked'));
  expect(await clearAllPersistData(false)).toBe(false);
  remove.mockRestore();
  expect([await clearAllPersistData(false), states('plan.pdf')]).toEqual([true, ['missing']]);
  expect(await files.list('')).not.toContain('DownloadAttachment');
  expect(await files.list('')).not.toContain('UploadAttachment');
});
