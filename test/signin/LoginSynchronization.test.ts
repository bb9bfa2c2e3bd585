/*
 * Checks what `LoginSynchronization.execute` brings to the device, and that an attempt that fails
 * leaves the former configuration and rules in use. Before each test the desk is reset and the
 * client synchronized once, which gives the state `OLD`; after `publish`, a successful attempt
 * leads to `NEW`. `state` gathers what is compared with these two from memory, the database and
 * the files. `execute` resolves to nothing on success, and otherwise to a failure with a message
 * and `isOutage`.
 */
import { ConfigStore } from 'Mobile/store/ConfigStore';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { ruleFolder } from 'Morlan/common/validation/ruleFolder';
import { text } from 'Morlan/mobile/common/Localization';
import { LoginSynchronization } from 'Morlan/mobile/logic/LoginSynchronization';
import { FileFailure, files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { connect, desk } from '../configuration/sample';
import { expectError, lines } from '../support/setup';

const CONFIGURATION = '/ZVWeb/resources/config/';
const RULES = '/ZVWeb/resources/config/validation';
const LISTS = '/ZVWeb/resources/config/picklist';
const MAP = '/ZVWeb/Mobile/production/data/MapProperties.json';

/**
 * The first text is that of the store in use, the second that of the saved table. Without a
 * configured text the client falls back to its own, 'FORMS'.
 */
const OLD = {
  texts: [undefined, undefined],
  requests: ['WorkRequest', 'PartRequest'],
  hasNewRules: false,
  temporary: [],
};
const NEW = { texts: ['Reports', 'Reports'], requests: ['NewForm'], hasNewRules: true, temporary: [] };

/** What the client works with, and what the device has. */
async function state() {
  // A second store, loaded afresh, shows what is saved. It differs from the store in use if an
  // attempt has changed only one of the two.
  const table = new ConfigStore();
  await table.load();
  const texts = [getStore('ConfigStore'), table].map(
    (store) => store.findAllExact('obj', 'localizedStrings')!.data.value.UpdateForms,
  );
  return {
    texts,
    requests: getStore('HostRequestListStore').records.map(({ id }) => id),
    hasNewRules: (await ruleFolder.readTexts()).has('NewForm.js'),
    temporary: await files.list('Temp'),
  };
}

/** The deployment gets a new configuration, and new rules. */
async function publish(): Promise<void> {
  await desk.configure('localizedStrings', { UpdateForms: 'Reports' });
  await desk.configure('HostRequestList', [{ name: 'NewForm', extName: 'New', cfgObj: 'NewForm' }]);
  // The rules may be empty, because `state` only asks whether there is a file of that name.
  await desk.setRules('NewForm', '');
}

beforeAll(connect);
beforeEach(async () => {
  // The desk comes first, as `execute` downloads from it: otherwise the client would start with
  // what the last test had published.
  await desk.reset();
  createStores();
  await LoginSynchronization.execute();
});
afterEach(() => vi.restoreAllMocks());

// In this table 0, 502, 503 and 504 count as an outage, while 403, 404 and 500 do not.
test.each([
  { what: 'the configuration', fault: { path: CONFIGURATION, status: 503 }, isOutage: true },
  { what: 'the configuration', fault: { path: CONFIGURATION, status: 500 }, isOutage: false },
  { what: 'the rules', fault: { path: RULES, status: 0 }, isOutage: true },
  { what: 'the rules', fault: { path: RULES, status: 404 }, isOutage: false },
  { what: 'the version of the lists', fault: { path: '/ZVWeb/resources/config/check', status: 502 }, isOutage: true },
  { what: 'the lists', fault: { path: LISTS, status: 504 }, isOutage: true },
  { what: 'the map settings', fault: { path: MAP, status: 403 }, isOutage: false },
])('$fault.status for $what: is that an outage? $isOutage', async ({ fault, isOutage }) => {
  expectError(/./);
  // Changes the lists after the client has fetched them, so that the next attempt has a reason to
  // ask for them and can meet the fault.
  await desk.putPickList('PICKLIST_VEHICLE', []);
  await desk.fault(fault);
  expect(await LoginSynchronization.execute()).toMatchObject({ isOutage });
});

test.each([
  { body: {}, names: ['Map'] },
  { body: { providerList: null }, names: ['Map'] },
  { body: { providerList: {} }, names: ['Map'] },
  { body: { providerList: [] }, names: [] },
])('map settings $body', async ({ body, names }) => {
  // A `providerList` that is missing, null or no array is replaced by one with the provider 'Map'.
  // An empty array is a valid answer and stays empty.
  await desk.fault({ path: MAP, status: 200, body });
  expect(await LoginSynchronization.execute()).toBeUndefined();
  expect(getStore('MapPropertiesStore').first!.data.providerList.map(({ name }) => name)).toEqual(names);
});

test('the first failure ends what the others wait for, and the next attempt begins afresh', async () => {
  expectError('LoginSynchronization.execute');
  await publish();
  // The rules would take a minute, but the map settings fail after 300 milliseconds. The attempt
  // has to end with that failure instead of waiting for the rules.
  await desk.fault({ path: RULES, delay: 60_000 });
  await desk.fault({ path: MAP, status: 500, delay: 300 });
  expect(await LoginSynchronization.execute()).toMatchObject({ isOutage: false });
  expect([await state(), text('UpdateForms')]).toEqual([OLD, 'FORMS']);
  // The faults were met by the first attempt, so this one gets everything, including the rules
  // that were still under way before.
  expect(await LoginSynchronization.execute()).toBeUndefined();
  expect([await state(), text('UpdateForms')]).toEqual([NEW, 'Reports']);
});

/**
 * Two kinds of failure, each in the manner of what it replaces: writing a file rejects its
 * promise, while `clear` of an object store throws at once.
 */
const full = () => Promise.reject(new FileFailure('QUOTA_EXCEEDED_ERR', 'full'));
const refuse = () => {
  throw new Error('full');
};

test.each([
  { what: 'an outage', message: 'ValidationDownloadError', meet: () => desk.fault({ path: RULES, status: 503 }) },
  {
    what: 'a configuration without order fields',
    message: 'SynchronizationErrorMsg',
    meet: () => desk.configure('TaskDetailModel', { fields: [] }),
  },
  { what: 'no room for rules', meet: async () => void vi.spyOn(files, 'write').mockImplementation(full) },
  {
    what: 'no room for the configuration',
    meet: async () => void vi.spyOn(IDBObjectStore.prototype, 'clear').mockImplementation(refuse),
  },
])('$what leaves the configuration and its rules as they were', async ({ message, meet }) => {
  expectError(/./);
  await publish();
  await meet();
  // The cases without a message expect `undefined`: where only the room is missing, the attempt
  // reports no failure, although the old state stays.
  expect((await LoginSynchronization.execute())?.message).toBe(message && text(message));
  expect(await state()).toEqual(OLD);
});

test('a client that ended between configuration and rules has both at the next start, also without a network', async () => {
  await publish();
  // A move that never settles holds the client between saving the configuration and putting the
  // rules in place, as if it had ended there. For the same reason `execute` is not awaited.
  const move = vi.spyOn(files, 'move').mockReturnValue(new Promise(() => {}));
  LoginSynchronization.execute();
  await expect.poll(() => move.mock.calls.length).toBe(1);
  // Has to come before `loadCached`, which finishes the interrupted move. Nothing is downloaded
  // from here on, since `execute` is not called again.
  move.mockRestore();
  createStores();
  await getStore('ConfigStore').load();
  await LoginSynchronization.loadCached();
  expect(await state()).toEqual(NEW);
});

test('the version before has left rules and lists in folders: they serve until the first packages are there', async () => {
  for (const [path, name, content] of [
    ['Picklist', 'OLD_LIST.json', '[{ "Code": "A" }]'],
    ['Validation', 'OldForm.js', ''],
  ]) {
    // Without the package the client has to turn to the folder. `current` holds the path of the
    // subfolder in use, here the one called 2.
    await files.remove(`${path}.zip`);
    await files.write(`${path}/2/${name}`, content!);
    await files.write(`${path}/current`, `${path}/2`);
  }
  await LoginSynchronization.loadCached();
  expect(lines.map(({ message }) => message)).toContain('Validation rule cached: OldForm');
  expect(await PickListUtil.load('OLD_LIST')).toBe(true);
  expect(await LoginSynchronization.execute()).toBeUndefined();
  // Once the packages are there, the folders with their `current` files are gone.
  expect((await files.list('')).sort()).toEqual(['MapCache', 'Picklist.zip', 'Temp', 'Validation.zip']);
});
