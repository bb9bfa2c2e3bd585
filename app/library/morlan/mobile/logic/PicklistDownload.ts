/*
 * Sends the stored version to the server, which answers whether its lists differ. If they do, a
 * zip goes to a temporary path, replaces the pick list folder, and only then is the version from
 * its manifest stored, so a failed replacement leaves the old version in place. Failed requests
 * and downloads surface as `DownloadFailure`, which also carries whether an outage was the cause;
 * an abort surfaces as the signal's own reason.
 */
import { FileTransfer, TransferFailure } from 'Morlan/common/FileTransfer';
import { FileUtil } from 'Morlan/common/FileUtil';
import { PickListUtil, pickListFolder } from 'Morlan/common/PickListUtil';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isOutage, isSuccess } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { logFailure } from 'platform/log';
import { DownloadFailure } from './DownloadFailure';

/** Makes the server send everything. */
const DEFAULT_VERSION = '-1';
const PACKAGE = `${Globals.APPDATA_PATH_TEMP}/picklist_full.zip`;
const MANIFEST = 'manifest.json';

const { OK, NO_CONTENT } = Globals.httpStatus;

/**
 * Brings the pick lists on the device up to date. Those that are there stay until all new ones are, and do for this
 * sign-in if these can't be stored.
 */
export async function synchronizePickList(signal?: AbortSignal): Promise<void> {
  Logger.info('synchronizePickList: Synchronizing pick lists with the server.');
  const version = await getVersion();
  if (await checkPickListVersion(version, signal)) return;
  await downloadPickList(version, signal);
}

/** Browsers short of space remove files, but not the version, with which the server would send nothing. */
async function getVersion(): Promise<string> {
  // Without a package the left side is false and the result is '-1'; a missing or empty stored
  // version ends there too.
  return (
    ((await pickListFolder.hasPackage()) && localValues.get(Globals.STORAGE_KEY_PICKLIST_VERSION)) || DEFAULT_VERSION
  );
}

/** Gives whether the lists on the device are the latest. */
async function checkPickListVersion(version: string, signal?: AbortSignal): Promise<boolean> {
  Logger.info('checkPickListVersion: Checking pick list version against the server.');
  const response = await Comm.sendGetRequest(resource`config/checkpicklist?myversion=${version}`, undefined, signal);
  // Comes before the status is looked at, so that a cancelled check isn't logged and reported as a
  // failed one.
  signal?.throwIfAborted();
  const { status, statusText } = response;
  if (!isSuccess(response)) {
    throw failed('synchronizePickList(1) - check request error', `${status} ${statusText}`, isOutage(status));
  }
  // Only 200 and 204 have a meaning here. Any other status that `isSuccess` accepts would
  // otherwise count as "not up-to-date" and start a download.
  if (status !== OK && status !== NO_CONTENT) {
    throw new Error(`Pick list version check returned an unexpected result. status - ${status}`);
  }
  Logger.info(status === OK ? 'Pick list data set is not up-to-date' : 'Pick list data set is up-to-date.');
  return status === NO_CONTENT;
}

async function downloadPickList(version: string, signal?: AbortSignal): Promise<void> {
  Logger.info('downloadPickList: Downloading new pick lists from the server.');
  const url = resource`config/picklist?myversion=${version}`;
  try {
    const { Authorization } = Comm.getAuthentication();
    await new FileTransfer().download(url, PACKAGE, { headers: { Authorization }, signal });
    Logger.info('Picklist downloaded');
    await pickListFolder.replaceBy(PACKAGE);
    PickListUtil.reset();
    Logger.info('Pick list data set stored');
    await maintainPickListVersion();
  } catch (failure) {
    signal?.throwIfAborted();
    // Built before the decision below, so the failure is logged even when the sign-in goes on with
    // the old lists.
    const reason = failed('synchronizePickList(2) - error', failure);
    if (!FileUtil.isStorageFailure(failure) || !(await hasLists())) throw reason;
  }
}

/**
 * Reads the lists instead of asking whether a package exists: unreadable ones count as none.
 */
function hasLists(): Promise<boolean> {
  return pickListFolder.readTexts().then(
    () => true,
    () => false,
  );
}

/** Without a version, the next sign-in downloads everything again. */
async function maintainPickListVersion(): Promise<void> {
  let version = DEFAULT_VERSION;
  try {
    const { Manifest } = JSON.parse(await pickListFolder.readText(MANIFEST));
    // A number 12 becomes '12' and 0 stays '0', while a missing or empty version gives '-1'.
    version = String(Manifest?.PicklistVersion ?? '') || DEFAULT_VERSION;
    Logger.info(`New pick list version: ${version}`);
  } catch (failure) {
    Logger.warn(`maintainPickListVersion - cannot get pick list version, error: ${failure}`);
  }
  localValues.set(Globals.STORAGE_KEY_PICKLIST_VERSION, version);
}

/**
 * `isAway` can be derived only from a `TransferFailure`. The version check passes text as its
 * reason, so it has to give the flag itself.
 */
function failed(
  what: string,
  reason: unknown,
  isAway = reason instanceof TransferFailure && reason.isOutage,
): DownloadFailure {
  logFailure(what, reason);
  return new DownloadFailure(text('DownloadPicklistError'), isAway);
}
