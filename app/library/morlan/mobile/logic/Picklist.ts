import { PickListUtil, pickListFolder } from 'Morlan/common/PickListUtil';
import { getOpValue } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { localValues } from 'Morlan/mobile/common/localValues';
import { logFailure } from 'platform/log';

const listIn = (names: unknown) => (Array.isArray(names) ? names : []);

/** The pick lists as forms and the sign-in deal with them. */
export const Picklist = new (class Picklist {
  /** Gives the lists that the rules of a record name. Whoever runs the rules sets it. */
  listsOfRules: (recordName: string) => unknown = () => [];

  /** Loads every list that the form and its rules name. A list that can't be had holds nobody up. */
  async loadFormPickLists(formName: string): Promise<void> {
    await Promise.all(this.#listsOf(formName).map(loadOrLog));
  }

  hasFormPickLists(formName: string): boolean {
    return this.#listsOf(formName).every((name) => PickListUtil.isLoaded(name));
  }

  #listsOf(formName: string): string[] {
    const names = new Set<string>([
      ...listIn(getOpValue(formName)?.picklist),
      ...listIn(this.listsOfRules(formName)),
      // The rules of built-in forms have the names of their records: `ReferRecord` for `Refer`.
      ...listIn(this.listsOfRules(`${formName}Record`)),
    ]);
    return [...names];
  }

  /** Removes all lists, so that the next sign-in brings them anew. Gives whether none is left on the device. */
  async clearPickListCache(): Promise<boolean> {
    localValues.set(Globals.STORAGE_KEY_PICKLIST_VERSION, '-1');
    try {
      await pickListFolder.remove();
      return true;
    } catch (failure) {
      logFailure('cleaning up cached picklist, exception', failure);
      return false;
    }
  }
})();

async function loadOrLog(name: string): Promise<void> {
  try {
    await PickListUtil.request(name);
  } catch (failure) {
    logFailure(`Error loading pick list: ${name} error`, (failure as Error).message);
  }
}
