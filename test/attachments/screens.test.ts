/*
 * Tests how documents are fetched, opened and viewed from the attachments list, with a prepared
 * server and a mocked hand-over to other apps. Each test gives order a its own documents, opens
 * the list through the button and taps the rows. What the crew would notice is then checked:
 * masks, alerts, the text of the buttons and whether a screen is still there. Orders and downloads
 * are removed after each test, so each document starts out as not downloaded.
 */
import type { Order } from 'Mobile/model/TaskDetailModel';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { getAttachments } from 'Morlan/common/attachment/attachments';
import { Task } from 'Morlan/mobile/logic/Task';
import { find } from 'framework/ui/registry';
import { otherApps } from 'platform/Apps';
import { files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { desk } from '../configuration/sample';
import { bring } from '../orders/support';
import { expectError } from '../support/setup';
import { button, open, startScreen } from './screen';
import { lookUp, paint, serve } from './support';

let order: Order;

const list = () => find('#list')!;
const isMasked = () => list().hasCls('ui-masked');
/**
 * The click goes straight to the cell, because a real one would be held up by the mask that some
 * tests tap through.
 */
const tap = (name: string) =>
  page
    .getByRole('gridcell', { name })
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
const alert = () => page.getByRole('alertdialog');
const names = () =>
  page
    .getByRole('gridcell')
    .elements()
    .map((cell) => cell.textContent.trim());
/**
 * Replaces the whole list of the order, and without names leaves it empty.
 */
const offer = (...FileNames: string[]) => order.set({ OrderAttachment: FileNames.map((FileName) => ({ FileName })) });

async function hears(text: string): Promise<void> {
  await expect.element(alert()).toHaveTextContent(text);
  // The alert is closed as well, so that the next one can be told apart from it.
  await userEvent.click(alert().getByRole('button'));
}

beforeAll(startScreen);
beforeEach(async () => {
  await desk.reset(0);
  order = bring('a');
});
afterEach(async () => {
  vi.restoreAllMocks();
  Task.removeTasks(['a'], true);
  await AttachmentManager.removeAllDownloads();
});

test('the button says how many documents there are and whether the device has them, or goes with its bar', async () => {
  const look = () => [button().parent!.element.checkVisibility(), button().badgeText, button().iconCls];
  button().record = order;
  // Without documents the bar around the button is hidden too, not just the button.
  expect(look()[0]).toBe(false);
  offer('plan.pdf', 'notes.docx');
  expect(look()).toEqual([true, 2, 'kep-icon-notdownloaded-attachment']);
  await serve(lookUp('plan.pdf'));
  await AttachmentManager.cacheAndGetFile(getAttachments(order)[0]!);
  // The icon changes although notes.docx has not been fetched: a document of a type that can not
  // be opened does not hold it back.
  expect(look()).toEqual([true, 2, 'kep-icon-attachment']);
});

test('a tap fetches a document, the next one opens it, and meanwhile only the list is masked', async () => {
  const opened = vi.spyOn(otherApps, 'openFile').mockResolvedValue();
  offer('plan.pdf', 'notes.docx');
  open(order);
  await expect.poll(names).toEqual(['plan.pdf', 'notes.docx']);
  // The delay keeps the download running long enough for the mask to be seen.
  await serve(lookUp('plan.pdf'), { delay: 200 });
  tap('plan.pdf');
  // A single mask in the whole main pane shows that nothing but the list is covered.
  expect([isMasked(), find('#mainpane')!.element.querySelectorAll('.ui-mask').length]).toEqual([true, 1]);
  await expect.poll(isMasked).toBe(false);
  // The first tap only fetches; opening takes another one.
  expect(opened).not.toHaveBeenCalled();
  tap('plan.pdf');
  await expect.poll(() => opened.mock.lastCall).toEqual([expect.stringMatching(/\.pdf$/), 'plan.pdf']);
  // The second tap of two.
  tap('plan.pdf');
  await expect.poll(isMasked).toBe(false);
  // Two quick taps on a document that is on the device must hand it over just once.
  expect(opened).toHaveBeenCalledOnce();
  tap('notes.docx');
  await hears('Files of this type');
  expectError('was not opened');
  // The document is on the device, so this failure comes from the other app and gets a message of
  // its own.
  opened.mockRejectedValue(new Error('no viewer'));
  tap('plan.pdf');
  await hears('could not be opened in another app');
});

test('what comes after the screen was left opens nothing, and a failure is not told', async () => {
  const opened = vi.spyOn(otherApps, 'openFile').mockResolvedValue();
  offer('plan.pdf');
  open(order);
  await expect.poll(names).toHaveLength(1);
  // The late answer lets the list be closed while the request is still running.
  await serve(lookUp('plan.pdf'), { status: 404, delay: 200 });
  tap('plan.pdf');
  // Asks for the same document to get a promise that the test can wait on. It yields nothing when
  // the download fails.
  const fetched = AttachmentManager.cacheAndGetFile(getAttachments(order)[0]!);
  list().hide();
  // The mask is read before the wait, so it has to be gone as soon as the list hides and not only
  // when the download ends.
  expect([isMasked(), await fetched]).toEqual([false, undefined]);
  // Opened again to show that the earlier failure does not turn up late either.
  open(order);
  await expect.poll(() => list().hidden).toBe(false);
  expect([opened.mock.calls, alert().elements()]).toEqual([[], []]);
});

test('all documents are fetched in a run that can be stopped, and says once that some have failed', async () => {
  const all = find('#all')!;
  offer('a.pdf', 'lost.pdf', 'gone.png');
  open(order);
  await expect.poll(names).toHaveLength(3);
  // Long enough that the run can not finish before it is stopped.
  await serve(lookUp('a.pdf'), { delay: 5000 });
  all.element.click();
  expect([all.text, isMasked()]).toEqual(['Stop download', true]);
  // The stop should hit a download in progress, not a run that has yet to begin.
  await expect.poll(() => AttachmentManager.stateOf(getAttachments(order)[0]!)).toBe('loading');
  all.element.click();
  await expect.poll(() => [all.text, isMasked()]).toEqual(['Download All', false]);
  // Served anew without the delay. The other two fail, but the run tells it in one alert, and none
  // follows when that is closed.
  await serve(lookUp('a.pdf'));
  await serve(lookUp('lost.pdf'), { status: 404 });
  await serve(lookUp('gone.png'), { status: 404 });
  all.element.click();
  await hears('could not be downloaded or opened');
  expect([alert().elements(), all.text, isMasked()]).toEqual([[], 'Download All', false]);
  // The last run has fetched this one, so there is nothing left to do and the crew is told so.
  offer('a.pdf');
  all.element.click();
  await hears('on this device already');
  offer('b.pdf');
  // The fault lies on a page of the server and not on the document, so the run reports the server
  // instead of a failed document.
  await desk.fault({ path: '/Vuv/index.html', status: 503 });
  all.element.click();
  await hears('server cannot be reached');
});

test('the list follows its order, not the selected one, and closes without a document or with the order', async () => {
  offer('a.pdf', 'b.pdf');
  open(order);
  await expect.poll(names).toEqual(['a.pdf', 'b.pdf']);
  // The order changes while the list is open, and the rows follow without another tap.
  offer('b.pdf', 'c.pdf');
  await expect.poll(names).toEqual(['b.pdf', 'c.pdf']);
  offer();
  // Hidden at once when the last document goes, hence no polling; the same holds below when the
  // order itself is removed.
  expect(list().hidden).toBe(true);
  offer('a.pdf');
  open(order);
  await expect.poll(() => list().hidden).toBe(false);
  Task.removeTasks(['a'], true);
  expect(list().hidden).toBe(true);
});

const PICTURES = ['red', 'green', 'blue', 'white'];

test('the viewer reads the pictures beside the one that shows, and closes with it', async () => {
  expectError('A picture can not be shown');
  const listed = PICTURES.map((name) => ({ FileName: `${name}.png` }));
  order.set({ OrderAttachment: [...listed, { FileName: 'plan.pdf' }, { FileName: 'missing.png' }] });
  // The first five are the four pictures and plan.pdf. missing.png is not served and stays without
  // a file.
  for (const attachment of getAttachments(order).slice(0, 5)) {
    await serve(lookUp(attachment.FileName));
    const path = (await AttachmentManager.cacheAndGetFile(attachment))!;
    // Real pictures replace what the server sent, except for white.png, which stays unreadable so
    // that the viewer fails on it.
    if (attachment.FileName !== 'white.png') await files.write(path, await paint(attachment.FileName.slice(0, -4)));
  }
  open(order);
  await expect.poll(names).toHaveLength(6);
  tap('red.png');
  const viewer = () => find('#imageViewer')!;
  const read = () =>
    [...document.querySelectorAll('.m-picture-page img')].map((image) => (image as HTMLImageElement).alt);
  const next = () => page.getByRole('button', { name: 'Next' });
  // Red is the first, so it has a neighbour on one side only and two pictures are read.
  await expect.poll(read).toEqual(['red.png', 'green.png']);
  await expect.element(page.getByRole('button', { name: 'Previous' })).toBeDisabled();
  await expect.element(page.getByRole('button', { name: 'Remove' })).not.toBeInTheDocument();
  // Three turns lead from red over green and blue to white, the last one. White can not be drawn,
  // which leaves blue, its neighbour, as the only picture.
  for (let turn = 0; turn < 3; turn++) await userEvent.click(next());
  await expect.element(next()).toBeDisabled();
  await expect.poll(read).toEqual(['blue.png']);
  await expect.element(page.getByText('could not be downloaded or opened')).toBeVisible();
  // A file that turned out to be no picture no longer counts as downloaded.
  expect(AttachmentManager.stateOf(getAttachments(order)[3]!)).toBe('missing');
  // Green, blue and white are still listed, so the viewer stays on white. The next change leaves
  // green and blue, and without its picture the viewer closes.
  order.set({ OrderAttachment: listed.slice(1) });
  expect(viewer().hidden).toBe(false);
  order.set({ OrderAttachment: listed.slice(1, 3) });
  expect(viewer().hidden).toBe(true);
});
