/*
 * Follows documents and photos between desk, tablet and server. Documents are fetched with a
 * network and opened without one; photos go the other way, taken offline and sent later. The last
 * test changes and withdraws orders while their attachments are on the screen. Hashes from the
 * photo helpers show that the very same pictures arrive, where a count alone would not.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import {
  openForm,
  openHistory,
  openOrder,
  SURPRISE,
  signIn,
  takePhoto,
  tap,
  unmasked,
  work,
} from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { openPicture, readPdf } from './support/documents.ts';
import { kill } from './support/kill.ts';
import { answer } from './support/panels.ts';
import { choosePhoto, hashOf, photosOn, photosSent, samplePhoto } from './support/photos.ts';

const STATION = 'Repair remote control';
const STATION_NUMBER = '4190003';
const LOST = 'could not be downloaded or opened';

/**
 * The name may be a part of the row's own, in any case of letters. '.jpg' therefore finds the rows
 * of several photos, and callers narrow it with first() or last().
 */
const row = (page: Page, name: string) => page.locator('#attachmentscontainer').getByRole('row', { name });

/** Fetches what is missing of the list. */
const fetchAll = (page: Page) => page.getByRole('button', { name: 'Download All' }).tap();

test('a tablet has the documents of an order and of its poles, also without a network', async ({ tablet, server }) => {
  const desk = await begin(tablet, server.address);
  await openOrder(tablet, STATION);
  await tap(tablet, 'Details');
  await tap(tablet, 'Attachments');
  // Holding this one file back for a minute leaves time to see its spinner and to stop the
  // download. The second Download All still has to bring it, as it is opened offline below.
  await desk.fault({ path: '/Vuv/download?file=permit.tiff', delay: 60_000 });
  await fetchAll(tablet);
  await row(tablet, 'permit.tiff').locator('.m-attachmentsItemLoadSpinner').waitFor();
  await tap(tablet, 'Stop download');
  await fetchAll(tablet);
  // The run ends with this message although the pictures have come: old-wiring.pdf gives the same
  // answer when it is tapped later.
  await answer(tablet, LOST, 'OK');

  await tablet.context().setOffline(true);
  await openPicture(row(tablet, 'mill-row.png').first());
  // Two steps on from mill-row.png is permit.tiff, the file whose download was stopped before.
  await tap(tablet, 'Next');
  await tap(tablet, 'Next');
  await tablet.getByRole('img', { name: 'permit.tiff' }).waitFor();
  await tap(tablet, 'Close');
  await readPdf(row(tablet, 'Brück & Sohn RC-7.pdf'));
  await row(tablet, 'old-wiring.pdf').tap();
  await answer(tablet, LOST, 'OK');
  await tap(tablet, 'Back');
  await tablet.context().setOffline(false);

  await openOrder(tablet, 'Inspect poles');
  await work(tablet, 'En route', 'On site');
  await tap(tablet, 'To do');
  const pole = tablet.locator('#activitylist').getByRole('row').filter({ hasText: 'LF-106' });
  await pole.getByRole('button', { name: 'Attachments' }).tap();
  await tablet.waitForTimeout(SURPRISE);
  // This tap, with the network on, brings the document of the pole to the tablet. The reading
  // below then has to do without the network.
  await row(tablet, 'low-farm-road.pdf').tap();
  await unmasked(tablet);
  await tablet.context().setOffline(true);
  await readPdf(row(tablet, 'low-farm-road.pdf'));
});

test('photos outlive a kill, reach the server after their form, and are in the work history', async ({
  tablet,
  server,
}) => {
  const desk = await begin(tablet, server.address);
  const chosen = await samplePhoto(server.address);
  await openOrder(tablet, STATION);
  await work(tablet, 'En route', 'On site');
  await tablet.context().setOffline(true);
  await openForm(tablet, 'Safety on site');
  await choosePhoto(tablet, chosen);
  // One chosen picture and three taken make four, and removing one leaves the three that are
  // counted after the restart.
  for (let taken = 0; taken < 3; taken++) await takePhoto(tablet);
  await tap(tablet, 'Photos');
  // The last row has to be one of the photos taken here, as the chosen one is looked for by its
  // hash further down.
  await row(tablet, '.jpg').last().tap();
  await tablet.waitForTimeout(SURPRISE);
  await tap(tablet, 'Remove');
  await tap(tablet, 'Close');

  const page = await kill(tablet);
  await signIn(page, server.address);
  await openOrder(page, STATION);
  await work(page, 'Resume');
  await openForm(page, 'Safety on site');
  await page.getByRole('button', { name: 'Photos' }).getByText('3').waitFor();
  // Read before the form is sent, while the photos still wait on the device. The hashes are kept
  // to be compared with what the server has in the end.
  const taken = await photosOn(page, STATION_NUMBER);
  expect([taken.length, taken.includes(hashOf(chosen))]).toEqual([3, true]);
  await page.getByRole('switch', { name: 'Site secured' }).tap();
  await tap(page, 'Send');
  // The form counts as handed in while the network is still off; sending it is a matter for later.
  await page.getByText('Handed in: ').waitFor();
  await page.context().setOffline(false);
  await allSent(page);
  // Equal sorted lists mean that no photo was lost, doubled or altered on its way through the kill
  // and the upload.
  expect(await photosSent(desk, server.address, STATION_NUMBER)).toEqual(taken);

  await openHistory(page);
  await page.locator('#workhistorylist').getByRole('row').nth(1).tap();
  await tap(page, 'Attachments');
  await fetchAll(page);
  await unmasked(page);
  await page.waitForTimeout(SURPRISE);
  await openPicture(row(page, '.jpg').first());
});

test('the lists follow what the desk does with their orders', async ({ tablet, server }) => {
  const desk = await begin(tablet, server.address);
  // Names the whole list each time, not an addition to it: the second call repeats permit.tiff to
  // keep it next to mill-row.png.
  const offer = (...names: string[]) =>
    desk.putOrder('crew1', '4170002', { OrderAttachment: names.map((FileName) => ({ FileName })) });
  await offer('permit.tiff');
  await openOrder(tablet, 'Check low voltage');
  await tap(tablet, 'Details');
  await tap(tablet, 'Attachments');
  // The list is open at this moment, and the new row has to appear in it without a tap.
  await offer('permit.tiff', 'mill-row.png');
  await row(tablet, 'mill-row.png').waitFor();
  await tap(tablet, 'Back');

  await work(tablet, 'En route', 'On site');
  await openForm(tablet, 'Safety on site');
  await takePhoto(tablet);
  await tap(tablet, 'Photos');
  await openPicture(row(tablet, '.jpg').first());
  // The order goes while a photo of it fills the viewer, so the client has to close what belongs
  // to the order as well as the order itself.
  await desk.withdrawOrder('4170002');
  await answer(tablet, 'has been removed from your list', 'OK');
  await tablet.locator('#tasklist').waitFor();
  // Counts what can be seen, so elements that stay in the page but are hidden do no harm.
  expect(await tablet.locator('#attachmentscontainer, #imageViewer').filter({ visible: true }).count()).toBe(0);
});
