/*
 * Cuts the storage that the browser grants the client, and checks that the crew can work on, is
 * told what could not be stored, and loses nothing once there is room. `setRoom` sets the limit,
 * `addTiles` uses room up and `lookAgain` makes the client try again. Each test starts the same
 * device several times, so what a later start shows must have outlived the page before it.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { DEVICES, openForm, openOrder, signIn, tap, work } from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { openPicture } from './support/documents.ts';
import { ownBrowser } from './support/ownBrowser.ts';
import { answer } from './support/panels.ts';
import { choosePhoto, samplePhoto } from './support/photos.ts';
import { stepsSent } from './support/stepsSent.ts';

/** Leaves the client so many bytes, or all there are. Less than before it only gets before it opens its database. */
async function setRoom(page: Page, address: string, quotaSize?: number): Promise<void> {
  const session = await page.context().newCDPSession(page);
  // Without a `quotaSize` the override is lifted, and the browser's own limit holds again.
  await session.send('Storage.overrideQuotaForOrigin', { origin: new URL(address).origin, quotaSize });
}

/** The crew comes back to the client: it tries again what it couldn't store. */
const lookAgain = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));

/** Fills so many megabytes with tiles of the map. */
const addTiles = (page: Page, megabytes: number) =>
  page.evaluate(async (count) => {
    const database = await new Promise<IDBDatabase>((resolve) => {
      // No version is given, so the database is opened as it stands; the client must have created
      // its `tiles` store before.
      const opening = indexedDB.open('TilesDB');
      opening.onsuccess = () => resolve(opening.result);
    });
    const transaction = database.transaction('tiles', 'readwrite');
    for (let index = 0; index < count; index++) {
      const picture = new Blob([new Uint8Array(1_000_000)], { type: 'image/png' });
      transaction.objectStore('tiles').put({ url: `tile ${index}`, picture, timestamp: Date.now() });
    }
    await new Promise((resolve) => {
      // The tiles are stored only when the transaction completes, and the test reads the usage
      // right after.
      transaction.oncomplete = resolve;
    });
    database.close();
  }, megabytes);

const usage = (page: Page) => page.evaluate(async () => (await navigator.storage.estimate()).usage!);

test('on a full device a crew signs in and works, and loses nothing once there is room', async ({ server }) => {
  const device = ownBrowser({ ...DEVICES.phone, baseURL: server.address });
  const desk = await begin(await device.start(), server.address);
  await desk.configure('localizedStrings', { UpdateForms: 'Reports' });

  const page = await device.start();
  await setRoom(page, server.address, 1000);
  await signIn(page, server.address);
  await answer(page, 'Your work cannot be stored on this device', 'OK');
  for (const number of ['4711', '4712']) {
    // These orders arrive when the device has no room, and have to be shown all the same.
    await desk.putOrder('crew1', number, { IsEmergency: true });
    await page.getByText(number).waitFor();
  }
  await openOrder(page, 'Check low voltage');
  await work(page, 'En route');
  await expect.poll(() => stepsSent(desk)).toEqual(['204 4170002 Enroute']);
  await page.context().setOffline(true);
  // From here on the new work is neither on the server nor in storage, so the running client alone
  // holds it.
  await work(page, 'On site');
  await openForm(page, 'Safety on site');
  await page.getByRole('switch', { name: 'Site secured' }).tap();
  await tap(page, 'Send');
  const form = page.locator('#updateFormList').getByRole('row', { name: 'Safety on site' });
  await form.getByText('Handed in: ').waitFor();
  await form.getByText('Not stored yet').waitFor();

  await setRoom(page, server.address);
  await lookAgain(page);
  await page.getByText('Everything is stored on this device again').waitFor();
  expect(await form.textContent()).not.toContain('Not stored yet');
  // The browser is ended here, so the next start finds only what was stored when the room came
  // back.
  await device.kill();

  const next = await device.start();
  await signIn(next, server.address);
  await allSent(next);
  // En route had reached the server before and must not be repeated; the other two come from
  // storage, in the order in which they were done.
  expect(await stepsSent(desk)).toEqual([
    '204 4170002 Enroute',
    '204 4170002 Onsite',
    '204 4170002 OrderUpdate SiteSafety',
  ]);
});

test('on a full device photos take the room of tiles, and the work that of photos that the crew removes', async ({
  server,
}) => {
  const device = ownBrowser({ ...DEVICES.phone, baseURL: server.address });
  // Bytes after the end of a JPEG don't disturb the picture, so the zeros just make the photo
  // larger than 4 MB.
  const photo = Buffer.concat([await samplePhoto(server.address), Buffer.alloc(4_000_000)]);
  const page = await device.start();
  await begin(page, server.address);
  await openOrder(page, 'Check low voltage');
  await work(page, 'En route', 'On site');
  await openForm(page, 'Safety on site');
  await addTiles(page, 9);
  // The limit equals what is in use, so photos have to take the room of the 9 MB of tiles: two of
  // just over 4 MB fit, but three would need more than 12.
  await setRoom(page, server.address, await usage(page));
  for (let chosen = 0; chosen < 3; chosen++) await choosePhoto(page, photo);
  await answer(page, 'The photo could not be attached', 'OK');
  // The next start gets 3 MB less than is in use now. Removing one photo frees over 4 MB, which is
  // enough for the work to be stored.
  const left = (await usage(page)) - 3_000_000;

  const next = await device.start();
  await setRoom(next, server.address, left);
  await signIn(next, server.address);
  await answer(next, 'Your work cannot be stored on this device', 'OK');
  await openOrder(next, 'Check low voltage');
  await openForm(next, 'Safety on site');
  await tap(next, 'Photos');
  const photos = next.locator('#attachmentsUploadPanel').getByRole('button', { name: '.jpg' });
  expect(await photos.count()).toBe(2);
  await openPicture(photos.first());
  await tap(next, 'Remove');
  await lookAgain(next);
  await next.getByText('Everything is stored on this device again').waitFor();
});
