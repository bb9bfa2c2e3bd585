import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { ATTACHMENT_FOLDERS, removeFiles } from 'Morlan/common/attachment/localFiles';
import { clearValidationRulesCache } from 'Morlan/common/validation/ruleFolder';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { LOG_FILE } from 'Morlan/mobile/common/Email';
import { LogWriter } from 'Morlan/mobile/common/LogWriter';
import { PERSISTENT_TABLES, type PersistentTable } from 'Morlan/mobile/common/PersistentTables';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import type { Release } from 'framework/events/Observable';
import { changeSession, getSession } from './session';

let isClearing = false;

/** What is queued belongs to the last user until all of it is gone. */
let sendAgain: Release | undefined;

/** Whether a wipe was begun that has not removed everything yet. */
export const isWipeUnfinished = (): boolean => !!sendAgain;

/** Lets the queue go on: nothing is left, or the last user is back and what is left is theirs. */
export function endWipe(): void {
  sendAgain?.();
  sendAgain = undefined;
}

/** Whether the data of the last user or server is being removed. Who asked for that tells of a failure. */
export const isClearingPersistData = (): boolean => isClearing;

/**
 * Removes what the last user left on the device, and what the last server configured if that is asked for too. Gives
 * whether nothing is left. A wipe that was cut short is found by the session: it goes last, and counts as signed off.
 */
export async function clearAllPersistData(clearSystemData: boolean): Promise<boolean> {
  sendAgain ??= Comm.holdQueue();
  isClearing = true;
  try {
    if (getSession() && !(await changeSession({ LoggedOn: false }))) return false;
    const tables = PERSISTENT_TABLES.filter((table) => clearSystemData || !table.isSystemData);
    const others = tables.filter(({ storeId }) => storeId !== 'UserSessionStore');
    const results = await Promise.all([
      // It goes first, so that the new one tells what the others can't remove.
      LogWriter.clear(),
      ...others.map(({ storeId, model }) => !storeId || clear(storeId, model)),
      AttachmentManager.removeAllDownloads(),
      removeFiles(ATTACHMENT_FOLDERS.photos),
      removeFiles(LOG_FILE),
      ...(clearSystemData ? [Picklist.clearPickListCache(), clearValidationRulesCache()] : []),
    ]);
    if (!results.every(Boolean) || !(await clear('UserSessionStore', 'UserSessionModel'))) return false;
    UserPreference.setToDefault();
    endWipe();
    return true;
  } finally {
    isClearing = false;
  }
}

function clear(storeId: NonNullable<PersistentTable['storeId']>, model: string): Promise<boolean> {
  if (storeId === 'TaskDetailStore') return TaskPersist.purgeAllPersistData();
  return getStore(storeId).clearAllData(model);
}
