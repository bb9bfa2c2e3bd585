/*
 * Compares the download of 50 documents by `AttachmentManager` with the same work done by hand:
 * fetching, writing a file and storing a row for each. Both sides pause between documents, and
 * those pauses are taken out of both times. For that, `prepare` replaces `window.setTimeout` with
 * one that adds up pauses in `paused`, which each side sets to 0 before it begins.
 */
import type { Attachment } from 'Mobile/model/AttachmentsModel';
import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { files } from 'platform/Files';
import { configure, connect, desk } from '../configuration/sample';

const COUNT = 50;
const PAUSE = 50;

/** Milliseconds spent in pauses. */
let paused = 0;
let ready: Promise<void> | undefined;

async function prepare(): Promise<void> {
  configure({});
  await desk.reset();
  await connect();
  // This browser has its files in memory, where it takes 55 ms to try so much room. On a disk it takes 3.
  const hasSpace = files.hasSpace.bind(files);
  files.hasSpace = () => hasSpace(1);
  const { setTimeout } = window;
  // Recognises a pause by its length of exactly 50 ms and counts how long it really took: one that
  // ends after 58 ms adds 58. Other timers pass through untouched, but any of 50 ms would be
  // counted as well.
  window.setTimeout = ((work: () => void, time?: number) => {
    const start = performance.now();
    const note = () => {
      paused += performance.now() - start;
      work();
    };
    return setTimeout(time === PAUSE ? note : work, time);
  }) as typeof setTimeout;
}

/**
 * The same small file each time; `copy` gives every document its own address.
 */
const documents: Attachment[] = Array.from({ length: COUNT }, (_, copy) => ({
  OrderNumber: 'bench',
  FileName: `plan ${copy}.pdf`,
  Url: `${location.origin}/Vuv/download?file=house-connection.pdf&copy=${copy}`,
  Description: '',
  Size: 0,
}));

/** Gives how long a run takes without its pauses, and its requests, files and rows by themselves. */
async function downloadAll() {
  ready ??= prepare();
  await ready;
  // Takes away what the run before has downloaded, so that all 50 are fetched again. Both waits
  // come before the clock starts.
  await AttachmentManager.removeAllDownloads();
  await getStore('AttachedFileStore').sync();
  paused = 0;
  const start = performance.now();
  const outcome = await AttachmentManager.queueDownloads(documents);
  const ours = performance.now() - start - paused;
  // A download that was broken off would give a time that means nothing.
  if (outcome !== 'done') throw new Error(outcome);
  const plain = await downloadByHand();
  return { ours, plain };
}

/** After the same pauses, which make everything take longer. */
async function downloadByHand(): Promise<number> {
  // Folder and database are opened before the clock starts, as only the work for the documents is
  // compared.
  const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('bench', { create: true });
  const database = await new LocalDatabase().open();
  const start = performance.now();
  paused = 0;
  await fetch(`/Vuv/index.html?${Date.now()}`, { method: 'HEAD', cache: 'no-store' });
  for (const [index, { Url }] of documents.entries()) {
    // This is the replaced `setTimeout`, so the pause lands in `paused`.
    await new Promise((resolve) => setTimeout(resolve, PAUSE));
    const bytes = await (await fetch(Url, { cache: 'no-store' })).arrayBuffer();
    const stream = await (await folder.getFileHandle(`${index}`, { create: true })).createWritable();
    await stream.write(bytes);
    // What was written reaches the file only when the stream is closed.
    await stream.close();
    await database.put('AttachedFileModel', { url: `plain ${index}`, OrderNumber: 'plain', path: `${index}` });
  }
  return performance.now() - start - paused;
}

export const attachmentBenchmarks = [
  { name: '50 small documents of an order downloaded, without the pauses', limit: 2, run: downloadAll },
];
