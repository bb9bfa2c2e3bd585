import { device } from 'platform/Device';
import { type LogLevel, setLogSink } from 'platform/log';
import { LogFile } from './LogFile';
import { maskSecrets } from './maskSecrets';

const CHANNEL = { VERBOSE: 'log', INFO: 'info', DEPRECATE: 'log', WARN: 'warn', ERROR: 'error' } as const;

/** Lines go to the file together, this many milliseconds after the first of them. */
const BATCH_DELAY = 1000;

/** While the file can't be written, so many of the newest lines wait for it. */
const MOST_WAITING = 1000;

/** Local storage keeps lines under this and a number that grows from run to run. */
const KEPT = 'LogWriter-';

/** Puts every line of the client in the log on the device, those from before the device is ready too. */
class DeviceLog {
  readonly #file = new LogFile();

  /** What isn't in the file yet. Local storage has the first `#kept` of them, under `#keys`. */
  readonly #lines: string[] = [];
  #kept = 0;
  #keys: string[] = [];
  #nextKey = Date.now() * 1000;

  #isBatchDue = false;
  #writing = Promise.resolve();
  #next: Promise<void> | undefined;

  start(): void {
    setLogSink((level, message) => this.#take(level, message));
    this.#writing = new Promise<void>((resolve) => device.onReady(resolve)).then(() => this.#recover());
    device.onHide(() => this.#secure());
  }

  /** All that is on the device, up to the last line. */
  async read(): Promise<string> {
    await this.#flush();
    return this.#file.read();
  }

  /** Done when the file has all lines so far, or can't be written. */
  #flush(): Promise<void> {
    this.#next ??= this.#writing.then(() => {
      this.#next = undefined;
      this.#writing = this.#write();
      return this.#writing;
    });
    return this.#next;
  }

  #take(level: LogLevel, message: string): void {
    const line = maskSecrets(`${level} ${message}`);
    console[CHANNEL[level]](line);
    this.#lines.push(`${new Date().toISOString()} ${line}\n`);
    if (level === 'ERROR' || document.hidden) this.#secure();
    else this.#writeSoon();
  }

  #writeSoon(): void {
    if (this.#isBatchDue) return;
    this.#isBatchDue = true;
    setTimeout(() => {
      this.#isBatchDue = false;
      void this.#flush();
    }, BATCH_DELAY);
  }

  /** The client may end at any moment: local storage takes the lines at once, the file as soon as it can. */
  #secure(): void {
    this.#keep();
    void this.#flush();
  }

  #keep(): void {
    if (this.#kept === this.#lines.length) return;
    const key = `${KEPT}${this.#nextKey++}`;
    try {
      localStorage.setItem(key, this.#lines.slice(this.#kept).join(''));
    } catch {
      return; // It is full. The file may still have room.
    }
    this.#keys.push(key);
    this.#kept = this.#lines.length;
  }

  async #write(): Promise<void> {
    const count = this.#lines.length;
    if (!count) return;
    try {
      await this.#file.append(this.#lines.join(''));
      this.#drop(count);
    } catch {
      // A line about it would fail as well, and a pause keeps a failing file system from being asked all the time.
      this.#drop(count - MOST_WAITING);
      await new Promise((resolve) => setTimeout(resolve, BATCH_DELAY));
      this.#writeSoon();
    }
  }

  /** The first lines need not wait any longer. */
  #drop(count: number): void {
    if (count <= 0) return;
    const keys = this.#keys;
    const wereMoreKept = this.#kept > count;
    this.#lines.splice(0, count);
    this.#keys = [];
    this.#kept = 0;
    if (wereMoreKept) this.#keep();
    for (const key of keys) localStorage.removeItem(key);
  }

  /** Lines that earlier runs left in local storage come first. */
  async #recover(): Promise<void> {
    const keys = Object.keys(localStorage).filter((key) => key.startsWith(KEPT) && !this.#keys.includes(key));
    if (!keys.length) return;
    const texts = keys.sort().map((key) => localStorage.getItem(key)!);
    const written = await this.#file.read(2).catch(() => '');
    this.#lines.unshift(...texts.map((text) => missingIn(written, text)));
    this.#keys.unshift(...keys);
    this.#kept += keys.length;
    this.#writeSoon();
  }
}

/** The part of the text that the log doesn't have: the run may have ended while it was being written. */
function missingIn(log: string, text: string): string {
  const firstLine = text.slice(0, text.indexOf('\n') + 1);
  const start = log.indexOf(firstLine);
  return start < 0 ? text : text.slice(log.length - start);
}

export const LogWriter = new DeviceLog();
