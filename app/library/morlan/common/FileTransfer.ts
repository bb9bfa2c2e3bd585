import { download, isOutage, type RequestOptions } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { FileUtil } from './FileUtil';

interface Download {
  source: string;
  isDone: boolean;
  stop: AbortController;
}

/** No file has come. */
export class TransferFailure extends Error {
  /** Is the service away? */
  readonly isOutage: boolean;

  constructor(status: number) {
    super('');
    this.isOutage = isOutage(status);
  }
}

/** Downloads a file into the data folder. */
export class FileTransfer {
  #latest: Download | undefined;

  /**
   * The file appears, or replaces the one before, once all of it is there. The failure has a message only when the
   * file couldn't be written. Whatever is downloaded has some content: an empty answer is a failure.
   */
  async download(source: string, target: string, { signal, ...options }: RequestOptions = {}): Promise<void> {
    const latest: Download = { source, isDone: false, stop: new AbortController() };
    this.#latest = latest;
    const end = AbortSignal.any(signal ? [signal, latest.stop.signal] : [latest.stop.signal]);
    const { status, statusText, bytes } = await download(source, { ...options, signal: end });
    latest.isDone = true;
    if (!status && !end.aborted) Logger.error(`${source} not downloaded: ${statusText}`);
    if (status !== Globals.httpStatus.OK || !bytes.byteLength) throw new TransferFailure(status);
    Logger.info(`${source} downloaded.`);
    await FileUtil.writeFileContentAsText(bytes, target);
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
