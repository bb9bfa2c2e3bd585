/*
 * Follows a request to the host from the form to the server and, if refused, back again. Typing
 * makes a draft on the device, sending marks it as sent and queues a message, and once the server
 * has accepted it and its photos, both record and files are gone. openRequest holds the form and
 * subject that are open, and Host.sendHostRequest works on these without being given them. The
 * queue is held before each test until sendAll lets it go, so tests can act between sending and
 * delivery.
 */
import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { addPhoto } from 'Morlan/mobile/logic/forms/photos';
import { Host } from 'Morlan/mobile/logic/Host';
import { openRequest } from 'Morlan/mobile/logic/host/requests';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { Validation } from 'Morlan/mobile/logic/Validation';
import type { Release } from 'framework/events/Observable';
import { files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { filesIn } from '../attachments/support';
import { desk } from '../configuration/sample';
import { expectError } from '../support/setup';
import { downloadOrders, fillIn, findMeterOrder, openHostForm, startWork } from '../updates/filling';

let order: Order;
let sendAgain: Release;

const WORK = { ResourceCode: 'TREE', WorkRequestNotes: 'Oak' };
const picture = () => new Blob(['photo'], { type: 'image/jpeg' });
const requests = () => getStore('HostRequestStore').allRecords;
/** The requests on the device: "draft Oak", "sent Oak" or "new". */
const copies = () =>
  requests().map(({ data }: any) => {
    // The time of sending is asked for first, so it decides whatever IsDraft says. A record with
    // neither is one that was opened and not typed in.
    const state = data.SubmittedAt ? 'sent' : data.IsDraft ? 'draft' : 'new';
    return [state, data.WorkRequestNotes ?? ''].join(' ').trim();
  });

const open = (formName: string, about?: Order) => openHostForm(formName, about?.id);

async function sendAll(): Promise<void> {
  // It lets the held queue go, then the timer is restarted and the test waits until no message is
  // left. A refused message leaves the queue as well.
  sendAgain();
  Comm.restartTimer();
  await expect.poll(() => Queue.allCount()).toBe(0);
}

const sent = async () => (await desk.requests()).filter(({ path }) => /host\/request|upload/.test(path));

beforeAll(startWork);
beforeEach(async () => {
  await desk.reset(1);
  await downloadOrders();
  order = findMeterOrder();
  sendAgain = Comm.holdQueue();
});
afterEach(async () => {
  vi.restoreAllMocks();
  openRequest.close();
  getStore('MessageLoStore').removeAll();
  getStore('HostRequestStore').removeAll();
  await getStore('HostRequestStore').sync();
  // A failure here, for instance because there is no such folder, must not stop the cleanup before
  // the queue is released.
  await files.remove('UploadAttachment').catch(() => {});
  sendAgain();
});

test('what the crew has typed is there again for the same order, and for no other nor in general', async () => {
  fillIn(await open('WorkRequest', order), WORK);
  const { record } = openRequest.form!;
  expect(record!.data).toMatchObject({ WorkRequestType: 'CLEARANCE', OrderNumber: order.id });
  const general = (await open('WorkRequest')).record!;
  expect([general.data.OrderNumber, general.data.WorkRequestNotes]).toEqual([null, null]);
  // It has to be the very same record, not just one with equal values, although another form was
  // open in between.
  expect((await open('WorkRequest', order)).record).toBe(record);
});

test('a request reaches the host with what its rules changed on the order, and then its photos', async () => {
  vi.spyOn(DevicePosition, 'getGeoLatLong').mockReturnValue({ latitude: 54.5, longitude: -1.25 });
  // The listener is there before anything is sent, as the event may come before sendHostRequest
  // has returned.
  const submitted = new Promise((resolve) => app.once('hostRequestSubmitted', resolve));
  await open('WorkRequest', order);
  // Each of the two letters stands for one photo.
  for (const _ of 'ab') await addPhoto(openRequest.subject!, picture());
  fillIn(openRequest.form!, WORK);
  // The order changes only during the submit, so the request has to be put together after this
  // event to carry the new notes.
  const release = Validation.on('fieldsupdatedbyval', (_form, _names, event) => {
    if (event === 'Submit') order.set({ AccessNotes: 'Mind the oak' } as object);
  });
  expect([await Host.sendHostRequest(), await submitted, copies()]).toEqual([true, 'WorkRequest', ['sent Oak']]);
  release();
  // The id has to be read now, because the record is gone once everything is delivered.
  const { FormId } = requests()[0]!.data;
  await sendAll();
  const [request, ...uploads] = await sent();
  const namespace = (name: string) => ({ '@xmlns': `http://tarnbridge.example/records/${name}` });
  expect([request!.status, request!.body.HostRequest]).toEqual([
    204,
    {
      ActionName: 'Post',
      UserID: 'crew1',
      SubmittedAt: expect.stringMatching(/T\d\d:\d\d:\d\dZ$/),
      Latitude: '54.5',
      Longitude: '-1.25',
      HostRequestData: {
        FormId,
        FormName: 'WorkRequest',
        ConfigVersion: expect.any(String),
        OrderNumber: order.id,
        HostData: { WorkRequest: { ...WORK, WorkRequestType: 'CLEARANCE', ...namespace('WorkRequest') } },
        ExtendedOrderData: {
          OrderRecord: expect.objectContaining({ AccessNotes: 'Mind the oak', ...namespace('OrderRecord') }),
        },
        Attachments: {
          FormAttachmentInfo: [0, 1].map((place) => ({
            FileName: expect.any(String),
            Description: '',
            Size: 5,
            Url: `${location.origin}/Vuv/Attachment/${FormId}_${place}`,
          })),
        },
      },
    },
  ]);
  // Other calls for the uploads are left out. The sequence in the headers counts from 1, whereas
  // the addresses in the request end in 0 and 1.
  const photos = uploads.filter(({ method }) => method === 'PUT');
  expect(photos.map(({ status, headers }) => [status, headers.formid, headers.sequence])).toEqual([
    [204, FormId, '1'],
    [204, FormId, '2'],
  ]);
  expect([copies(), await filesIn('UploadAttachment')]).toEqual([[], []]);
});

test('one about nothing in particular names no order and no place', async () => {
  fillIn(await open('PartRequest'), { PartNumber: 'F-80', PartQuantity: 2 });
  await addPhoto(openRequest.subject!, picture());
  expect(await filesIn('UploadAttachment/Host')).toHaveLength(1);
  expect(await Host.sendHostRequest()).toBe(true);
  await sendAll();
  const { HostRequestData, Latitude, Longitude } = (await sent())[0]!.body.HostRequest;
  // Without a position both are sent as empty texts and not left out, unlike the order number,
  // which is missing from the keys below.
  expect([Latitude, Longitude]).toEqual(['', '']);
  expect(Object.keys(HostRequestData).sort()).toEqual([
    'Attachments',
    'ConfigVersion',
    'FormId',
    'FormName',
    'HostData',
  ]);
});

test('a request that cannot be written stays as it was typed', async () => {
  expectError("The form WorkRequest can't be sent: Error: broken");
  fillIn(await open('WorkRequest', order), WORK);
  // It fails only once, so the second attempt below goes through with the same draft.
  vi.spyOn(Validation, 'addPostFillData').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  expect(await Host.sendHostRequest()).toBe(false);
  await userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: 'OK' }));
  expect([copies(), Queue.allCount()]).toEqual([['draft Oak'], 0]);
  expect(await Host.sendHostRequest()).toBe(true);
});

describe('a request that the server refuses', () => {
  // The fault concerns only the POST of the request. The error is announced before, since it is
  // logged while the queue is being worked off.
  const refuse = async () => {
    expectError('Comm.onSendFailure - Status=422');
    await desk.fault({ method: 'POST', path: '/ZVWeb/resources/host/request', status: 422 });
    await sendAll();
  };
  // The queue is still held here, so the request counts as sent on the device while the server
  // knows nothing of it.
  const send = async () => {
    fillIn(await open('WorkRequest', order), WORK);
    await addPhoto(openRequest.subject!, picture());
    await Host.sendHostRequest();
  };

  test("is the crew's again with its photos, in place of one that was only opened", async () => {
    await send();
    // A sent request is not opened again, so the same order gets an empty one. The refused request
    // then takes its place, since nothing was typed in it.
    await open('WorkRequest', order);
    expect(copies()).toEqual(['sent Oak', 'new']);
    await refuse();
    expect([copies(), await filesIn('UploadAttachment')]).toEqual([['draft Oak'], [expect.any(String)]]);
    await open('WorkRequest', order);
    expect(await Host.sendHostRequest()).toBe(true);
    await sendAll();
    // No upload follows the refused POST: the photo goes out only after the second one is
    // accepted.
    expect((await sent()).map(({ method, status }) => `${method} ${status}`)).toEqual([
      'POST 422',
      'POST 204',
      'HEAD 204',
      'PUT 204',
    ]);
  });

  test('waits until one that the crew has begun is gone', async () => {
    await send();
    fillIn(await open('WorkRequest', order), { ...WORK, WorkRequestNotes: 'Elm' });
    await refuse();
    // The photo belongs to the one that is open. Its count of 1 shows that the photo of the
    // refused request was not mixed in.
    await addPhoto(openRequest.subject!, picture());
    expect([copies(), openRequest.form!.record!.data.LocalFileUrls!.length]).toEqual([['draft Oak', 'draft Elm'], 1]);
    const told = vi.fn();
    const release = app.on('onReceiveNotification', told);
    // Sending the second one makes room for the refused one. Only then is the crew told, and the
    // next opening shows "Oak" again.
    expect(await Host.sendHostRequest()).toBe(true);
    release();
    expect(told).toHaveBeenCalledWith(expect.stringMatching(/^Not accepted: .*\(/), 'refusal');
    expect((await open('WorkRequest', order)).record!.data.WorkRequestNotes).toBe('Oak');
  });

  test('leaves the photos to the one that is open', async () => {
    for (const WorkRequestNotes of ['Oak', 'Elm']) {
      fillIn(await open('WorkRequest', order), { ...WORK, WorkRequestNotes });
      await Host.sendHostRequest();
    }
    const [first, second] = getStore('MessageLoStore').allRecords;
    // The refusals are fired by hand, so that the first draft can be opened between them.
    Comm.fire('messageRefused', first!);
    const { record } = await open('WorkRequest', order);
    Comm.fire('messageRefused', second!);
    // After the second refusal the photo still has to go to the record that was open before it.
    await addPhoto(openRequest.subject!, picture());
    expect([copies(), record!.data.LocalFileUrls!.length]).toEqual([['draft Oak', 'draft Elm'], 1]);
  });

  test('brings back its order, which the crew has completed meanwhile', async () => {
    // With the comparison replaced, nothing but the refusal can change the state of the order, and
    // the call can be counted.
    vi.spyOn(TaskRefresh, 'compare').mockReturnValue();
    await send();
    TaskUpdate.completeOrder(order);
    await refuse();
    expect([copies(), order.data.MyOrderState, (await sent()).length]).toEqual([
      ['draft Oak'],
      Task.ORDER_STATE.DISPATCHED,
      1,
    ]);
    expect(TaskRefresh.compare).toHaveBeenCalledOnce();
  });

  test('stays away when its order has left', async () => {
    await send();
    Task.removeTasks([order.id], true);
    await refuse();
    expect(copies()).toEqual([]);
    // The files may go later than the record, so they are asked for until none is left.
    await expect.poll(() => filesIn('UploadAttachment')).toEqual([]);
  });
});
