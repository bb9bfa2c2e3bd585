/*
 * Walks through the photo panel and the picture viewer of the phone as a crew would: taking
 * photos, selecting and removing them, and losing the screens when the order changes. Before each
 * test two orders are brought to an empty device, the first form of order a is opened and the
 * panel is shown over it. The helpers read the panel's title, its enabled buttons and its photos
 * from the page, while the form's record tells which files should be left.
 */
import { app } from 'Mobile/app';
import { Task } from 'Morlan/mobile/logic/Task';
import { openForm } from 'Morlan/mobile/logic/update/openForm';
import type { Release } from 'framework/events/Observable';
import type { Component } from 'framework/ui/Component';
import { find } from 'framework/ui/registry';
import { camera } from 'platform/Camera';
import { files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { emptyDevice } from '../orders/support';
import { element, shown, startPhone } from '../phone/support';
import { bring, forgetForms, send } from '../updates/support';
import { paint } from './support';

let release: Release;

const panel = () => page.getByRole('dialog').first();
/**
 * Without the exact match a name would also find buttons that merely contain it.
 */
const button = (name: string) => panel().getByRole('button', { name, exact: true });
const photos = () => page.getByRole('button', { name: /\.jpg/ });
/**
 * The event is fired straight at the app with just the two fields given here; the cast stands in
 * for the rest of its type.
 */
const becomes = (orderNumber: string, state: string) =>
  app.fire('orderStateUpdated', [{ orderNumber, state } as never]);
const isEmpty = () => find('#phoneNoPhotoNote')!.isVisible;
const title = () => element('attachmentsUploadPanel').querySelector('h1')!.textContent;
/** What can be tapped in the bars, with what their buttons say. */
const bars = () =>
  [...element('attachmentsUploadPanel').querySelectorAll<HTMLButtonElement>('.ui-toolbar button:enabled')]
    .filter((bar) => bar.checkVisibility())
    .map(({ textContent }) => textContent);

beforeAll(startPhone);
beforeEach(async () => {
  vi.spyOn(camera, 'isPresent', 'get').mockReturnValue(true);
  vi.spyOn(camera, 'takePicture').mockImplementation(() => paint('green'));
  release = await emptyDevice();
  forgetForms('a', 'b');
  send('A', 'SiteSafety!');
  // Both orders get the model that SiteSafety belongs to. Order b matters only to the case where
  // another order opens by itself.
  for (const number of ['a', 'b']) bring(number, { model: 'A' });
  becomes('a', 'ONS');
  // The rows come some time after the change of state, so the click has to wait for the first one.
  await expect.poll(() => element('updateFormList').querySelector('.ui-list-row')).toBeTruthy();
  element('updateFormList').querySelector<HTMLElement>('.ui-list-row')!.click();
  await expect.poll(() => openForm.isReady).toBe(true);
  await userEvent.click(page.getByRole('button', { name: 'Photos' }));
  await expect.poll(() => shown('attachmentsUploadPanel')).toBeDefined();
});
afterEach(() => {
  Task.removeTasks(['a', 'b'], true);
  // What emptyDevice handed out is released after the orders are gone; a new one is fetched before
  // the next test.
  release();
  vi.restoreAllMocks();
});

async function take(count: number): Promise<void> {
  // Expects a panel without photos, because it waits for the total to reach 1, then 2 and so on.
  // Waiting for each photo keeps a tap from landing while the last one is still being stored.
  for (let taken = 1; taken <= count; taken++) {
    await userEvent.click(button('Take photo'));
    await expect.poll(() => photos().elements().length).toBe(taken);
  }
}

/** The finger comes down twice, once it can mean what the screen has brought last. */
async function tapTwice({ element }: Component): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, 400));
  for (let times = 0; times < 2; times++) {
    // Made by hand so that both taps follow each other at once, each with the press before its
    // click. The callers expect the second tap to do nothing.
    element.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'touch' }));
    element.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  }
}

test('a form takes ten photos, and those that are chosen go together', async () => {
  const look = () => [title(), ...bars()].join(' | ');
  expect([look(), isEmpty()]).toEqual(['Photos | Back', true]);
  await take(10);
  await expect.element(button('Take photo')).toBeDisabled();
  expect([look(), isEmpty()]).toEqual(['Photos | Back | Select', false]);
  // If both taps counted, the second would switch the selection off again and the title would be
  // back at 'Photos'.
  await tapTwice(find('#attachmentMode')!);
  expect(look()).toBe('Select Items | Cancel');
  await userEvent.click(photos().nth(2));
  expect(look()).toBe('1 Photo Selected | Cancel | Remove');
  // A tap turns a selection round. The third photo is already selected, so tapping the first three
  // gives 1 + 2 - 1 = 2 selected photos, and the third is the one that stays.
  for (const index of [0, 1, 2]) await userEvent.click(photos().nth(index));
  expect(look()).toBe('2 Photos Selected | Cancel | Remove');
  // Read before the removal, since afterwards the record no longer knows where the first two files
  // were.
  const [first, second, third] = openForm.form!.record!.data.LocalFileUrls;
  await userEvent.click(button('Remove'));
  expect([look(), photos().elements().length]).toEqual(['Select Items | Cancel', 8]);
  expect(openForm.form!.record!.data.LocalFileUrls[0]).toEqual(third);
  // The files may go later than their entries. Asking for the size of a file that is gone fails,
  // which is turned into a word to compare.
  for (const { Url } of [first, second]) await expect.poll(() => files.size(Url).catch(() => 'gone')).toBe('gone');
  // All eight are clicked without waiting in between. Removing the last photos also ends the
  // selection, as there is nothing left to select.
  for (const photo of photos().elements()) (photo as HTMLElement).click();
  await userEvent.click(button('Remove'));
  expect([look(), find('#btnattachments')!.badgeText]).toEqual(['Photos | Back', 0]);
});

test('a photo that is no picture keeps its icon and its name', async () => {
  // Applies to the first photo alone; the second is green again, by the mock from the setup.
  vi.mocked(camera.takePicture).mockResolvedValueOnce(new Blob(['no picture']));
  await take(2);
  const pictures = () =>
    photos()
      .elements()
      .map((cell) => cell.querySelector('img')!.checkVisibility());
  // The img element is in the cell either way, but is hidden when its file can not be drawn.
  await expect.poll(pictures).toEqual([false, true]);
});

test('the photos that are looked at can be removed one by one', async () => {
  // Images in the viewer that are not visible are left out, which leaves the name of the picture
  // being looked at.
  const viewed = () =>
    page
      .getByRole('img')
      .elements()
      .filter((image) => image.closest('#imageViewer') && image.checkVisibility())
      .map((image) => (image as HTMLImageElement).alt);
  await take(3);
  const [first, , third] = openForm.form!.record!.data.LocalFileUrls;
  await userEvent.click(photos().nth(1));
  await expect.poll(viewed).toHaveLength(1);
  const remove = () => userEvent.click(find('#btnremoveimage')!.element);
  // A double tap must cost one photo only. With the middle one gone the viewer moves on to the
  // third; had the second tap counted, the first would show.
  await tapTwice(find('#btnremoveimage')!);
  await expect.poll(viewed).toEqual([third.FileName]);
  // The third is now the last, so the viewer falls back to the first. Removing that one too closes
  // the viewer and leaves the panel empty.
  await remove();
  await expect.poll(viewed).toEqual([first.FileName]);
  await remove();
  expect([shown('imageViewer'), isEmpty()]).toEqual([undefined, true]);
});

// Each cause is a function, because the table is built before the setup has brought any order.
test.each([
  { cause: 'its order is withdrawn', happens: () => Task.removeTasks(['a'], true) },
  { cause: 'the desk sets the order back', happens: () => becomes('a', 'STD') },
  { cause: 'another order opens by itself', happens: () => becomes('b', 'ENR') },
])('photos and viewer leave the screen when $cause', async ({ happens }) => {
  await take(1);
  await userEvent.click(photos().first());
  await expect.poll(() => shown('imageViewer')).toBeDefined();
  happens();
  // Checked without polling: all three screens have to be gone by the time the event has been
  // handled.
  expect([shown('imageViewer'), shown('attachmentsUploadPanel'), shown('taskUpdatePane')]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});
