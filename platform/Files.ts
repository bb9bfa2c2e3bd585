import { facility } from './facility';
import type { Answer, Writing } from './fileWriter';

/** The texts by which callers tell one failure from another. */
export type FileFailureCode =
  | 'QUOTA_EXCEEDED_ERR'
  | 'NOT_FOUND_ERR'
  | 'SECURITY_ERR'
  | 'INVALID_MODIFICATION_ERR'
  | 'INVALID_STATE_ERR'
  | 'Unknown Error';

export class FileFailure extends Error {
  readonly code: FileFailureCode;

  constructor(code: FileFailureCode, reason: string) {
    super(`${code}: ${reason}`);
    this.code = code;
  }
}

export type FileContent = string | BufferSource | Blob;

/**
 * The application's data folder. A path names a file or folder in it, with "/" between the names; "/" before and
 * after it doesn't count, and the empty path is the data folder. Every call takes a full address as well. All
 * calls fail with a `FileFailure` and nothing else.
 */
export interface FilesFacility {
  /** Full address of the data folder. It ends in "/": followed by a path it is the full address of that path. */
  readonly address: string;
  readText(path: string): Promise<string>;
  readBytes(path: string): Promise<Uint8Array<ArrayBuffer>>;
  /** The file as a `data:` address, which an image takes as its source. */
  readDataAddress(path: string): Promise<string>;
  /** Makes the file hold this content, creating its folders. A write that fails or is cut off changes nothing. */
  write(path: string, content: FileContent): Promise<void>;
  /** Adds to the end of the file, which is created when it is missing. */
  append(path: string, content: string): Promise<void>;
  /** Names of all files and folders in the folder. */
  list(path: string): Promise<string[]>;
  createFolder(path: string): Promise<void>;
  /** Replaces a file at the target. A folder that is cut off on the way is still whole where it was. */
  move(from: string, to: string): Promise<void>;
  /** Replaces a file at the target. */
  copy(from: string, to: string): Promise<void>;
  /** Removes the file, or the folder with all that is in it. Refuses a path with "/" before or after it. */
  remove(path: string): Promise<void>;
  /** Bytes in the file. */
  size(path: string): Promise<number>;
  /** Can this many bytes more be stored? */
  hasSpace(bytes: number): Promise<boolean>;
}

declare global {
  interface FileSystemFileHandle {
    /** Takes the place of a file there in one step. */
    move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  }
}

const ADDRESS = 'appdata:///';

/** Where the data folder lies in the origin's private file system, and where new files lie until they are complete. */
const DATA_FOLDER = 'data';
const DRAFT_FOLDER = 'drafts';

/** The window's own folder for drafts. As long as the window is open, it holds a lock of the same name. */
const WINDOW = `window-${Math.random()}`;

const CODES: { [failure: string]: FileFailureCode } = {
  QuotaExceededError: 'QUOTA_EXCEEDED_ERR',
  NotFoundError: 'NOT_FOUND_ERR',
  SecurityError: 'SECURITY_ERR',
  NotAllowedError: 'SECURITY_ERR',
  InvalidModificationError: 'INVALID_MODIFICATION_ERR',
  NoModificationAllowedError: 'INVALID_MODIFICATION_ERR',
  InvalidStateError: 'INVALID_STATE_ERR',
};

type Folder = FileSystemDirectoryHandle;
type Place = [folder: Folder, name: string];

/** Changes run one after the other, and nothing is read while it changes, in all windows of the client together. */
class BrowserFiles implements FilesFacility {
  readonly address = ADDRESS;

  readText(path: string): Promise<string> {
    return read(path, (file) => file.text());
  }

  readBytes(path: string): Promise<Uint8Array<ArrayBuffer>> {
    return read(path, async (file) => new Uint8Array(await file.arrayBuffer()));
  }

  readDataAddress(path: string): Promise<string> {
    return read(path, dataAddress);
  }

  size(path: string): Promise<number> {
    return read(path, async (file) => file.size);
  }

  list(path: string): Promise<string[]> {
    return locked('shared', async () => {
      const names: string[] = [];
      for await (const name of (await openFolder(split(path))).keys()) names.push(name);
      return names;
    });
  }

  /** Only trying it tells: the browser's own estimate is the same on a full device. */
  hasSpace(bytes: number): Promise<boolean> {
    return locked('exclusive', async () => {
      try {
        await discard(await drafted('.', bytes));
        return true;
      } catch (failure) {
        if ((failure as Error).name === 'QuotaExceededError') return false;
        throw failure;
      }
    });
  }

  /** Files written at once are drafted side by side, and take their places in the order of the calls. */
  write(path: string, content: FileContent): Promise<void> {
    const draft = drafted(content);
    // A failure is told when it is the file's turn.
    draft.catch(() => {});
    return locked('exclusive', () => put(draft, reach(path, { create: true })));
  }

  append(path: string, text: string): Promise<void> {
    return locked('exclusive', async () => {
      await reach(path, { create: true });
      await writeFile([DATA_FOLDER, ...split(path)], text);
    });
  }

  createFolder(path: string): Promise<void> {
    return locked('exclusive', async () => {
      await openFolder(split(path), { create: true });
    });
  }

  copy(from: string, to: string): Promise<void> {
    return locked('exclusive', async () => copy(...(await journey(from, to))));
  }

  move(from: string, to: string): Promise<void> {
    return locked('exclusive', async () => {
      const [source, folder, name] = await journey(from, to);
      if (source.kind === 'file') return moveTo(source, folder, name);
      await copy(source, folder, name);
      await remove(from);
    });
  }

  remove(path: string): Promise<void> {
    return locked('exclusive', async () => {
      // With an empty order number, "UploadAttachment/" would take the photos of every order.
      if (/^\/|\/$/.test(relative(path))) throw new FileFailure('SECURITY_ERR', `"${path}" is not for removal`);
      await remove(path);
    });
  }
}

/** Does the work under the lock that all windows of the client share, and names its failure. */
async function locked<T>(mode: LockMode, work: () => Promise<T>): Promise<T> {
  try {
    return await navigator.locks.request('platform/Files', { mode }, work);
  } catch (failure) {
    if (failure instanceof FileFailure) throw failure;
    const { name, message } = failure as Error;
    throw new FileFailure(CODES[name] ?? 'Unknown Error', message);
  }
}

function relative(path: string): string {
  return path.startsWith(ADDRESS) ? path.slice(ADDRESS.length) : path;
}

/** The names that the path is made of, none for the data folder. */
function split(path: string): string[] {
  const inner = relative(path).replace(/^\/+|\/+$/g, '');
  const names = inner ? inner.split('/') : [];
  if (names.some((name) => ['', '.', '..'].includes(name) || name.includes('\\'))) {
    throw new FileFailure('SECURITY_ERR', `"${path}" is not a path`);
  }
  return names;
}

async function openFolder(names: string[], options?: FileSystemGetDirectoryOptions): Promise<Folder> {
  const origin = await navigator.storage.getDirectory();
  let folder = await origin.getDirectoryHandle(DATA_FOLDER, { create: true });
  for (const name of names) folder = await folder.getDirectoryHandle(name, options);
  return folder;
}

/** The folder that the path leads to, and the name that it ends in. */
async function reach(path: string, options?: FileSystemGetDirectoryOptions): Promise<Place> {
  const names = split(path);
  const name = names.pop();
  if (!name) throw new FileFailure('SECURITY_ERR', 'The data folder itself stays as it is');
  return [await openFolder(names, options), name];
}

async function find(folder: Folder, name: string): Promise<FileSystemFileHandle | Folder | undefined> {
  for await (const entry of folder.values()) {
    if (entry.name === name) return entry;
  }
}

function read<T>(path: string, take: (file: File) => Promise<T>): Promise<T> {
  return locked('shared', async () => {
    const [folder, name] = await reach(path);
    return take(await (await folder.getFileHandle(name)).getFile());
  });
}

/** What is to be copied or moved, and where to. A folder never goes over another or into itself. */
async function journey(from: string, to: string): Promise<[FileSystemFileHandle | Folder, Folder, string]> {
  const source = await find(...(await reach(from)));
  if (!source) throw new FileFailure('NOT_FOUND_ERR', `"${from}" is missing`);
  const [folder, name] = await reach(to, { create: true });
  if (source.kind === 'directory' && ((await source.resolve(folder)) || (await find(folder, name)))) {
    throw new FileFailure('INVALID_MODIFICATION_ERR', `The folder "${from}" can't go to "${to}"`);
  }
  return [source, folder, name];
}

async function copy(source: FileSystemFileHandle | Folder, folder: Folder, name: string): Promise<void> {
  if (source.kind === 'file') return put(drafted(await source.getFile()), [folder, name]);
  const target = await folder.getDirectoryHandle(name, { create: true });
  try {
    for await (const entry of source.values()) await copy(entry, target, entry.name);
  } catch (failure) {
    await folder.removeEntry(name, { recursive: true });
    throw failure;
  }
}

/** Replaces a file there. In some browsers it would replace a whole folder, too. */
async function moveTo(file: FileSystemFileHandle, folder: Folder, name: string): Promise<void> {
  const hasFolder = await folder.getDirectoryHandle(name).then(Boolean, () => false);
  if (hasFolder) throw new FileFailure('INVALID_MODIFICATION_ERR', `"${name}" is a folder`);
  await file.move(folder, name);
}

/** Moves the draft to its place once it is complete. */
async function put(draft: Promise<Place>, place: Place | Promise<Place>): Promise<void> {
  try {
    const [[source, number], [folder, name]] = await Promise.all([draft, place]);
    await moveTo(await source.getFileHandle(number), folder, name);
  } catch (failure) {
    await draft.then(discard, () => {});
    throw failure;
  }
}

/** Writes a complete file outside the data folder, or only tries whether it fits after so many bytes more. */
async function drafted(content: FileContent, after?: number): Promise<Place> {
  const draft: Place = [await openDrafts(), `${++drafts}`];
  try {
    await writeFile([DRAFT_FOLDER, WINDOW, draft[1]], content, after);
    return draft;
  } catch (failure) {
    await discard(draft);
    throw failure;
  }
}

/** What can't be removed now goes with the folder. */
async function discard([folder, name]: Place): Promise<void> {
  await folder.removeEntry(name).catch(() => {});
}

let drafts = 0;
let sweeping: Promise<void> | undefined;

/** The window's own folder for drafts. What isn't moved away from there goes some time after the window. */
async function openDrafts(): Promise<Folder> {
  const origin = await navigator.storage.getDirectory();
  const windows = await origin.getDirectoryHandle(DRAFT_FOLDER, { create: true });
  sweeping ??= sweep(windows).catch(() => {});
  await sweeping;
  return windows.getDirectoryHandle(WINDOW, { create: true });
}

/** Removes what windows left that were closed while they wrote. */
async function sweep(windows: Folder): Promise<void> {
  await new Promise<void>((held) => {
    navigator.locks.request(WINDOW, () => {
      held();
      return new Promise(() => {});
    });
  });
  for await (const name of windows.keys()) {
    const { held } = await navigator.locks.query();
    if (!held!.some((lock) => lock.name === name)) await windows.removeEntry(name, { recursive: true });
  }
}

let writer: Worker | undefined;
let count = 0;

/** What the writer hasn't answered yet, by its number. */
const pending = new Map<number, { resolve: () => void; reject: (failure: unknown) => void }>();

/** A worker does it: in some browsers, a page can't write files. */
async function writeFile(path: string[], content: FileContent, after?: number): Promise<void> {
  writer ??= startWriter();
  const number = ++count;
  writer.postMessage({ number, path, content, after } satisfies Writing);
  return new Promise((resolve, reject) => pending.set(number, { resolve, reject }));
}

function startWriter(): Worker {
  const worker = new Worker(new URL('./fileWriter.ts', import.meta.url), { type: 'module' });
  worker.onmessage = ({ data: { number, failure } }: MessageEvent<Answer>) => {
    const { resolve, reject } = pending.get(number)!;
    pending.delete(number);
    if (failure) reject(failure);
    else resolve();
  };
  worker.onerror = ({ message }) => {
    worker.terminate();
    writer = undefined;
    for (const { reject } of pending.values()) reject(new Error(`The writer of files has failed: ${message}`));
    pending.clear();
  };
  return worker;
}

async function remove(path: string): Promise<void> {
  const [folder, name] = await reach(path);
  await folder.removeEntry(name, { recursive: true });
}

function dataAddress(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}

export const files = facility('Files', new BrowserFiles());
