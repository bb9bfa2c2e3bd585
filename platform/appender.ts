/** Runs as a worker: adds text to the end of a file, and answers with the failure if there is one. */

interface SyncAccess {
  getSize(): number;
  write(bytes: Uint8Array, options: { at: number }): number;
  truncate(size: number): void;
  close(): void;
}

interface Order {
  file: FileSystemFileHandle & { createSyncAccessHandle(): Promise<SyncAccess> };
  text: string;
}

self.onmessage = async ({ data: { file, text } }: MessageEvent<Order>) => {
  try {
    const access = await file.createSyncAccessHandle();
    try {
      write(access, new TextEncoder().encode(text));
    } finally {
      access.close();
    }
    self.postMessage(undefined);
  } catch (failure) {
    self.postMessage(failure);
  }
};

function write(access: SyncAccess, bytes: Uint8Array): void {
  const end = access.getSize();
  try {
    if (access.write(bytes, { at: end }) !== bytes.length)
      throw new DOMException('No space left', 'QuotaExceededError');
  } catch (failure) {
    access.truncate(end);
    throw failure;
  }
}
