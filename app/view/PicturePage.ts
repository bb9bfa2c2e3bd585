/*
 * Loads one attachment picture while its page is near: a spinner comes first, then the image, or
 * an error text if that fails. Setting `isNear` begins or ends a stay, and the stay's abort signal
 * goes along with the load. A result that comes after the stay has ended finds the signal aborted
 * and leaves the page as it is.
 */
import type { AttachmentsData } from 'Mobile/model/AttachmentsModel';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { produceValidAttachmentName } from 'Morlan/common/attachment/attachments';
import { readPicture } from 'Morlan/common/attachment/readPicture';
import { Scan } from 'Morlan/common/attachment/Scan';
import { text } from 'Morlan/mobile/common/Localization';
import type { DataRecord } from 'framework/data/DataRecord';
import { Component } from 'framework/ui/Component';
import { makeSpinner } from 'framework/ui/spinner';
import { logFailure } from 'platform/log';

/** A page of the image viewer. It has its picture only while that shows or is about to. */
export class PicturePage extends Component {
  readonly picture: DataRecord<AttachmentsData>;
  /** While it has its picture or waits for it. */
  #stay: AbortController | undefined;

  constructor(picture: DataRecord<AttachmentsData>) {
    super({ cls: 'm-picture-page' });
    this.picture = picture;
    this.on('painted', () => Scan.drawNext());
  }

  set isNear(isNear: boolean) {
    // Setting the same value twice changes nothing, so a picture that loads or shows isn't started
    // over. After `leave()` there is no stay, so true loads again.
    if (isNear === !!this.#stay) return;
    this.leave();
    this.element.replaceChildren();
    if (!isNear) return;
    this.#stay = new AbortController();
    this.#show(this.#stay.signal);
  }

  /** What still comes is for nobody. What shows stays while it leaves the screen. */
  leave(): void {
    this.#stay?.abort();
    this.#stay = undefined;
  }

  override destroy(): void {
    this.leave();
    super.destroy();
  }

  async #show(signal: AbortSignal): Promise<void> {
    this.element.append(makeSpinner());
    const { data } = this.picture;
    const path = await AttachmentManager.cacheAndGetFile(data);
    if (signal.aborted) return;
    const image = document.createElement('img');
    image.alt = produceValidAttachmentName(data);
    try {
      if (!path) throw new Error(`There is no file of ${data.Url || data.FileName}`);
      image.src = await readPicture(path, signal, () => this.isVisible);
      // Waiting for the decoding keeps the spinner up until the image can be painted at once.
      await image.decode();
      if (!signal.aborted) this.element.replaceChildren(image);
    } catch (failure) {
      // Once the stay has ended, a failure is neither logged nor shown, and the file isn't
      // discarded for it.
      if (signal.aborted) return;
      logFailure('A picture can not be shown', failure);
      this.element.replaceChildren(text('DownloadCacheError'));
      AttachmentManager.discard(data, path, failure);
    }
  }
}
