import { device } from 'platform/Device';
import { type LogLevel, setLogSink } from 'platform/log';
import { appendToLog, readLog } from './logFile';
import { maskSecrets } from './maskSecrets';

const CHANNEL = { VERBOSE: 'log', INFO: 'info', DEPRECATE: 'log', WARN: 'warn', ERROR: 'error' } as const;

/** Lines go to the file together, this many milliseconds after the first of them. */
const BATCH_DELAY = 1000;

/** So many lines wait for a file that can't be written. */
const MOST_WAITING = 5000;

/** Local storage keeps lines under this and a number that grows from run to run. */
const KEPT = 'log-';

/** Puts every line of the client in the log on the device, also those from before the device is ready. */
class DeviceLog {
  /** What the file doesn't have yet. */
  #lines: string[] = [];
  /** So many of these lines are in local storage as well, under these keys. */
  #kept = 0;
  #keys: string[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #writing = Promise.resolve();
  #next: Promise<void> | undefined;

  start(): void {
    setLogSink((level, message) => this.#take(level, message));
    this.#writing = new Promise<void>((resolve) => device.onReady(resolve)).then(() => this.#recover());
    device.onHide(() => this.#secure());
  }

  /** Comes when all lines so far are in the file, or can't be written. */
  flush(): Promise<void> {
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
    if (level === 'ERROR') this.#secure();
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      void this.flush();
    }, BATCH_DELAY);
  }

  /** The client may end at any moment now. Local storage has the lines before the next statement runs. */
  #secure(): void {
    this.#keep();
    void this.flush();
  }

  #keep(): void {
    if (this.#kept === this.#lines.length) return;
    const last = 
  }
}

export const LogWriter = new DeviceLog();
