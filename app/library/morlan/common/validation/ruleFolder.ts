import { PackageFolder } from 'Morlan/common/PackageFolder';
import { Globals } from 'Morlan/mobile/common/Globals';
import { logFailure } from 'platform/log';

/** A script for each record that has rules, named after it, as the last sign-in at the server left them. */
export const ruleFolder = new PackageFolder(Globals.APPDATA_PATH_VALIDATION);

/** Removes all rules from the device, and gives whether none is left. Those that are loaded go on. */
export async function clearValidationRulesCache(): Promise<boolean> {
  try {
    await ruleFolder.remove();
    return true;
  } catch (failure) {
    logFailure('clearValidationRulesCache', failure);
    return false;
  }
}
