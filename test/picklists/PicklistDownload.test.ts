/*
 * Checks how a sign-in brings the pick lists up to date, against a test server that can be told to
 * fail. A synchronization first asks whether there is something newer than the stored version, and
 * only then downloads a package into the pick list folder. Lists and version must move together:
 * after a failure both are as before, so the next sign-in tries again. Tests compare the file on
 * the device, the stored version and the requests that the server has seen.
 */
import { FileUtil } from 'Morlan/common/FileUtil';
import { pickListFolder } from 'Morlan/common/PickListUtil';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { text } from 'Morlan/mobile/common/Localization';
import { localValues } from 'Morlan/mobile/common/localValues';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { synchronizePickList } from 'Morlan/mobile/logic/PicklistDownload';
import { device } from 'platform/Device';
import { FileFailure, files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { desk } from '../configuration/sample';
import { outcome } from '../support/outcome';
import { expectError } from '../support/setup';
import { putPackage } from './support';

const CHECK = '/ZVWeb/resources/config/checkpicklist';
const DOWNLOAD = '/ZVWeb/resources/config/picklist';

/**
 * Reads the file itself, so it shows what is stored on the device and fails if the folder is gone.
 */
const vehicles = async () => JSON.parse(await pickListFolder.readText('PICKLIST_VEHICLE.json'));
const asked = async () => (await desk.requests()).map(({ path }) => path.split('/config/')[1]);

/** From now on the device has no room to do this. */
function fill(operation: 'write' | 'move'): void {
  // Lasts until the mocks are restored, which a test has to do itself if it wants to go on with
  // room again.
  vi.spyOn(files, operation).mockRejectedValue(new FileFailure('QUOTA_EXCEEDED_ERR', 'full'));
}

beforeAll(async () => {
  FileUtil.start();
  await device.start();
});
beforeEach(async () => {
  await desk.reset();
  localStorage.clear();
  setHostUrl(location.hostname, location.port, 'http');
  Comm.saveAuthentication({ Authorization: `Basic ${btoa('crew1:crew1')}` });
  // Comes last, so that a test begins without lists and with the version -1, whatever the one
  // before has left.
  await Picklist.clearPickListCache();
});
afterEach(() => vi.restoreAllMocks());

test('a sign-in brings all lists, the next one only what is new', async () => {
  await synchronizePickList();
  const [first] = await vehicles();
  const version = localValues.get('PicklistVersion');
  expect(first.Code).toBe('VAN-01');
  // Nothing has changed on the server yet, so this call may only check. That is the third of the
  // five requests below; the last two belong to the changed list.
  await synchronizePickList();
  await desk.putPickList('PICKLIST_VEHICLE', [{ Code: 'BIKE', leaf: true }]);
  await synchronizePickList();
  expect(await vehicles()).toEqual([{ Code: 'BIKE', leaf: true }]);
  expect(localValues.get('PicklistVersion')).not.toBe(version);
  expect(await asked()).toEqual([
    'checkpicklist?myversion=-1',
    'picklist?myversion=-1',
    `checkpicklist?myversion=${version}`,
    `checkpicklist?myversion=${version}`,
    `picklist?myversion=${version}`,
  ]);
  // A finished download leaves nothing behind in the folder for temporary files.
  expect(await FileUtil.getFileList('Temp')).toEqual([]);
});

// The check and the download can each fail. A download with status 200 can fail too, if its
// content is no package. A status that the check does not know gets a message of its own and no
// logged error.
test.each([
  { failure: 'a refused check', fault: { path: CHECK, status: 503 }, message: 'DownloadPicklistError' },
  { failure: 'a refused download', fault: { path: DOWNLOAD, status: 503 }, message: 'DownloadPicklistError' },
  { failure: 'no package', fault: { path: DOWNLOAD, status: 200, body: 'PK' }, message: 'DownloadPicklistError' },
  { failure: 'an unknown answer', fault: { path: CHECK, status: 202 }, message: undefined },
])('$failure ends the sign-in and leaves the lists as they are', async ({ fault, message }) => {
  await synchronizePickList();
  const version = localValues.get('PicklistVersion');
  // The server has an empty list to offer now, so VAN-01 at the end shows that nothing of it came
  // through.
  await desk.putPickList('PICKLIST_VEHICLE', []);
  await desk.fault(fault);
  if (message) expectError(/synchronizePickList\([12]\)/);
  const told = message ? text(message) : 'Pick list version check returned an unexpected result. status - 202';
  expect(await outcome(synchronizePickList())).toBe(told);
  expect([(await vehicles())[0].Code, localValues.get('PicklistVersion')]).toEqual(['VAN-01', version]);
});

test.each(['write', 'move'] as const)(
  'without room to %s new lists a sign-in goes on with the lists from before, but not without any',
  async (operation) => {
    expectError('synchronizePickList(2)');
    // The first sign-in has no lists to fall back on and must fail. Later there are some, and the
    // same lack of room lets the sign-in succeed with the old ones.
    fill(operation);
    expect(await outcome(synchronizePickList())).toBe(text('DownloadPicklistError'));
    vi.restoreAllMocks();
    await synchronizePickList();
    const version = localValues.get('PicklistVersion');
    await desk.putPickList('PICKLIST_VEHICLE', []);
    fill(operation);
    await synchronizePickList();
    // The version stays old together with the lists. Were it moved on, the next check would find
    // nothing new and the empty list would never arrive.
    expect([(await vehicles())[0].Code, localValues.get('PicklistVersion')]).toEqual(['VAN-01', version]);
    vi.restoreAllMocks();
    await synchronizePickList();
    expect(await vehicles()).toEqual([]);
    expect(localValues.get('PicklistVersion')).not.toBe(version);
  },
);

test('lists that the browser has removed come back', async () => {
  await synchronizePickList();
  // Only the files go, not the stored version. The version alone therefore must not decide that
  // the lists are up to date.
  await pickListFolder.remove();
  await synchronizePickList();
  expect(await vehicles()).toContainEqual(expect.objectContaining({ Code: 'VAN-01' }));
});

test('lists without a version are downloaded again the next time', async () => {
  const content = await files.readBytes(await putPackage({ 'A.json': '[]' }));
  // Kept before the spy takes its place; calling fetch inside the replacement would lead back into
  // it without end.
  const real = globalThis.fetch;
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) =>
    String(url).includes('/picklist?') ? Promise.resolve(new Response(content)) : real(url, init),
  );
  await synchronizePickList();
  // The lists are stored and usable, but the version stays at -1, which asks for everything the
  // next time.
  expect([await pickListFolder.readText('A.json'), localValues.get('PicklistVersion')]).toEqual(['[]', '-1']);
});

test('another server begins without lists', async () => {
  await synchronizePickList();
  // Clearing takes both the version and the files, so the lists of one server cannot be taken for
  // those of another.
  expect([await Picklist.clearPickListCache(), localValues.get('PicklistVersion')]).toEqual([true, '-1']);
  expect(await outcome(vehicles())).toBe('NOT_FOUND_ERR');
});
