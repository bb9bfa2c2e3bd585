/*
 * Tests what a crew sees of an order's documents on the phone: the cells of the attachment list
 * and the image viewer. Each test gives an order its documents, brings them onto the device where
 * needed, opens the panel and reads the first cell. Scans are decoded in a worker, so the last
 * tests make a read hang to see which screens keep that work alive and when it is given up.
 */
import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { getAttachments } from 'Morlan/common/attachment/attachments';
import { Task } from 'Morlan/mobile/logic/Task';
import { find } from 'framework/ui/registry';
import { files } from 'platform/Files';
import { network } from 'platform/Network';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { connect, desk } from '../configuration/sample';
import { bring } from '../orders/support';
import { startPhone } from '../phone/support';
import { lookUp, scan, serve } from './support';

/**
 * The icon that a cell shows in place of a picture when its document has yet to be downloaded.
 */
const MISSING = 'kep-icon-glyphicons-182-download-alt';

beforeAll(async () => {
  await startPhone();
  await connect();
});
beforeEach(async () => {
  await desk.reset(0);
});
afterEach(async () => {
  vi.restoreAllMocks();
  Task.removeTasks(['a', 'b'], true);
  await AttachmentManager.removeAllDownloads();
});

const cell = () => find('#attachmentsGrid')!.cells[0]!;
/**
 * Undefined without an image element, false with a hidden one, so "no picture" and "not visible
 * yet" stay apart.
 */
const picture = () => cell().element.querySelector('img')?.checkVisibility();
const stateOf = (order: Order) => AttachmentManager.stateOf(getAttachments(order)[0]!);

function offer(orderNumber: string, FileName: string): Order {
  const order = bring(orderNumber);
  order.set({ OrderAttachment: { FileName } });
  return order;
}

/** Brings the document of the order onto the device, and gives where it lies there. */
const fetch = (order: Order) => AttachmentManager.cacheAndGetFile(getAttachments(order)[0]!);

async function open(order: Order): Promise<void> {
  await app.getController('AttachmentsController')!.showDocuments(order);
  // The grid fills after the store does. Without this wait a test could read the cell of the order
  // opened before.
  await expect.poll(() => cell()?.attachment === getStore('AttachmentsStore').first).toBe(true);
}

/** A crew takes longer than a frame to open it again. */
async function close(): Promise<void> {
  find('#attachmentsPanel')!.hide();
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
}

test('a document that two orders name shows as missing for the one that does not have it', async () => {
  const [first, second] = [offer('a', 'mill-row.png'), offer('b', 'mill-row.png')];
  await fetch(first);
  await open(first);
  await expect.poll(picture).toBe(true);
  await open(second);
  // The first order has the file and the second doesn't. A lookup by name alone, or a cell that
  // keeps its old image, would show the picture here.
  expect([cell().iconCls, picture()]).toEqual([MISSING, undefined]);
});

test('a document that came broken is one to download again, once there is a network', async () => {
  const order = offer('a', 'mill-row.png');
  // The prepared answer is plain text under the name of a picture, so the download succeeds but
  // the image can't be drawn. It serves one request; the later download gets the real picture.
  await serve(lookUp('mill-row.png'));
  await fetch(order);
  const online = vi.spyOn(network, 'online', 'get').mockReturnValue(false);
  await open(order);
  // An image is also complete when loading it has failed, so this waits for the failure.
  await expect.poll(() => cell().element.querySelector('img')?.complete).toBe(true);
  // Offline the broken file is kept, since nothing could replace it. Once online, opening the list
  // again turns it into a missing one that a tap fetches.
  expect(stateOf(order)).toBe('downloaded');
  await close();
  online.mockReturnValue(true);
  await open(order);
  await expect.poll(() => cell().iconCls).toBe(MISSING);
  cell().element.click();
  await expect.poll(picture).toBe(true);
});

test('a scan is given up with the last screen that waits for it, and comes when the crew returns', async () => {
  const order = offer('a', 'plan.tiff');
  await serve(lookUp('plan.tiff'));
  await files.write((await fetch(order))!, scan(['black']));
  // The first read never ends, so the scan stays in progress until someone gives it up. Later
  // reads use the real method.
  vi.spyOn(files, 'readBytes').mockReturnValueOnce(new Promise(() => {}));
  const ended = vi.spyOn(Worker.prototype, 'terminate');
  await open(order);
  cell().element.click();
  await expect.poll(() => find('#imageViewer')?.hidden).toBe(false);
  find('#imageViewer')!.hide();
  // The list behind the viewer still waits for the same scan, so hiding the viewer may not end the
  // worker. Closing the list as well does.
  expect(ended).not.toHaveBeenCalled();
  await close();
  expect(ended).toHaveBeenCalledOnce();
  await open(order);
  await expect.poll(picture).toBe(true);
});

test('the scan to which the crew turns does not wait for the one before', async () => {
  const order = bring('a');
  order.set({ OrderAttachment: [{ FileName: 'first.tiff' }, { FileName: 'second.tiff' }] });
  for (const document of getAttachments(order)) {
    await serve(lookUp(document.FileName));
    await files.write((await AttachmentManager.cacheAndGetFile(document))!, scan(['black']));
  }
  // Only the read of first.tiff hangs. If scans were handled strictly one after another,
  // second.tiff would never appear.
  vi.spyOn(files, 'readBytes').mockReturnValueOnce(new Promise(() => {}));
  await open(order);
  cell().element.click();
  await page.getByRole('button', { name: 'Next' }).click();
  await expect.element(page.getByRole('img', { name: 'second.tiff' })).toBeVisible();
});
