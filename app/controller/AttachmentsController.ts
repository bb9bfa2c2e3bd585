import { app } from 'Mobile/app';
import type { AttachmentsData } from 'Mobile/model/AttachmentsModel';
import { getStore } from 'Mobile/store/getStore';
import type {} from 'Mobile/view/AttachmentsButton';
import type {} from 'Mobile/view/ImageViewer';
import { AttachmentManager, type RunOutcome } from 'Morlan/common/attachment/AttachmentManager';
import { fileNameOf, produceValidAttachmentName } from 'Morlan/common/attachment/attachments';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { isImageExtension } from 'Morlan/mobile/common/utilities/fileTypes';
import { type PhotoSubject, removePhotosOfForm } from 'Morlan/mobile/logic/forms/photos';
import { Controller, type Reference } from 'framework/application/Controller';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Release } from 'framework/events/Observable';
import type { Button } from 'framework/ui/Button';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import { appeared } from 'framework/ui/taps';
import { otherApps } from 'platform/Apps';
import { logFailure } from 'platform/log';
import { type AttachmentList, documentsOf, photosOf } from './attachmentLists';

declare module 'framework/application/Application' {
  interface Controllers {
    AttachmentsController: AttachmentsController;
  }
}

type ShownAttachment = DataRecord<AttachmentsData>;

/** What the crew hears of a run that didn't bring everything. */
const RUN_FAILURES: { [outcome in RunOutcome]?: string } = {
  failed: 'DownloadCacheError',
  unavailable: 'ServerNotAvailableError',
  full: 'NoRoomForDocuments',
};

/** The names of the masks. */
const RUN = 'fetching all documents';
const FETCH = 'fetching a document';

/** How long, in milliseconds, another tap on the documents can be the second one of a double tap. */
const DOUBLE_TAP = 400;

const isPicture = ({ data }: ShownAttachment) => isImageExtension(produceValidAttachmentName(data));
const stateOf = ({ data }: ShownAttachment) => AttachmentManager.stateOf(data);

/**
 * Shows the documents of a record, or the photos of a form: `AttachmentsStore` has those of the screen that is open, and
 * follows them. The crew fetches and opens them there. Phone and tablet each have screens of their own for that.
 */
export abstract class AttachmentsController extends Controller {
  /** Can the screen of photos take the first one, too? */
  abstract readonly takesPhotos: boolean;
  /** What shows the documents. It is masked while they are fetched, and nothing else. */
  protected abstract readonly documents: Reference;
  protected abstract readonly downloadAllButton: Reference<Button>;
  protected abstract readonly downloadIcon: string;
  protected readonly buttons = this.reference('attachmentsbutton');
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly viewer = this.reference('#imageViewer');

  /** What shows, or is about to. */
  protected list: AttachmentList | undefined;
  #leave: Release | undefined;
  #isDownloadingAll = false;

  override init(): void {
    this.control(this.buttons, 'tap', ({ record }) => this.showDocuments(record!));
    this.control(this.downloadAllButton, 'tap', () => this.onDownloadAllButtonTap());
    app.on('orderRemoved', (orderNumber) => {
      if (this.list?.orderNumber === orderNumber) this.#close();
    });
  }

  /** Shows the documents of an order, an activity or an earlier form. */
  showDocuments(record: DataRecord): Promise<void> {
    return this.#show(documentsOf(record));
  }

  /** Shows the photos of a form that the crew fills in. */
  showPhotos(subject: PhotoSubject): Promise<void> {
    return this.#show(photosOf(subject));
  }

  /** Loads the screen for this list. Gives what brings it to the front. */
  protected abstract loadScreen(list: AttachmentList): Promise<() => void>;

  /** Leads back from the screen, if it is open. */
  protected abstract closeScreen(): void;

  /** The list is another one, or has other entries. */
  protected onListChange(_list: AttachmentList): void {}

  /** To be called whenever the screen has been left. What comes now opens nothing, and nobody hears of it. */
  protected onScreenClosed(): void {
    if (!this.list) return;
    this.#leave?.();
    this.#leave = undefined;
    this.list = undefined;
    this.viewer()?.hide();
    if (this.documents()) hideMask(this.documents()!, FETCH);
    this.#showRun(false);
  }

  /** Fetches what isn't on the device, and opens what is. */
  protected async onAttachmentTap(attachment: ShownAttachment): Promise<void> {
    const { list } = this;
    const { FileName, Url } = attachment.data;
    Logger.info(`Selected attachment, file: ${FileName}, URL: ${Url}`);
    const state = stateOf(attachment);
    if (state === 'unsupported') {
      showAlert(text('ErrorHeader'), text('FileTypeError'));
      return;
    }
    if (state === 'downloaded' && isPicture(attachment)) {
      await this.#openPicture(attachment);
      return;
    }
    const documents = this.documents()!;
    showMask(documents, { work: FETCH, spinner: false, dim: false });
    const tapped = new Promise((resolve) => setTimeout(resolve, DOUBLE_TAP));
    const path = await AttachmentManager.cacheAndGetFile(attachment.data);
    if (this.list !== list) return;
    if (!path) showAlert(text('ErrorHeader'), text('DownloadCacheError'));
    else if (state === 'downloaded') await this.#openElsewhere(path, fileNameOf(attachment.data));
    // The second tap would open what the first one has fetched, or open it twice.
    await tapped;
    if (this.list === list) hideMask(documents, FETCH);
  }

  /** Fetches all that is missing, or stops that. */
  protected async onDownloadAllButtonTap(): Promise<void> {
    Logger.info('Download All / Stop Download button tap');
    if (this.#isDownloadingAll) {
      AttachmentManager.cancelQueuedDownloads();
      return;
    }
    const { list } = this;
    const attachments = getStore('AttachmentsStore').records.map(({ data }) => data);
    if (AttachmentManager.isListAllDownloaded(attachments)) {
      showAlert(text('WarningHeader'), text('AllDownloadedMsg'));
      return;
    }
    this.#showRun(true);
    const failure = RUN_FAILURES[await AttachmentManager.queueDownloads(attachments)];
    if (this.list !== list) return;
    this.#showRun(false);
    if (failure) showAlert(text('ErrorHeader'), text(failure));
  }

  async #show(list: AttachmentList): Promise<void> {
    this.onScreenClosed();
    // One that was left running goes on behind everything else.
    if (!list.subject) AttachmentManager.cancelQueuedDownloads();
    this.list = list;
    const open = await this.loadScreen(list);
    if (this.list !== list) return;
    this.#leave = list.follow(() => this.#follow(list));
    this.#follow(list);
    if (this.list === list) open();
  }

  /** The screen may still be on its way. */
  #close(): void {
    this.closeScreen();
    this.onScreenClosed();
  }

  #follow(list: AttachmentList): void {
    const shown = getStore('AttachmentsStore');
    shown.setData(list.read());
    this.viewer()?.keep(shown.records);
    this.onListChange(list);
    if (!shown.count && !list.subject) this.#close();
  }

  #showRun(isRunning: boolean): void {
    if (isRunning === this.#isDownloadingAll) return;
    this.#isDownloadingAll = isRunning;
    const documents = this.documents()!;
    if (isRunning) showMask(documents, { work: RUN, spinner: false });
    else hideMask(documents, RUN);
    const button = this.downloadAllButton()!;
    button.text = text(isRunning ? 'BtnStopDownload' : 'BtnDownloadAll');
    button.iconCls = isRunning ? 'kep-icon-banned' : this.downloadIcon;
    // The second of two taps meant the same as the first.
    appeared(button.element);
  }

  /** Shows the picture among all others of the list that are on the device. */
  async #openPicture(picture: ShownAttachment): Promise<void> {
    const { list } = this;
    const { ImageViewer } = await import('Mobile/view/ImageViewer');
    if (!list || this.list !== list) return;
    const { records } = getStore('AttachmentsStore');
    const pictures = records.filter((other) => isPicture(other) && stateOf(other) === 'downloaded');
    const { subject } = list;
    const remove = subject && (({ data }: ShownAttachment) => removePhotosOfForm(subject, [data.Url]));
    (this.viewer() ?? this.mainPane()!.add(new ImageViewer())).showViewer(pictures, picture, remove);
  }

  async #openElsewhere(path: string, name: string): Promise<void> {
    try {
      await otherApps.openFile(path, name);
    } catch (failure) {
      logFailure(`${path} was not opened`, failure);
      showAlert(text('ErrorHeader'), text('ExternalViewerError'));
    }
  }
}
