/*
 * Sends forms from the test's own page to the desk, which plays the server, and compares the
 * queued messages, the copies of the forms on the device and the requests that arrive. The order
 * is loaded once in `beforeAll`, so what a test changes on it is still there in the next one. The
 * queue is held from `beforeEach` on, and a test that wants its messages to go out calls
 * `sendAll`. `afterEach` empties the stores before it releases the queue, because a message left
 * over would otherwise be sent.
 */
import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { getPhotos } from 'Morlan/common/attachment/attachments';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { markDraft } from 'Morlan/mobile/logic/update/openForm';
import { takeBack } from 'Morlan/mobile/logic/update/takeBack';
import { Validation } from 'Morlan/mobile/logic/Validation';
import type { InputForm } from 'Morlan/ux/InputForm';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import type { Release } from 'framework/events/Observable';
import type { NumberField } from 'framework/ui/NumberField';
import { files } from 'platform/Files';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { desk } from '../configuration/sample';
import { type } from '../forms/support';
import { answerActivities, answerDetails } from '../orders/support';
import { expectError } from '../support/setup';
import { downloadOrders, fillIn, findMeterOrder, openForm, startWork } from './filling';

/**
 * The form's rules copy both values to the order: the reading becomes `LastReading` and the notes
 * become `AccessNotes`. A reading of 98,000 goes without a question, while the tests below use 1
 * to make the client ask.
 */
const READING = { MeterReadingValue: 98_000, MeterAccessNotes: 'Mind the dog' };

const UPLOAD = 'PUT /Vuv/upload';

let order: Order;
/**
 * The release of the current hold. In a test that calls `sendAll` it is called a second time by
 * `afterEach`, so a repeated call has to do no harm.
 */
let sendAgain: Release;
const submitted: unknown[] = [];
const refused: unknown[] = [];

const answer = (name: string) => userEvent.click(page.getByRole('alertdialog').getByRole('button', { name }));
const updates = () => getStore('TaskUpdateStore').allRecords;
/** The copies on the device: "working" or "sent" with their notes. */
const copies = () =>
  updates().map(
    ({ data }: any) => `${data.SubmittedAt ? 'sent' : 'working'} ${data.SafetyNotes ?? data.MeterAccessNotes}`,
  );
/**
 * Keeps the last two parts of the address, so that one ending in `orders/7/update` becomes
 * "7/update".
 */
const messages = () => getStore('MessageLoStore').allRecords.map(({ data }) => data.url.split('/').slice(-2).join('/'));

async function sendAll(): Promise<void> {
  sendAgain();
  Comm.restartTimer();
  // A count of 0 means that nothing waits any more, not that all was accepted: a refused message
  // leaves the queue too.
  await expect.poll(() => Queue.allCount()).toBe(0);
}

beforeAll(async () => {
  await startWork();
  app.on('updateSubmitted', (update) => submitted.push(update));
  app.on('updateRefused', (update) => refused.push(update));
  await downloadOrders();
  order = findMeterOrder();
});
beforeEach(() => {
  sendAgain = Comm.holdQueue();
  // Emptied in place, because the listeners from `beforeAll` go on pushing into these same arrays.
  submitted.length = refused.length = 0;
});
afterEach(() => {
  getStore('MessageLoStore').removeAll();
  getStore('SubmittedUpdateStore').removeAll();
  getStore('TaskUpdateStore').removeAll();
  sendAgain();
  vi.restoreAllMocks();
});

test('a form reaches the server as it was sent, with what its rules changed elsewhere, and then its photos', async () => {
  vi.spyOn(DevicePosition, 'getGeoLatLong').mockReturnValue({ latitude: 54.5, longitude: -1.25 });
  const form = await openForm(order, 'MeterReading');
  fillIn(form, READING);
  // The first name has an umlaut and a space, which the upload's header carries only in encoded
  // form, as `%C3%BCber%20uns.jpg`. The form itself names the file as it is.
  const names = ['über uns.jpg', 'meter.jpg'];
  const photos = names.map((FileName) => ({
    FileName,
    Url: `UploadAttachment/${FileName}`,
    Size: 5,
    Downloaded: true,
  }));
  for (const { Url } of photos) await files.write(Url, 'image');
  form.record!.set({ LocalFileUrls: photos });
  expect(await TaskUpdate.submit()).toBe(true);
  const { FormId } = form.record!.data;
  expect([submitted, copies()]).toEqual([[form.record], ['sent Mind the dog']]);
  await sendAll();
  // Taking the first request as the form and the rest as uploads also checks the order: a photo
  // sent ahead of its form would land in `update` and fail the next expectation.
  const [update, ...uploads] = (await desk.requests()).filter(
    ({ method, path }) => method === 'PUT' && /update$|upload$/.test(path),
  );
  expect([update!.path, update!.status]).toEqual([`/ZVWeb/resources/orders/${order.id}/update`, 204]);
  const recordOf = (name: string) => ({ '@xmlns': `http://tarnbridge.example/records/${name}` });
  const Url = `${location.origin}/Vuv/Attachment/${FormId}`;
  // Compared as a whole, so an extra field fails as well. The flag and the position travel as
  // strings, the reading as a number. The order and the activity go along as whole records, of
  // which just the fields changed by the rules are checked here.
  expect(update!.body.OrderUpdate).toEqual({
    MobileUserId: 'crew1',
    OrderNumber: order.id,
    ActivityNumber: order.data.ActivityNumber,
    CompleteActivity: 'false',
    SubmittedAt: form.record!.data.SubmittedAt,
    Latitude: '54.5',
    Longitude: '-1.25',
    ActivityUpdateData: {
      FormId,
      FormName: 'MeterReading',
      ConfigVersion: expect.any(String),
      BusinessRuleData: {},
      UpdateData: { MeterReading: { ...READING, ...recordOf('MeterReading') } },
      ExtendedOrderData: {
        OrderRecord: expect.objectContaining({ AccessNotes: 'Mind the dog', ...recordOf('OrderRecord') }),
      },
      ExtendedActivityData: { Meter: expect.objectContaining({ LastReading: 98_000, ...recordOf('Meter') }) },
      Attachments: {
        FormAttachmentInfo: names.map((FileName, index) => ({
          FileName,
          Description: '',
          Size: 5,
          Url: `${Url}_${index}`,
        })),
      },
    },
  });
  // The header counts from 1 but the address in the form from 0: `meter.jpg` has sequence "2" and
  // an address that ends in `_1`.
  expect(uploads.map(({ status, headers }) => [status, headers.formid, headers.sequence, headers.filename])).toEqual([
    [204, FormId, '1', encodeURIComponent('über uns.jpg')],
    [204, FormId, '2', 'meter.jpg'],
  ]);
});

test('a form follows the present order but for what its rules have emptied, and no answer without an order', async () => {
  // Both values change at the desk, but the device learns only of the access notes. "Urgent" can
  // therefore get into the message only from the answer that `follow` hands over.
  await desk.putOrder(undefined, order.id, { AccessNotes: 'Round the back', JobDescription: 'Urgent' });
  order.set({ AccessNotes: 'Round the back' } as object);
  const form = await openForm(order, 'MeterReading');
  fillIn(form, { MeterReadingValue: 98_000 });
  // Stands in for a rule that empties a field on submit. The desk still has "Round the back", and
  // this must not come back into the message.
  const release = Validation.on('fieldsupdatedbyval', (_form, _names, event) => {
    if (event === 'Submit') order.set({ AccessNotes: null } as object);
  });
  expect(await TaskUpdate.submit()).toBe(true);
  release();
  const message = getStore('MessageLoStore').first!;
  // Plays the server's answer to the question for the present order, then reads the message again,
  // whose `params` have been rewritten by then.
  const follow = (reply: object) => {
    Comm.fire('basisReceived', message, { status: 200, statusText: '', responseText: JSON.stringify(reply) });
    return JSON.parse(String(message.data.params)).OrderUpdate.ActivityUpdateData.ExtendedOrderData.OrderRecord;
  };
  const present = follow(await desk.order(order.id));
  expect([present.JobDescription, 'AccessNotes' in present]).toEqual(['Urgent', false]);
  expectError('Comm.basisReceived - caught with following exception: Error: The order has no number');
  // An answer without an order number raises the error expected above and leaves the message as
  // the last good answer made it.
  expect(follow({ Order: {} })).toEqual(present);
});

test('a form that is open again keeps the copy that was sent until the crew changes something', async () => {
  const send = async (form: InputForm, SafetyNotes: string) => {
    fillIn(form, { SafetyIsSecured: true, SafetyNotes });
    expect(await TaskUpdate.submit()).toBe(true);
  };
  const related = () =>
    TaskUpdate.getRelatedRecords(order.id, order.data.ActivityNumber).SiteSafety as InputForm['record'];
  const form = await openForm(order, 'SiteSafety');
  await send(form, 'Gas');
  await openForm(order, 'SiteSafety');
  // Opening the form adds an empty working copy beside the one that was sent. Until something is
  // entered, other forms still get the sent one as the related record.
  expect([copies(), related()!.data.SafetyNotes]).toEqual([['sent Gas', 'working null'], 'Gas']);
  // Opening again has given the same form object a new record, so `form` now fills the working
  // copy. The first change drops "sent Gas".
  fillIn(form, { SafetyNotes: 'No gas' });
  expect([copies(), related()]).toEqual([['working No gas'], form.record]);
  await send(form, 'Ice');
  await openForm(order, 'SiteSafety');
  // Goes past `fillIn` and sets the record directly. After the submit there still has to be one
  // copy, "sent Snow", and none of "Ice".
  form.record!.set({ SafetyIsSecured: true, SafetyNotes: 'Snow' });
  expect(await TaskUpdate.submit()).toBe(true);
  expect(copies()).toEqual(['sent Snow']);
});

test('a form that nobody has set up yet can be sent all the same', async () => {
  await openForm(order, 'StreetLight');
  expect(await TaskUpdate.submit()).toBe(true);
  await sendAll();
  // The desk's log also holds the requests of earlier tests, so the last PUT is the one that
  // counts.
  const { status, body } = (await desk.requests()).findLast(({ method }) => method === 'PUT')!;
  expect([status, body.OrderUpdate.ActivityUpdateData.UpdateData]).toEqual([204, {}]);
});

describe('a form about which the crew is asked', () => {
  test('changes nothing elsewhere when the answer is No, nor when it has errors', async () => {
    // A copy, because the order's data is changed in place and would otherwise be compared with
    // itself.
    const before = { ...order.data } as any;
    const form = await openForm(order, 'MeterReading');
    fillIn(form, { MeterAccessNotes: 'Round the back' });
    // Not awaited yet: the promise settles only after the dialog is answered, so waiting here
    // would block the test for good.
    const withoutReading = TaskUpdate.submit();
    await answer('OK');
    expect(await withoutReading).toBe(false);
    fillIn(form, { MeterReadingValue: 1 });
    const withWarning = TaskUpdate.submit();
    await answer('No');
    // Without a Yes nothing is queued, and the form stays a working copy with what was typed. What
    // its rules would change on the order is not kept either.
    expect([await withWarning, messages(), copies()]).toEqual([false, [], ['working Round the back']]);
    expect(order.data).toMatchObject({ AccessNotes: before.AccessNotes, LastReading: before.LastReading });
  });

  test('goes once the answer is Yes, though its order has gone with all that the device had of it', async () => {
    // Takes the last meter order, since this test removes it and the tests below still need the
    // shared one.
    const other = getStore('TaskDetailStore').allRecords.findLast(({ data }) => data.ActivityName === 'Meter')!;
    const form = await openForm(other, 'MeterReading');
    fillIn(form, { ...READING, MeterReadingValue: 1 });
    const update = form.record!;
    const sending = TaskUpdate.submit();
    // The order must go while the question is open, that is, after the submit has begun and before
    // it can finish.
    await expect.element(page.getByRole('alertdialog')).toBeVisible();
    Task.removeTasks([other.id], true);
    await answer('Yes');
    expect([await sending, submitted, messages()]).toEqual([true, [update], [`${other.id}/update`]]);
    // Sending must not bring back a copy or a row for an order that the device no longer has.
    expect([updates(), getStore('SubmittedUpdateStore').count]).toEqual([[], 0]);
  });

  // The server's details arrive while the question is open. After No they all stand: "New gate", 5
  // and "Cellar". After Yes the form's own "Round the back" and 1 win, while "Cellar", of which
  // the form says nothing, stays.
  test.for([
    { choice: 'No', held: { AccessNotes: 'New gate', LastReading: 5, MeterPlace: 'Cellar' } },
    { choice: 'Yes', held: { AccessNotes: 'Round the back', LastReading: 1, MeterPlace: 'Cellar' } },
  ])(
    'keeps new details of its order that come before the answer $choice, but for what it says itself',
    async ({ choice, held }) => {
      const form = await openForm(order, 'MeterReading');
      fillIn(form, { MeterAccessNotes: 'Round the back', MeterReadingValue: 1 });
      const sending = TaskUpdate.submit();
      await expect.element(page.getByRole('alertdialog')).toBeVisible();
      // Order and activities reach the client in two separate answers, so the desk's one record is
      // split here.
      const { Activities, ...Order } = (await desk.order(order.id)).Order;
      // The desk may give a single activity or a list, and `flat` makes a list of both.
      const Activity = [Activities.Activity].flat();
      Order.OrderData.ExtendedData.OrderRecord.AccessNotes = 'New gate';
      Object.assign(Activity[0].ActivityData.ExtendedData.Meter, { LastReading: 5, MeterPlace: 'Cellar' });
      answerDetails({ Order });
      answerActivities({ Order: { OrderNumber: order.id, Activities: { Activity } } });
      await answer(choice);
      expect([await sending, order.data]).toEqual([choice === 'Yes', expect.objectContaining(held)]);
      // After No there is no such message. `update` and `sent` are then undefined, which is also
      // what the comparison below expects.
      const update = getStore('MessageLoStore').allRecords.find(({ data }) => data.url.endsWith('/update'));
      const sent = update && JSON.parse(String(update.data.params)).OrderUpdate.ActivityUpdateData;
      expect(sent && { ...sent.ExtendedOrderData.OrderRecord, ...sent.ExtendedActivityData.Meter }).toEqual(
        choice === 'Yes' ? expect.objectContaining(held) : undefined,
      );
    },
  );
});

test('a message that cannot be written changes nothing, and the next one misses nothing', async () => {
  expectError("The form MeterReading can't be sent: Error: broken");
  const form = await openForm(order, 'MeterReading');
  fillIn(form, { ...READING, MeterAccessNotes: 'Up the ladder' });
  // Fails once only, so the second submit runs through the real method.
  vi.spyOn(Validation, 'addPostFillData').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  expect(await TaskUpdate.submit()).toBe(false);
  // This dialog only reports the error. The submit has already returned false by the time it is
  // answered, unlike the questions above, which hold it up.
  await answer('OK');
  expect([messages(), copies()]).toEqual([[], ['working Up the ladder']]);
  expect(await TaskUpdate.submit()).toBe(true);
  const message = JSON.parse(String(getStore('MessageLoStore').first!.data.params));
  const { ExtendedOrderData } = message.OrderUpdate.ActivityUpdateData;
  // The failed attempt must not count the rule's change as sent, or the second message would go
  // without it.
  expect(ExtendedOrderData.OrderRecord.AccessNotes).toBe('Up the ladder');
});

describe('a form that the server refuses', () => {
  const refuse = async () => {
    expectError('Comm.onSendFailure - Status=500');
    expectError('Error submitting update form: ');
    // Limited to one request, so that the next attempt in the same test is accepted.
    await desk.fault({ method: 'PUT', path: `/ZVWeb/resources/orders/${order.id}/update`, status: 500, times: 1 });
    await sendAll();
  };
  const sendReading = async () => {
    const form = await openForm(order, 'MeterReading');
    const row = getStore('SubmittedUpdateStore').findAllExact('FormName', 'MeterReading');
    fillIn(form, READING);
    await files.write('UploadAttachment/meter.jpg', 'image');
    const photo = { FileName: 'meter.jpg', Url: 'UploadAttachment/meter.jpg', Size: 5, Downloaded: true };
    form.record!.set({ LocalFileUrls: [photo] });
    await TaskUpdate.submit();
    // The record is read before a test opens the form again, because opening puts another record
    // into the same form.
    return { row: row!, update: form.record };
  };

  test('can be worked on again, with its photos and what its rules changed, in place of one that was only opened', async () => {
    const { row, update } = await sendReading();
    await openForm(order, 'MeterReading');
    await refuse();
    // The refused record itself is back, not a copy of it, and the one that was merely opened has
    // made way.
    expect([updates(), copies(), row.data.IsDraft]).toEqual([[update], ['working Mind the dog'], true]);
    // Taking the form back does not open it, so there is nothing to submit until `openForm` has
    // run again.
    expect([refused, await TaskUpdate.submit()]).toEqual([[update], false]);
    await openForm(order, 'MeterReading');
    await desk.putOrder(undefined, order.id, { JobDescription: 'Since the refusal' });
    const before = (await desk.requests()).length;
    expect(await TaskUpdate.submit()).toBe(true);
    await sendAll();
    const requests = (await desk.requests()).slice(before).filter(({ method }) => method !== 'GET');
    expect(requests.map(({ method, path, status }) => `${method} ${path} ${status}`)).toEqual([
      `PUT /ZVWeb/resources/orders/${order.id}/update 204`,
      'HEAD /Vuv/upload 204',
      'PUT /Vuv/upload 204',
    ]);
    const { ExtendedOrderData } = requests[0]!.body.OrderUpdate.ActivityUpdateData;
    // The notes come from the rules of the refused attempt, the description from the desk's later
    // change. The new message has to hold both.
    const held = { AccessNotes: 'Mind the dog', JobDescription: 'Since the refusal' };
    expect(ExtendedOrderData.OrderRecord).toMatchObject(held);
  });

  test('leaves its photos to the one that the crew is typing in since, and none is uploaded before', async () => {
    // Clears what an earlier test may have left on the order, so that the notes at the end can
    // only come from this form.
    order.set({ AccessNotes: null } as object);
    await sendReading();
    const form = await openForm(order, 'MeterReading');
    fillIn(form, READING);
    const reading = form.field('MeterReadingValue') as NumberField;
    // Leaves a number half typed. The text must still read "98000." after the refusal, which it
    // would not if the field were filled anew from its record.
    type(reading, '.');
    const before = (await desk.requests()).length;
    await refuse();
    expect([copies(), getPhotos(form.record!).map(({ FileName }) => FileName), reading.text]).toEqual([
      ['working Mind the dog'],
      ['meter.jpg'],
      '98000.',
    ]);
    expect(await TaskUpdate.submit()).toBe(true);
    await sendAll();
    const requests = (await desk.requests()).slice(before);
    const uploads = requests.filter(({ method, path }) => `${method} ${path}` === UPLOAD);
    // One upload, under the id of the newer form, shows that the photo has moved and was not sent
    // for the refused one.
    expect(uploads.map(({ headers }) => headers.formid)).toEqual([form.record!.id]);
    // The log since `before` also has the refused attempt with its 500, so the status has to be
    // part of the search.
    const taken = requests.find(({ path, status }) => path.endsWith('/update') && status === 204)!;
    const { ExtendedOrderData } = taken.body.OrderUpdate.ActivityUpdateData;
    expect(ExtendedOrderData?.OrderRecord.AccessNotes).toBe('Mind the dog');
  });

  // `isBack` tells whether the refused copy takes the place of the present one. Being marked as a
  // draft is not enough to keep a form, whereas a typed letter or an added item is.
  test.for([
    { since: 'looked at a pick list', begin: (form: InputForm) => markDraft(form.record!), isBack: true },
    { since: 'begun to type', begin: (form: InputForm) => type(form.field('WorkDoneNotes')!, 'A'), isBack: false },
    {
      since: 'added an item to a group',
      begin: (form: InputForm) => Logic.fire('additem', 'JobReport.Materials', 0, form, 'Materials'),
      isBack: false,
    },
    {
      since: 'begun to type in an item that rules had filled in',
      // The 2 is put into the record as a rule would do it. The crew's own input is the 5, which
      // is typed into the item's field in the pane and not into a field of the form itself.
      begin(form: InputForm) {
        form.record!.set({ Materials: [{ MaterialQuantity: 2 }] });
        Logic.showRepeatingGroupPane(form.repeatingGroup, form);
        Logic.showRepeatingGroupList('Materials', form.record!.get('Materials'), false, 'JobReport.Materials');
        const { levels } = Logic.repeatingGroupPane!;
        Logic.showRepeatingGroupDetail('Materials', levels[0]!.list.itemStore.first!, false, 0);
        type(Logic.repeatingGroupPane!.levels[0]!.item!.field('MaterialQuantity')!, '5');
      },
      isBack: false,
    },
  ])('takes the place of an empty one, and of no other: the crew has $since', async ({ begin, isBack }) => {
    const { OrderNumber, ActivityNumber } = order.data;
    const sent = { OrderNumber, ActivityNumber, FormName: 'JobReport', SubmittedAt: '2026-05-14T08:00:00Z' };
    const [update] = getStore('TaskUpdateStore').add(sent);
    const form = await openForm(order, 'JobReport');
    begin(form);
    // `takeBack` gets the form's id from the message's `params`, so the message needs no more than
    // this and does not have to be queued.
    const params = JSON.stringify({ OrderUpdate: { ActivityUpdateData: { FormId: update!.id } } });
    takeBack(getStore('MessageLoStore').type!.create({ params, callbackEvent: 'taskUpdateResponse' }));
    // One copy is left in either case: the refused record if the crew had entered nothing,
    // otherwise the one that is open.
    expect(updates()).toEqual([isBack ? update : form.record]);
  });
});
