import { type CameraLabels, CameraView } from './CameraView';
import { facility } from './facility';

export interface CameraFacility {
  /** Has the device a camera? The album can be used without one. */
  readonly isPresent: boolean;
  /**
   * Takes a photo: a JPEG, or nothing when the user gives up or the signal ends it. Rejected when the camera can't be
   * used.
   */
  takePicture(labels: CameraLabels, signal?: AbortSignal): Promise<Blob | undefined>;
  /** The same with a picture that the user chooses from those on the device. To be called on a tap. */
  pickPicture(): Promise<Blob | undefined>;
}

const JPEG = 'image/jpeg';

/** From 0 to 1. More costs memory and time, and shows no more of a meter. */
const QUALITY = 0.49;

class BrowserCamera implements CameraFacility {
  #isPresent = false;

  constructor() {
    // A site that isn't secure has no devices.
    const devices: MediaDevices | undefined = navigator.mediaDevices;
    const look = async () => {
      const present = await devices!.enumerateDevices();
      this.#isPresent = present.some(({ kind }) => kind === 'videoinput');
    };
    if (devices) look();
    devices?.addEventListener('devicechange', look);
  }

  get isPresent(): boolean {
    return this.#isPresent;
  }

  async takePicture(labels: CameraLabels, signal?: AbortSignal): Promise<Blob | undefined> {
    const view = new CameraView('photo', labels);
    const ended = new Promise<undefined>((resolve) => signal?.addEventListener('abort', () => resolve(undefined)));
    try {
      return await Promise.race([shoot(view), view.left, ended]);
    } finally {
      view.close();
    }
  }

  async pickPicture(): Promise<Blob | undefined> {
    const file = await chooseFile();
    if (!file) return undefined;
    if (file.type === JPEG) {
      await load(file);
      return file;
    }
    const picture = await createImageBitmap(file);
    try {
      return await toJpeg(picture, picture.width, picture.height);
    } finally {
      // By itself it would take up its memory, often more than 100 MB, for some time.
      picture.close();
    }
  }
}

async function shoot(view: CameraView): Promise<Blob> {
  await view.start();
  await view.shot;
  return toJpeg(view.picture, view.picture.videoWidth, view.picture.videoHeight);
}

function chooseFile(): Promise<File | undefined> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*', hidden: true });
  const chosen = new Promise<File | undefined>((resolve) => {
    input.addEventListener('change', () => resolve(input.files![0]));
    input.addEventListener('cancel', () => resolve(undefined));
    // Some browsers forget an input that is on no page.
    document.body.append(input);
    // Too long after a tap this fails, where a click would do nothing.
    input.showPicker();
  });
  return chosen.finally(() => input.remove());
}

/** Rejected when an image shows nothing of the file. A photo whose end is cut off is good enough. */
async function load(file: File): Promise<void> {
  const address = URL.createObjectURL(file);
  try {
    await new Promise((resolve, reject) => {
      const image = new Image();
      image.onload = resolve;
      image.onerror = () => reject(new Error(`${file.name} is no picture`));
      image.src = address;
    });
  } finally {
    URL.revokeObjectURL(address);
  }
}

async function toJpeg(picture: CanvasImageSource, width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext('2d')!;
  // A JPEG has no transparency, which would be black.
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, width, height);
  pen.drawImage(picture, 0, 0);
  return canvas.convertToBlob({ type: JPEG, quality: QUALITY });
}

export const camera = facility('Camera', new BrowserCamera());
