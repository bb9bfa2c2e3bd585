import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';
import { type FileContent, FileFailure, files } from 'platform/Files';

export interface StoredFile {
  fileName: string;
  /** Full location: operations take it as well as a path. */
  localFileUrl: string;
  /** In bytes. */
  fileSize: number;
}

/**
 * The application's files, by their paths below its data folder. What fails does so with an `Error` whose message
 * is a text that callers compare with: "NOT_FOUND_ERR" where nothing is there. Its `cause` is the device's own failure,
 * if there was one.
 */
export const FileUtil = {
  start(): void {
    device.onReady(() => {
      Globals.APPDATA_PATH = files.address;
    });
  },

  getErrorMsg(failure: unknown): string {
    return failure instanceof FileFailure ? failure.code : 'Unknown Error';
  },

  /** Is it the device that failed, as when it is full, and not what was to be stored? */
  isStorageFailure(failure: unknown): boolean {
    return failure instanceof Error && failure.cause instanceof FileFailure;
  },

  getFileContentAsText(path: string): Promise<string> {
    return withKnownFailures(() => files.readText(path));
  },

  getFileContentAsBytes(path: string): Promise<Uint8Array<ArrayBuffer>> {
    return withKnownFailures(() => files.readBytes(path));
  },

  /** Replaces what the file held before, once all is written. */
  async writeFileContentAsText(data: FileContent, target: string): Promise<void> {
    const path = pathOf(target);
    await FileUtil.getCreateDirectory(FileUtil.popFilePath(path));
    await files.write(path, data).catch((failure) => {
      throw new Error(`writeFileContentAsText failed: ${failure.message}`, { cause: failure });
    });
  },

  /** Names of the files and folders in the folder. */
  async getFileList(path: string, leaveOffExtensions = false): Promise<string[]> {
    const names = await withKnownFailures(() => files.list(path));
    return leaveOffExtensions ? names.map((name) => name.replace(/\.[^.]*$/, '')) : names;
  },

  moveFile(source: string, target: string): Promise<StoredFile> {
    return relocate('move', source, target);
  },

  copyFile(source: string, target: string): Promise<StoredFile> {
    Logger.verbose(`FileUtil.copyFile sourcePath=${source} targetPath=${target}`);
    return relocate('copy', source, target);
  },

  /** Removes a folder with all that is in it. */
  removeFileOrFolder(path: string): Promise<void> {
    return withKnownFailures(() => files.remove(path));
  },

  getCreateDirectory(path: string): Promise<void> {
    return withKnownFailures(() => files.createFolder(path));
  },

  /** The location from the folder's name on, or nothing. */
  getAbsolutePath(rootPathName: string, fullPath: string): string {
    const start = fullPath.indexOf(rootPathName);
    return start < 0 ? '' : fullPath.slice(start);
  },

  popFilePath(path: string): string {
    return path.slice(0, Math.max(path.lastIndexOf('/'), 0));
  },

  popFileName(path: string): string {
    return path.slice(path.lastIndexOf('/') + 1);
  },
};

/** Makes whatever fails do so with a text that callers compare with. */
async function withKnownFailures<T>(work: () => Promise<T>): Promise<T> {
  if (!Globals.APPDATA_PATH) throw new Error('INVALID_STATE_ERR');
  try {
    return await work();
  } catch (failure) {
    throw new Error(FileUtil.getErrorMsg(failure), { cause: failure });
  }
}

/** Below the data folder, also where the full location is given. */
function pathOf(location: string): string {
  return location.replace(Globals.APPDATA_PATH, '');
}

function relocate(how: 'move' | 'copy', source: string, target: string): Promise<StoredFile> {
  return withKnownFailures(async () => {
    const path = pathOf(target);
    await files[how](source, path);
    return {
      fileName: FileUtil.popFileName(path),
      localFileUrl: Globals.APPDATA_PATH + path,
      fileSize: await files.size(path),
    };
  });
}
