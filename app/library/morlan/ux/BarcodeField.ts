/*
 * Fills a text field with a code read by the device's camera. A tap on the icon, wired up in the
 * base class, settles the form and then starts the capture, which masks the main pane until the
 * scanner answers. The code is entered only if the field still waits for it; a failure ends in an
 * alert.
 */
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import { find } from 'framework/ui/registry';
import type { TextFieldConfig } from 'framework/ui/TextField';
import { vanished } from 'framework/ui/taps';
import { type Scan, scanner } from 'platform/Scanner';
import { CapturedField } from './CapturedField';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    barcode: typeof BarcodeField;
  }
}

/** What scanners say on a device without a camera. */
const NO_CAMERA = ['Class not registered', 'Video capture device not found'];

const MASK = { work: 'scan barcode', text: '' };

/** A text that is typed, or scanned by the camera. */
export class BarcodeField extends CapturedField {
  static override readonly xtype: string = 'barcode';

  constructor(config: TextFieldConfig = {}) {
    super(config, 'kep-icon-barcode', text('ScanBarcode'));
    this.addCls('m-barcode-field');
  }

  protected override async capture(): Promise<void> {
    if (!scanner) {
      Logger.error('Could not resolve barcode scanner');
      return;
    }
    const masked = find('#mainpane') ?? 'screen';
    // Taken before the scan starts: if the field is destroyed or silently given another value
    // meanwhile, as when the form shows another record, the late code is dropped.
    const isWaiting = this.wait();
    showMask(masked, MASK);
    try {
      const labels = { title: text('ScanBarcode'), torch: text('Torch'), cancel: text('Cancel') };
      const scan = await scanner.scan(labels);
      hideMask(masked, MASK.work);
      this.#take(scan, isWaiting());
    } catch (failure) {
      // The mask has to go on failure too, or it would stay over the pane behind the alert.
      hideMask(masked, MASK.work);
      tellFailure(failure as Error);
    }
  }

  #take({ text: code, format, cancelled }: Scan, isWaiting: boolean): void {
    if (cancelled) {
      // A second tap on the scanner's button isn't meant for what lies here.
      vanished(this.element);
      Logger.verbose('Barcode scan cancelled');
      return;
    }
    Logger.verbose(`Barcode scanned: format: ${format} contents: ${code}`);
    if (!isWaiting) return;
    this.focus();
    this.value = code;
    this.settle();
  }
}

function tellFailure(failure: Error): void {
  // The whole message must match, apart from outer blanks: " Class not registered " counts as no
  // camera, while a longer sentence containing it is logged as an error.
  const hasNoCamera = NO_CAMERA.includes(failure.message.trim());
  if (hasNoCamera) Logger.verbose(`Could not scan barcode because a camera was not detected ${failure}`);
  else Logger.error(`Scanning barcode failed ${failure}`);
  showAlert(text('ErrorHeader'), text(hasNoCamera ? 'NoCameraAvailable' : 'CannotReadBarcode'));
}
