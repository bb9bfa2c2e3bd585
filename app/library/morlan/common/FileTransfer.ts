import { Logger } from 'Morlan/mobile/common/Logger';
import { logFailure } from 'platform/log';
import { FileUtil } from './FileUtil';

interface Download {
  source: string;
  isDone: boolean;
  stop: AbortController;
}

/** Downloads a file into the data folder. */
export class FileTransfer {
  #latest: Download | undefined;

  /**
   * The file appears, or replaces the one before, once all of it is there. The failure has a message only when the
   * file couldn't be written.
   */
  async download(source: string, target: string, authorization?: string): Promise<void> {
    const download: Download = { source, isDone: false, stop: new AbortController() };
    this.#latest = download;
    const body = await load(download, authorization).finally(() => {
      download.isDone = true;
    });
    Logger.info(`${source} downloaded.`);
    await FileUtil.writeFileContentAsText(body, target);
  }

  /** Makes the download that was started last fail. One that has received everything goes on. */
  abort(): void {
    if (!this.#latest) {
      Logger.info('Nothing to abort!');
    } else if (this.#latest.isDone) {
      Logger.info('XHR is already done.  Nothing to abort.');
    } else {
      Logger.info(`${this.#latest.source} is being downloaded. Aborting.`);
      this.#latest.stop.abort();
    }
  }
}

/** The content of the file. Whatever is downloaded has some: an empty answer is a failure. */
async function load({ source, stop: { signal } }: Download, authorization?: string): Promise<ArrayBuffer> {
  try {
    const response = await fetch(source, { signal, headers: authorization ? { Authorization: authorization } : {} });
    const body = await response.arrayBuffer();
    if (response.status === 200 && body.byteLength) return body;
  } catch (failure) {
    if (!signal.aborted) logFailure(`${source} not downloaded`, failure);
  }
  throw new Error('');
}
