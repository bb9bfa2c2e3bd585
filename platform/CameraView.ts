import './CameraView.css';

/** What stands on the view, in the user's language. */
export interface CameraLabels {
  title: string;
  torch: string;
  cancel: string;
}

const CAMERA: MediaStreamConstraints = {
  video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
};

/** Covers the screen with what the camera on the back of the device sees. */
export class CameraView {
  readonly picture = document.createElement('video');
  /** Fulfilled when the user gives up. */
  readonly left: Promise<undefined>;
  readonly #dialog = document.createElement('dialog');
  readonly #torch: HTMLButtonElement;
  #stream: MediaStream | undefined;

  constructor({ title, torch, cancel }: CameraLabels) {
    const dialog = this.#dialog;
    const { picture } = this;
    picture.muted = true;
    picture.playsInline = true;
    dialog.className = 'camera-view';
    dialog.ariaLabel = title;
    const aim = document.createElement('p');
    aim.textContent = title;
    const buttons = document.createElement('div');
    const cancelButton = addButton(buttons, cancel);
    this.#torch = addButton(buttons, torch);
    this.#torch.hidden = true;
    this.#torch.addEventListener('click', () => this.#switchTorch());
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
    this.#stream = await navigator.mediaDevices.getUserMedia(CAMERA).catch((failure: DOMException) => {
      throw failure.name === 'NotFoundError' ? new Error('Video capture device not found') : failure;
    });
    // The user may have left while the browser still asked for permission.
    if (!this.isOpen) {
      this.close();
      return;
    }
    this.picture.srcObject = this.#stream;
    await this.picture.play();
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
