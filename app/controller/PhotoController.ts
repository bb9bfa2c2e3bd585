/*
 * Attaches photos from the camera or the album to the form that is open, in either of two places
 * with the same three buttons. A tap hands the session's subject and a promised picture to #add,
 * which masks the main pane, waits and stores the picture. #follow brings the buttons of a place
 * in line with its session and the photos its record has.
 */
import { app } from 'Mobile/app';
import { getPhotos } from 'Morlan/common/attachment/attachments';
import { text } from 'Morlan/mobile/common/Localization';
import { addPhoto, followPhotos, hasRoomForPhoto, type PhotoSubject } from 'Morlan/mobile/logic/forms/photos';
import { openRequest } from 'Morlan/mobile/logic/host/requests';
import { openForm } from 'Morlan/mobile/logic/update/openForm';
import { Controller, type Reference } from 'framework/application/Controller';
import type { Button } from 'framework/ui/Button';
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

/** A pane for forms with the buttons for photos. */
interface Place {
  /** The form that is open there. */
  readonly session: typeof openForm | typeof openRequest;
  readonly cameraButton: Reference<Button>;
  readonly albumButton: Reference<Button>;
  readonly photosButton: Reference<Button>;
}

/** Has the crew take and choose photos for the form that is open. */
export class PhotoController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  readonly #places: readonly Place[] = [
    {
      session: openForm,
      cameraButton: this.reference('taskUpdatePane #btntakepicture'),
      albumButton: this.reference('taskUpdatePane #btnselectphoto'),
      photosButton: this.reference('taskUpdatePane #btnattachments'),
    },
    {
      session: openRequest,
      cameraButton: this.reference('#hostrequestcontainer #btntakepicture'),
      albumButton: this.reference('#hostrequestcontainer #btnselectphoto'),
      photosButton: this.reference('#hostrequestcontainer #btnattachments'),
    },
  ];

  override init(): void {
    for (const place of this.#places) {
      const { session, cameraButton, albumButton, photosButton } = place;
      // The subject is read at the tap and not in init, because the session's form changes while
      // this controller stays.
      this.control(cameraButton, 'tap', () => this.takePhoto(session.subject!));
      this.control(albumButton, 'tap', () => this.#add(session.subject!, camera.pickPicture()));
      this.control(photosButton, 'tap', () => {
        app.getController('AttachmentsController')!.showPhotos(session.subject!);
      });
      session.on('ready', () => this.#follow(place));
      followPhotos(() => this.#follow(place));
    }
  }

  /** Nothing comes of it when the crew member gives up, or when the order leaves the device. */
  async takePhoto(subject: PhotoSubject): Promise<void> {
    const labels = { title: text('TakePhoto'), torch: text('Torch'), cancel: text('Cancel') };
    // Ties the camera to the order: if the order is removed while a picture is being taken, the
    // signal aborts the taking. Removal of other orders is ignored.
    const end = new AbortController();
    const release = app.on('orderRemoved', (orderNumber) => {
      if (orderNumber === subject.owner.data.OrderNumber) end.abort();
    });
    await this.#add(subject, camera.takePicture(labels, end.signal));
    // Reached after a failure too, since #add catches what the camera or the storing throws.
    // Without it, each photo would leave a listener behind.
    release();
  }

  async #add(subject: PhotoSubject, taken: Promise<Blob | undefined>): Promise<void> {
    // Kept in a variable so that the mask is taken from the same pane it was put on, however long
    // the picture takes.
    const masked = this.mainPane()!;
    showMask(masked, MASK);
    try {
      const picture = await taken;
      // A second tap on the buttons of the camera isn't meant for what lay below them.
      appeared(document.body);
      // No picture means that nothing was taken or chosen, which is no failure and shows no alert.
      if (picture) await addPhoto(subject, picture);
    } catch (failure) {
      logFailure('A photo was not attached', failure);
      showAlert(text('ErrorHeader'), text('PhotoNotAttached'));
    } finally {
      hideMask(masked, MASK.work);
    }
  }

  #follow({ session, ...buttons }: Place): void {
    const photosButton = buttons.photosButton();
    // The pane with these buttons may not exist yet. The photos button stands for all three, so
    // the other two are taken for granted below.
    if (!photosButton) return;
    const { isReady, subject } = session;
    const record = subject?.findRecord();
    const count = record ? getPhotos(record).length : 0;
    // Without a record there is no room, so both ways of adding a photo are off. The camera button
    // also needs a camera, while the album does without one.
    const hasRoom = isReady && !!record && hasRoomForPhoto(record);
    buttons.cameraButton()!.disabled = !hasRoom || !camera.isPresent;
    buttons.albumButton()!.disabled = !hasRoom;
    const { takesPhotos } = app.getController('AttachmentsController')!;
    // Where the screen of photos can't take the first one, there is nothing to open.
    photosButton.badgeText = takesPhotos ? count : String(count);
    // With no photos and takesPhotos off, the badge reads '0' and the button is disabled. One
    // photo makes it '1' and enables the button once the session is ready.
    photosButton.disabled = !isReady || !(takesPhotos || count);
  }
}
