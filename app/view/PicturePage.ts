import type { AttachmentsData } from 'Mobile/model/AttachmentsModel';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { produceValidAttachmentName } from 'Morlan/common/attachment/attachments';
import { readPicture } from 'Morlan/common/attachment/readPicture';
import { text } from 'Morlan/mobile/common/Localization';
import type { DataRecord } from 'framework/data/DataRecord';
import { Component } from 'framework/ui/Component';
import { makeSpinner } from 'framework/ui/spinner';
import { logFailure } from 'platform/log';

/** A page of the image viewer. It has its picture only while that shows or is about to. */
export class PicturePage extends Component {
  readonly picture: DataRecord<AttachmentsData>;
  #isNear = false;

  constructor(picture: DataRecord<AttachmentsData>) {
    super({ cls: 'm-picture-page' });
    this.picture = picture;
  }

  set isNear(isNear: boolean) {
    if (isNear === this.#isNear) return;
    this.#isNear = isNear;
    this.element.replaceChildren();
    if (isNear) this.#show();
  }

  async #show(): Promise<void> {
    this.element.append(makeSpinner());
    const content = await this.#read().catch((failure) => {
      logFailure('A picture can not be shown', failure);
      return text('DownloadCacheError');
    });
    if (this.#isNear) this.element.replaceChildren(content);
  }

  async #read(): Promise<HTMLElement> {
    const { data } = this.picture;
    const path = await AttachmentManager.cacheAndGetFile(data);
    if (!path) throw new Error(`There is no file of ${data.Url || data.FileName}`);
    const image = document.createElement('img');
    image.alt = produceValidAttachmentName(data);
    image.src = await readPicture(path);
    await image.decode();
    return image;
  }
}
