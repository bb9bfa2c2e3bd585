import type { Attachment } from 'Mobile/model/AttachmentsModel';
import { getStore } from 'Mobile/store/getStore';
import { makeRoom } from 'Morlan/common/map/makeRoom';
import { isSuccess, request } from 'Morlan/mobile/comm/request';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';
import { isSupportedExtension } from 'Morlan/mobile/common/utilities/fileTypes';
import { Observable } from 'framework/events/Observable';
import { files } from 'platform/Files';
import { network } from 'platform/Network';
import { keyOf, produceValidAttachmentName, rowOf } from './attachments';
import { ATTACHMENT_FOLDERS, folderOf, removeFiles, tidy } from './localFiles';
import { removePhotosOfOrder } from './photoFiles';
import { Transfer } from './Transfer';

/** `unsupported`: of a type that the client can't show, and so never fetches. */
export type AttachmentState = 'unsupported' | 'missing' | 'loading' | 'failed' | 'downloaded';

/** What became of a run. `unavailable`: the server doesn't answer. `full`: the room that is left is for the crew's work. */
export type RunOutcome = 'done' | 'failed' | 'stopped' | 'unavailable' | 'full';

interface Run {
  attachments: readonly Attachment[];
  stop: AbortController;
}

/** So many milliseconds the server rests before each document of a run. */
const PAUSE = 50;

/** The documents of orders, activities and earlier forms. The device has those that the crew has asked for. */
export const AttachmentManager = new (class AttachmentManager extends Observable {
  declare readonly events: {
    /** The state of some documents is another one. */
    changed: [];
  };

  /** The last one of each document that was asked for, by its key. */
  readonly #transfers = new Map<string, Transfer>();
  #run: Run | undefined;

  stateOf(attachment: Attachment): AttachmentState {
    if (!isSupportedExtension(produceValidAttachmentName(attachment))) return 'unsupported';
    if (isPhoto(attachment) || rowOf(attachment)) return 'downloaded';
    const { state = 'over' } = this.#transfers.get(keyOf(attachment)) ?? {};
    return state === 'over' ? 'missing' : state;
  }

  /** Is nothing of the list left to fetch? */
  isListAllDownloaded(attachments: readonly Attachment[]): boolean {
    return !attachments.some((attachment) => this.#isDue(attachment));
  }

  /**
   * Gives where the file lies, once it is on the device. Gives nothing when it can't be had or its order has left, and as
   * soon as the signal comes: then it goes on only for others who wait for it.
   */
  async cacheAndGetFile(attachment: Attachment, signal?: AbortSignal): Promise<string | undefined> {
    if (isPhoto(attachment)) return attachment.Url;
    const key = keyOf(attachment);
    let transfer = this.#transfers.get(key);
    if (transfer?.state !== 'loading') {
      transfer = new Transfer(attachment, () => this.fire('changed'));
      this.#transfers.set(key, transfer);
    }
    return transfer.wait(signal);
  }

  /**
   * The file there can't be read. If a new one can be had, the document is one to fetch again. A plan for which the device
   * has no memory isn't broken.
   */
  async discard(attachment: Attachment, path: string | undefined, failure?: unknown): Promise<void> {
    const row = rowOf(attachment);
    if (!row || row.data.path !== path || !network.online || /memory|alloc/i.test(String(failure))) return;
    getStore('AttachedFileStore').remove(row);
    this.fire('changed');
    await removeFiles(path);
  }

  /** Fetches what is missing of a list, one document after the other. It ends the run before. */
  async queueDownloads(attachments: readonly Attachment[]): Promise<RunOutcome> {
    this.cancelQueuedDownloads();
    const stop = new AbortController();
    const { signal } = stop;
    this.#run = { attachments, stop };
    const isReady = await this.serverReadyForDownload(signal);
    if (!isReady) return signal.aborted ? 'stopped' : 'unavailable';
    let outcome: RunOutcome = 'done';
    for (const attachment of attachments) {
      if (!this.#isDue(attachment)) continue;
      const pause = new Promise((resolve) => setTimeout(resolve, PAUSE));
      // The look costs no time beside the pause.
      const [hasRoom] = await Promise.all([makeRoom(), pause]);
      if (!hasRoom && !signal.aborted) return 'full';
      if (!signal.aborted && !(await this.cacheAndGetFile(attachment, signal))) outcome = 'failed';
      if (signal.aborted) return 'stopped';
    }
    return outcome;
  }

  /** Stops the run. What others wait for still comes. */
  cancelQueuedDownloads(): void {
    this.#run?.stop.abort();
  }

  async serverReadyForDownload(signal?: AbortSignal): Promise<boolean> {
    const response = await request('HEAD', `${getHostServer()}/Vuv/index.html?${Date.now()}`, { signal });
    const isReady = isSuccess(response);
    if (!isReady && !signal?.aborted) Logger.warn(`The attachment server isn't ready: ${response.statusText}`);
    return isReady;
  }

  /** The order has left the device: so do its documents, and those of its photos that needn't reach the server. */
  async removeAttachmentsOfOrder(orderNumber: string): Promise<void> {
    this.#end((attachment) => attachment.OrderNumber === orderNumber);
    getStore('AttachedFileStore').removeAllRecords([orderNumber]);
    await Promise.all([this.#removeDocuments(orderNumber), removePhotosOfOrder(orderNumber)]);
  }

  /** Removes the documents of all orders. Gives whether none is left. */
  removeAllDownloads(): Promise<boolean> {
    this.#end(() => true);
    getStore('AttachedFileStore').removeAll();
    return removeFiles(ATTACHMENT_FOLDERS.documents);
  }

  #isDue(attachment: Attachment): boolean {
    return !['unsupported', 'downloaded'].includes(this.stateOf(attachment));
  }

  /** The order can be back by now, and have others. */
  async #removeDocuments(orderNumber: string): Promise<void> {
    const index = getStore('AttachedFileStore');
    await index.sync();
    await tidy(folderOf('documents', orderNumber), () => [
      ...index.findAllRecords('OrderNumber', orderNumber).map(({ data }) => data.path),
      ...Array.from(this.#transfers.values(), ({ target }) => target),
    ]);
  }

  /** Ends the transfers of these documents and forgets what became of earlier ones. */
  #end(isConcerned: (attachment: Attachment) => boolean): void {
    if (this.#run?.attachments.some(isConcerned)) this.cancelQueuedDownloads();
    for (const [key, transfer] of this.#transfers) {
      if (!isConcerned(transfer.attachment)) continue;
      this.#transfers.delete(key);
      transfer.end();
    }
  }
})();

/** Those of the crew lie on the device from the beginning. */
function isPhoto({ Url }: Attachment): boolean {
  return Url.startsWith(files.address);
}
