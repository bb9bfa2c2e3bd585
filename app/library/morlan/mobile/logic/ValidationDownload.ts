import { FileTransfer, TransferFailure } from 'Morlan/common/FileTransfer';
import { FileUtil } from 'Morlan/common/FileUtil';
import { Engine } from 'Morlan/common/validation/Engine';
import { ruleFolder } from 'Morlan/common/validation/ruleFolder';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { refuseUnlessSafe } from 'Morlan/mobile/comm/refuseUnlessSafe';
import { configurationVersion } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { Version } from 'Morlan/mobile/common/Version';
import { logFailure } from 'platform/log';
import { DownloadFailure } from './DownloadFailure';
import { Picklist } from './Picklist';

/** Makes the server send all rules. */
const NO_VERSION = '-1';

/** Where new rules wait until the configuration that they belong to is stored. */
const packagePath = () => `${Globals.APPDATA_PATH_TEMP}/validation-${encodeURIComponent(configurationVersion())}.zip`;

/**
 * Brings the rules of all forms from the server and loads them. Those on the device stay until all new ones are there
 * and the configuration that these belong to is stored, and are loaded if one or the other can't be.
 */
export async function synchronizeValidation(
  signal?: AbortSignal,
  storeConfiguration?: () => Promise<boolean>,
): Promise<void> {
  Logger.info('synchronizeValidation: Checking state of Validation');
  const path = packagePath();
  const url = resource`config/validation?myversion=${NO_VERSION}&myclienttype=${Version.appInfo.clientType}`;
  try {
    refuseUnlessSafe(url);
    const { Authorization } = Comm.getAuthentication();
    await new FileTransfer().download(url, path, { headers: { Authorization }, signal });
    Logger.info('Validation rules set downloaded');
    if (await ruleFolder.replaceBy(path, storeConfiguration)) {
      Logger.info('Validation rules set stored');
      Engine.restart();
      localValues.set(Globals.STORAGE_KEY_VALIDATION_VERSION, configurationVersion());
    }
  } catch (failure) {
    signal?.throwIfAborted();
    const reason = failed('synchronizeValidation - error', failure);
    if (!FileUtil.isStorageFailure(failure)) throw reason;
  }
  await cacheAllValidation();
}

/** Loads all rules that are on the device, one after the other. */
export async function cacheAllValidation(): Promise<void> {
  Logger.info('cacheAllValidation: Starting the Cache of all the Validation Rules');
  Picklist.listsOfRules = (recordName) => Engine.pickListsOf(recordName);
  // Only a client that ended as soon as it had stored its configuration has left something there: the rules for that.
  await ruleFolder.replaceBy(packagePath()).catch(() => {});
  try {
    for (const [fileName, script] of await ruleFolder.readTexts()) {
      await cacheRule(fileName.replace(/\.[^.]*$/, ''), script);
    }
  } catch (failure) {
    throw failed('cacheAllValidation - error', failure);
  }
}

async function cacheRule(recordName: string, script: string): Promise<void> {
  try {
    await Engine.cacheRule(recordName, script);
  } catch (failure) {
    Logger.info(`Validation rule not cached: ${recordName}, error: ${failure}`);
    throw failure;
  }
  Logger.info(`Validation rule cached: ${recordName}`);
}

function failed(what: string, reason: unknown): DownloadFailure {
  logFailure(what, reason);
  if (reason instanceof DownloadFailure) return reason;
  return new DownloadFailure(text('ValidationDownloadError'), reason instanceof TransferFailure && reason.isOutage);
}
