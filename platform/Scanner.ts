import { type CameraLabels, CameraView } from './CameraView';
import { facility } from './facility';

/** What a code says. */
export interface Scan {
  text: string;
  /** The symbology: "code_128", "qr_code". */
  format: string;
  /** The user has left the scanner without a code. */
  cancelled: boolean;
}

export interface ScannerFacility {
  /**
   * Shows what the camera sees, with a button for its lamp where it has one, until there is a code in it or the user
   * gives up. Without a camera it is rejected with the message "Video capture device not found".
   */
  scan(labels: CameraLabels): Promise<Scan>;
}

/** How long, in milliseconds, to wait between two looks at what the camera sees. */
const PAUSE = 80;

interface Code {
  rawValue: string;
  format: string;
}

interface Reader {
  detect(picture: HTMLVideoElement): Promise<Code[]>;
}

declare global {
  var BarcodeDetector: { new (): Reader; getSupportedFormats(): Promise<string[]> } | undefined;
}

/** The browser's own reader, or one that loads when it is first needed. Some browsers have one that reads nothing. */
async function createReader(): Promise<Reader> {
  const Own = globalThis.BarcodeDetector;
  if (Own && (await Own.getSupportedFormats()).length) return new Own();
  const [{ BarcodeDetector, prepareZXingModule }, { default: engine }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ]);
  // Unless told otherwise, it takes its engine from a server on the internet.
  prepareZXingModule({ overrides: { locateFile: () => engine } });
  return new BarcodeDetector();
}

class BrowserScanner implements ScannerFacility {
  #reader: Reader | undefined;

  async scan(labels: CameraLabels): Promise<Scan> {
    const view = new CameraView('code', labels);
    try {
      const code = await Promise.race([this.#read(view), view.left]);
      return { text: code?.rawValue ?? '', format: code?.format ?? '', cancelled: !code };
    } finally {
      view.close();
    }
  }

  async #read(view: CameraView): Promise<Code | undefined> {
    await view.start();
    this.#reader ??= await createReader();
    while (view.isOpen) {
      const [code] = await this.#reader.detect(view.picture);
      if (code) return code;
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
    }
    return undefined;
  }
}

/** Missing on a site that isn't secure: browsers give it no camera. */
export const scanner = facility('Scanner', navigator.mediaDevices && new BrowserScanner());
