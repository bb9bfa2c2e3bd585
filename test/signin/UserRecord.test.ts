/*
 * Checks when `UserRecord.sendUserDetails` tells the server of a changed user record, and from
 * when on the change counts as sent. There is no page here: the stores are filled directly, and
 * `drive` makes the change. With `false` a test awaits the sending and reads the log of the desk
 * with `told`; with `true` the message goes into the queue, which is held during each test so that
 * `queued` can show it.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Features } from 'Morlan/mobile/logic/Features';
import { UserRecord } from 'Morlan/mobile/logic/UserRecord';
import type { Release } from 'framework/events/Observable';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { configure, connect, desk, downloadConfiguration } from '../configuration/sample';
import { queued } from '../orders/support';
import { expectError } from '../support/setup';

let release: Release;

const isModified = () => UserRecord.getUserRecord().data.IsModified;

/** The vehicles that the server was told of, each with its answer. */
async function told(): Promise<string[]> {
  const requests = await desk.requests();
  const details = requests.filter(({ path }) => path === '/ZVWeb/resources/users/crew1/userdetails');
  return details.map(({ status, body }) => `${status} ${body.SendUserDetails.ExtendedData.UserRecord.LastVehicle}`);
}

function drive(LastVehicle: string): void {
  UserRecord.getUserRecord().set({ LastVehicle });
  UserRecord.setUserRecordModified();
}

beforeAll(async () => {
  configure(await downloadConfiguration());
  loadConfigs();
  await connect();
  // This name becomes part of the address that `told` looks for, users/crew1/userdetails.
  getStore('CurrentUserStore').add({ LogonID: 'crew1' });
  Comm.start();
});
beforeEach(async () => {
  await desk.reset();
  release = Comm.holdQueue();
  Features.enableFeature('SendUserDetails');
});
afterEach(async () => {
  // The messages are removed before the queue is released, or they would go out and appear in the
  // log of the desk.
  await getStore('MessageLoStore').clearAllData('');
  release();
});

test('a change is sent once, and the same vehicle again is news after another one', async () => {
  for (const vehicle of ['VAN-01', 'VAN-02', 'VAN-01']) {
    drive(vehicle);
    await UserRecord.sendUserDetails(false);
    // Nothing has changed since the call before, so six calls make three requests. The first
    // vehicle is sent again at the end, because only the one sent last counts as known.
    await UserRecord.sendUserDetails(false);
  }
  expect(await told()).toEqual(['204 VAN-01', '204 VAN-02', '204 VAN-01']);
});

test('a change that the server has not got is sent after a restart, and counts as sent once it is queued', async () => {
  await desk.fault({ path: '/ZVWeb/resources/users/crew1/userdetails', status: 503 });
  drive('VAN-02');
  await UserRecord.sendUserDetails(false);
  // Saves the changed record, since `createStores` replaces the stores and only what is in the
  // database comes back.
  await getStore('UserRecordStore').sync();
  // Taken out before the stores are replaced and put back afterwards, since the new stores have no
  // configuration yet.
  const configuration = getStore('ConfigStore').allRecords.map(({ data }) => data);
  createStores();
  configure(configuration);
  getStore('CurrentUserStore').add({ LogonID: 'crew1' });
  await expect.poll(isModified).toBe(true);
  UserRecord.sendUserDetails(true);
  // The second call follows without waiting. It adds nothing, because the first has already marked
  // the change as sent on putting it into the queue.
  UserRecord.sendUserDetails(true);
  expect([queued(), isModified()]).toEqual([['PUT users/crew1/userdetails SendUserDetails'], false]);
});

test('a change waits for a server that wants it, and for a configuration that says how to send it', async () => {
  drive('JEEP-01');
  Features.disableFeature('SendUserDetails');
  await UserRecord.sendUserDetails(false);
  Features.enableFeature('SendUserDetails');
  expectError('does not say how to send the user record');
  const info = getStore('ConfigStore').findAllExact('obj', 'recordInfo')!;
  const { value } = info.data;
  info.set({ value: {} });
  await UserRecord.sendUserDetails(false);
  // Put back before the comparison, as the store also serves other tests. Neither attempt has
  // reached the server, and the record is still marked as modified, so a later attempt can send
  // it.
  info.set({ value });
  expect([await told(), isModified()]).toEqual([[], true]);
});
