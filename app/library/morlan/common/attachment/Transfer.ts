import type { Attachment } from 'Mobile/model/AttachmentsModel';
import { getStore } from 'Mobile/store/getStore';
import { download, type FileResponse } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { files } from 'platform/Files';
import { addressOf, keyOf, produceValidAttachmentName, rowOf } from './attachments';
import { folderOf, removeFiles, writeFile } from './localFiles';

const timeout = Globals.systemParameters.ATTACHMENT_DOWNLOAD_TIMEOUT;

/** Brings a document onto the device, for all who wait for it. */
export class Transfer {
  readonly attachment: Attachment;
  /** Where the file is to lie. Nothing else ever lies there. */
  readonly target: string;
  state: 'loading' | 'failed' | 'over' = 'loading';
  readonly #end = new AbortController();
  readonly #tell: () => void;
  #path: Promise<string | undefined> | undefined;
  #waiting = 0;

  /** `tell` is called when the state may have changed. */
  constructor(attachment: Attachment, tell: () => void) {
    const [type] = /\w*$/.exec(produceValidAttachmentName(attachment))!;
    this.attachment = attachment;
    this.target = `${folderOf('documents', attachment.OrderNumber)}/${crypto.randomUUID()}.${type}`;
    this.#tell = tell;
  }

  /**
   * Gives where the file lies, or nothing when it can't be had, and as soon as the signal comes. The transfer ends when
   * nobody waits any more.
   */
  wait(signal?: AbortSignal): Promise<string | undefined> {
    this.#waiting++;
    this.#path ??= this.#bring();
    const left = new Promise<undefined>((resolve) => {
      signal?.addEventListener('abort', () => {
        if (!--this.#waiting) this.end();
        resolve(undefined);
      });
    });
    return Promise.race([this.#path, left]);
  }

  /** Nothing of it is kept. */
  end(): void {
    if (this.state !== 'loading') return;
    this.#end.abort();
    this.#become('over');
  }

  async #bring(): Promise<string | undefined> {
    const present = await this.#findPresent();
    if (present || this.#isEnded) {
      this.state = 'over';
      return present;
    }
    this.#tell();
    const path = await this.#download();
    if (!this.#isEnded) this.#become(path ? 'over' : 'failed');
    return path;
  }

  /** A row can outlive its file. */
  async #findPresent(): Promise<string | undefined> {
    const row = rowOf(this.attachment);
    if (!row) return undefined;
    const isThere = await files.size(row.data.path).then(Boolean, () => false);
    if (!isThere) getStore('AttachedFileStore').remove(row);
    return isThere ? row.data.path : undefined;
  }

  async #download(): Promise<string | undefined> {
    const { attachment, target } = this;
    const address = addressOf(attachment);
    const response = await download(address, { signal: this.#end.signal, timeout });
    if (this.#isEnded) return undefined;
    try {
      if (!isDocument(response)) throw new Error(`${response.status} ${response.statusText || response.contentType}`);
      await writeFile(target, response.bytes);
    } catch (failure) {
      Logger.warn(`Download failed. source: ${address}, target: ${target}. ${failure}`);
      return undefined;
    }
    if (this.#isEnded) {
      await removeFiles(target);
      return undefined;
    }
    getStore('AttachedFileStore').add({
      url: keyOf(attachment),
      OrderNumber: attachment.OrderNumber,
      path: target,
    });
    return target;
  }

  get #isEnded(): boolean {
    return this.#end.signal.aborted;
  }

  #become(state: 'failed' | 'over'): void {
    this.state = state;
    this.#tell();
  }
}

/** A page in place of a document comes from a hotspot that wants a sign-in. */
function isDocument({ status, contentType, bytes }: FileResponse): boolean {
  return status === Globals.httpStatus.OK && bytes.byteLength > 0 && !contentType.startsWith('text/html');
}
