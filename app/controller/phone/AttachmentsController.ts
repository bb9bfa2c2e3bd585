/*
 * Shows attachments in one of two sliding panels and passes taps on to the work behind them.
 * Whether the list has a subject decides which: with one it is the photo panel, with its camera
 * cell and a mode for choosing photos, without one the document panel. A panel is made when it is
 * first needed and then reused, so each opening gives it the current order line, and code that may
 * run earlier allows for its absence.
 */
import { app } from 'Mobile/app';
import { AttachmentsController as Shared } from 'Mobile/controller/AttachmentsController';
import type { AttachmentList } from 'Mobile/controller/attachmentLists';
import { getStore } from 'Mobile/store/getStore';
import type { AttachmentCell } from 'Mobile/view/phone/attachments/AttachmentCell';
import type {} from 'Mobile/view/phone/attachments/AttachmentsPanel';
import type {} from 'Mobile/view/phone/attachments/AttachmentsUploadPanel';
import { text } from 'Morlan/mobile/common/Localization';
import { hasRoomForPhoto, removePhotosOfForm } from 'Morlan/mobile/logic/forms/photos';
import { appeared } from 'framework/ui/taps';
import { camera } from 'platform/Camera';

/** On a phone, documents and photos each have a grid that slides up over the screen. */
export class AttachmentsController extends Shared {
  readonly takesPhotos = true;
  protected readonly documents = this.reference('#attachmentsGrid');
  protected readonly downloadAllButton = this.reference('#attachmentsDownloadAll');
  protected readonly downloadIcon = 'kep-icon-glyphicons-182-download-alt';
  protected readonly panel = this.reference('#attachmentsPanel');
  protected readonly title = this.reference('#attachmentsTitle');
  protected readonly photoPanel = this.reference('#attachmentsUploadPanel');
  protected readonly slideDownButton = this.reference('#attachmentSlideDown');
  protected readonly cell = this.reference('attachmentcell');
  protected readonly cameraCell = this.reference('#cameraCell');
  protected readonly modeButton = this.reference('#attachmentMode');
  protected readonly removeButton = this.reference('#uploadAttachmentsRemove');
  protected readonly formPane = this.reference('taskUpdatePane');

  override init(): void {
    super.init();
    // Both panels report their closing by being hidden, so closeScreen only has to hide them and
    // the rest follows from here.
    for (const panel of [this.panel, this.photoPanel]) this.control(panel, 'hide', () => this.onScreenClosed());
    this.control(this.slideDownButton, 'tap', () => this.closeScreen());
    this.control(this.cell, 'tap', (cell) => this.onCellTap(cell));
    this.control(this.cameraCell, 'tap', () => app.getController('PhotoController')!.takePhoto(this.list!.subject!));
    this.control(this.modeButton, 'tap', () => this.onAttachmentsMode());
    this.control(this.removeButton, 'tap', () => this.onUploadAttachmentsRemove());
    this.control(this.formPane, 'deactivate', () => this.photoPanel()?.hide());
  }

  protected async loadScreen({ subject, orderNumber }: AttachmentList): Promise<() => void> {
    const Panel = subject
      ? (await import('Mobile/view/phone/attachments/AttachmentsUploadPanel')).AttachmentsUploadPanel
      : (await import('Mobile/view/phone/attachments/AttachmentsPanel')).AttachmentsPanel;
    // Looked up after the import has been awaited, so that a panel added in the meantime is reused
    // and not made twice.
    const present = subject ? this.photoPanel() : this.panel();
    const panel = present ?? this.mainPane()!.add(new Panel());
    panel.down('#orderLine')!.record = getStore('TaskDetailStore').getById(orderNumber);
    // The panel stays as it is until the caller runs this.
    return () => panel.show();
  }

  protected closeScreen(): void {
    this.panel()?.hide();
    this.photoPanel()?.hide();
  }

  protected override onListChange({ subject }: AttachmentList): void {
    if (subject) {
      const record = subject.findRecord();
      // A photo needs a camera, a record of the form and room on it; the record is tested first
      // because hasRoomForPhoto is called with it.
      this.cameraCell()!.disabled = !camera.isPresent || !record || !hasRoomForPhoto(record);
    } else {
      this.title()!.title = `${text('PhoneAttachmentsTitle')} (${getStore('AttachmentsStore').count})`;
    }
  }

  protected onCellTap(cell: AttachmentCell): unknown {
    const photoPanel = this.photoPanel();
    // In choosing mode a tap goes to the selection, otherwise to the attachment itself. Documents
    // can be tapped before any photo panel exists, hence the optional access.
    return photoPanel?.isChoosing ? photoPanel.choose(cell) : this.onAttachmentTap(cell.attachment);
  }

  protected onAttachmentsMode(): void {
    const photoPanel = this.photoPanel()!;
    photoPanel.isChoosing = !photoPanel.isChoosing;
    // The second of two taps meant the same as the first.
    appeared(this.modeButton()!.element);
  }

  protected onUploadAttachmentsRemove(): Promise<void> {
    // The photos to remove are named by their Url, not by cell or record.
    const places = this.photoPanel()!.chosen.map(({ attachment }) => attachment.data.Url);
    return removePhotosOfForm(this.list!.subject!, places);
  }
}
