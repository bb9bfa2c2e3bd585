/*
 * Runs the documents of one sample order through the real download and checks which of them
 * arrive, then decodes its pictures to see that they can be shown. The downloads must be over
 * before the states are read.
 */
import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { getAttachments, produceValidAttachmentName } from 'Morlan/common/attachment/attachments';
import { readPicture } from 'Morlan/common/attachment/readPicture';
import { isImageExtension } from 'Morlan/mobile/common/utilities/fileTypes';
import { expect, test } from 'vitest';
import { downloadOrders, startWork } from '../updates/filling';

test('the documents of an order come as the server lists them, and its pictures can be shown', async () => {
  await startWork();
  await downloadOrders();
  const documents = getAttachments(getStore('TaskDetailStore').getById('4190003')!);
  // One failure is enough for the whole run to count as failed, although the other documents did
  // arrive.
  expect(await AttachmentManager.queueDownloads(documents)).toBe('failed');
  const left = documents.filter((each) => AttachmentManager.stateOf(each) !== 'downloaded');
  expect(left.map((each) => `${each.FileName} ${AttachmentManager.stateOf(each)}`)).toEqual([
    'old-wiring.pdf failed',
    'settings.xlsx unsupported',
  ]);
  // The type is judged by the name made valid for the device, not by the name as the server gives
  // it.
  const pictures = documents.filter((each) => isImageExtension(produceValidAttachmentName(each)));
  const widths = pictures.map(async (each) => {
    const image = new Image();
    image.src = await readPicture((await AttachmentManager.cacheAndGetFile(each))!, new AbortController().signal);
    await image.decode();
    return image.naturalWidth;
  });
  // Promise.all keeps the order of the documents, whichever picture is decoded first.
  expect(await Promise.all(widths)).toEqual([900, 640, 827]);
});
