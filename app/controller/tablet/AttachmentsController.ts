/*
 * Runs the tablet's attachment list on top of the shared controller, supplying it with component
 * references and with the steps that open and close the screen. loadScreen imports the view's code
 * on demand, adds the screen if there is none yet, and hands back a function that does the actual
 * opening. closeScreen only asks the navigation for it; the clean-up hangs on the app's
 * activeScreenClosed event.
 */
import { app } from 'Mobile/app';
import { AttachmentsController as Shared } from 'Mobile/controller/AttachmentsController';
import type { AttachmentList } from 'Mobile/controller/attachmentLists';
import type {} from 'Mobile/view/tablet/AttachmentsContainer';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { getOpValue } from 'Morlan/mobile/common/config/access';
import { filledText } from 'Morlan/mobile/common/Localization';

/** On a tablet one screen lists documents as well as photos. */
export class AttachmentsController extends Shared {
  readonly takesPhotos = false;
  protected readonly documents = this.reference('#attachmentslist');
  protected readonly downloadAllButton = this.reference('#btndownloadall');
  protected readonly downloadIcon = 'kep-icon-download-all';
  protected readonly contentContainer = this.reference('#contentcontainer');
  protected readonly screen = this.reference('#attachmentscontainer');
  protected readonly toolbar = this.reference('#attachmentlisttoolbar');

  override init(): void {
    super.init();
    this.control(this.documents, 'itemtap', (_list, _index, _row, attachment) => this.onAttachmentTap(attachment));
    app.on('activeScreenClosed', (screens) => {
      // The event lists whichever screens closed, so those of other controllers are ignored.
      if (screens.includes(this.screen()!)) this.onScreenClosed();
    });
  }

  protected async loadScreen({ orderNumber, activityNumber, subject }: AttachmentList): Promise<() => void> {
    const { AttachmentsContainer } = await import('Mobile/view/tablet/AttachmentsContainer');
    const screen = this.screen() ?? this.contentContainer()!.add(new AttachmentsContainer());
    return () => {
      this.toolbar()!.hidden = !!subject;
      this.documents()!.scrollToTop();
      app.fire('openScreen', screen, orderNumber, activityNumber);
      // A subject gives its form's configured title, or else the bare form name. Without a
      // subject, activity 20 of order 1000 is titled with 20, and the order alone with 1000.
      const formTitle = subject && (getOpValue(subject.formName)?.title ?? subject.formName);
      const title = filledText('AttachmentsTitle', formTitle ?? activityNumber ?? orderNumber);
      app.getController('ScreenNavigationController')!.setTitle(screen, title);
    };
  }

  protected closeScreen(): void {
    app.getController('ScreenNavigationController')!.closeScreen(this.screen());
  }

  /** A run ends with the screen. */
  protected override onScreenClosed(): void {
    super.onScreenClosed();
    AttachmentManager.cancelQueuedDownloads();
  }

  /** A run scrolls to each document that it fetches. */
  protected override async onDownloadAllButtonTap(): Promise<void> {
    await super.onDownloadAllButtonTap();
    // Waits for the shared handler; if that rejects, the list stays where it is.
    this.documents()!.scrollToTop();
  }
}
