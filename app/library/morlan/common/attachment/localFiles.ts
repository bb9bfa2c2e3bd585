import { makeRoom } from 'Morlan/common/map/makeRoom';
import { Globals } from 'Morlan/mobile/common/Globals';
import { type FileContent, FileFailure, files } from 'platform/Files';
import { logFailure } from 'platform/log';

/** Each has a folder for every order. */
export const ATTACHMENT_FOLDERS = {
  documents: files.address + Globals.APPDATA_PATH_DOWNLOAD_ATTACHMENT,
  photos: files.address + Globals.APPDATA_PATH_UPLOAD_ATTACHMENT,
};

export function folderOf(kind: keyof typeof ATTACHMENT_FOLDERS, orderNumber: string): string {
  return `${ATTACHMENT_FOLDERS[kind]}/${pathPart(orderNumber)}`;
}

/** The text as one part of a path: order numbers and names of forms can hold a "/". */
export function pathPart(text: string): string {
  return text.replace(/[%/\\]/g, encodeURIComponent);
}

/** On a full device, the map makes room for the file. */
export async function writeFile(path: string, content: FileContent): Promise<void> {
  try {
    await files.write(path, content);
  } catch (failure) {
    if (!(failure instanceof FileFailure && failure.code === 'QUOTA_EXCEEDED_ERR')) throw failure;
    await makeRoom();
    await files.write(path, content);
  }
}

/** Gives whether there is no such file or folder any more. */
export async function removeFiles(path: string): Promise<boolean> {
  try {
    await files.remove(path);
    return true;
  } catch (failure) {
    if (failure instanceof FileFailure && failure.code === 'NOT_FOUND_ERR') return true;
    logFailure(`${path} stays on the device`, failure);
    return false;
  }
}

/** Removes from the folder what nothing names, and the folder itself when nothing in it is named. */
export async function tidy(folder: string, findNamed: () => readonly string[]): Promise<void> {
  const findKept = () => findNamed().filter((path) => path.startsWith(`${folder}/`));
  if (!findKept().length) {
    await removeFiles(folder);
    return;
  }
  const present = await files.list(folder).catch(() => []);
  const kept = new Set(findKept());
  const others = present.map((name) => `${folder}/${name}`).filter((path) => !kept.has(path));
  await Promise.all(others.map(removeFiles));
}
