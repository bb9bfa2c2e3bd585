import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { logFailure } from 'platform/log';
import type { PicklistData } from './model/PicklistModel';
import { PackageFolder } from './PackageFolder';
import { columnOf, displayOf, isCode, PickList, type PickListEntry, type PickListSource } from './PickList';

export type { PickListEntry } from './PickList';

/** How a code is shown. Templates may also say "CodeAndDescription". */
const displayMode = { CODE_AND_DESCRIPTION: 0, CODE: 1 } as const;
export type DisplayMode = (typeof displayMode)[keyof typeof displayMode] | 'CodeAndDescription';

/** As records store it. */
type Code = string | number | null | undefined;

/** The files of all lists, each with the name of its list, as the last sign-in that brought new ones left them. */
export const pickListFolder = new PackageFolder(Globals.APPDATA_PATH_PICKLIST);

/**
 * The lists that forms offer codes from, by name. A list is read when a form first needs it, and stays until there are new
 * ones. Look-ups in a list that isn't loaded find nothing.
 */
export const PickListUtil = new (class PickListUtil {
  readonly displayMode = displayMode;

  /** A list that was asked for and can't be had is here, too, without a value. */
  readonly #lists = new Map<string, PickList | undefined>();
  readonly #loads = new Map<string, Promise<void>>();

  /** Reads the list unless that is done. Gives whether it can be had. */
  load(name: string): Promise<boolean> {
    return this.request(name).then(
      () => true,
      () => false,
    );
  }

  /** Like `load`, for those who tell of the failure: it rejects with the reason. */
  async request(name: string): Promise<void> {
    if (this.isLoaded(name)) return;
    const load = this.#loads.get(name) ?? this.#read(name).finally(() => this.#loads.delete(name));
    this.#loads.set(name, load);
    await load;
  }

  /** Forgets all lists: the folder has new ones. */
  reset(): void {
    this.#lists.clear();
  }

  isLoaded(name: string): boolean {
    return !!this.#lists.get(name);
  }

  /** For a list that a screen makes up itself. */
  setEntries(name: string, entries: readonly PickListSource[]): void {
    this.#lists.set(name, new PickList(entries));
  }

  /** The top level. */
  entriesOf(name: string): readonly PickListEntry[] {
    return this.#lists.get(name)?.entries ?? [];
  }

  /** A column of the entry with this code. */
  getPickListData(name: string, code: Code, field: string): string | boolean | null {
    const entry = this.#entryOf(name, code);
    return entry ? columnOf(entry, field) : null;
  }

  /** Does any entry hold this value in the column? */
  pickListDataExist(name: string, field: string, value: unknown, caseSensitive = false): boolean {
    return !!this.#find(name)?.find(field, value, caseSensitive);
  }

  /** What the entry with this code says, without those below it. */
  getPickListModel(name: string, code: Code): PicklistData | null {
    const entry = this.#entryOf(name, code);
    if (!entry) return null;
    const { children, ...columns } = entry;
    return columns;
  }

  /** The text that shows a stored code, or the value of an entry; the configured templates call this. */
  getPickListRecord(name: string, code: Code, mode?: DisplayMode): string {
    if (!isCode(code)) return '';
    const list = this.#find(name);
    const entry = list?.withCode(code) ?? list?.find('Value', code);
    if (!entry) return String(code);
    const isLong = mode === displayMode.CODE_AND_DESCRIPTION || mode === 'CodeAndDescription';
    return displayOf(entry, isLong ? 'CodeAndDescription' : 'Code');
  }

  /** The first entry with this value in the column, for who has seen to it that the list is loaded. */
  findEntry(name: string, field: string, value: unknown): PickListEntry | undefined {
    const list = this.#find(name);
    return field === 'Code' ? list?.withCode(value) : list?.find(field, value);
  }

  #entryOf(name: string, code: Code): PickListEntry | undefined {
    return isCode(code) ? this.#find(name)?.withCode(code) : undefined;
  }

  #find(name: string): PickList | undefined {
    if (!this.#lists.has(name)) Logger.error(`Error pick list store, ${name}, not found.`);
    return this.#lists.get(name);
  }

  async #read(name: string): Promise<void> {
    this.#lists.set(name, undefined);
    const content = await pickListFolder.readText(`${name}.json`).catch((failure) => {
      Logger.warn(`Cannot retrieve pick list: ${name}`);
      throw failure;
    });
    try {
      this.setEntries(name, JSON.parse(content));
    } catch (failure) {
      logFailure(`Error while requesting pick list ${name}`, failure);
      throw failure;
    }
    Logger.info(`Pick list successfully retrieved: ${name}`);
  }
})();
