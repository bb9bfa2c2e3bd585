import { device } from 'platform/Device';
import { describeFailure, type LogLevel, logFailure, setLogSink } from 'platform/log';
import { LogFile } from './LogFile';
import { maskSecrets } from './maskSecrets';

const CHANNEL = { VERBOSE: 'log', INFO: 'info', DEPRECATE: 'log', WARN: 'warn', ERROR: 'error' } as const;

/** The log levels of what a library, for example, writes to the console directly. */
const LEVELS = [
  ['debug', 'VERBOSE'],
  ['log', 'VERBOSE'],
  ['info', 'INFO'],
  ['warn', 'WARN'],
  ['error', 'ERROR'],
] as const;

/** The console as it was before the log writer took its place. */
const output = { ...console };

/** Lines go to the file together, this many milliseconds after the first of them. */
const BATCH_DELAY = 1000;

/**
 * While the file can't be written, the newest lines wait for it, up to this length in all. Local storage, which has to
 * serve the whole client, never holds more.
 */
const MOST_WAITING = 200_000;

/** Local storage keeps lines under this and a number that grows from run to run. */
const KEPT = 'LogWriter-';

interface Copy {
  key: string;
  length: number;
}

/** Puts every line of the client in the log on the device, those from before the device is ready too. */
export const LogWriter = new (class LogWriter {
  readonly #file = new LogFile();

  /** What isn't in the file yet. The first `#kept` of them went to local storage as well. */
  readonly #lines: string[] = [];
  #kept = 0;

  /** What local storage holds, the oldest first. */
  readonly #copies: Copy[] = [];
  #nextKey = Date.now() * 1000;

  #isBatchDue = false;
  #writing = Promise.resolve();
  #next: Promise<void> | undefined;

  start(): void {
    setLogSink((level, message) => this.#take(level, message));
    for (const [channel, level] of LEVELS) {
      console[channel] = (...values) => this.#take(level, values.map(textOf).join(' '));
    }
    this.#writing = new Promise<void>((resolve) => device.onReady(resolve)).then(() => this.#recover());
    device.onHide(() => this.#secure());
  }

  /** All that is on the device, up to the last line. */
  async read(): Promise<string> {
    await this.#flush();
    return this.#file.read();
  }

  /** Removes all lines so far, wherever they are or wait. Gives whether none is left. */
  async clear(): Promise<boolean> {
    try {
      await this.#inTurn(async () => {
        this.#drop(this.#lines.length);
        this.#copies.length = 0;
        for (const key of findCopies()) localStorage.removeItem(key);
        await this.#file.clear();
      });
      return true;
    } catch (failure) {
      logFailure('The log stays on the device', failure);
      return false;
    }
  }

  /** Done when the file has all lines so far, or can't be written. */
  #flush(): Promise<void> {
    this.#next ??= this.#inTurn(() => {
      this.#next = undefined;
      return this.#write();
    });
    return this.#next;
  }

  /** One after the other has the file. */
  #inTurn(work: () => Promise<void>): Promise<void> {
    const done = this.#writing.then(work);
    this.#writing = done.catch(() => {});
    return done;
  }

  #take(level: LogLevel, message: string): void {
    const line = maskSecrets(`${level} ${message}`);
    output[CHANNEL[level]](line);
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
    const text = newest(this.#lines.slice(this.#kept)).join('');
    if (!text) return;
    const key = `${KEPT}${this.#nextKey++}`;
    try {
      localStorage.setItem(key, text);
    } catch {
      return; // It is full. The file may still have room.
    }
    this.#kept = this.#lines.length;
    this.#copies.push({ key, length: text.length });
    remove(this.#copies.splice(0, this.#copies.length - newest(this.#copies).length));
  }

  async #write(): Promise<void> {
    const count = this.#lines.length;
    if (!count) return;
    const lastCopy = this.#copies.at(-1)!;
    try {
      await this.#file.append(this.#lines.join(''));
      this.#drop(count);
      remove(this.#copies.splice(0, this.#copies.indexOf(lastCopy) + 1));
    } catch {
      // A line about it would fail as well, and a pause keeps a failing file system from being asked all the time.
      this.#drop(this.#lines.length - newest(this.#lines).length);
      await new Promise((resolve) => setTimeout(resolve, BATCH_DELAY));
      this.#writeSoon();
    }
  }

  /** The first lines need not wait any longer. */
  #drop(count: number): void {
    this.#lines.splice(0, count);
    this.#kept = Math.max(0, this.#kept - count);
  }

  /** Lines that earlier runs left in local storage come first. */
  async #recover(): Promise<void> {
    const own = this.#copies.map(({ key }) => key);
    const keys = findCopies().filter((key) => !own.includes(key));
    if (!keys.length) return;
    const texts = keys.sort().map((key) => localStorage.getItem(key)!);
    const written = await this.#file.read(2).catch(() => '');
    this.#lines.unshift(...texts.map((text) => missingIn(written, text)));
    this.#copies.unshift(...texts.map(({ length }, index) => ({ key: keys[index]!, length })));
    this.#kept += keys.length;
    this.#writeSoon();
  }
})();

function findCopies(): string[] {
  return Object.keys(localStorage).filter((key) => key.startsWith(KEPT));
}

function remove(copies: readonly Copy[]): void {
  for (const { key } of copies) localStorage.removeItem(key);
}

/** The last ones, as many as may wait. */
function newest<Item extends { length: number }>(items: readonly Item[]): readonly Item[] {
  let length = 0;
  const tooOld = items.findLastIndex((item) => {
    length += item.length;
    return length > MOST_WAITING;
  });
  return items.slice(tooOld + 1);
}

/** Whatever may be written to the console. */
function textOf(value: unknown): string {
  if (typeof value !== 'object') return String(value);
  try {
    return value instanceof Error ? describeFailure(value) : JSON.stringify(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}

/** The part of the text that the log doesn't have: the run may have ended while it was being written. */
function missingIn(log: string, text: string): string {
  const firstLine = text.slice(0, text.indexOf('\n') + 1);
  const start = log.indexOf(firstLine);
  return start < 0 ? text : text.slice(log.length - start);
}
