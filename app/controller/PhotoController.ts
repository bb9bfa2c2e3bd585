import { app } from 'Mobile/app';
import { getPhotos } from 'Morlan/common/attachment/attachments';
import { text } from 'Morlan/mobile/common/Localization';
import { addPhoto, followPhotos, hasRoomForPhoto, type PhotoSubject } from 'Morlan/mobile/logic/forms/photos';
import { openForm } from 'Morlan/mobile/logic/update/openForm';
import { Controller } from 'framework/application/Controller';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import { appeared } from 'framework/ui/taps';
import { camera } from 'platform/Camera';
import { logFailure } from 'platform/log';

declare module 'framework/application/Application' {
  interface Controllers {
    PhotoController: PhotoController;
  }
}

const MASK = { work: 'photo', text: '' };

/** Has the crew take and choose photos for the form that is open. */
export class PhotoController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly cameraButton = this.reference('taskUpdatePane #btntakepicture');
  protected readonly albumButton = this.reference('taskUpdatePane #btnselectphoto');
  protected readonly photosButton = this.reference('taskUpdatePane #btnattachments');

  override init(): void {
    this.control(this.cameraButton, 'tap', () => this.takePhoto(openForm.subject!));
    this.control(this.albumButton, 'tap', () => this.#add(openForm.subject!, camera.pickPicture()));
    this.control(this.photosButton, 'tap', () => {
      app.getController('AttachmentsController')!.showPhotos(openForm.subject!);
    });
    openForm.on('ready', () => this.#follow());
    followPhotos(() => this.#follow());
  }

  /** Nothing comes of it when the crew member gives up. */
  takePhoto(subject: PhotoSubject): Promise<void> {
    const labels = { title: text('TakePhoto'), torch: text('Torch'), cancel: text('Cancel') };
    return this.#add(subject, camera.takePicture(labels));
  }

  async #add(subject: PhotoSubject, taken: Promise<Blob | undefined>): Promise<void> {
    const masked = this.mainPane()!;
    showMask(masked, MASK);
    try {
      const picture = await taken;
      // A second tap on the buttons of the camera isn't meant for what lay below them.
      appeared(document.body);
      if (picture) await addPhoto(subject, picture);
    } catch (failure) {
      logFailure('A photo was not attached', failure);
      showAlert(text('ErrorHeader'), text('PhotoNotAttached'));
    } finally {
      hideMask(masked, MASK.work);
    }
  }

  #follow(): void {
    const photosButton = this.photosButton();
    if (!photosButton) return;
    const { isReady, subject } = openForm;
    const record = subject?.findRecord();
    const count = record ? getPhotos(record).length : 0;
    const hasRoom = isReady && !!record && hasRoomForPhoto(record);
    this.cameraButton()!.disabled = !hasRoom || !camera.isPresent;
    this.albumButton()!.disabled = !hasRoom;
    const { takesPhotos } = app.getController('AttachmentsController')!;
    // Where the screen of photos can't take the first one, there is nothing to open.
    photosButton.badgeText = takesPhotos ? count : String(count);
    photosButton.disabled = !isReady || !(takesPhotos || count);
  }
}
