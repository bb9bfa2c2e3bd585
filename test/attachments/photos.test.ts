/*
 * Follows the photos of a form through their whole life: how their files are named, which form
 * they are added to, and when the files are deleted. Each test starts with an open MeterReading
 * form and a held queue, so messages pile up until a test lets them go. The checks compare the
 * places listed in the form's record with the files that are really in the order's folder, since
 * the two must agree even when an order is withdrawn halfway. Afterwards the folder of uploads has
 * to become empty before the next test begins.
 */
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { getPhotos } from 'Morlan/common/attachment/attachments';
import { storePicture } from 'Morlan/common/attachment/photoFiles';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { addPhoto, hasRoomForPhoto, removePhotosOfForm } from 'Morlan/mobile/logic/forms/photos';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { openForm as session } from 'Morlan/mobile/logic/update/openForm';
import type { Release } from 'framework/events/Observable';
import { files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { desk } from '../configuration/sample';
import { expectError } from '../support/setup';
import { downloadOrders, fillIn, findMeterOrder, openForm, startWork } from '../updates/filling';
import { filesIn } from './support';

let order: Order;
let sendAgain: Release;

/**
 * The default text has 5 bytes, which is the Size expected of a stored photo below.
 */
const picture = (text = 'photo') => new Blob([text], { type: 'image/jpeg' });
const places = () => getPhotos(session.form!.record!).map(({ Url }) => Url);
const onDevice = () => filesIn(`UploadAttachment/${order.id}`);

beforeAll(startWork);
beforeEach(async () => {
  await desk.reset(1);
  await downloadOrders();
  order = findMeterOrder();
  sendAgain = Comm.holdQueue();
  await openForm(order, 'MeterReading');
});
afterEach(async () => {
  vi.restoreAllMocks();
  session.close();
  // The messages go before the order does, because a photo that still waits to be sent keeps its
  // file, and the folder would not become empty.
  getStore('MessageLoStore').removeAll();
  Task.removeTasks([order.id], true);
  await expect.poll(() => filesIn('UploadAttachment')).toEqual([]);
  sendAgain();
});

test('a photo has a place and a name of its own, whatever stands in the names', async () => {
  // Only the date stands still; timers keep running for the code that waits on them. With a fixed
  // time the names can be foretold, and two photos fall into the same second.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-05T14:07:09Z') });
  const store = async (OrderNumber: string | null, ActivityNumber?: string) => {
    const { Url, FileName, ...photo } = await storePicture({ OrderNumber, ActivityNumber, formName: 'F' }, picture());
    expect([Url.endsWith(`/${FileName}`), await files.readText(Url), photo]).toEqual([
      true,
      'photo',
      { Size: 5, Downloaded: true },
    ]);
    return Url.replace(`${files.address}UploadAttachment/`, '');
  };
  // The calls run one after the other, so the second photo of the same second is the one that gets
  // '-2'. A slash in the order number becomes %2F and so opens no further folder, and without an
  // order number 'Host' takes its place.
  expect([
    await store('12', '2'),
    await store('12', '2'),
    await store('12'),
    await store('12/3'),
    await store(null),
  ]).toEqual([
    '12/12-2-F-2024-03-05T14-07-09Z.jpg',
    '12/12-2-F-2024-03-05T14-07-09Z-2.jpg',
    '12/12-F-2024-03-05T14-07-09Z.jpg',
    '12%2F3/12%2F3-F-2024-03-05T14-07-09Z.jpg',
    'Host/Host-F-2024-03-05T14-07-09Z.jpg',
  ]);
  vi.useRealTimers();
  // These files belong to no form that is open, and the cleanup waits until the folder is empty.
  await files.remove('UploadAttachment');
});

test('a photo makes the form a draft, in place of the copy that was sent', async () => {
  fillIn(session.form!, { MeterReadingValue: 98_000 });
  expect(await TaskUpdate.submit()).toBe(true);
  await openForm(order, 'MeterReading');
  await addPhoto(session.subject!, picture());
  const [form, ...others] = getStore('TaskUpdateStore').findAllRecords('OrderNumber', order.id);
  // The order has exactly one update, the one in the session: adding the photo made no second
  // record beside it.
  expect([form, others, places().length]).toEqual([session.form!.record, [], 1]);
  expect(getStore('SubmittedUpdateStore').findAllExact('FormName', 'MeterReading')!.data.IsDraft).toBe(true);
});

test('a photo is for the form that it was taken for, or goes again', async () => {
  // Kept before another form is opened, because the session then points to that one. The photo has
  // to follow this subject and not the screen.
  const { subject } = session;
  await openForm(order, 'SiteSafety');
  await addPhoto(subject!, picture());
  expect(places()).toEqual([]);
  const form = subject!.findRecord()!;
  const [first] = form.data.LocalFileUrls!;
  // One entry is repeated nine times, which leaves a single place although there is just one file
  // on the device.
  form.set({ LocalFileUrls: Array(9).fill(first) });
  expect(hasRoomForPhoto(form)).toBe(true);
  // Two photos compete for the last place. One makes it ten, the other is dropped with its file,
  // so the device holds the first photo and the winner: 2 files.
  await Promise.all([addPhoto(subject!, picture()), addPhoto(subject!, picture('more'))]);
  expect([form.data.LocalFileUrls!.length, hasRoomForPhoto(form), (await onDevice()).length]).toEqual([10, false, 2]);
  getStore('TaskUpdateStore').remove(form);
  // The record is gone, so the photo has nowhere to go and must not leave a third file behind.
  await addPhoto(subject!, picture());
  expect(await onDevice()).toHaveLength(2);
});

test('a photo that is removed goes once the device has stored the form without it', async () => {
  await addPhoto(session.subject!, picture('one'));
  const [first] = places();
  const { id } = session.form!.record!;
  const stored: unknown[] = [];
  // Bound before the spy takes its place, so that the mock can still delete the file.
  const remove = files.remove.bind(files);
  vi.spyOn(files, 'remove').mockImplementation(async (path) => {
    // Reads the stored row at the moment of deletion. The form has to be stored without the photo
    // first; otherwise a stop in between would leave it naming a file that is gone.
    const row = await (await new LocalDatabase().open()).get('TaskUpdateModel', id);
    stored.push(path, row.LocalFileUrls);
    return remove(path);
  });
  await removePhotosOfForm(session.subject!, [first!]);
  expect(stored).toEqual([first, []]);
});

const question = () => page.getByRole('alertdialog');

test.each([
  { answer: 'Yes', left: 1 },
  { answer: 'No', left: 0 },
])('photos of an order that has left wait for the answer $answer', async ({ answer, left }) => {
  fillIn(session.form!, { MeterReadingValue: 1, MeterAccessNotes: 'Round the back' });
  await addPhoto(session.subject!, picture());
  // Not awaited yet, because the submission stays open until the question is answered.
  const sending = TaskUpdate.submit();
  await expect.element(question()).toBeVisible();
  Task.removeTasks([order.id], true);
  // The order has left, so this photo finds no form any more. The one file on the device is the
  // photo taken before.
  await addPhoto(session.subject!, picture());
  expect(await onDevice()).toHaveLength(1);
  await userEvent.click(question().getByRole('button', { name: answer }));
  await sending;
  // With 'Yes' the photo stays on the device together with one message that carries it; with 'No'
  // neither is left.
  await expect.poll(async () => (await onDevice()).length).toBe(left);
  expect(Queue.messageTypeCount(Queue.msgType.formAttachment, Queue.priority.low)).toBe(left);
});

test('a photo that is on its way outlives its order, until the server has it or refuses it for good', async () => {
  fillIn(session.form!, { MeterReadingValue: 98_000 });
  await addPhoto(session.subject!, picture('one'));
  await addPhoto(session.subject!, picture('two'));
  expect(await TaskUpdate.submit()).toBe(true);
  // Taken after the form was submitted, so it is not on its way and goes with the order. The two
  // that were submitted stay.
  await addPhoto(session.subject!, picture('late'));
  Task.removeTasks([order.id], true);
  await expect.poll(async () => (await onDevice()).length).toBe(2);
  expectError('Comm.onSendFailure - Status=413');
  // One of the two uploads is refused with 413. The desk ends up with one photo, yet both files
  // must go: one has arrived, and the other is not tried again.
  await desk.fault({ method: 'PUT', path: '/Vuv/upload', status: 413 });
  sendAgain();
  Comm.restartTimer();
  await expect.poll(() => Queue.allCount()).toBe(0);
  expect((await desk.order(order.id)).photos).toHaveLength(1);
  await expect.poll(onDevice).toEqual([]);
});
