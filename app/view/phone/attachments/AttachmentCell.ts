import type { AttachmentsData } from 'Mobile/model/AttachmentsModel';
import { AttachmentManager, type AttachmentState } from 'Morlan/common/attachment/AttachmentManager';
import { fileNameOf, produceValidAttachmentName, rowOf } from 'Morlan/common/attachment/attachments';
import { readPicture } from 'Morlan/common/attachment/readPicture';
import { text } from 'Morlan/mobile/common/Localization';
import { isPDFExtension } from 'Morlan/mobile/common/utilities/fileTypes';
import type { DataRecord } from 'framework/data/DataRecord';
import { Button, type ButtonConfig } from 'framework/ui/Button';
import { Image } from 'framework/ui/Image';
import { html, showText } from 'framework/ui/markup';
import { makeSpinner } from 'framework/ui/spinner';
import { logFailure } from 'platform/log';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    attachmentcell: typeof AttachmentCell;
  }
}

/** A spinner stands in for the icon of one that is loading. */
const ICONS: Record<AttachmentState, string> = {
  unsupported: 'kep-icon-doNotEnter',
  missing: 'kep-icon-glyphicons-182-download-alt',
  loading: '',
  failed: 'kep-icon-ic_exclamation',
  downloaded: 'kep-icon-image-file',
};

const TICKS = { true: 'kep-icon-icon_check_box', false: 'kep-icon-icon_check_box_outline_blank' };

/** One attachment: its picture once that is on the device, and until then what can be done with it. */
export class AttachmentCell extends Button {
  static override readonly xtype: string = 'attachmentcell';

  readonly attachment: DataRecord<AttachmentsData>;
  readonly #spinner = makeSpinner();
  readonly #tick = document.createElement('span');
  #picture: Image | undefined;
  /** Where the file of the picture lies. */
  #path: string | undefined;
  /** Ends what is done for the picture. */
  #stay = new AbortController();
  #isTicked: boolean | undefined;

  constructor(config: ButtonConfig = {}) {
    super({ ui: 'plain', cls: 'm-attachment-cell', ...config });
    this.attachment = this.record!;
    this.text = fileNameOf(this.attachment.data);
    this.#spinner.ariaLabel = text('SignDownloading');
    this.element.prepend(this.#spinner);
    this.#tick.className = 'm-tick';
    this.element.append(this.#tick);
    this.isTicked = undefined;
    this.draw();
  }

  /** Has it been chosen? It has a box to tick only where this is said. */
  get isTicked(): boolean | undefined {
    return this.#isTicked;
  }
  set isTicked(isTicked: boolean | undefined) {
    this.#isTicked = isTicked;
    this.element.ariaPressed = isTicked === undefined ? null : String(isTicked);
    this.#tick.hidden = isTicked === undefined;
    showText(this.#tick, html`<i class="ui-icon ${TICKS[`${!!isTicked}`]}"></i>`);
  }

  /** Shows how things stand with the file. */
  draw(): void {
    const { data } = this.attachment;
    const state = AttachmentManager.stateOf(data);
    const isDocument = isPDFExtension(produceValidAttachmentName(data));
    this.#spinner.hidden = state !== 'loading';
    this.iconCls = state === 'downloaded' && isDocument ? 'kep-icon-ic_pdf' : ICONS[state];
    this.#showPicture(state === 'downloaded' && !isDocument ? (rowOf(data)?.data.path ?? data.Url) : undefined);
  }

  /** A picture that hasn't come yet is read when the cell is drawn again. */
  leave(): void {
    if (this.#picture?.hidden) this.#showPicture(undefined);
  }

  override destroy(): void {
    this.#stay.abort();
    super.destroy();
  }

  /** One that can't be read leaves the icon. A document that was fetched again has another file. */
  async #showPicture(path: string | undefined): Promise<void> {
    if (path === this.#path) return;
    this.#path = path;
    this.#stay.abort();
    this.#picture?.destroy();
    this.#picture = undefined;
    if (!path) return;
    const { data } = this.attachment;
    const picture = this.own(new Image({ fit: 'cover', hidden: true }));
    this.#picture = picture;
    this.#stay = new AbortController();
    const { signal } = this.#stay;
    picture.once('load', () => picture.show());
    picture.once('error', () => AttachmentManager.discard(data, path));
    try {
      picture.src = await readPicture(path, signal);
    } catch (failure) {
      if (signal.aborted) return;
      logFailure(`There is no thumbnail of ${data.Url || data.FileName}`, failure);
      AttachmentManager.discard(data, path, failure);
    }
  }
}
