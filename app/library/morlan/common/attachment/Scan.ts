import { files } from 'platform/Files';
import type { Answer } from './scanPainter';

/** Has the crew opened what is shown there? Otherwise it is one picture among others. */
export type IsOpen = () => boolean;

/** A scan that is shown somewhere, or about to be. Browsers show no TIFF, so it is drawn, once for all who show it. */
export class Scan {
  /** By their paths. */
  static readonly #all = new Map<string, Scan>();
  /** The one that is being drawn. Two at once would take twice the memory. */
  static #current: Scan | undefined;

  readonly #path: string;
  readonly #places = new Set<IsOpen>();
  readonly #picture: Promise<string>;
  #resolve!: (address: string) => void;
  #reject!: (failure: unknown) => void;
  #isDone = false;
  #address = '';
  #painter: Worker | undefined;

  /** Gives the address of the picture. It holds until the signal comes, after which nothing comes any more. */
  static show(path: string, signal: AbortSignal, isOpen: IsOpen): Promise<string> {
    const scan = Scan.#all.get(path) ?? new Scan(path);
    scan.#places.add(isOpen);
    signal.addEventListener('abort', () => {
      scan.#places.delete(isOpen);
      if (!scan.#places.size) scan.#end();
    });
    Scan.drawNext();
    return scan.#picture;
  }

  /** One that the crew has opened doesn't wait for the others. To be called when that is another one. */
  static drawNext(): void {
    const current = Scan.#current;
    const waiting = [...Scan.#all.values()].filter((scan) => !scan.#isDone && scan !== current);
    const opened = waiting.find((scan) => scan.#isOpen);
    if (current && (current.#isOpen || !opened)) return;
    if (current) current.#stop();
    const next = opened ?? waiting[0];
    if (next) next.#draw();
  }

  private constructor(path: string) {
    this.#path = path;
    this.#picture = new Promise((resolve, reject) => {
      this.#resolve = resolve;
      this.#reject = reject;
    });
    Scan.#all.set(path, this);
  }

  get #isOpen(): boolean {
    return [...this.#places].some((isOpen) => isOpen());
  }

  #draw(): void {
    Scan.#current = this;
    const painter = new Worker(new URL('./scanPainter.ts', import.meta.url), { type: 'module' });
    this.#painter = painter;
    painter.onmessage = ({ data }: MessageEvent<Answer>) => this.#finish(data);
    painter.onerror = ({ message }) => this.#finish({ failure: `The painter of scans has failed: ${message}` });
    files.readBytes(this.#path).then(
      ({ buffer }) => painter.postMessage(buffer, [buffer]),
      (failure) => this.#finish({ failure: String(failure) }),
    );
  }

  #finish({ picture, failure }: Answer): void {
    if (picture) this.#address = URL.createObjectURL(picture);
    if (picture) this.#resolve(this.#address);
    else this.#reject(new Error(failure));
    this.#isDone = true;
    this.#stop();
    Scan.drawNext();
  }

  /** The memory that it took goes with the painter. */
  #stop(): void {
    if (Scan.#current !== this) return;
    this.#painter!.terminate();
    Scan.#current = undefined;
  }

  #end(): void {
    Scan.#all.delete(this.#path);
    URL.revokeObjectURL(this.#address);
    this.#stop();
    Scan.drawNext();
  }
}
