import { FileUtil } from './FileUtil';

/** Files that come from the server as one package. That stays the one file that it came as, and is opened in memory. */
export class PackageFolder {
  readonly #package: string;
  /** Where the version before wrote each file by itself. They are read until the first package comes. */
  readonly #folder: string;

  constructor(path: string) {
    this.#package = `${path}.zip`;
    this.#folder = path;
  }

  async readText(name: string): Promise<string> {
    const text = (await this.readTexts(name)).get(name);
    if (text === undefined) throw new Error('NOT_FOUND_ERR');
    return text;
  }

  /** All files by their names, or the one with this name. */
  async readTexts(name?: string): Promise<Map<string, string>> {
    return (await open(this.#package, name).catch(orMissing)) ?? this.#readFolder(name);
  }

  /** Files that the version before has left are no package. */
  async hasPackage(): Promise<boolean> {
    return (await FileUtil.getFileList('')).includes(this.#package);
  }

  /**
   * Makes a downloaded package the current one if it is whole, and if what has to be done before succeeds. Gives whether
   * it did. A package that isn't taken is removed, and all else stays as it was.
   */
  async replaceBy(path: string, prepare = async () => true): Promise<boolean> {
    try {
      await open(path);
      if (!(await prepare())) return false;
      await FileUtil.moveFile(path, this.#package);
    } finally {
      await removeAnyway(path).catch(() => {});
    }
    // What stays of it is removed with the next package.
    await removeAnyway(this.#folder).catch(() => {});
    return true;
  }

  /** The folder goes first: without a package it would be read again. */
  async remove(): Promise<void> {
    await removeAnyway(this.#folder);
    await removeAnyway(this.#package);
  }

  async #readFolder(name?: string): Promise<Map<string, string>> {
    const folder = await FileUtil.getFileContentAsText(`${this.#folder}/current`);
    const names = name ? [name] : await FileUtil.getFileList(folder);
    const texts = await Promise.all(names.map((each) => FileUtil.getFileContentAsText(`${folder}/${each}`)));
    return new Map(names.map((each, index) => [each, texts[index]!]));
  }
}

async function open(path: string, name?: string): Promise<Map<string, string>> {
  const content = await FileUtil.getFileContentAsBytes(path);
  const { unpack } = await import('./unpack');
  return unpack(content, name);
}

function orMissing(failure: Error): undefined {
  if (failure.message !== 'NOT_FOUND_ERR') throw failure;
}

/** Removes what may not be there. */
async function removeAnyway(path: string): Promise<void> {
  await FileUtil.removeFileOrFolder(path).catch(orMissing);
}
