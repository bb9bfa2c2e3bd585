/*
 * Drives the photo buttons of a task update pane in a browser and checks which of them can be
 * tapped, what the badge counts and what a tap leads to. The app and the pane are started once;
 * before each test the desk is reset, the orders are downloaded and a MeterReading form is opened
 * while the outgoing queue is held. The tests then change the record of that open form, or mock
 * camera and files, and read the outcome back from the buttons. Both the buttons and the helpers
 * depend on the shared session, so a form has to be open before photos can be given to it.
 */
import { app } from 'Mobile/app';
import { PhotoController } from 'Mobile/controller/PhotoController';
import { photoButtons } from 'Mobile/view/photoButtons';
import { TaskUpdatePane } from 'Mobile/view/TaskUpdatePane';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Task } from 'Morlan/mobile/logic/Task';
import { openForm as session } from 'Morlan/mobile/logic/update/openForm';
import type { Container } from 'framework/ui/Container';
import { find } from 'framework/ui/registry';
import { camera } from 'platform/Camera';
import { files } from 'platform/Files';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { desk } from '../configuration/sample';
import { expectError } from '../support/setup';
import { downloadOrders, findMeterOrder, openForm, openHostForm, startWork } from '../updates/filling';
import { Screen } from './screen';

/**
 * Spied on once for the whole file. A test may switch the camera off, because the setup before
 * each test switches it on again.
 */
const hasCamera = vi.spyOn(camera, 'isPresent', 'get');
const photo = new Blob(['photo'], { type: 'image/jpeg' });

beforeAll(async () => {
  await startWork();
  app.start({ controllers: [PhotoController, Screen] });
  const mainPane = find('#root')!.add({ xtype: 'container', id: 'mainpane' });
  mainPane.add(new TaskUpdatePane({ items: Object.values(photoButtons()) }));
});
beforeEach(async () => {
  hasCamera.mockReturnValue(true);
  await desk.reset(1);
  await downloadOrders();
  const sendAgain = Comm.holdQueue();
  const order = findMeterOrder();
  await openForm(order, 'MeterReading');
  // Vitest runs the returned function after the test. The queue is let go last, when the form is
  // closed and its order is gone.
  return () => {
    session.close();
    Task.removeTasks([order.id], true);
    sendAgain();
  };
});

/** Which buttons can be tapped, and what the last one says. */
const look = () => {
  // The order here fixes the place of each sign: '--+' means that neither taking nor choosing is
  // possible, while the attachments can still be opened.
  const buttons = [find('#btntakepicture')!, find('#btnselectphoto')!, find('#btnattachments')!] as const;
  return [buttons.map(({ disabled }) => (disabled ? '-' : '+')).join(''), buttons[2].badgeText];
};

/** Gives the form so many photos. */
function give(count: number): void {
  // Only entries are made, no files are written, which is enough for buttons that go by the list
  // in the record.
  const LocalFileUrls = Array.from({ length: count }, (_, index) => ({
    FileName: `${index}.jpg`,
    Url: `${files.address}${index}.jpg`,
    Size: 1,
    Downloaded: true,
  }));
  // The whole list is replaced, so give(1) after give(10) leaves one photo and not eleven.
  session.subject!.findRecord()!.set({ LocalFileUrls });
}

test('the buttons follow the photos of the form that is open, and wait while it is sent or checked', async () => {
  expect(look()).toEqual(['++-', '0']);
  // Nine photos leave room for one more. The tenth disables both ways of adding, but not the
  // button that shows them.
  give(9);
  expect(look()).toEqual(['+++', '9']);
  give(10);
  expect(look()).toEqual(['--+', '10']);
  give(1);
  // A mocked getter announces no change. Giving the form a second photo afterwards makes the
  // buttons look at the camera again.
  hasCamera.mockReturnValue(false);
  give(2);
  expect(look()).toEqual(['-++', '2']);
  session.close();
  expect(look()).toEqual(['---', '0']);
});

test('the camera closes when its order is withdrawn, not when another one is', async () => {
  // A promise that does not settle keeps the camera waiting for its stream, so it is still open
  // when the orders are withdrawn.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(new Promise(() => {}));
  // Open dialogs and masks are counted together: 2 while the camera is open, 0 once nothing of it
  // is left on the screen.
  const left = () => document.querySelectorAll('dialog[open], .ui-mask').length;
  await userEvent.click(page.getByRole('button', { name: 'Take photo' }));
  Task.removeTasks(['another'], true);
  // One turn of the event loop gives a mistaken closing time to show; without it the check could
  // pass too early.
  await new Promise((resolve) => setTimeout(resolve));
  expect(left()).toBe(2);
  Task.removeTasks([session.subject!.owner.data.OrderNumber], true);
  await expect.poll(left).toBe(0);
});

test('a photo is attached, none when the crew gives up, and one that can not be stored is told', async () => {
  const take = vi.spyOn(camera, 'takePicture');
  const count = () => look()[1];
  const isMasked = () => !!document.querySelector('.ui-mask');
  const tap = async (name: string) => {
    await userEvent.click(page.getByRole('button', { name }));
    // The mask stands until the photo has been dealt with, so the count may be read as soon as a
    // tap returns.
    await expect.poll(isMasked).toBe(false);
  };
  take.mockResolvedValue(photo);
  await tap('Take photo');
  expect(count()).toBe('1');
  // No picture at all stands for a crew that gives up: the count stays at 1 and no alert appears.
  vi.spyOn(camera, 'pickPicture').mockResolvedValue(undefined);
  await tap('Choose photo');
  expect([count(), page.getByRole('alertdialog').elements()]).toEqual(['1', []]);
  expectError('A photo was not attached');
  // Just one write fails. The form must not list a photo whose file was not stored, so the count
  // is still 1 at the end.
  vi.spyOn(files, 'write').mockRejectedValueOnce(new Error('full'));
  await tap('Take photo');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('The photo could not be attached.');
  await userEvent.click(page.getByRole('button', { name: 'OK' }));
  expect(count()).toBe('1');
});

test('a request to the host has the same buttons', async () => {
  const mainPane = find('#mainpane') as Container;
  // These buttons have the same ids as those in the first pane, hence the lookups below go through
  // the id of this container.
  mainPane.add({ xtype: 'container', id: 'hostrequestcontainer', items: Object.values(photoButtons()) });
  const take = find('#hostrequestcontainer #btntakepicture')!;
  // The MeterReading form that is open for the order does not enable this button; it takes a form
  // for the host.
  expect(take.disabled).toBe(true);
  await openHostForm('PartRequest');
  vi.spyOn(camera, 'takePicture').mockResolvedValue(photo);
  await userEvent.click(take.element);
  await expect.poll(() => find('#hostrequestcontainer #btnattachments')!.badgeText).toBe('1');
});
