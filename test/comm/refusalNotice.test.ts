/*
 * Checks the notice that the crew gets when the server refuses a queued message. `tellOfRefusal`
 * is given a stored message and an answer with status 500, and the text is caught from the
 * `onReceiveNotification` event. The orders and the localized strings must be loaded first, since
 * the expected names are in the crew's words.
 */
import { app } from 'Mobile/app';
import type { QueuedMessageData } from 'Mobile/model/MessageQueueLowPriorityModel';
import { getStore } from 'Mobile/store/getStore';
import { tellOfRefusal } from 'Morlan/mobile/comm/refusalNotice';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { beforeAll, expect, test } from 'vitest';
import { startOrders } from '../orders/support';

beforeAll(async () => {
  await startOrders();
  loadLocalizedStrings();
});

const refusal = { status: 500, statusText: 'Internal Server Error' };
const form = (FormName: string) => ({ OrderUpdate: { ActivityUpdateData: { FormName } } });
/**
 * A null OrderNumber stands for a request without an order; its notice has no brackets.
 */
const request = (OrderNumber: string | null, FormName = 'PartRequest', ActionName = 'Post') => ({
  HostRequest: { ActionName, HostRequestData: { FormName, OrderNumber } },
});

// Each row has the expected text, the path, the message and perhaps the server's reason. A reason
// is added after the name, as in "The order is closed", but not when it merely repeats the status
// text. An order number is decoded from the path: SO-2417%202 reads SO-2417 2.
test.for<[name: string, url: string, message: object, answer?: string]>([
  ['Safety on site (4711)', 'orders/4711/update', form('SiteSafety')],
  ['Activity marked as good (4711)', 'orders/4711/update', form('MobileActivityCheckUpdate_sr')],
  ['En route (4711). The order is closed', 'orders/4711/state', { Enroute: {} }, 'The order is closed'],
  ['Complete (4711)', 'orders/4711/0001/state', { Complete: {} }, 'Internal Server Error'],
  ['Reject (SO-2417 2)', 'orders/SO-2417%202/state', { Refer: {} }],
  ['Spare parts (4711)', 'host/request', request('4711')],
  ['Spare parts', 'host/request', request(null)],
  ['Validate (4711)', 'host/request', request('4711', 'LoadCheck', 'Validate')],
  ['Timesheet', 'users/crew1/timesheet', { Timesheet: {} }],
  ['Your details', 'users/crew1/userdetails', { SendUserDetails: {} }],
])('the crew reads what was refused as it knows it: %s', ([name, path, message, Message]) => {
  const heard: string[] = [];
  const release = app.on('onReceiveNotification', (text) => heard.push(text));
  const url = `http://server/ZVWeb/resources/${path}`;
  const data: Partial<QueuedMessageData> = { method: 'PUT', url, params: JSON.stringify(message) };
  // For rows without a reason `Message` is undefined, which JSON leaves out, so the answer is an
  // empty object.
  tellOfRefusal(getStore('MessageLoStore').type!.create(data), {
    ...refusal,
    responseText: JSON.stringify({ Message }),
  });
  release();
  expect(heard).toEqual([`Not accepted: ${name}`]);
});

test('a photo is named with the order of its form', () => {
  const heard: string[] = [];
  const release = app.on('onReceiveNotification', (text) => heard.push(text));
  const [update] = getStore('TaskUpdateStore').add({ OrderNumber: '4711' });
  // The order comes from the update record that FormId points to. For an id without a record it is
  // left out, even though the file path contains 4711.
  for (const FormId of [update!.id, 'gone']) {
    // Unlike the messages above, an upload keeps its parameters as an object and not as JSON text.
    const params = { FormId, FilePath: 'photos/4711/4711-SiteSafety-20260514.jpg' };
    tellOfRefusal(getStore('MessageLoStore').type!.create({ method: 'PUT', url: 'http://server/Vuv/upload', params }), {
      ...refusal,
      responseText: '',
    });
  }
  release();
  expect(heard).toEqual(['Not accepted: Photo (4711)', 'Not accepted: Photo']);
});
