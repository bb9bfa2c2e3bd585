/*
 * Deals with the files that go with an order, in both directions: documents that the phone fetches
 * and opens offline, and photos that it sends after the form they belong to. The desk offers the
 * documents, and faults slow a download down so that it can be stopped. Photos are compared by
 * their hashes, before and after the sending, to show that the same ones arrive. The last test has
 * the desk change and withdraw an order while its documents are on the screen.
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
import { choose } from './support/filling.ts';
import { kill } from './support/kill.ts';
import { act, answer } from './support/panels.ts';
import { choosePhoto, hashOf, photosOn, photosSent, samplePhoto } from './support/photos.ts';

const STATION = 'Repair remote control';
const STATION_NUMBER = '4190003';

const documents = (page: Page) => page.locator('#attachmentsPanel');
const photos = (page: Page) => page.locator('#attachmentsUploadPanel');

async function openDocuments(page: Page): Promise<void> {
  await tap(page, 'Attachments');
  // The heading with the count shows that the panel has been filled, and not just opened.
  await documents(page).getByText('Attachments (').waitFor();
}

async function leave(page: Page, panel: ReturnType<typeof documents>): Promise<void> {
  await panel.getByRole('button', { name: 'Back' }).tap();
  // What lies under a closed panel can't be tapped at once, so whoever calls this may go on
  // tapping straight away.
  await page.waitForTimeout(SURPRISE);
}

test('a phone fetches the documents of an order, and reads them without a network', async ({ phone, server }) => {
  const desk = await begin(phone, server.address);
  const cell = (name: string) => documents(phone).getByRole('button', { name });
  await openOrder(phone, STATION);
  await openDocuments(phone);
  // The answer is held back for a minute, so the download is sure to be running when the progress
  // bar is looked for and the button to stop it is tapped.
  await desk.fault({ path: '/Vuv/download?file=permit.tiff', delay: 60_000 });
  await tap(phone, 'Download All');
  await cell('permit.tiff').getByRole('progressbar').waitFor();
  await tap(phone, 'Stop download');
  // The second attempt fetches what the first one had not. It still ends in a message, the same
  // that old-wiring.pdf brings below when it is opened.
  await tap(phone, 'Download All');
  await answer(phone, 'could not be downloaded or opened', 'OK');

  await phone.context().setOffline(true);
  await openPicture(cell('mill-row.png'));
  // Going on twice from mill-row.png leads to permit.tiff, the document whose download was
  // stopped. That it shows without a network proves that the second attempt has fetched it.
  await tap(phone, 'Next');
  await tap(phone, 'Next');
  await phone.getByRole('img', { name: 'permit.tiff' }).waitFor();
  await tap(phone, 'Close');
  await readPdf(cell('Brück & Sohn RC-7.pdf'));
  await cell('old-wiring.pdf').tap();
  await answer(phone, 'could not be downloaded or opened', 'OK');
  await cell('settings.xlsx').tap();
  await answer(phone, 'Files of this type cannot be shown', 'OK');
  await leave(phone, documents(phone));
});

test('photos of a form reach the server after it, though the order has left a phone that was killed', async ({
  phone,
  server,
}) => {
  // The sample comes from the server, so it is fetched while there is a network.
  const picked = await samplePhoto(server.address);
  const desk = await begin(phone, server.address);
  await openOrder(phone, STATION);
  await work(phone, 'En route', 'On site');
  await phone.context().setOffline(true);
  await openForm(phone, 'Safety on site');
  await takePhoto(phone);
  await choosePhoto(phone, picked);
  await tap(phone, 'Photos');
  // With the photo taken and the one chosen before, these two make four. One is removed below,
  // which leaves the three that are expected after the restart.
  for (let taken = 0; taken < 2; taken++) await takePhoto(phone);
  await openPicture(photos(phone).getByRole('button', { name: '.jpg' }).first());
  await tap(phone, 'Remove');
  await tap(phone, 'Close');

  // The form is still a draft here. Both the draft and its photos have to outlive the client.
  const page = await kill(phone);
  await signIn(page, server.address);
  await openOrder(page, STATION);
  await page.getByText('Draft').waitFor();
  await openForm(page, 'Safety on site');
  await page.getByRole('button', { name: 'Photos' }).getByText('3').waitFor();
  const taken = await photosOn(page, STATION_NUMBER);
  // The chosen photo is looked for by its hash, so it has to be among the three byte for byte, and
  // it isn't the one that was removed.
  expect([taken.length, taken.includes(hashOf(picked))]).toEqual([3, true]);
  await page.getByRole('switch', { name: 'Site secured' }).tap();
  await tap(page, 'Send');
  await page.getByText('Handed in: ').waitFor();
  // Rejecting takes the order off the phone while its form and photos still wait to be sent. They
  // must not go with it.
  await act(page, 'Reject');
  await choose(page, 'Reason', 'Needs another skill');
  await page.getByRole('textbox', { name: 'Notes' }).fill('The module has to be ordered');
  await tap(page, 'Submit');
  await page.locator('#taskTabPanel').waitFor();
  await page.context().setOffline(false);
  await allSent(page);
  // These are the hashes that were read from the phone before the order left it.
  expect(await photosSent(desk, server.address, STATION_NUMBER)).toEqual(taken);
  expect((await desk.order(STATION_NUMBER)).forms).toHaveLength(1);
});

test('the documents that are open follow the desk, and an earlier form has its photos', async ({ phone, server }) => {
  const desk = await begin(phone, server.address);
  // Puts the order anew with just these documents: offer('permit.tiff') gives it the list [{
  // FileName: 'permit.tiff' }].
  const offer = (...names: string[]) =>
    desk.putOrder('crew1', '4170002', { OrderAttachment: names.map((FileName) => ({ FileName })) });
  await offer('permit.tiff');
  await openOrder(phone, 'Check low voltage');
  await openDocuments(phone);
  // The panel is open meanwhile, and its count has to rise to 2 without the crew leaving it.
  await offer('permit.tiff', 'mill-row.png');
  await documents(phone).getByText('Attachments (2)').waitFor();
  await unmasked(phone);
  await leave(phone, documents(phone));

  await work(phone, 'En route', 'On site');
  await openForm(phone, 'Safety on site');
  await takePhoto(phone);
  await phone.getByRole('switch', { name: 'Site secured' }).tap();
  await tap(phone, 'Send');
  await phone.getByText('Handed in: ').waitFor();
  await allSent(phone);
  await openHistory(phone);
  await phone.locator('#workhistorylist .ui-list-row').first().tap();
  await phone.locator('#workhistoryattachmentbtn').tap();
  // The history shows the one photo of the form, and not the two documents that the order has.
  await documents(phone).getByText('Attachments (1)').waitFor();
  await phone.waitForTimeout(SURPRISE);
  await documents(phone).getByRole('button', { name: '.jpg' }).tap();
  // The first tap brings the picture into its cell. Once it is there, it can be opened in the
  // viewer.
  await documents(phone).locator('.ui-image').waitFor();
  await openPicture(documents(phone).getByRole('button', { name: '.jpg' }));
  await desk.withdrawOrder('4170002');
  await answer(phone, 'has been removed from your list', 'OK');
  // Panel and viewer may stay in the page, but neither may be visible once the order they belong
  // to is gone.
  expect(await phone.locator('#attachmentsPanel, #imageViewer').filter({ visible: true }).count()).toBe(0);
});
