/** Runs as a worker, since only there can every browser write files. Answers each `Writing` with its number. */

import type { FileContent } from './Files';

export interface Writing {
  number: number;
  /** The names that lead to the file from the root of the origin's private file system. */
  path: string[];
  /** Goes to the end of the file, which is created when it is missing. */
  content: FileContent;
  /** Only tries whether the content would fit after so many bytes more, and leaves the file as it was. */
  after?: number;
}

export interface Answer {
  number: number;
  /** What it failed with, in a form that every browser hands over. */
  failure?: { name: string; message: string };
}

interface SyncAccess {
  getSize(): number;
  write(bytes: Uint8Array, options: { at: number }): number;
  truncate(size: number): void;
  close(): void;
}

type WritableHandle = FileSystemFileHandle & { createSyncAccessHandle(): Promise<SyncAccess> };

self.onmessage = async ({ data: { number, path, content, after } }: MessageEvent<Writing>) => {
  const answer: Answer = { number };
  try {
    const bytes = new Uint8Array(await new Response(content).arrayBuffer());
    const access = await open(path);
    try {
      write(access, bytes, after);
    } finally {
      access.close();
    }
  } catch (failure) {
    const { name, message } = failure as Error;
    answer.failure = { name, message };
  }
  self.postMessage(answer);
};

async function open(path: string[]): Promise<SyncAccess> {
  let folder = await navigator.storage.getDirectory();
  for (const name of path.slice(0, -1)) folder = await folder.getDirectoryHandle(name);
  const file = (await folder.getFileHandle(path.at(-1)!, { create: true })) as WritableHandle;
  // Chromium never answers once the garbage collector has taken the handle, so that is kept until then.
  const [access] = await Promise.all([file.createSyncAccessHandle(), file]);
  return access;
}

function write(access: SyncAccess, bytes: Uint8Array, after?: number): void {
  const end = access.getSize();
  let isKept = false;
  try {
    if (access.write(bytes, { at: end + (after ?? 0) }) !== bytes.length)
      throw new DOMException('No space left', 'QuotaExceededError');
    isKept = after === undefined;
  } finally {
    if (!isKept) access.truncate(end);
  }
}
