import './CameraView.css';

/** What stands on the view, in the user's language. */
export interface CameraLabels {
  title: string;
  torch: string;
  cancel: string;
}

/** How many pixels are asked for: no more than codes need, or as many as cameras have. */
const SIZES = {
  code: { width: { ideal: 1920 }, height: { ideal: 1080 } },
  photo: { width: { ideal: 4096 }, height: { ideal: 3072 } },
};

/** How long, in milliseconds, a finger can still mean the button that has opened the view. */
const SURPRISE = 400;

/** Covers the screen with what the camera on the back of the device sees, to read a code or to take a photo. */
export class CameraView {
  readonly picture = document.createElement('video');
  /** Fulfilled when the user gives up. */
  readonly left: Promise<undefined>;
  /** Fulfilled when the user takes the photo. From then on the picture stands still. */
  readonly shot: Promise<void>;
  readonly #purpose: keyof typeof SIZES;
  readonly #shutter: HTMLButtonElement;
  readonly #dialog = document.createElement('dialog');
  readonly #torch: HTMLButtonElement;
  #stream: MediaStream | undefined;

  constructor(purpose: keyof typeof SIZES, { title, torch, cancel }: CameraLabels) {
    this.#purpose = purpose;
    const dialog = this.#dialog;
    const { picture } = this;
    picture.muted = true;
    picture.playsInline = true;
    dialog.className = `camera-view for-${purpose}`;
    dialog.ariaLabel = title;
    const aim = document.createElement('p');
    aim.textContent = title;
    const buttons = document.createElement('div');
    const cancelButton = addButton(buttons, cancel);
    this.#torch = addButton(buttons, torch);
    this.#torch.hidden = true;
    this.#torch.addEventListener('click', () => this.#switchTorch());
    this.#shutter = addButton(buttons, title);
    this.#shutter.hidden = purpose !== 'photo';
    this.#shutter.disabled = true;
    this.shot = new Promise((resolve) => {
      this.#shutter.addEventListener('click', () => {
        picture.pause();
        resolve();
      });
    });
    const openedAt = performance.now();
    const guard = (tap: PointerEvent) => {
      // Safari 18.0 doesn't say what has clicked.
      if ((tap.pointerType ?? 'touch') === 'touch' && tap.timeStamp < openedAt + SURPRISE) tap.stopPropagation();
    };
    dialog.addEventListener('click', guard, { capture: true });
    this.left = new Promise((resolve) => {
      const leave = () => resolve(undefined);
      cancelButton.addEventListener('click', leave);
      dialog.addEventListener('cancel', leave);
    });
    dialog.append(picture, aim, buttons);
    document.body.append(dialog);
    dialog.showModal();
  }

  get isOpen(): boolean {
    return this.#dialog.isConnected;
  }

  /** Fulfilled when there is a picture. */
  async start(): Promise<void> {
    const video = { facingMode: 'environment', ...SIZES[this.#purpose] };
    this.#stream = await navigator.mediaDevices.getUserMedia({ video }).catch((failure: DOMException) => {
      throw failure.name === 'NotFoundError' ? new Error('Video capture device not found') : failure;
    });
    // The user may have left while the browser still asked for permission.
    if (!this.isOpen) {
      this.close();
      return;
    }
    this.picture.srcObject = this.#stream;
    await this.picture.play();
    this.#shutter.disabled = false;
    this.#shutter.focus();
    this.#torch.hidden = !this.#camera?.getCapabilities?.().torch;
  }

  get #camera(): MediaStreamTrack | undefined {
    return this.#stream?.getVideoTracks()[0];
  }

  async #switchTorch(): Promise<void> {
    const isOn = this.#torch.ariaPressed !== 'true';
    await this.#camera?.applyConstraints({ advanced: [{ torch: isOn }] });
    this.#torch.ariaPressed = String(isOn);
  }

  close(): void {
    for (const track of this.#stream?.getTracks() ?? []) track.stop();
    this.#dialog.remove();
  }
}

declare global {
  interface MediaTrackCapabilities {
    torch?: boolean;
  }
  interface MediaTrackConstraintSet {
    torch?: boolean;
  }
}

function addButton(row: Element, text: string): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = text;
  row.append(button);
  return button;
}
