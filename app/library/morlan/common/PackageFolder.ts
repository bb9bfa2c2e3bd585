import { FileUtil } from './FileUtil';

/**
 * A folder whose files come from the server as one package. They lie in one of two folders inside it, and the next
 * package is unpacked into the other. A file names the one that counts: whatever fails or is cut off, a package is whole.
 */
export class PackageFolder {
  readonly #path: string;
  readonly #current: string;

  constructor(path: string) {
    this.#path = path;
    this.#current = `${path}/current`;
  }

  async readText(name: string): Promise<string> {
    return FileUtil.getFileContentAsText(`${await this.#folder()}/${name}`);
  }

  /** The names of all files. */
  async list(): Promise<string[]> {
    return FileUtil.getFileList(await this.#folder());
  }

  /** Replaces all files by those of a package. One that can't be unpacked changes nothing, and takes no room. */
  async replaceBy(packagePath: string): Promise<void> {
    const before = await this.#folder().catch(orMissing);
    const next = `${this.#path}/${before?.endsWith('1') ? 2 : 1}`;
    await removeAnyway(next);
    try {
      await FileUtil.expandCompressedPackage(packagePath, next);
      await FileUtil.writeFileContentAsText(next, this.#current);
    } catch (failure) {
      await removeAnyway(next).catch(() => {});
      throw failure;
    }
    // What stays of it is removed before the next package comes.
    if (before) await removeAnyway(before).catch(() => {});
  }

  remove(): Promise<void> {
    return removeAnyway(this.#path);
  }

  #folder(): Promise<string> {
    return FileUtil.getFileContentAsText(this.#current);
  }
}

function orMissing(failure: Error): undefined {
  if (failure.message !== 'NOT_FOUND_ERR') throw failure;
}

/** Removes what may not be there. */
async function removeAnyway(path: string): Promise<void> {
  await FileUtil.removeFileOrFolder(path).catch(orMissing);
}
